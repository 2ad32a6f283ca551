// Who gets to see that the user's password is known, and how it is proven.
#include <gtest/gtest.h>

#include "platform/crypto/crypto.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

struct Password : testing::Test {
    Telephone alice;
    SipPhone server{own_address(2)}, mallory{own_address(6)};

    void SetUp() override { ASSERT_TRUE(alice.registers_at(server)); }

    // The call of `caller`, which alice takes and puts on hold.
    SipText hold_in_call_of(SipPhone& caller) {
        // The second INVITE that the hold causes is returned unanswered, so that the test can ask
        // for the password in reply to it.
        SipLeg call = caller.begins_call("sip:1001@" + alice.address, alice.address);
        // The number is reckoned before the call is announced; once the event has been heard,
        // last_call itself is that number.
        EXPECT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        sip::answer_connection(alice.connection, alice.last_call);
        caller.is_answered(call);
        EXPECT_TRUE(alice.hears("connected " + std::to_string(alice.last_call)));
        alice.offer.streams[0].direction = send_only;
        sip::set_offered_capabilities(alice.connection, alice.offer, false);
        sip::modify_connection(alice.connection, CallChange::hold);
        return caller.expect("INVITE");
    }

    // Alice takes the call, and hangs up.
    void is_called_once(SipPhone& caller, SipText invite) {
        const std::string call = std::to_string(alice.last_call + 1);
        caller.send(invite.with_body("application/sdp", caller.description()), alice.address);
        ASSERT_TRUE(alice.hears("incoming_call " + call));
        sip::answer_connection(alice.connection, alice.last_call);
        const SipText answer = caller.expect("200");
        SipText confirmation = caller.request("ACK", "sip:1001@" + alice.address);
        // An ACK belongs to the call by the same From, To and Call-ID as the 200; To has the tag
        // that alice added, which the invitation didn't have yet.
        for (const char* header : {"From", "To", "Call-ID"}) confirmation.set(header, answer.header(header));
        // stoul stops at the first character that is no digit, so "1 INVITE" becomes "1 ACK": the
        // number of the INVITE with the method of its own that the standard wants.
        confirmation.set("CSeq", std::to_string(std::stoul(answer.header("CSeq"))) + " ACK");
        caller.send(confirmation, alice.address);
        // This makes alice send a BYE, which the callers wait for. Contact and Record-Route of the
        // invitation decide where it goes.
        sip::hang_up(alice.connection, 0);
    }
};

namespace {

// A proxy asks with 407 and an end with 401, each in a header of its own. The nonce hangs on the
// realm alone, as "of-near" for "near", so asking twice in one realm repeats the nonce, and the
// count of its uses has to go up.
void asks_for_password(SipPeer& peer, const SipText& request, int status, const std::string& realm,
                       const std::string& more = "") {
    SipText answer = peer.answer_to(request, status, "Who are you?");
    answer.add(status == 407 ? "Proxy-Authenticate" : "WWW-Authenticate",
               "Digest realm=\"" + realm + "\", nonce=\"of-" + realm + "\", qop=\"auth\"" + more);
    peer.send_back(request, answer);
}

// Digests are compared as text, and the standard writes them in small letters.
std::string sha256(const std::string& text) {
    return crypto::hex(crypto::digest(crypto::Digest::sha256, crypto::bytes(text)), crypto::Letters::lower);
}

}  // namespace

// He could pass on a question of the server, and place calls on the user's account with the answer.
TEST_F(Password, IsNotProvenToAStranger) {
    // He names the realm of alice's own server, so the realm can't be what tells her that he is a
    // stranger. An answer to him would show as another INVITE with a proof.
    for (const int status : {401, 407}) {
        asks_for_password(mallory, hold_in_call_of(mallory), status, server.host);
        EXPECT_TRUE(mallory.hears_nothing_of("INVITE", 300ms)) << status;
    }
}

// His Contact is an expensive number at the user's server.
TEST_F(Password, IsNotProvenWhereAStrangerSendsUs) {
    SipText invite = mallory.request("INVITE", "sip:1001@" + alice.address);
    is_called_once(mallory, invite.set("Contact", "<sip:0900@" + server.host + ">"));
    // The BYE goes to the Contact, which is the server's address. So the right server asks in the
    // right realm, and still no second BYE with a proof may follow.
    asks_for_password(server, server.expect("BYE"), 407, server.host);
    EXPECT_TRUE(server.hears_nothing_of("BYE", 300ms));
}

