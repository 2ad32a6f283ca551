// Who may have this telephone call others: its server would take the calls for the user's, and he pays for them.
#include "platform/sip/calls/sending_on.h"

#include <gtest/gtest.h>

#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

// The telephone is registered at server, and the tests vary who is at the other end of a call and
// where he wants to send it on. The outcome is read from the answer to his REFER: 202 when it is
// taken, 603 when it is refused.
struct SendingOn : testing::Test {
    SipPhone server{own_address(2)};
    Telephone phone;
    // An address at the telephone's own server, so the user's line would make the call.
    const std::string expensive = "sip:0900@" + server.host;

    void SetUp() override {
        ASSERT_TRUE(phone.registers_at(server));
        // No user is asked here: each request goes straight to accept_transfer.
        phone.on_transfer = [](uint32_t connection) { return sip::accept_transfer(connection); };
    }
    // Sends a REFER within the call and returns the status of its answer. The angle brackets keep
    // a "?Replaces=" part inside the address.
    static std::string answer_to_refer(SipLeg& call, const std::string& target) {
        call.sends(call.request("REFER").add("Refer-To", '<' + target + '>'));
        // Other messages may come before the answer and are skipped. In "SIP/2.0 603 ..." the
        // status begins at index 8, after the version and a space. When nothing more comes within
        // patience the result is "none", which equals no status.
        while (const auto answer = call.phone->next(patience))
            if (answer->method() == "REFER") return answer->start.substr(8, 3);
        return "none";
    }
};

TEST_F(SendingOn, IsForThoseWhoPayThemselves) {
    // It begins with the @ so that a row can put any number before it and a port or transport
    // behind it, as in "sip:1002" + own + ":5099".
    const std::string own = '@' + server.host, at_evil = "sip:mallory@evil.example";
    const struct {
        bool calls_us;
        Sender entrance;
        std::string far_end, target;
        bool may;
    } all[] = {
        {true, Sender::server, at_evil, expensive, true},  // it ends every call itself
        {true, Sender::passed_on, "sip:1002" + own, expensive, true},
        {true, Sender::passed_on, "sip:1002" + own + ";transport=UDP", "sip:carol@partner.example", true},
        {true, Sender::passed_on, at_evil, expensive, false},
        {true, Sender::passed_on, at_evil, "tel:0900", false},
        {true, Sender::passed_on, at_evil, "sip:0900@another-name.of.the.server", false},
        {true, Sender::passed_on, at_evil, "sip:carol@evil.example", true},
        {true, Sender::passed_on, at_evil, "sip:carol@" + own_address(4), true},  // past the server
        // Who says so isn't asked for a password.
        {true, Sender::passed_on, "sip:1002" + own + ":5099", expensive, false},
        {true, Sender::passed_on, "sip:1002" + own + ":5099", expensive + ":5099", false},
        {true, Sender::passed_on, "sip:1002" + own + ";transport=tls", expensive, false},
        {true, Sender::passed_on, at_evil + ";transport=tls", "sip:0900@evil.example", false},
        {true, Sender::passed_on, "tel:1002", "tel:0900", false},
        {true, Sender::stranger, "sip:1002" + own, expensive, false},
        {false, Sender::server, "sip:1002" + own, expensive, true},
        {false, Sender::server, "tel:1002;phone-context=" + server.host, expensive, true},
        {false, Sender::server, at_evil, expensive, false},
        {false, Sender::server, at_evil, "sip:carol@evil.example", true},
    };
    // Each row gets a call of its own, so nothing is carried over from the row before.
    for (const auto& [calls_us, entrance, far_end, target, may] : all) {
        sip::Call call;
        call.line = sip::lines.data();
        call.incoming = calls_us;
        call.dialog = std::make_shared<sip::Dialog>(0);
        call.dialog->entrance = entrance;
        // The far end is written both here and into the From of the INVITE, so that a row needs no
        // set-up of its own for either direction of the call.
        call.called = far_end;
        sip::Message invite;
        invite.from.uri = sip::Uri::parse(far_end);
        call.message = std::make_shared<sip::Message>(invite);
        // The values have an order: whatever is at least past_server counts as permission, and the
        // table doesn't tell the higher ones apart. All rows share this line, so only the printed
        // addresses show which one failed.
        EXPECT_EQ(sip::sending_on(call, target) >= sip::SendingOn::past_server, may) << far_end << " to " << target;
    }
}

// The telephone calls mallory directly, not through its server. He tries both ways to send a call
// on: a redirection before he answers, then a REFER during a call.
TEST_F(SendingOn, IsntForStrangers) {
    SipPhone mallory(own_address(6));
    phone.call(mallory.address());
    const SipText invite = mallory.expect("INVITE");
    mallory.send_back(invite, mallory.answer_to(invite, 302).set("Contact", '<' + expensive + '>'));
    // The call ends with the 302 itself, so the address in Contact wasn't called.
    EXPECT_TRUE(phone.hears("ended 7001 302"));

    phone.call(mallory.address());
    SipLeg call = mallory.takes_call();
    ASSERT_TRUE(phone.hears("connected 7002"));
    EXPECT_EQ(answer_to_refer(call, expensive), "603");
    // The same man in the same call may name another machine: the target decides, too. It also
    // shows that a refused REFER doesn't end the call.
    EXPECT_EQ(answer_to_refer(call, "sip:carol@" + own_address(4)), "202");
}

