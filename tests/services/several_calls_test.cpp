// People with two calls at a time: the telephone at the other end sees what happens, the client is told.

#include <gtest/gtest.h>

#include <cstdlib>

#include "calls/call_record.h"
#include "calls/find_call.h"
#include "calls/media/media_notices.h"
#include "common/text.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/service_rights.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

class SeveralCalls : public testing::Test {
protected:
    SeveralCalls() {
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        alice_.emplace();
        EXPECT_TRUE(alice_->registers_at(others_, "1000"));
    }

    struct Talk {
        uint32_t call = 0;
        SipLeg leg;
    };

    Talk talk_to(const char* number) {
        Talk talk;
        EXPECT_EQ(zan_call_start_call(&talk.call, 0, number), 0U);
        talk.leg = others_.takes_call();
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, talk.call));
        return talk;
    }

    // The second one is live, the first one held.
    std::pair<Talk, Talk> two_talks() {
        Talk first = talk_to("2000"), second;
        EXPECT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
        first.leg.is_asked("recvonly");
        second.leg = others_.takes_call();
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
        return {first, second};
    }

    bool hears(uint32_t event, uint32_t call) {
        const auto heard = alice_->next(event);
        return heard && heard->p1 == call;
    }

    static uint32_t state_of(uint32_t call) {
        CALL_S_CALL_INFO info{};
        return zan_call_get_call_info(call, 0, &info) == 0 ? info.stCallStateInfo.enCallState : 99;
    }

    // Its far end, or somebody to whom that one has told of the call, calls anew.
    SipLeg takes_place_of(const SipLeg& leg) {
        return others_.begins_call(
            "sip:1000@" + alice_->address, alice_->address, 5060, others_.description(),
            leg.call_id + ";to-tag=" + value_in(leg.remote, "tag") + ";from-tag=" + value_in(leg.local, "tag"));
    }
    static void confirms(SipLeg leg, const SipText& answer) {
        leg.remote = answer.header("To");
        leg.target = uri_in(answer.header("Contact"));
        leg.confirms(answer);
    }

    void refuse(const SipText& invite, int status) {
        others_.reply(invite, status, "Refused");
        others_.expect("ACK");
    }

    void agree(const SipText& invite) {
        others_.send_back(invite, others_.answer_to(invite, 200).with_body("application/sdp", others_.description()));
        others_.expect("ACK");
    }

    // He takes his time to answer it.
    SipText thinks_about_a_change() {
        const SipText invite = others_.expect("INVITE");
        others_.reply(invite, 100, "Trying");
        return invite;
    }
    // With an unanswered hold; then others can be steered.
    static void patience_ends() {
        timers::advance(3s);
        on_call_thread([] {});
    }

    void tell_transfer_result(SipLeg& leg, const std::string& status,
                              const std::string& state = "terminated;reason=noresource") {
        SipText notify = leg.request("NOTIFY");
        notify.add("Event", "refer").add("Subscription-State", state);
        leg.sends(notify.with_body("message/sipfrag;version=2.0", "SIP/2.0 " + status + "\r\n"));
    }

    // The first one is asked to take the second one's place, and only says that it tries.
    std::pair<Talk, Talk> transfer_under_way() {
        auto [first, second] = two_talks();
        EXPECT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
        second.leg.is_asked("recvonly");
        others_.reply(others_.expect("REFER"), 202, "Accepted");
        tell_transfer_result(first.leg, "100 Trying", "active;expires=60");
        return {first, second};
    }

    // What is told of transfers until a call is gone.
    std::vector<uint32_t> transfer_results() {
        std::vector<uint32_t> results;
        for (const Event& event : alice_->all_until(CALL_E_EVT_CALL_DESTROY))
            if ((event.id >= CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS && event.id <= CALL_E_EVT_CALL_ATD_TRANSFER_FAILED) ||
                event.id == CALL_E_EVT_CALL_CALLPARK_SUCCESS || event.id == CALL_E_EVT_CALL_CALLPARK_FAILED)
                results.push_back(event.id);
        return results;
    }

    SipPhone others_;
    std::optional<Client> alice_;
};

TEST_F(SeveralCalls, TheFirstIsHeldBeforeTheSecondGoesOut) {
    Talk first = talk_to("2000");
    uint32_t second = 0;
    ASSERT_EQ(zan_call_start_call(&second, 0, "3000"), 0U);

    const SipText hold = others_.expect("INVITE");
    EXPECT_EQ(hold.header("Call-ID"), first.leg.call_id);
    EXPECT_NE(hold.body.find("a=sendonly"), std::string::npos);
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms));
    EXPECT_EQ(zan_call_hold_call(first.call),
              uint32_t{CALL_E_ERR_SERVICE_RUNNING});  // and others are answered meanwhile

    others_.send_back(hold, others_.answer_to(hold, 200).with_body("application/sdp", others_.description("recvonly")));
    others_.expect("ACK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
    EXPECT_NE(others_.takes_call().call_id, first.leg.call_id);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second));
}