// The server passes him on, and what he answers. He asks the question that the server has asked him.
TEST_F(Password, IsNotProvenBehindTheServer) {
    // Each sign alone must be enough to show that somebody stands behind the server: a second Via,
    // a route that the server has put in, or a Contact at another address.
    const std::pair<const char*, std::string> signs[] = {
        {"Via", "SIP/2.0/UDP " + mallory.host + ";branch=z9hG4bK1"},
        {"Record-Route", '<' + std::string("sip:") + server.host + ";lr>"},
        {"Contact", "<sip:mallory@" + mallory.host + ">"},
    };
    for (const auto& [header, value] : signs) {
        SipText invite = server.request("INVITE", "sip:1001@" + alice.address);
        is_called_once(server,
                       std::string(header) == "Contact" ? invite.set(header, value) : invite.add(header, value));
        // With a foreign Contact the BYE goes straight to mallory; with the other two signs the
        // server gets it.
        SipPhone& next = std::string(header) == "Contact" ? mallory : server;
        asks_for_password(next, next.expect("BYE"), 407, server.host);
        EXPECT_TRUE(next.hears_nothing_of("BYE", 300ms)) << header;
    }
}

// In a call with the server itself the first question is answered, as it has the server's realm.
// The second differs in the realm alone and must stay without a third INVITE.
TEST_F(Password, IsProvenInACallOnlyForTheRealmOfTheServer) {
    const SipText hold = hold_in_call_of(server);
    asks_for_password(server, hold, 407, server.host);
    const SipText second = server.expect("INVITE");
    EXPECT_EQ(value_in(second.header("Proxy-Authorization"), "realm"), server.host);
    asks_for_password(server, second, 407, "stranger");  // who stands behind the server
    EXPECT_TRUE(server.hears_nothing_of("INVITE", 300ms));
}

// Whom alice calls can ask in the server's name too, with a question that the server has asked him.
TEST_F(Password, IsProvenOnceToAServerThatHandsTheCallOn) {
    // After one proof a second question in the same realm gets nothing, whether it comes as 401 or
    // says that the nonce was stale, which would otherwise be a reason to try again. A REGISTER is
    // treated differently, see IsProvenToEachServerThatRegisters.
    const std::pair<int, const char*> second_questions[] = {{401, ""}, {407, ", stale=true"}};
    for (const auto& [status, more] : second_questions) {
        alice.call("1002");
        asks_for_password(server, server.expect("INVITE"), 407, server.host);
        asks_for_password(server, server.expect("INVITE"), status, server.host, more);
        EXPECT_TRUE(server.hears_nothing_of("INVITE", 300ms)) << status;
    }
}

// He has been sent on to a domain of others, who ask after the server, and would guess the password from the proof.
TEST_F(Password, IsNotProvenInARealmThatTheServerDidNotName) {
    // The rule has to hold both for a realm that is a mere word and for one that equals the
    // server's address.
    for (const std::string& of_server : {std::string("calls"), server.host}) {
        alice.call("1002");
        asks_for_password(server, server.expect("INVITE"), 407, of_server);
        const SipText proven = server.expect("INVITE");
        EXPECT_EQ(value_in(proven.header("Proxy-Authorization"), "realm"), of_server);
        // After the 302 the new INVITE still goes by way of the server. There the known realm is
        // proven once more, and the new realm "evil" isn't.
        server.send_back(proven, server.answer_to(proven, 302).set("Contact", "<sip:mallory@evil.example>"));
        asks_for_password(server, server.expect("INVITE"), 407, of_server);
        asks_for_password(server, server.expect("INVITE"), 407, "evil");
        EXPECT_TRUE(server.hears_nothing_of("INVITE", 300ms)) << of_server;
    }
}

// A proxy before the registrar may have the same realm, and have forgotten its question.
TEST_F(Password, IsProvenToEachServerThatRegisters) {
    const SipAccount account = alice.account("1003", {server.host});
    sip::set_account(1, &account, false);
    sip::register_line(1);
    asks_for_password(server, server.expect("REGISTER"), 407, "example.org");
    asks_for_password(server, server.expect("REGISTER"), 401, "example.org");
    // The stale question must lead to a new proof for the proxy that replaces the former one,
    // while the proof for the registrar stays. Hence one header of each kind in the last REGISTER,
    // not two for the proxy.
    asks_for_password(server, server.expect("REGISTER"), 407, "example.org", ", stale=true");
    const SipText proven = server.expect("REGISTER");
    EXPECT_EQ(proven.count("Proxy-Authorization"), 1);
    EXPECT_EQ(proven.count("Authorization"), 1);
}

