// Requests in a call go where the other side and the servers between want them.
#include <gtest/gtest.h>

#include "support/sip_phone.h"
#include "support/telephone.h"
#include "support/tls_door.h"

namespace zan::test {

struct Route : testing::Test {
    Telephone alice;
    SipPhone bob;

    void SetUp() override {
        const SipAccount account = alice.account("1001", {});
        sip::set_account(0, &account, false);
    }

    // Bob calls, alice answers and hangs up.
    void have_a_call(SipText invite) {
        bob.send(invite.with_body("application/sdp", bob.description()), alice.address);
        ASSERT_TRUE(alice.hears("incoming_call 7001"));
        sip::answer_connection(alice.connection, 7001);
        // Bob needs his side of the call to confirm the answer. He is the caller, so his own
        // address is the whole From of the INVITE.
        SipLeg call;
        call.phone = &bob;
        call.call_id = invite.header("Call-ID");
        call.local = invite.header("From");
        call.sequence = 1;
        call.host = alice.address;
        bob.is_answered(call);
        ASSERT_TRUE(alice.hears("connected 7001"));
        sip::hang_up(alice.connection, 0);
    }
    SipText invite() const { return bob.request("INVITE", "sip:1001@" + alice.address); }
};

TEST_F(Route, LeadsThroughAnOldServerToo) {
    SipPeer old(own_address(4));
    // The first station has no lr, so it wants its own address in the request line. The BYE names
    // it there, the rest of the route follows, and bob's Contact moves to the end of Route.
    have_a_call(invite().add("Record-Route", "<sip:" + old.host + ">").add("Record-Route", "<sip:far.example;lr>"));
    const SipText bye = old.expect("BYE");
    EXPECT_EQ(bye.uri(), "sip:" + old.host);
    EXPECT_EQ(bye.all("Route"), (std::vector<std::string>{"<sip:far.example;lr>", "<sip:peer@" + bob.host + ":5060>"}));
}

// Several stations in one line of the answer: the last one is the nearest.
TEST_F(Route, LeadsToTheNearestStationOfAnAnswer) {
    SipPeer near(own_address(4));
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    // Alice is the caller here and reads the list backwards: far, near becomes near, far.
    SipText answer = bob.answer_to(invite, 200).add("Record-Route", "<sip:far.example;lr>, <sip:" + near.host + ";lr>");
    bob.send_back(invite, answer.with_body("application/sdp", bob.description()));
    EXPECT_EQ(near.expect("ACK").all("Route"),
              (std::vector<std::string>{"<sip:" + near.host + ";lr>", "<sip:far.example;lr>"}));
}

TEST_F(Route, IsByTlsWhenTheFarEndWantsIt) {
    const Certificates certificates(bob.host);
    TlsDoor door(bob.host, certificates.server);
    sip::set_tls_root_certificate(certificates.authority.c_str());
    alice.settle();
    // Only the Contact asks for TLS, so the BYE has to open the first connection to the door.
    have_a_call(invite().set("Contact", "<sip:bob@" + bob.host + ";transport=tls>"));
    EXPECT_EQ(bob.expect("BYE").uri(), "sip:bob@" + bob.host + ";transport=tls");
    EXPECT_EQ(door.opened, 1);
}

// Call centres send the data of their customer along.
TEST_F(Route, IsOpenToLongNumbersInHeaders) {
    have_a_call(invite().add("User-to-User", "00" + std::string(200, '3') + ";encoding=hex"));
    bob.expect("BYE");
}

}  // namespace zan::test