TEST_F(SeveralCalls, ARefusedHoldGivesUpTheNewCallOnly) {
    Talk first = talk_to("2000");
    uint32_t second = 0;
    ASSERT_EQ(zan_call_start_call(&second, 0, "3000"), 0U);
    refuse(others_.expect("INVITE"), 488);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_FAILED, first.call));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ENDED, second));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_LIVE});
    EXPECT_TRUE(others_.media.hears(5));
}

TEST_F(SeveralCalls, ACallForHelpWaitsForNobody) {
    enum { refuses, refuses_later, says_nothing };
    for (const int other : {refuses, refuses_later, says_nothing}) {
        SCOPED_TRACE(other);
        Talk first = talk_to("2000"), help;
        SipText hold;
        if (other == refuses_later) {
            ASSERT_EQ(zan_call_hold_call(first.call), 0U);  // and no answer comes
            hold = others_.expect("INVITE");
        }
        ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help.call), 0U);
        ASSERT_EQ(zan_call_emergency_call(help.call, "112"), 0U);
        const SipText invite = others_.expect("INVITE");
        EXPECT_EQ(invite.uri(), "sip:112@" + others_.host);
        if (other != refuses_later) hold = others_.expect("INVITE");

        // Nor does it make room for those whom the far end would like to see there.
        first.leg.sends(first.leg.request("REFER").add("Refer-To", "<sip:4000@" + others_.host + '>'));
        EXPECT_TRUE(others_.hears_nothing_of("CANCEL", 200ms));

        if (other != says_nothing) {
            refuse(hold, 488);
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
            EXPECT_FALSE(others_.media.hears_a_voice());
        }
        help.leg = others_.called_by(invite);
        others_.answers(help.leg);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, help.call));
        help.leg.hangs_up();
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        if (other != says_nothing) {
            ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, first.call));
            EXPECT_TRUE(others_.media.hears_a_voice());
        }
        first.leg.hangs_up();
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

// Whoever needs help types the number as any other, whichever function his client has for that.
TEST_F(SeveralCalls, AnEmergencyNumberIsCalledForHelpHoweverItIsDialled) {
    constexpr uint32_t with_sound = 0, with_pictures = 1;
    const std::pair<const char*, uint32_t (*)(uint32_t*)> ways[] = {
        {"as any number", [](uint32_t* call) { return zan_call_start_call(call, with_pictures, "112"); }},
        {"without his own number", [](uint32_t* call) { return zan_call_anonymous_call(call, "112"); }},
        {"in a call made before",
         [](uint32_t* call) {
             const uint32_t refused = zan_call_create_callid(0, 0, 0, call);
             return refused ? refused : zan_call_start_call_bycallid(*call, with_sound, "112");
         }},
        {"from his desk",
         [](uint32_t* call) {
             call_s_call_params wish{};
             copy_text(wish.telnum2, "112");
             const uint32_t refused = zan_call_start_call_ex(&wish);
             *call = wish.callid;
             return refused;
         }},
    };
    for (const auto& [name, dial] : ways) {
        SCOPED_TRACE(name);
        Talk first = talk_to("2000"), help;
        ASSERT_EQ(dial(&help.call), 0U);
        const SipText invite = others_.expect("INVITE");
        EXPECT_EQ(invite.uri(), "sip:112@" + others_.host) << "the far end of his call isn't waited for";
        EXPECT_TRUE(invite.header("Privacy").empty()) << "who sends help must be able to call back";
        refuse(others_.expect("INVITE"), 488);
        help.leg = others_.called_by(invite);
        others_.answers(help.leg);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, help.call));
        for (SipLeg* leg : {&help.leg, &first.leg}) {
            leg->hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
    }
}

TEST_F(SeveralCalls, ACallThatEndsWhileItIsBeingHeldMakesRoomToo) {
    Talk first = talk_to("2000");
    uint32_t second = 0;
    ASSERT_EQ(zan_call_start_call(&second, 0, "3000"), 0U);
    others_.expect("INVITE");
    first.leg.hangs_up();
    others_.takes_call();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second));
}

