// Features that the telephone system switches when their codes are dialled.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>

#include "calls/pickup_and_park/ring_tips.h"
#include "common/text.h"
#include "platform/crypto/crypto.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"
#include "zan_call/media.h"
#include "zan_call/service_rights.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Plays the exchange by hand while a client registered as 1000 switches features through the
// zan_call functions. A test stores the codes with grant() first, because they are needed when a
// service is asked for. The client then sends an INVITE to the code, which takes_code() or
// refuses_code() answers, and the result comes to alice_ as an event. Tests that need a code to
// stay pending use rings() instead and leave it unanswered.
class Features : public testing::Test {
protected:
    Features() {
        // The variable must be set before the client is built, which is why alice_ is an optional
        // filled here and not a plain member.
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        alice_.emplace();
        EXPECT_TRUE(alice_->registers_at(exchange_, "1000"));
    }

    // Stores the code pair for one right. An empty text means that there is no code for that
    // direction, as for the pickup, which cannot be switched off.
    void grant(uint32_t right, const char* on, const char* off) {
        call_s_service_info codes{1, 0, "", ""};
        copy_text(codes.activeaccesscode, on);
        copy_text(codes.deactiveaccesscode, off);
        alice_->set(CALL_D_CFG_SERVRIGHT_TYPE(right), codes);
    }

    // Takes what stands between "sip:" and '@' and turns each %23 back into '#'. From
    // "sip:%2356%23@host" the '@' is at 12, so 8 characters from position 4 are cut out,
    // "%2356%23", which become "#56#".
    static std::string dialled(const SipText& invite) {
        const std::string uri = invite.uri();
        std::string number = uri.substr(4, uri.find('@') - 4);
        for (size_t hash; (hash = number.find("%23")) != number.npos;) number.replace(hash, 3, "#");
        return number;
    }

    // Accepts the code and then waits for the client to hang up by itself, as it must once the
    // exchange has taken the code.
    std::string takes_code() {
        SipLeg leg = exchange_.takes_call();
        leg.is_hung_up_on();
        return dialled(leg.last_invite);
    }
    // The ACK is awaited as well, so that the refused INVITE is over before the test goes on.
    std::string refuses_code() {
        const SipText invite = exchange_.expect("INVITE");
        exchange_.reply(invite, 403, "Forbidden");
        exchange_.expect("ACK");
        return dialled(invite);
    }

    // The kind selects the right whose code is dialled: 0 is unconditional, 1 is on busy and 2 is
    // on no reply. A test that wants to switch off sets is_off afterwards.
    static call_s_forward_info forward(uint32_t kind, const char* number) {
        call_s_forward_info setting{0, kind, 0, 0, "", 0};
        copy_text(setting.number, number);
        return setting;
    }

    SipPhone exchange_;
    // Declared after exchange_, so the client is destroyed while the exchange still exists.
    std::optional<Client> alice_;
};

TEST_F(Features, AreSwitchedByACallThatTheClientDoesNotSee) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, "*56#", "#56#");
    // Service 1 dials the first code of the right and service 2 the second. A 403 to the code
    // becomes a FAILED event, and the end of the call itself is not told.
    ASSERT_EQ(zan_call_set_IPTservice(1, nullptr), 0U);
    EXPECT_EQ(takes_code(), "*56#");
    const auto told = alice_->next(CALL_E_EVT_SET_IPT_SERVICE_SUCCESS);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, 1U);
    EXPECT_EQ(told->as<CALL_S_IPT_RESULT>().bIsActive, 1U);

    ASSERT_EQ(zan_call_set_IPTservice(2, nullptr), 0U);
    EXPECT_EQ(refuses_code(), "#56#");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_SET_IPT_SERVICE_FAILED));
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_CALL_ENDED, 200ms));
}