// The server hands the ACK on as it is. With the proof in it he could call anybody in the user's name himself.
TEST_F(SendingOn, ProvesNoPasswordToWhomTheUserCalls) {
    phone.call("sip:mallory@evil.example", CallAim::uri);
    const SipText first = server.expect("INVITE");
    // The 407 makes the telephone send its INVITE again, this time with the proof.
    server.send_back(first, server.answer_to(first, 407).add("Proxy-Authenticate", "Digest realm=\"x\", nonce=\"1\""));
    const SipText invite = server.expect("INVITE");
    // Without this the missing proof in the ACK would show nothing: there might never have been
    // one.
    EXPECT_EQ(invite.count("Proxy-Authorization"), 1);
    // Contact makes mallory the target of the ACK, while Record-Route leads it through the server,
    // where the test can look at it.
    server.send_back(invite, server.answer_to(invite, 200)
                                 .add("Record-Route", "<sip:" + server.host + ";lr>")
                                 .set("Contact", "<sip:mallory@" + own_address(6) + '>')
                                 .with_body("application/sdp", server.description()));
    EXPECT_EQ(server.expect("ACK").count("Proxy-Authorization"), 0);
}

// People of other companies connect the user with somebody to whom they are talking. That costs nobody a new call.
TEST_F(SendingOn, BringsTheUserIntoACallThatThereIsAlready) {
    phone.call("sip:bob@partner.example", CallAim::uri);
    SipLeg call = server.takes_call();
    ASSERT_TRUE(phone.hears("connected 7001"));
    EXPECT_EQ(answer_to_refer(call, expensive), "603");
    // Only the Replaces part differs from the request refused above. Decoded, %3B is a semicolon
    // and %3D an equals sign, which gives "a;to-tag=b;from-tag=c", as expected in the INVITE
    // below.
    EXPECT_EQ(answer_to_refer(call, expensive + "?Replaces=a%3Bto-tag%3Db%3Bfrom-tag%3Dc"), "202");

    // The address is given without Replaces: the telephone must have kept that from the REFER.
    phone.call(expensive, CallAim::attended_transfer);
    const SipText invite = server.expect("INVITE");
    EXPECT_EQ(invite.header("Replaces"), "a;to-tag=b;from-tag=c");
    // Whoever can't replace a call must then refuse this one, instead of beginning a new call that
    // costs money.
    EXPECT_EQ(invite.header("Require"), "replaces");
    // The call before has used up the request, so the same address no longer begins one.
    EXPECT_EQ(phone.call(expensive, CallAim::attended_transfer), 0u) << "nobody has asked for it";
}

// Other telephones name the colleague's own, which may listen for its server alone.
TEST_F(SendingOn, ReachesAColleaguesTelephoneByWayOfTheServer) {
    phone.call("1002");
    SipLeg call = server.takes_call();
    ASSERT_TRUE(phone.hears("connected 7001"));
    // Neither the host nor the port is the server's.
    const std::string colleague = "sip:1003@" + own_address(4) + ":37237";
    EXPECT_EQ(answer_to_refer(call, colleague + "?Replaces=a%3Bto-tag%3Db%3Bfrom-tag%3Dc"), "202");

    phone.call(colleague, CallAim::attended_transfer);
    const SipText invite = server.expect("INVITE");
    // The request names the colleague's telephone with its port, yet it arrives at the server:
    // where it is sent and whom it names are two things.
    EXPECT_EQ(invite.start, "INVITE " + colleague + " SIP/2.0");
    EXPECT_EQ(invite.header("Replaces"), "a;to-tag=b;from-tag=c");
    EXPECT_EQ(invite.count("Require"), 0) << "a telephone that can't replace calls would refuse it, and needn't";
}

// It has an address in each of two networks, and the colleague is in the other one.
TEST_F(SendingOn, ReachesColleaguesWhoseServerHasAnotherAddressForThem) {
    phone.call("1002");
    SipLeg call = server.takes_call();
    ASSERT_TRUE(phone.hears("connected 7001"));
    // The telephone knows its server as own_address(2); the other end calls it own_address(4).
    const std::string its_server = '@' + own_address(4), colleague = "sip:1003" + its_server;
    // Built by hand because answer_to_refer adds no Referred-By. That header puts the caller,
    // 1002, at the same host as the target.
    call.sends(call.request("REFER")
                   .add("Refer-To", '<' + colleague + '>')
                   .add("Referred-By", "<sip:1002" + its_server + '>'));
    server.expect("202");

    phone.call(colleague, CallAim::blind_transfer);
    // Again the address stays as it was given, while the INVITE goes to the server that the
    // telephone knows.
    EXPECT_EQ(server.expect("INVITE").start, "INVITE " + colleague + " SIP/2.0");
}

}  // namespace zan::test