TEST_F(SeveralCalls, GoingBackToTheFirstHoldsTheSecond) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
    EXPECT_EQ(second.leg.is_asked("recvonly").header("Call-ID"), second.leg.call_id);
    EXPECT_EQ(first.leg.is_asked().header("Call-ID"), first.leg.call_id);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, first.call));
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, AHeldCallSurvivesWhenTheOtherCantBeHeld) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
    refuse(others_.expect("INVITE"), 488);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_FAILED, first.call));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(SeveralCalls, AnsweringAnotherHoldsTheFirst) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    Talk first = talk_to("2000");
    SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(incoming);
    ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
    first.leg.is_asked("recvonly");
    others_.is_answered(caller);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, incoming->p1));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, OfTwoThatAreAnsweredAtOnceOneWaits) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    Talk first, second;
    for (Talk* talk : {&first, &second}) {
        talk->leg = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
        const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
        ASSERT_TRUE(incoming);
        talk->call = incoming->p1;
    }
    ASSERT_EQ(zan_call_accept_call(first.call, 0), 0U);
    ASSERT_EQ(zan_call_accept_call(second.call, 0), 0U);  // the first caller hasn't heard it yet
    others_.is_answered(first.leg);
    EXPECT_EQ(first.leg.is_asked("recvonly").header("Call-ID"), first.leg.call_id);
    others_.is_answered(second.leg);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, first.call));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, NeedTheRightWhereAPortalGivesRights) {
    alice_->set_server(CALL_D_CFG_SERVER_AA_PRIMARY, own_address(7));
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    talk_to("2000");
    others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    others_.expect("486");
}

TEST_F(SeveralCalls, AreNotMoreThanAllowed) {
    alice_->set(CALL_D_CFG_MAX_CALL_NUM, CALL_S_CFG_MAX_CALL_NUM{12, 2, 12});
    two_talks();
    uint32_t third = 0;
    ASSERT_EQ(zan_call_start_call(&third, 0, "4000"), 0U);
    auto told = alice_->next(CALL_E_EVT_CALL_STARTCALL_RESULT);
    while (told && told->p1 != third) told = alice_->next(CALL_E_EVT_CALL_STARTCALL_RESULT);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p2, uint32_t{CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT});
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms)) << "no other call is held for it";

    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &third), 0U);
    EXPECT_EQ(zan_call_emergency_call(third, "112"), 0U);
}

TEST_F(SeveralCalls, ThatOnlyRingGiveWayToTheUsersOwn) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    const uint32_t first = alice_->audio_ports.min_port;
    alice_->set(CALL_D_CFG_AUDIO_PORT_RANGE, CALL_S_CFG_PORT_RANGE{first, first + 3});  // for two calls
    for (int i = 0; i < 2; ++i) {
        others_.begins_call("sip:1000@" + alice_->address, alice_->address);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_INCOMING));
    }
    talk_to("2000");
    uint32_t help = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
    EXPECT_EQ(zan_call_emergency_call(help, "112"), 0U);
}

TEST_F(SeveralCalls, ThatWaitGiveWayToACallForHelp) {
    const uint32_t first = alice_->audio_ports.min_port;
    alice_->set(CALL_D_CFG_AUDIO_PORT_RANGE, CALL_S_CFG_PORT_RANGE{first, first + 3});  // for two calls
    const auto [waiting, live] = two_talks();
    uint32_t help = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
    EXPECT_EQ(zan_call_emergency_call(help, "112"), 0U);
    EXPECT_EQ(others_.expect("BYE").header("Call-ID"), waiting.leg.call_id);
    EXPECT_EQ(others_.expect("INVITE").uri(), "sip:112@" + others_.host);
}

TEST_F(SeveralCalls, AreListed) {
    uint32_t calls[24], count = 24;
    EXPECT_EQ(zan_call_get_account_callids(0, calls, &count), 0U);
    EXPECT_EQ(count, 0U);
    const Talk talk = talk_to("2000");
    count = 24;
    EXPECT_EQ(zan_call_get_account_callids(0, calls, &count), 0U);
    ASSERT_EQ(count, 1U);
    EXPECT_EQ(calls[0], talk.call);
}

TEST_F(SeveralCalls, ABlindTransferHoldsSendsOnAndHangsUp) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
    talk.leg.is_asked("recvonly");
    const SipText refer = others_.expect("REFER");
    EXPECT_NE(refer.header("Refer-To").find("4000"), std::string::npos);
    others_.reply(refer, 202, "Accepted");
    tell_transfer_result(talk.leg, "200 OK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, talk.call));
    talk.leg.is_hung_up_on();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_DESTROY, talk.call));
}

TEST_F(SeveralCalls, ATransferIsFinishedHoweverLongTheOtherRings) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
    talk.leg.is_asked("recvonly");
    others_.reply(others_.expect("REFER"), 202, "Accepted");
    tell_transfer_result(talk.leg, "180 Ringing", "active;expires=60");
    timers::advance(61s);
    talk_to("5000");
    tell_transfer_result(talk.leg, "200 OK");
    EXPECT_EQ(others_.expect("BYE").header("Call-ID"), talk.leg.call_id);
}