// Two codes that are on their way at once may arrive in any order, and so may their results.
TEST_F(Features, StayAsTheUserWantedThemLast) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, "*56#", "#56#");
    ASSERT_EQ(zan_call_set_IPTservice(1, nullptr), 0U);
    ASSERT_EQ(zan_call_set_IPTservice(2, nullptr), 0U);
    SipLeg on = exchange_.rings();
    EXPECT_EQ(dialled(on.last_invite), "*56#");
    // The second code is held back while the first still rings. Otherwise "#56#" could be handled
    // before "*56#" and the feature would stay on.
    EXPECT_TRUE(exchange_.hears_nothing_of("INVITE", 200ms));
    // Neither does another call make the exchange forget the last wish.
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
    // The call to 2000 gives up the ringing code, so the waiting one goes out together with it.
    // Their order is not fixed, hence the sorting, in which '#' comes before '2'.
    std::vector<std::string> next{dialled(exchange_.expect("INVITE")), dialled(exchange_.expect("INVITE"))};
    std::ranges::sort(next);
    EXPECT_EQ(next, (std::vector<std::string>{"#56#", "2000"}));
}

// Whom he calls, or talks to, could forward the user's calls to himself, or have the police come.
TEST_F(Features, AreDialledForNobodyElse) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    grant(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, "78", "79");
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLPARK, "*5", "*7");
    const char emergency[256] = "112", way_out[256] = "0";
    alice_->set(CALL_D_CFG_EMERGENCY_NUMBER, emergency);
    alice_->set(CALL_D_CFG_COMPATIBLE_PARAM_OUTGOINGCODE, way_out);
    const std::string at = '@' + exchange_.host;
    // Each target is a granted code or the emergency number in another spelling: %2A is '*', %23
    // is '#', "tel:*5-7*1666" is "*57*1666" with a dash in it, and "0112" is 112 behind the
    // outgoing code 0. A comparison of the bare text would miss these.
    const std::string kept[] = {"sip:*57*1666" + at,   "sip:%2A57%2a1666" + at, "sip:*57*1666;phone-context=a" + at,
                                "sips:*57*1666" + at,  "tel:*5-7*1666",         "sip:(%23)57" + at + ";user=phone",
                                "sip:%0178" + at,      "sip:78%23" + at,        "sip:112" + at,
                                "tel:1-1.2;isub=1666", "sip:0112" + at};
    // These begin like a code but go on with other digits: 7801 with 78, *7701 with *7 and *5701
    // with *5. Keeping back everything that starts with a code would block ordinary numbers.
    const std::string open[] = {"sip:7801" + at, "sip:*7701" + at, "sip:*5701" + at};

    uint32_t call = 0;
    for (const std::string& target : open) {
        ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
        const SipText invite = exchange_.expect("INVITE");
        SipText elsewhere = exchange_.answer_to(invite, 302, "Moved");
        elsewhere.set("Contact", '<' + kept[0] + '>');
        // The loop adds all 11 kept targets behind the first one, so the open target stands last,
        // in thirteenth place. The client must pass over the others and still reach it.
        for (const std::string& code : kept) elsewhere.add("Contact", '<' + code + '>');
        exchange_.send_back(invite, elsewhere.add("Contact", '<' + target + '>'));
        const SipText next = exchange_.expect("INVITE");
        EXPECT_EQ(next.uri(), target);
        exchange_.reply(next, 486, "Busy Here");
        // The old call must be gone before the next round starts one to the same number.
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }

    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
    SipLeg leg = exchange_.takes_call();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
    for (const std::string& target : kept)
        for (const char* place : {"", "?Replaces=a%3Bto-tag%3Db%3Bfrom-tag%3Dc"}) {
            leg.sends(leg.request("REFER").add("Refer-To", '<' + target + place + '>'));
            exchange_.expect("603");
        }
    // The refusals leave the talk intact, and an ordinary target is still called.
    leg.sends_on_to(open[0]);
    EXPECT_EQ(exchange_.expect("INVITE").uri(), open[0]);
}

// His server leads him to where he is helped.
TEST_F(Features, AreLedOnWhenTheUserHasDialledThem) {
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    ASSERT_EQ(zan_call_emergency_call(call, "112"), 0U);
    const SipText invite = exchange_.expect("INVITE");
    const std::string desk = "sip:911@" + exchange_.host;
    // The user dialled 112 himself, so this redirection to another emergency number is followed.
    exchange_.send_back(invite, exchange_.answer_to(invite, 302, "Moved").set("Contact", '<' + desk + '>'));
    EXPECT_EQ(exchange_.expect("INVITE").uri(), desk);
}

