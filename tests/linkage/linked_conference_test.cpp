// A conference of a user with a PC and a desk phone: one asks for it, the other speaks in it.
#include <gtest/gtest.h>

#include <thread>

#include "linkage/user.h"
#include "support/conference_server.h"
#include "support/foreign_exchange.h"
#include "support/recorded_tone.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// The tone that bob hears tells which of the two microphones is in the conference.
constexpr int phone_tone = 880, pc_tone = 440;

// Everything is started in the order in which it is needed and, as the members stand in the same
// order, destroyed the other way round. The exchange and the conference server are given the same
// address, own_address(5), and a change must be made in both places. Pairing comes last, when both
// telephones are logged in.
class LinkedConference : public testing::Test {
protected:
    void SetUp() override {
        if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
        kamailio_.emplace(exchange_, "MD5", own_address(5));
        bob_.emplace("1002", exchange_, own_address(3));
        ASSERT_TRUE(bob_->says("200 OK"));
        phone_.emplace(Kind::desk_phone, exchange_, phone_tone);
        pc_.emplace(Kind::pc, exchange_, pc_tone);
        server_.emplace(exchange_, own_address(5));
        pc_->does("pair");
        ASSERT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_START));
    }

    // Looks up to 50 times, 100 ms apart, and ends at the first look that finds the tone, so a
    // conference may take some 5 s until it is heard.
    bool bob_hears(int hertz) const {
        for (int tries = 0; tries < 50; ++tries) {
            std::this_thread::sleep_for(100ms);
            if (tone_at_the_end(bob_->recording(), hertz) > 500) return true;
        }
        return false;
    }

    const std::string exchange_ = own_address(2);
    std::optional<ForeignExchange> kamailio_;
    std::optional<ForeignPhone> bob_;
    std::optional<SecondUser> phone_;
    std::optional<User> pc_;
    std::optional<ConferenceServer> server_;
};

// The two who talk are the phone and bob. The PC takes no part with its voice, yet the server
// knows it as the one that steers, so its hold, resume and end must reach the phone's side of the
// conference.
TEST_F(LinkedConference, OfThePcIsHeardAtThePhone) {
    ASSERT_EQ(pc_->does("conference 1002"), "0");
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_TO_UI_JOINT_CONFCREATE));
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    EXPECT_TRUE(bob_hears(phone_tone));
    EXPECT_EQ(server_->talking(), 2) << "the PC itself stays out";
    EXPECT_EQ(line_in(server_->request("241"), "attendee-eid"), "1001pc") << "and steers it";

    EXPECT_EQ(pc_->does("hold"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_HOLD));
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_SERVERCONF_HOLD_SUCESS));
    EXPECT_EQ(pc_->does("resume"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_UNHOLD));

    EXPECT_EQ(pc_->does("end"), "0");
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_EQ(phone_->does("calls"), "");
    EXPECT_EQ(pc_->does("calls"), "");
}

TEST_F(LinkedConference, IsCreatedByThePcWhenThePhoneWantsOne) {
    ASSERT_EQ(phone_->does("conference 1002"), "0");
    // The PC has to be listened to first. Its user lives in this process and creates the
    // conference from within hears, when he finds the phone's wish among the events. Asking the
    // phone first would leave that wish lying.
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    EXPECT_TRUE(bob_hears(phone_tone));
}

// Nobody makes the conference here: the users ignore the event, and "fail" lets the phone report
// the result 1, which has to arrive at the PC.
TEST_F(LinkedConference, CanBeMadeOfThePhonesCallOrFail) {
    ASSERT_EQ(phone_->does("call 1002"), "0");
    ASSERT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED));
    EXPECT_EQ(pc_->does("meet"), "0");
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_TO_UP_JOINT_TO_CONF));
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UP_JOINT_TO_CONF));
    EXPECT_EQ(phone_->does("fail"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_CONF_RESULT));
}

// The server calls the phone alone, so whatever the PC knows of this conference has come to it by
// way of the pairing.
TEST_F(LinkedConference, OfOthersIsKnownToThePcWhenThePhoneJoins) {
    server_->kind = "00000100";
    server_->calls("1001");
    ASSERT_TRUE(phone_->hears(CALL_E_EVT_SERVERCONF_INCOMING));
    EXPECT_EQ(phone_->does("answer"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_JOINMSCONF));

    // Addressed to 1001, with the server's own name as call-id, which ties the subject to this
    // conference.
    server_->tells("1001",
                   "service-type=1\r\ncmd-type=292\r\nauthkey=k\r\nsbj=plans\r\ncall-id=" + server_->name + "\r\n");
    ASSERT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_SUBJECT)) << "what the server says of the conference";
    EXPECT_EQ(line_in(server_->request("286"), "linkagedesktop"), "1001pc") << "who may see it, too";
    server_->calls_chairman = server_->announces = false;
    EXPECT_EQ(pc_->does("data"), "0");
    EXPECT_EQ(line_in(server_->request("241"), "service-type"), "3") << "the phone asks for them";

    // Unlinking ends the conference for the PC only; the phone stays in it. After linking again
    // the PC must be able to end it for both, which the last lines check.
    EXPECT_EQ(phone_->does("link 0"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_ENDED)) << "for the PC it is a call";
    EXPECT_EQ(phone_->does("link 1"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_REFER_RESULT));

    EXPECT_EQ(pc_->does("end"), "0");
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_EQ(pc_->does("calls"), "");
}

}  // namespace
}  // namespace zan::test