TEST_F(SeveralCalls, ATransferWaitsUntilTheOtherHasAnsweredTheHold) {
    const int says_nothing_more = 408, hangs_up = 0;
    for (const int answer : {200, 488, 491, says_nothing_more, hangs_up}) {
        SCOPED_TRACE(answer);
        Talk talk = talk_to("2000");
        ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
        const SipText hold = thinks_about_a_change();
        patience_ends();
        if (answer == 200) {
            agree(hold);
            others_.reply(others_.expect("REFER"), 603, "Decline");
        } else {
            answer == hangs_up ? talk.leg.hangs_up() : refuse(hold, answer);
        }
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, talk.call));
        ASSERT_EQ(zan_call_end_allcall(), 0U);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(SeveralCalls, TheLatestWishCountsWhileTheOtherIsSlowToAnswerAHold) {
    enum Wish { hold, resume, transfer };
    const struct {
        std::vector<Wish> wishes;
        int answer;       // to the hold
        bool comes_back;  // and is asked to
        uint32_t told, state;
    } stories[] = {
        {{hold, resume}, 200, true, CALL_E_EVT_CALL_UNHOLD_SUCCESS, CALL_E_CALL_STATE_LIVE},
        {{hold, resume}, 488, false, CALL_E_EVT_CALL_UNHOLD_SUCCESS, CALL_E_CALL_STATE_LIVE},
        {{hold, resume, hold}, 200, false, CALL_E_EVT_CALL_HOLD_SUCCESS, CALL_E_CALL_STATE_HOLD},
        {{transfer, resume}, 200, true, CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, CALL_E_CALL_STATE_LIVE},
    };
    for (const auto& [wishes, answer, comes_back, told, state] : stories) {
        SCOPED_TRACE(testing::PrintToString(wishes) + " " + std::to_string(answer));
        Talk talk = talk_to("2000");
        SipText asked;
        for (const Wish wish : wishes) {
            ASSERT_EQ(wish == hold     ? zan_call_hold_call(talk.call)
                      : wish == resume ? zan_call_unhold_call(talk.call)
                                       : zan_call_blind_transfer(talk.call, "4000"),
                      0U);
            if (asked.start.empty()) asked = thinks_about_a_change();
            patience_ends();
        }
        answer == 200 ? agree(asked) : refuse(asked, answer);
        if (comes_back) {
            EXPECT_EQ(talk.leg.is_asked().body.find("a=sendonly"), std::string::npos);
        }
        EXPECT_TRUE(hears(told, talk.call));
        EXPECT_EQ(state_of(talk.call), state);
        EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms));
        talk.leg.hangs_up();
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(SeveralCalls, WhoIsSlowToComeBackKeepsNobodyWaitingAndWaitsHimselfThen) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    for (const bool comes_back : {true, false}) {
        SCOPED_TRACE(comes_back);
        Talk first = talk_to("2000");
        ASSERT_EQ(zan_call_hold_call(first.call), 0U);
        first.leg.is_asked("recvonly");
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
        ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
        const SipText resume = thinks_about_a_change();

        SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
        const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
        ASSERT_TRUE(incoming);
        ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
        others_.is_answered(caller);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, incoming->p1));

        comes_back ? agree(resume) : refuse(resume, 488);
        if (comes_back) refuse(others_.expect("INVITE"), 488);  // he is asked to wait, and doesn't want to
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
        on_call_thread([] {});
        EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
        EXPECT_EQ(state_of(incoming->p1), uint32_t{CALL_E_CALL_STATE_LIVE});
        for (SipLeg* leg : {&caller, &first.leg}) {
            leg->hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
    }
}

TEST_F(SeveralCalls, ABlindTransferMayGoToTheAddressOfATelephone) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "127.0.0.43"), 0U);
    talk.leg.is_asked("recvonly");
    EXPECT_EQ(uri_in(others_.expect("REFER").header("Refer-To")), "sip:127.0.0.43");
}

TEST_F(SeveralCalls, ABlindTransferToNobodyLeavesTheCall) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
    talk.leg.is_asked("recvonly");
    others_.reply(others_.expect("REFER"), 202, "Accepted");
    tell_transfer_result(talk.leg, "486 Busy Here");
    const auto failed = alice_->next(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED);
    ASSERT_TRUE(failed);
    EXPECT_EQ(failed->as<CALL_S_CALL_INFO>().stCallStateInfo.ulReasonCode, 486U);
    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    talk.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
}