TEST_F(Features, NeedTheRight) {
    // No right was granted, so the request fails at once and there is no event to wait for.
    EXPECT_EQ(zan_call_set_IPTservice(1, nullptr), uint32_t{CALL_E_ERR_GET_IPT_SERVICE_FAILED});
}

// Else the target itself would be called, and the client told that calls are forwarded there.
TEST_F(Features, WithoutACodeAreNotDialled) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "", "");
    EXPECT_EQ(zan_call_set_IPTservice(CALL_E_IPT_SERVICE_FORWARD_ALWAYS_ON, "2001"),
              uint32_t{CALL_E_ERR_GET_IPT_SERVICE_FAILED});
    EXPECT_TRUE(exchange_.hears_nothing_of("INVITE", 200ms));
}

TEST_F(Features, ForwardSettingsFollowEachOtherAndOneRefusalStopsNoOther) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY, "*40*", "#40#");
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_NOREPLY, "*41*", "#41#");
    // The three settings are dialled one at a time: the next INVITE comes only after the code
    // before it was answered. The 403 for 2002 is kept as result 1 in its own entry, and 2003 is
    // dialled all the same. One event then tells all three results in the order of the request.
    call_s_forward_info settings[] = {forward(0, "2001"), forward(1, "2002"), forward(2, "2003")};
    ASSERT_EQ(zan_call_forward_config(settings, 3), 0U);
    EXPECT_EQ(takes_code(), "*57*2001");
    EXPECT_EQ(refuses_code(), "*40*2002");
    EXPECT_EQ(takes_code(), "*41*2003");
    const auto told = alice_->next(CALL_E_EVT_FORWARD_RESULT);
    ASSERT_TRUE(told);
    const auto result = told->as<CALL_S_FORWARD_RESULT>();
    ASSERT_EQ(result.ulCount, 3U);
    EXPECT_EQ(result.astEntry[0].ulResult, 0U);
    EXPECT_EQ(result.astEntry[1].ulResult, 1U);
    EXPECT_EQ(result.astEntry[2].ulResult, 0U);
    EXPECT_STREQ(result.astEntry[2].acNumber, "2003");
}

TEST_F(Features, GivenUpAfterAMinuteAreNotSwitchedLater) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    call_s_forward_info setting = forward(0, "2001");
    ASSERT_EQ(zan_call_forward_config(&setting, 1), 0U);
    exchange_.rings();
    // Moves the timers past the minute without waiting for it. The batch is then over, which is
    // why the next request is accepted; while one is pending, another would be refused.
    timers::advance(61s);
    setting.is_off = CALL_E_FORWARD_SWITCH_OFF;
    ASSERT_EQ(zan_call_forward_config(&setting, 1), 0U);
    const auto told = alice_->next(CALL_E_EVT_FORWARD_RESULT);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->as<CALL_S_FORWARD_RESULT>().astEntry[0].ulResult, 1U);
    // The INVITE that still rings is cancelled. Were it left open, the exchange could answer it
    // later and switch on what the client was told had failed.
    EXPECT_EQ(dialled(exchange_.expect("CANCEL")), "*57*2001");
}

TEST_F(Features, GiveWayToACallForHelp) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    // Two settings, so that one rings and one waits when the emergency call begins. Both are
    // dropped: the next INVITE is for 112, and 2002 is not dialled afterwards.
    const call_s_forward_info settings[] = {forward(0, "2001"), forward(0, "2002")};
    ASSERT_EQ(zan_call_forward_config(settings, 2), 0U);
    exchange_.rings();
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    ASSERT_EQ(zan_call_emergency_call(call, "112"), 0U);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_FORWARD_RESULT));
    EXPECT_EQ(dialled(exchange_.expect("INVITE")), "112");
    EXPECT_TRUE(exchange_.hears_nothing_of("INVITE", 200ms));
}

