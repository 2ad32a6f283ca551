// Conferences that are there already: the PC knows how to get in, the phone speaks in them.
#include <gtest/gtest.h>

#include "common/bytes_of.h"
#include "linkage/desk.h"
#include "messages/message_sending.h"
#include "support/sip_phone.h"

namespace zan::test {
namespace {

// Puts a paired desk phone and PC on a SIP exchange and lets a SipPhone play the conference
// server. A test names a room, through the PC or through a message such as another program would
// send, and lets_in then checks and answers the INVITE that arrives for it. Afterwards the events
// on both telephones show who was told what. The pairing made in SetUp comes first, since each
// test has one telephone act for the other.
constexpr char conference_lines[] = "application/conference-control";

class BookedConference : public testing::Test {
protected:
    void SetUp() override {
        // GTEST_SKIP returns from SetUp, and the test body isn't run then either, so nobody
        // touches the optionals that are still empty.
        if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
        kamailio_.emplace(exchange_, "MD5", own_address(5));
        phone_.emplace(Kind::desk_phone, exchange_, phone_tone);
        pc_.emplace(Kind::pc, exchange_, pc_tone);
        room_.emplace(own_address(5));
        pc_->does("pair");
        // ASSERT, since nothing below makes sense without the pairing: a fatal failure in SetUp
        // keeps the test body from running.
        ASSERT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_START));
        EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_PEER_CAPS_REPORT)) << "what the phone can do";
    }

    // Somebody is let in who knows the way.
    SipLeg lets_in(const std::string& id) {
        // Checks are EXPECT here because ASSERT can't be used in a function that returns a value.
        // The password is fixed, so whatever a test enters has to lead to 1234.
        SipLeg guest = room_->rings();
        EXPECT_NE(guest.last_invite.body.find("<conferenceid>" + id + "</conferenceid>"), std::string::npos);
        EXPECT_NE(guest.last_invite.body.find("<password>1234</password>"), std::string::npos);
        // The answer is put together by hand because its Contact has to carry "isfocus", by which
        // SIP marks the far end as a conference. For room7 it is "<sip:room7@host:5060>;isfocus",
        // with the host of room_.
        SipText answer = room_->answer_to(guest.last_invite, 200);
        answer.set("Contact", "<sip:" + id + '@' + room_->host + ":5060>;isfocus");
        room_->send_back(guest.last_invite, answer.with_body("application/sdp", room_->description()));
        return guest;
    }

    const std::string exchange_ = own_address(2);
    // Optionals, so that nothing starts before SetUp knows that the exchange is installed. They go
    // in reverse order: the exchange is destroyed after the telephones that use it.
    std::optional<ForeignExchange> kamailio_;
    std::optional<SecondUser> phone_;
    std::optional<User> pc_;
    std::optional<SipPhone> room_;
};

TEST_F(BookedConference, IsEnteredByThePhoneWhenThePcCallsIt) {
    ASSERT_EQ(pc_->does("enter room7"), "0");
    SipLeg phone = lets_in("room7");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_JOINMSCONF)) << "it knows that this is a conference";
    EXPECT_EQ(phone_->does("calls"), "talks lunqorin");
    EXPECT_TRUE(room_->media.hears(10));

    // Its data are for the PC.
    phone.sends("INFO", conference_lines, "event=data\r\ndata=1\r\nconference=room7\r\npasscode=99\r\n");
    // The INFO went to the leg that the phone answers for, so hearing this at the PC shows that
    // the data were passed on across the pairing.
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_DATACONF_PARAM));
    EXPECT_EQ(pc_->does("end"), "0");
    // The PC ended it, but the hang-up has to arrive on the phone's leg.
    phone.is_hung_up_on();
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_ENDED));
}

TEST_F(BookedConference, IsWhatThePhoneGetsWhenItWantsOne) {
    // This only prepares the PC. That its choice was used is seen in lets_in, which looks for
    // room8 in the INVITE.
    pc_->does("choose room8");
    ASSERT_EQ(phone_->does("conference 1002"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_CREATE_CONFERENCE));
    const SipLeg phone = lets_in("room8");
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_JOINMSCONF));
}

// Another program on the PC steers the conferences.
TEST_F(BookedConference, IsEnteredByThePhoneWhenAnotherProgramHasBookedIt) {
    // Sent as raw bytes, so order and sizes of the members are the format of the message: 16 + 128
    // + 192 = 336 bytes of text, six numbers of 4 bytes up to 360, then the name up to 616. There
    // is no padding, since 336 is a multiple of 4.
    struct {
        char id[16], access_number[128], pass_code[192];
        uint32_t account, call_type, places_call, operation, asks_by_key, needs_hold;
        char name[256];
    } booked{"room9", "lunqorin", "1234", 0, 0, 1, 42, 0, 1, "Alice"};
    constexpr uint32_t operation = 10500, enter_booked = 10, sound = 1;
    send_message(CallMessage(operation, {enter_booked, 0, sound}, bytes_of(booked)), {"confctrl"}, {call_module});
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_TO_UI_JOINT_CONF_RESULT))
        << "there is a conference, should it have wanted one";
    lets_in("room9");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_JOINMSCONF));
}

TEST_F(BookedConference, TakesInAnotherCallOfThePhone) {
    ASSERT_EQ(phone_->does("call lunqorin"), "0");
    // The leg is kept because the REFER is compared with its Call-ID and the NOTIFY is sent on it.
    SipLeg friends = room_->takes_call();
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED));
    EXPECT_EQ(phone_->does("hold"), "0");
    friends.is_asked("recvonly");
    pc_->does("choose room8");
    ASSERT_EQ(phone_->does("conference 1002"), "0");
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_CREATE_CONFERENCE));
    const SipLeg phone = lets_in("room8");
    EXPECT_TRUE(phone_->hears(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_TO_UI_JOINT_JOINMSCONF));

    EXPECT_EQ(pc_->does("bring"), "0");
    const SipText refer = room_->expect("REFER");
    // The REFER must belong to the first call, not to the one with the conference: it is the
    // friends who are sent to room8.
    EXPECT_EQ(refer.header("Call-ID"), friends.call_id);
    EXPECT_EQ(refer.header("Refer-To"), "<tel:lunqorin;conference-id=room8>");
    // 202 only says that the REFER was understood. How it went comes in the NOTIFY, whose body
    // "SIP/2.0 200 OK" is the result, and the PC reports success from that.
    room_->reply(refer, 202, "Accepted");
    SipText notify = friends.request("NOTIFY");
    notify.add("Event", "refer").add("Subscription-State", "terminated;reason=noresource");
    friends.sends(notify.with_body("message/sipfrag;version=2.0", "SIP/2.0 200 OK\r\n"));
    EXPECT_TRUE(pc_->hears(CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS)) << "they are in";
}

}  // namespace
}  // namespace zan::test