TEST_F(SeveralCalls, AnAttendedTransferConnectsTheOtherTwo) {
    auto [first, second] = two_talks();
    EXPECT_EQ(zan_call_consult_transfer(first.call, first.call), uint32_t{CALL_E_ERR_PARAM_ERROR})
        << "the far end would call itself";
    ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
    second.leg.is_asked("recvonly");
    const SipText refer = others_.expect("REFER");
    EXPECT_EQ(refer.header("Call-ID"), first.leg.call_id);
    EXPECT_NE(refer.header("Refer-To").find("Replaces="), std::string::npos);
    others_.reply(refer, 202, "Accepted");
    tell_transfer_result(first.leg, "200 OK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
    others_.reply(others_.expect("BYE"), 200);
    others_.reply(others_.expect("BYE"), 200);
}

TEST_F(SeveralCalls, ATransferNeedntWaitUntilTheOtherAnswers) {
    Talk first = talk_to("2000"), second;
    ASSERT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
    first.leg.is_asked("recvonly");
    second.leg = others_.rings();
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_RINGBACK, second.call));
    ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
    others_.reply(others_.expect("CANCEL"), 200);
    EXPECT_TRUE(others_.hears_nothing_of("REFER", 200ms)) << "the new call would meet a telephone that still rings";
    tell_transfer_result(first.leg, "603 Decline");  // of an earlier one
    refuse(second.leg.last_invite, 487);
    const SipText refer = others_.expect("REFER");
    EXPECT_EQ(refer.header("Refer-To"), "<sip:3000@" + others_.host + '>');
    others_.reply(refer, 202, "Accepted");
    tell_transfer_result(first.leg, "200 OK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
    others_.reply(others_.expect("BYE"), 200);
}

TEST_F(SeveralCalls, OfACallThatIsBeingTransferredNobodyElseIsDrawnIn) {
    const Talk customer = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(customer.call, "3000"), 0U);
    EXPECT_EQ(zan_call_blind_transfer(customer.call, "3000"), 0U) << "pressed twice";
    EXPECT_EQ(zan_call_blind_transfer(customer.call, "4000"), uint32_t{CALL_E_ERR_OPERATION_ERROR});
    SipLeg leg = customer.leg;
    leg.is_asked("recvonly");
    others_.reply(others_.expect("REFER"), 603, "Decline");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, customer.call));

    const Talk colleague = talk_to("3000");
    ASSERT_EQ(zan_call_consult_transfer(customer.call, colleague.call), 0U);
    uint32_t other = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &other), 0U);
    EXPECT_EQ(zan_call_consult_transfer(customer.call, other), uint32_t{CALL_E_ERR_OPERATION_ERROR});
}

TEST_F(SeveralCalls, ATransferWhoseTargetHangsUpFirstIsToldAndEndsNothingElse) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
    const SipText hold = others_.expect("INVITE");
    second.leg.hangs_up();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, first.call));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, WhoHangsUpInsteadOfReachingTheOtherLeavesThatCallAlone) {
    auto [first, second] = transfer_under_way();
    first.leg.sends("BYE");
    timers::advance(3s);
    EXPECT_EQ(transfer_results(), std::vector<uint32_t>{CALL_E_EVT_CALL_ATD_TRANSFER_FAILED});
    EXPECT_TRUE(others_.hears_nothing_of("BYE", 200ms));
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, TheLastWordOnATransferMayComeAfterTheGoodbye) {
    auto [first, second] = transfer_under_way();
    const int last_word = first.leg.sequence;
    ++first.leg.sequence;
    first.leg.sends("BYE");
    first.leg.sequence = last_word;
    tell_transfer_result(first.leg, "200 OK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
}

TEST_F(SeveralCalls, AfterARefusedTransferBothCallsGoOn) {
    auto [first, second] = transfer_under_way();
    tell_transfer_result(first.leg, "603 Decline");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, first.call));
    EXPECT_TRUE(others_.hears_nothing_of("BYE", 200ms));
    for (Talk* talk : {&first, &second}) {
        ASSERT_EQ(zan_call_unhold_call(talk->call), 0U);
        if (talk == &second) first.leg.is_asked("recvonly");
        EXPECT_EQ(talk->leg.is_asked().header("Call-ID"), talk->leg.call_id);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk->call));
    }
}