TEST_F(Features, KeepNobodyFromCallingTheUser) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    // Without call waiting, a second call is not let in beside a first. A pending code must not
    // count as that first call, or the user could not be reached while it rings.
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 0U);
    const call_s_forward_info setting = forward(0, "2001");
    ASSERT_EQ(zan_call_forward_config(&setting, 1), 0U);
    exchange_.rings();
    SipLeg caller = exchange_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(incoming);
    EXPECT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
    exchange_.is_answered(caller);
    // Accepting the call ends the forwarding request, and its result is told as well as the
    // connection.
    EXPECT_TRUE(alice_->next(CALL_E_EVT_FORWARD_RESULT));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
}

TEST_F(Features, KeepTheUserFromNothingWhileTheirServerIsSlow) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
    SipLeg talk = exchange_.takes_call();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));

    const call_s_forward_info settings[] = {forward(0, "2001"), forward(0, "2002")};
    ASSERT_EQ(zan_call_forward_config(settings, 2), 0U);
    exchange_.rings();
    // A second request is refused while a batch is pending. It is not queued, unlike the batches
    // of zan_call_set_IPTservice_batch.
    EXPECT_NE(zan_call_forward_config(settings, 1), 0U) << "one after the other";
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    talk.is_asked("recvonly");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    // The new call gives up the ringing "*57*2001", and the batch goes on with "*57*2002". Both
    // INVITEs may come in either order, and '*' sorts before '3'.
    ASSERT_EQ(zan_call_start_call(&call, 0, "3000"), 0U);
    std::vector<std::string> next{dialled(exchange_.expect("INVITE")), dialled(exchange_.expect("INVITE"))};
    std::ranges::sort(next);
    EXPECT_EQ(next, (std::vector<std::string>{"*57*2002", "3000"}));
}

TEST_F(Features, ABatchTriesEveryAccountAndTellsOnce) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, "*56#", "#56#");
    call_s_ipt_data request{};
    request.enIPTServiceType = 1;
    ASSERT_EQ(zan_call_set_IPTservice_batch(&request), 0U);
    EXPECT_EQ(takes_code(), "*56#");
    const auto told = alice_->next(CALL_E_EVT_SET_IPT_SERVICE_BATCH_SUCCESS);
    ASSERT_TRUE(told);
    // There is one result for each account slot. Slot 0 is the registered line and succeeds; slot
    // 1 has no line and holds something other than 0, yet the batch as a whole is told as a
    // success.
    const auto results = told->as<std::array<uint32_t, 24>>();
    EXPECT_EQ(results[0], 0U);
    EXPECT_NE(results[1], 0U);
}

TEST_F(Features, CallWaitingIsSwitchedHereWhereNoCodeIsDialled) {
    for (const bool on : {true, false}) {
        call_s_ipt_data request{};
        // Services 3 and 4 need no granted right, since they only change the client's own setting,
        // which is read back below. The 99 shows up if nothing is written to is_on.
        request.enIPTServiceType = on ? 3 : 4;
        ASSERT_EQ(zan_call_set_IPTservice_batch(&request), 0U);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_SET_IPT_SERVICE_BATCH_SUCCESS));
        uint32_t is_on = 99;
        EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_CALL_CALLWAIT_ENABLE, &is_on, sizeof is_on), 0U);
        EXPECT_EQ(is_on, on);
    }
}

TEST_F(Features, OfALineThatLogsOutAreGivenUpAndTold) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    constexpr uint32_t forward_always = 25;
    // The first batch rings and the other two queue behind it. The logout must end all three with
    // an event each, and the waiting ones must not be dialled afterwards.
    for (int batch = 0; batch < 3; ++batch) {  // two of them wait
        call_s_ipt_data request{};
        request.enIPTServiceType = forward_always;
        copy_text(request.data.forward.number, "2001");
        ASSERT_EQ(zan_call_set_IPTservice_batch(&request), 0U);
    }
    exchange_.rings();
    ASSERT_EQ(zan_call_deregister("1000"), 0U);
    for (int batch = 0; batch < 3; ++batch) EXPECT_TRUE(alice_->next(CALL_E_EVT_SET_IPT_SERVICE_BATCH_FAILED));
    EXPECT_TRUE(exchange_.hears_nothing_of("INVITE", 500ms));
}