TEST_F(Password, IsProvenToEachProxyOnTheWay) {
    const SipAccount account = alice.account("1003", {server.host});
    sip::set_account(1, &account, false);
    sip::register_line(1);
    asks_for_password(server, server.expect("REGISTER"), 407, "near");
    asks_for_password(server, server.expect("REGISTER"), 407, "far");
    server.expect("REGISTER");

    alice.call("1002", CallAim::normal, 1);
    asks_for_password(server, server.expect("INVITE"), 407, "near");
    const SipText second = server.expect("INVITE");
    EXPECT_EQ(second.count("Proxy-Authorization"), 1);
    asks_for_password(server, second, 407, "far");
    const SipText third = server.expect("INVITE");
    const auto proofs = third.all("Proxy-Authorization");
    // The second INVITE proves "near" for the first time and the third proves it again, so its
    // count is 2, while "far" is new there and has 1. The REGISTERs used the same nonces, but the
    // call counts for itself.
    ASSERT_EQ(proofs.size(), 2u);
    EXPECT_EQ(value_in(proofs[0], "realm") + value_in(proofs[1], "realm"), "nearfar");
    EXPECT_EQ(value_in(proofs[0], "nc"), "00000002");  // a number that comes again is taken for a replay
    EXPECT_EQ(value_in(proofs[1], "nc"), "00000001");
    server.send_back(third, server.answer_to(third, 200).with_body("application/sdp", server.description()));
    // The ACK to a 200 can't be asked for a password, as it has no answer. So it must carry the
    // proofs of the INVITE unchanged, counts included.
    EXPECT_EQ(server.expect("ACK").all("Proxy-Authorization"), proofs);
}

// No register_line here: the server has had no chance to name its realm, and "example.org" isn't
// its address either. The first question to the call is answered all the same.
TEST_F(Password, IsProvenToTheServerOfALineThatIsNotRegistered) {
    const SipAccount account = alice.account("1003", {server.host});
    sip::set_account(1, &account, false);
    alice.call("1002", CallAim::normal, 1);
    asks_for_password(server, server.expect("INVITE"), 407, "example.org");
    EXPECT_EQ(value_in(server.expect("INVITE").header("Proxy-Authorization"), "realm"), "example.org");
}

// The server couldn't hand his goodbye on at first, and the line belongs to another user by now.
TEST_F(Password, IsProvenByWhoHasHungUpHoweverLate) {
    alice.call("1002");
    server.takes_call();
    ASSERT_TRUE(alice.hears("connected 7001"));
    sip::hang_up(alice.connection);
    server.reply(server.expect("BYE"), 503, "");
    alice.settle();
    alice.work();
    const SipAccount next = alice.account("1009", {server.host});
    sip::set_account(0, &next, false);
    alice.pass(3s);
    asks_for_password(server, server.expect("BYE"), 407, server.host);
    // The proof must name 1001, who had the call. The account that the line has now would end
    // nobody's call.
    EXPECT_EQ(value_in(server.expect("BYE").header("Proxy-Authorization"), "username"), "1001");
}

TEST_F(Password, IsProvenByTheBestDigestThatBothKnow) {
    SipAccount account = alice.account("1003", {server.host});
    sip::set_account(1, &account, false);
    sip::register_line(1);
    const SipText first = server.expect("REGISTER");
    SipText answer = server.answer_to(first, 401, "Unauthorized");
    // The order is the server's, best first. The telephone passes over SHA-512-256 and takes
    // SHA-256; MD5, though known widely, comes after it.
    for (const char* algorithm : {"SHA-512-256", "SHA-256", "MD5"})
        answer.add("WWW-Authenticate",
                   std::string("Digest realm=\"example.org\", nonce=\"1\", qop=\"auth,auth-int\", ") +
                       "algorithm=" + algorithm);
    server.send_back(first, answer);

    const SipText second = server.expect("REGISTER");
    // Three questions in one answer are a choice, so one proof comes back and not three.
    ASSERT_EQ(second.count("Authorization"), 1);
    const std::string proof = second.header("Authorization");
    EXPECT_EQ(value_in(proof, "algorithm"), "SHA-256");
    // This reckons the proof independently, as the standard has it: the digest of user, realm and
    // password, then nonce, count, cnonce and "auth", then the digest of method and address. The
    // cnonce is the telephone's own choice and has to be read from its header. "auth" is what it
    // takes from "auth,auth-int".
    EXPECT_EQ(value_in(proof, "response"),
              sha256(sha256("1003:example.org:secret") + ":1:00000001:" + value_in(proof, "cnonce") +
                     ":auth:" + sha256("REGISTER:" + second.uri())));
}

}  // namespace zan::test
