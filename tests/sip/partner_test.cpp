// What the user's telephones on one account tell each other, and who else may not.
#include <gtest/gtest.h>

#include <optional>

#include "platform/signalling/signalling_events.h"
#include "support/sip_peer.h"
#include "support/telephone.h"

namespace zan::test {

// The handler that SetUp installs captures nothing, so it leaves what it hears here. SetUp empties
// it, or a message from an earlier test would still count as heard.
std::optional<PartnerMessage> told;

struct Partner : testing::Test {
    SipPeer server, stranger{own_address(5)};
    Telephone phone;

    void SetUp() override {
        told.reset();
        ASSERT_TRUE(phone.registers_at(server));
        call_control.partner_says = [](uint32_t, const PartnerMessage& message) {
            told = message;
            return PartnerAnswer::busy;
        };
    }

    // The request goes to 1001 whoever speaks, so a test varies the two signs of the sender apart
    // from each other: the number in From by `who`, and the address by the peer that sends it.
    SipText from(const std::string& who, const std::string& lines) {
        SipText info = server.request("INFO", "sip:1001@" + phone.address);
        info.set("From", "<sip:" + who + '@' + server.host + ">;tag=1");
        return info.with_body("application/paired-telephone", lines);
    }
};

TEST_F(Partner, HearsWhatItIsToldAndAnswers) {
    std::optional<PartnerAnswer> answer;
    PartnerMessage message{.word = PartnerWord::transfer, .call = 7, .number = "1002", .name = "Bob\r\nto=x"};
    ASSERT_EQ(sip::tell_partner(0, message, [&](PartnerAnswer heard, const std::string&) { answer = heard; }), 0U);
    const SipText sent = server.expect("INFO");
    // The server hands it to all telephones with this number: the one that spoke doesn't take it.
    server.send(from("1001", sent.body), phone.address);
    server.expect("480");
    EXPECT_FALSE(told);

    std::string by_other = sent.body;
    // "from=" has 5 characters, so the first four of the value become "abcd". The number in From
    // stays 1001; this mark alone makes it another telephone.
    by_other.replace(by_other.find("from=") + 5, 4, "abcd");
    server.send(from("1001", by_other), phone.address);
    const SipText heard = server.expect("200");
    ASSERT_TRUE(told);
    EXPECT_EQ(told->word, PartnerWord::transfer);
    EXPECT_EQ(told->call, 7U);
    EXPECT_EQ(told->number, "1002");
    EXPECT_EQ(told->name, "Bobto=x") << "no value makes a line of its own";
    EXPECT_EQ(told->to, "");

    // The telephone's own answer to the copy goes back as the answer to its first INFO, so "busy"
    // makes the whole round and ends in the callback.
    server.send_back(sent, server.answer_to(sent, 200).with_body("application/paired-telephone", heard.body));
    for (int tries = 0; tries < 100 && !answer; ++tries) phone.hears("nothing", std::chrono::milliseconds(20));
    EXPECT_EQ(answer, PartnerAnswer::busy);
}

// A wrong number or a wrong sender's address is 403, a word that isn't known is 400, and a message
// meant for another telephone is 480. None of them may reach the handler.
TEST_F(Partner, IsNobodyElse) {
    const std::string lines = "message=hang-up\r\ncall=7\r\nfrom=abcd\r\n";
    server.send(from("1002", lines), phone.address);
    server.expect("403");
    stranger.send(from("1001", lines), phone.address);
    stranger.expect("403");
    server.send(from("1001", "message=explode\r\n"), phone.address);
    server.expect("400");
    server.send(from("1001", lines + "to=another\r\n"), phone.address);
    server.expect("480");
    EXPECT_FALSE(told);
}

}  // namespace zan::test