TEST_F(SeveralCalls, WhenBothHaveLeftTheyHaveFoundEachOther) {
    for (const bool target_first : {true, false}) {
        auto [first, second] = transfer_under_way();
        (target_first ? second : first).leg.sends("BYE");
        (target_first ? first : second).leg.sends("BYE");
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(SeveralCalls, ABlindTransferIsJudgedByTheLastWordOnIt) {
    alice_->set(CALL_D_CFG_ENV_SOLUTION, 1U);  // where parking has events of its own
    alice_->set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALLPARK), call_s_service_info{1, 1, "4000", ""});
    using Told = std::vector<uint32_t>;
    const Told transferred{CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS}, parked{CALL_E_EVT_CALL_CALLPARK_SUCCESS};
    const Told not_transferred{CALL_E_EVT_CALL_BLD_TRANSFER_FAILED}, not_parked{CALL_E_EVT_CALL_CALLPARK_FAILED};
    enum Answer { accepts, says_nothing };
    struct {
        Answer answer;
        const char* last_word;
        Told of_transfer, of_parking;
    } const endings[] = {{accepts, "200 OK", transferred, parked},
                         {accepts, "486 Busy Here", not_transferred, not_parked},
                         // Some hang up first, and nobody hears whether they reach the other.
                         {accepts, nullptr, {}, parked},
                         {says_nothing, nullptr, not_transferred, not_parked}};
    for (const auto& [answer, last_word, of_transfer, of_parking] : endings)
        for (const bool parks : {false, true}) {
            Talk talk = talk_to("2000");
            ASSERT_EQ(parks ? zan_call_callpark(talk.call) : zan_call_blind_transfer(talk.call, "4000"), 0U);
            talk.leg.is_asked("recvonly");
            const SipText refer = others_.expect("REFER");
            if (answer == accepts) {
                others_.reply(refer, 202, "Accepted");
                tell_transfer_result(talk.leg, "180 Ringing", "active;expires=60");
            }
            talk.leg.sends("BYE");
            if (last_word)
                tell_transfer_result(talk.leg, last_word);
            else
                timers::advance(3s);
            EXPECT_EQ(transfer_results(), parks ? of_parking : of_transfer)
                << (last_word ? last_word : "none") << ' ' << answer;
        }
}

TEST_F(SeveralCalls, ACallThatReplacesAnotherIsAnsweredInItsPlace) {
    Talk talk = talk_to("2000");
    SipLeg next = takes_place_of(talk.leg);
    others_.is_answered(next);
    const SipText bye = others_.expect("BYE");
    EXPECT_EQ(bye.header("Call-ID"), talk.leg.call_id);
    others_.reply(bye, 200);
}

TEST_F(SeveralCalls, WhoTakesThePlaceOfAHeldCallWaitsAsItDid) {
    auto [first, second] = two_talks();
    const SipLeg next = takes_place_of(first.leg);
    const SipText answer = others_.expect("200");
    EXPECT_EQ(answer.body.find("a=sendrecv"), answer.body.npos);
    confirms(next, answer);
    const SipText bye = others_.expect("BYE");
    EXPECT_EQ(bye.header("Call-ID"), first.leg.call_id);
    others_.reply(bye, 200);
    const auto held = alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS);
    ASSERT_TRUE(held);
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});

    ASSERT_EQ(zan_call_unhold_call(held->p1), 0U);
    second.leg.is_asked("recvonly");
    EXPECT_EQ(others_.expect("INVITE").header("Call-ID"), next.call_id);
}

TEST_F(SeveralCalls, WhoWaitsDoesNotEndTheCallThatIsDialled) {
    Talk first = talk_to("2000");
    uint32_t dialled = 0;
    ASSERT_EQ(zan_call_start_call(&dialled, 0, "3000"), 0U);
    first.leg.is_asked("recvonly");
    others_.rings();
    const SipLeg next = takes_place_of(first.leg);
    confirms(next, others_.expect("200"));
    EXPECT_TRUE(others_.hears_nothing_of("CANCEL", 300ms));
    EXPECT_EQ(state_of(dialled), uint32_t{CALL_E_CALL_STATE_OUT});
}

TEST_F(SeveralCalls, ACallForHelpStaysWhereItIs) {
    Talk help;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help.call), 0U);
    ASSERT_EQ(zan_call_emergency_call(help.call, "112"), 0U);
    help.leg = others_.takes_call();
    takes_place_of(help.leg);
    others_.expect("486");
    help.leg.sends(help.leg.request("REFER").add("Refer-To", "<sip:4000@" + others_.host + '>'));
    others_.expect("603");
    EXPECT_EQ(state_of(help.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(SeveralCalls, NobodyIsLetInByReplacingHisOwnCallThatStillRings) {
    const std::string user = "sip:1000@" + alice_->address;
    const SipLeg ringing = others_.begins_call(user, alice_->address);
    const auto told = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(told && zan_call_alerting_call(told->p1) == 0);
    const std::string tags = ";to-tag=" + value_in(others_.expect("180").header("To"), "tag") +
                             ";from-tag=" + value_in(ringing.local, "tag");
    others_.begins_call(user, alice_->address, 5060, "offer", ringing.call_id + tags);
    others_.expect("481");
}

TEST_F(SeveralCalls, SentOnByTheFarEndACallGoesToTheNewNumber) {
    Talk talk = talk_to("2000");
    talk.leg.sends_on_to("sip:4000@" + others_.host);
    const SipLeg next = others_.takes_call();
    EXPECT_EQ(next.last_invite.uri(), "sip:4000@" + others_.host);
    for (const uint32_t event : {CALL_E_EVT_CALL_OUTGOING, CALL_E_EVT_CALL_CONNECTED}) {
        const auto told = alice_->next(event);
        EXPECT_STREQ(told ? told->as<CALL_S_CALL_INFO>().stCallStateInfo.acTelNum : "", "4000");
    }
    others_.reply(others_.expect("BYE"), 200);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ENDED, talk.call));
}