TEST_F(Features, ThatRingAreNoCallsForTheClient) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, "*56#", "#56#");
    ASSERT_EQ(zan_call_set_IPTservice(1, nullptr), 0U);
    exchange_.rings();
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);  // gives up the code
    // Collects everything told up to the failure, so that a ringback for the code would be found
    // among it. The p1 of the last event names the service, here 1.
    const std::vector<Event> told = alice_->all_until(CALL_E_EVT_SET_IPT_SERVICE_FAILED);
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(told.back().p1, 1U);
    EXPECT_EQ(std::ranges::count(told, uint32_t{CALL_E_EVT_CALL_RINGBACK}, &Event::id), 0);
}

TEST_F(Features, ACallBackIsCancelledOnceAtATime) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_ACB, "*37", "#37");
    ASSERT_EQ(zan_call_cancel_callback(0, "2000"), 0U);
    const SipText first = exchange_.expect("INVITE");
    // The code "#37" has no star at its end, so one is put before the number. "*57*" brings its
    // own, and the result there is "*57*2001" without a second star.
    EXPECT_EQ(dialled(first), "#37*2000");
    // The repeated request is refused by its return value alone. A FAILED event would look like
    // the end of the first one, which still waits for its answer. The rule holds for each number,
    // so 3000 is accepted.
    EXPECT_NE(zan_call_cancel_callback(0, "2000"), 0U);
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_SET_IPT_SERVICE_FAILED, 200ms)) << "the first one is on its way";
    EXPECT_EQ(zan_call_cancel_callback(0, "3000"), 0U) << "another one is free";
}

TEST_F(Features, ACallBackIsCancelledAfterTheExchangeHasHeardOfIt) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_ACB, "*37", "#37");
    ASSERT_EQ(zan_call_callback(0, "2000"), 0U);
    // Accepted at once but held back until the exchange has answered the wish. If the cancelling
    // came first, there would be nothing to cancel and the call back would stay.
    ASSERT_EQ(zan_call_cancel_callback(0, "2000"), 0U);
    SipLeg wish = exchange_.rings();
    EXPECT_EQ(dialled(wish.last_invite), "*37*2000");
    EXPECT_TRUE(exchange_.hears_nothing_of("INVITE", 200ms));
    exchange_.answers(wish);
    EXPECT_EQ(dialled(exchange_.expect("INVITE")), "#37*2000");
}

TEST_F(Features, TheResultOfACallBackNamesWhomItIsAbout) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_ACB, "*37", "#37");
    ASSERT_EQ(zan_call_callback(0, "2005"), 0U);
    EXPECT_EQ(takes_code(), "*37*2005");
    auto told = alice_->next(CALL_E_EVT_SET_IPT_SERVICE_SUCCESS);
    ASSERT_TRUE(told);
    // The number is in the result of a success and of a refusal alike, so that a client can tell
    // several call backs apart.
    EXPECT_STREQ(told->as<CALL_S_IPT_RESULT>().acNumber, "2005");

    ASSERT_EQ(zan_call_cancel_callback(0, "2005"), 0U);
    EXPECT_EQ(refuses_code(), "#37*2005");
    told = alice_->next(CALL_E_EVT_SET_IPT_SERVICE_FAILED);
    ASSERT_TRUE(told);
    EXPECT_STREQ(told->as<CALL_S_IPT_RESULT>().acNumber, "2005");
}

TEST_F(Features, AColleaguesCallIsPickedUp) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_DESIGNATEPICKUP, "*11*", "");
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    ASSERT_EQ(zan_call_point_pickup(call, 0, "2005"), 0U);
    const SipLeg leg = exchange_.takes_call();
    EXPECT_EQ(dialled(leg.last_invite), "*11*2005");
    const auto connected = alice_->next(CALL_E_EVT_CALL_CONNECTED);
    ASSERT_TRUE(connected);
    // This code starts a real call of the user, so the client does see it, under the id that it
    // created before.
    EXPECT_EQ(connected->p1, call);
}