TEST_F(SeveralCalls, WhoHangsUpDoesNotWantToBeSentOnEither) {
    for (const bool far_end_hangs_up : {false, true}) {
        Talk talk = talk_to("2000");
        talk.leg.sends_on_to("sip:4000@" + others_.host);
        SipLeg next = others_.rings();
        if (far_end_hangs_up) {
            talk.leg.hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
            others_.answers(next);
            EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED)) << "he has done his part";
            next.hangs_up();
        } else {
            ASSERT_EQ(zan_call_end_call(talk.call), 0U);
            EXPECT_EQ(others_.expect("CANCEL").header("Call-ID"), next.call_id);
            refuse(next.last_invite, 487);
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(SeveralCalls, WhoHasMutedHimselfStaysSoWhereverTheFarEndSendsHim) {
    Talk talk = talk_to("2000");
    EXPECT_TRUE(others_.media.hears_a_voice());
    ASSERT_EQ(zan_call_media_mute_mic(talk.call, 1), 0U);
    EXPECT_FALSE(others_.media.hears_a_voice());

    talk.leg.sends_on_to("sip:4000@" + others_.host);
    talk.leg = others_.takes_call();
    others_.reply(others_.expect("BYE"), 200);
    EXPECT_FALSE(others_.media.hears_a_voice());

    SipLeg next = takes_place_of(talk.leg);
    others_.is_answered(next);
    others_.reply(others_.expect("BYE"), 200);
    EXPECT_FALSE(others_.media.hears_a_voice());

    const auto connected =
        alice_->all_until(CALL_E_EVT_CALL_CONNECTED).empty() ? std::nullopt : alice_->next(CALL_E_EVT_CALL_CONNECTED);
    ASSERT_TRUE(connected);
    ASSERT_EQ(zan_call_media_mute_mic(connected->p1, 0), 0U);
    EXPECT_TRUE(others_.media.hears_a_voice());
}

TEST_F(SeveralCalls, HoldCanBeTriedAgainAfterBothSidesAskedAtOnceOrAServerHasLostTheAnswer) {
    Talk talk = talk_to("2000");
    for (const int status : {491, 408}) {
        ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
        refuse(others_.expect("INVITE"), status);
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_FAILED, talk.call));
    }
    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    talk.leg.is_asked("recvonly");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, talk.call));
}

// A server says that it tries, and dies or loses the answer.
TEST_F(SeveralCalls, StayAsTheyWereWhenAChangeIsNeverAnswered) {
    Talk talk = talk_to("2000");
    const auto waits_in_vain = [&] {
        const SipText invite = thinks_about_a_change();
        EXPECT_TRUE(others_.hears_nothing_of("CANCEL", 200ms));
        timers::advance(16s);
        others_.reply(others_.expect("CANCEL"), 200);
        return invite;
    };
    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    refuse(waits_in_vain(), 487);
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_FAILED, talk.call));
    EXPECT_TRUE(others_.media.hears_a_voice());

    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    agree(waits_in_vain());  // the two have crossed
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, talk.call));

    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    refuse(waits_in_vain(), 487);
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_FAILED, talk.call));
    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    talk.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
    EXPECT_TRUE(others_.media.hears_a_voice());
}

TEST_F(SeveralCalls, TenAreHeldAndEachComesBack) {
    std::vector<Talk> talks;
    for (int i = 0; i < 10; ++i) {
        Talk talk;
        ASSERT_EQ(zan_call_start_call(&talk.call, 0, std::to_string(2000 + i).c_str()), 0U);
        if (!talks.empty()) talks.back().leg.is_asked("recvonly");
        talk.leg = others_.takes_call();
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, talk.call));
        talks.push_back(talk);
    }
    Talk* live = &talks.back();
    for (Talk& talk : talks) {
        if (&talk == live) continue;
        ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
        live->leg.is_asked("recvonly");
        talk.leg.is_asked();
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
        EXPECT_TRUE(others_.media.hears(5));
        live = &talk;
    }
}

TEST_F(SeveralCalls, WhoCannotComeBackToTheConferenceAtOnceIsCalledBackLater) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(second.call), 0U);
    refuse(others_.expect("INVITE"), 491);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_FAILED));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));
}

TEST_F(SeveralCalls, AConferenceThatIsEndedWhileItBeginsIsOverForAll) {
    for (const bool one_has_left : {false, true}) {
        SCOPED_TRACE(one_has_left);
        auto [first, second] = two_talks();
        ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
        ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
        others_.expect("INVITE");  // he is slow to come back
        if (one_has_left) {
            ASSERT_EQ(zan_call_end_call(second.call), 0U);
        }
        ASSERT_EQ(zan_call_localconf_end(), 0U);
        for (int i = 0; i < 2; ++i) others_.reply(others_.expect("BYE"), 200);
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(SeveralCalls, TheShownQualityFollowsOneStepATime) {
    alice_->set(CALL_D_CFG_MEDIA_MOS_NTFTYPE, 1U);
    const Talk talk = talk_to("2000");
    const auto sounds = [&](float mos) {
        on_call_thread([&] {
            media::MosValue notice;
            notice.session = find_call(talk.call)->media_session;
            notice.mos = mos;
            on_media_notice(notice);
        });
        const auto told = alice_->next(CALL_E_EVT_STATISTIC_MOS, 200ms);
        return told ? told->p2 : 0;
    };
    EXPECT_EQ(sounds(1000), 4U);  // it counts as good until the contrary is heard
    EXPECT_EQ(sounds(1000), 3U);
    EXPECT_EQ(sounds(2100), 0U);
    EXPECT_EQ(sounds(9000), 4U);
}

TEST_F(SeveralCalls, JoinAConferenceAndAllAreHeard) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(second.call), 0U);
    EXPECT_TRUE(hears(CALL_E_EVT_LCONF_JOIN_SUCCESS, second.call));
    EXPECT_EQ(first.leg.is_asked().header("Call-ID"), first.leg.call_id);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, first.call));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));
    EXPECT_TRUE(others_.media.hears(20));

    first.leg.hangs_up();
    EXPECT_TRUE(hears(CALL_E_EVT_LCONF_CONFEREE_DROPED, first.call));
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});
    second.leg.hangs_up();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_CONFER_ENDED));
}

TEST_F(SeveralCalls, WhoAnswersTheHoldLateJoinsTheConferenceAllTheSame) {
    Talk first = talk_to("2000"), second;
    ASSERT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
    const SipText hold = thinks_about_a_change();
    patience_ends();
    second.leg = others_.takes_call();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    agree(hold);
    EXPECT_EQ(first.leg.is_asked().header("Call-ID"), first.leg.call_id);
    for (const Event& event : alice_->all_until(CALL_E_EVT_CALL_UNHOLD_SUCCESS))
        EXPECT_NE(event.id, uint32_t{CALL_E_EVT_LCONF_HOLD_SUCESS});
    EXPECT_TRUE(others_.media.hears(20));
}

TEST_F(SeveralCalls, AMemberWhoIsSlowToAnswerTheHoldOfHisConferenceKeepsNobodyFromBeingCalled) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));
    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    agree(others_.expect("INVITE"));
    const SipText hold = thinks_about_a_change();

    uint32_t third = 0;
    ASSERT_EQ(zan_call_start_call(&third, 0, "4000"), 0U);
    patience_ends();
    others_.takes_call();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, third));
    agree(hold);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
}

TEST_F(SeveralCalls, WhoTakesAMembersPlaceAndCannotBeMixedDoesNotTalkBesideTheConference) {
    alice_->set(CALL_D_CFG_AUDIO_OPUS_SAMPLE, 48U);
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));

    others_.formats = "96 101";
    others_.codecs = "a=rtpmap:96 opus/48000/2\r\n";
    SipLeg next = takes_place_of(first.leg);
    others_.is_answered(next);
    const auto joining = alice_->next(CALL_E_EVT_CALL_CONNECTED);
    ASSERT_TRUE(joining);
    others_.reply(others_.expect("BYE"), 200);
    refuse(others_.expect("INVITE"), 491);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_JOIN_FAILED));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, joining->p1));
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(SeveralCalls, WhoJoinsAConferenceWhileHeRingsIsAnsweredIntoIt) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    const Talk first = talk_to("2000");
    SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto ringing = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(ringing);
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(ringing->p1), 0U);
    ASSERT_EQ(zan_call_accept_call(ringing->p1, 0), 0U);
    others_.is_answered(caller);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, ringing->p1));
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 300ms)) << "nobody is held";
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

}  // namespace
}  // namespace zan::test