TEST_F(Features, ARingingColleagueIsShownForAMinuteOrUntilTheLogout) {
    // The ring is reported on the call thread, as the state of calls belongs there. Type 1 says
    // that it rings and type 0 that it stopped.
    const auto group_rings = [](uint32_t type) { on_call_thread([type] { on_group_ring(0, "2001", "3001", type); }); };
    group_rings(1);
    auto told = alice_->next(CALL_E_EVT_PICKUP_NOTIFY);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, 1U);
    EXPECT_STREQ(told->as<CALL_S_GROUP_RING>().ring, "3001");
    group_rings(0);
    told = alice_->next(CALL_E_EVT_PICKUP_NOTIFY);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, 0U);

    // No stop is reported in either round; the client must tell it by itself, first after the
    // minute and then at the logout. The logout comes last, as it ends the registration.
    for (const bool logs_out : {false, true}) {
        group_rings(1);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_PICKUP_NOTIFY));
        if (logs_out)
            ASSERT_EQ(zan_call_deregister("1000"), 0U);
        else
            timers::advance(61s);  // nobody said that it stopped
        told = alice_->next(CALL_E_EVT_PICKUP_NOTIFY, 5s);
        ASSERT_TRUE(told);
        EXPECT_EQ(told->p1, 0U);
    }
}

TEST_F(Features, ASystemMessageBringsItsMeetingNotice) {
    const auto message_on = [&](const std::string& topic) {
        const std::string many(5000, '1');  // are invited
        // The notice is hard to read on purpose: 5000 characters of attendees stand before the
        // topic, and a closing Host tag comes before the opening one.
        const std::string notice =
            "<Attendee>" + many + "</Attendee><TOPIC>" + topic + "</TOPIC><HostID></HostID></Host><Host>1000";
        const std::string text =
            "NS: MsgExt <urn:x>\r\nMsgExt.msgType: SYSTEM\r\nMsgExt.msgSort: 1\r\ncontent-type: text/plain\r\n"
            "content-transfer-encoding: base64\r\n\r\n" +
            crypto::base64({reinterpret_cast<const uint8_t*>(notice.data()), notice.size()});
        return exchange_.request("MESSAGE", "sip:1000@" + alice_->address).with_body("message/cpim", text);
    };
    // This one comes from another domain and must be dropped. It is sent first, so if it were
    // taken, its topic would arrive in place of "Budget".
    exchange_.send(message_on("Free money").set("From", "<sip:0900@evil.example>;tag=1"), alice_->address);
    exchange_.send(message_on("Budget"), alice_->address);
    const auto meeting = alice_->next(CALL_E_EVT_MEETING_MSG_NOTIFY);
    ASSERT_TRUE(meeting);
    EXPECT_STREQ(meeting->as<CALL_S_MEETING_MSG>().meeting_topic, "Budget");
    EXPECT_STREQ(meeting->as<CALL_S_MEETING_MSG>().host, "");  // its end stands before its beginning
    const auto message = alice_->next(CALL_E_EVT_UM_MSG_NOTIFY);
    ASSERT_TRUE(message);
    EXPECT_EQ(message->as<CALL_S_UM_MSG>().MsgType, 1U);
    // The space after the colon is kept as part of the value.
    EXPECT_STREQ(message->as<CALL_S_UM_MSG>().acContentType, " text/plain");
    // Clients read as much as they are told.
    EXPECT_EQ(message->as<CALL_S_UM_MSG>().ulContentLen, 2 + strlen(message->as<CALL_S_UM_MSG>().acContent));
}

TEST_F(Features, ACodeThatCannotBeDialledLeavesNoCallBehind) {
    // No right is granted, so the call back cannot be dialled. The idle check shows that the call
    // prepared for it was removed again.
    EXPECT_NE(zan_call_callback(0, "2005"), 0U);
    EXPECT_EQ(zan_call_media_get_call_basic_isIdle(), 1U);
}

}  // namespace
}  // namespace zan::test
