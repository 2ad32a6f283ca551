// A registered account hears from its server what it subscribed to.

#include <gtest/gtest.h>

#include <thread>

#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_peer.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Runs a client, registered as 1001, against a scripted SIP server and checks which SUBSCRIBE
// requests go out and which events the client reports. Tests call the client's interface, take and
// answer the next request with subscribed(), and send news through notify(), which needs the
// request that opened the subscription. Requests are taken in the order in which they arrive, so a
// test must fetch an expected one before it looks for the next. Long waits are made by moving the
// timers forward; only the short checks for silence take real time.
class Subscriptions : public testing::Test {
protected:
    void SetUp() override {
        // Off before the registration, so that no subscription to the reg event gets between a
        // test and the SUBSCRIBE it waits for. The first test turns it on itself.
        client.set(CALL_D_CFG_SIP_ENABLE_REG_SUB, 0u);
        ASSERT_TRUE(client.registers_at(server, "1001"));
    }

    // The next SUBSCRIBE for this event, answered.
    SipText subscribed(const std::string& event, int status = 200) {
        SipText request = server.expect("SUBSCRIBE");
        EXPECT_EQ(request.header("Event"), event);
        SipText answer = server.answer_to(request, status);
        // The lifetime asked for is granted unchanged, so a request with Expires 0 is confirmed as
        // an end. The returned request lets the caller tell a beginning from an end.
        answer.set("Expires", request.header("Expires"));
        server.send_back(request, answer);
        return request;
    }

    // Builds the notice from the opening request. From and To change places because the server is
    // now the one who asks, and its tag is added to its own side. Waiting for the 200 makes sure
    // that the client has answered before the test goes on.
    void notify(const SipText& subscription, const std::string& state, const std::string& call_info = "") {
        SipText notice = server.request("NOTIFY", uri_in(subscription.header("Contact")));
        notice.set("Call-ID", subscription.header("Call-ID"));
        notice.set("From", subscription.header("To") + ";tag=" + server.tag);
        notice.set("To", subscription.header("From"));
        notice.set("Event", subscription.header("Event"));
        notice.set("Subscription-State", state);
        if (!call_info.empty()) notice.set("Call-Info", call_info);
        server.send(notice, client.address);
        server.expect("200");
    }

    SipPeer server;
    Client client;
};

TEST_F(Subscriptions, FollowTheSwitchWhileTheAccountIsRegistered) {
    // The account is registered already, so the switch alone has to bring about the subscription,
    // and below its end.
    client.set(CALL_D_CFG_SIP_ENABLE_REG_SUB, 1u);
    EXPECT_NE(subscribed("reg").header("Expires"), "0");
    // The empty job lets the call thread get past the work it already has before the switch is
    // turned off again.
    on_call_thread([] {});
    client.set(CALL_D_CFG_SIP_ENABLE_REG_SUB, 0u);
    EXPECT_EQ(subscribed("reg").header("Expires"), "0");
}

TEST_F(Subscriptions, OfTheClientOutliveANewAddressAndEndWithTheLogout) {
    EXPECT_EQ(zan_call_subscribe_contact(0, 0, "2001"), 0u);
    subscribed("dialog");
    EXPECT_TRUE(client.next(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY));

    client.change_network(own_address(9));
    // The end is expected before the new registration, and the new subscription only a second of
    // timer time after it. The order of these steps is part of what is tested.
    EXPECT_EQ(subscribed("dialog").header("Expires"), "0") << "nobody is told at the old address any more";
    ASSERT_TRUE(client.registers());
    timers::advance(1s);
    const SipText renewed = subscribed("dialog");
    EXPECT_NE(renewed.header("Expires"), "0");
    // A renewal with the old address in its Contact would send the notices to a place where the
    // client no longer listens.
    EXPECT_NE(renewed.header("Contact").find(own_address(9)), std::string::npos) << renewed.header("Contact");

    EXPECT_EQ(zan_call_deregister_for_account(0), 0u);
    EXPECT_EQ(subscribed("dialog").header("Expires"), "0");
    // Real time for the answer to the last SUBSCRIBE to arrive before the timers jump. The hour
    // then runs out any renewal that is still waiting, and none may reach the server.
    std::this_thread::sleep_for(50ms);
    timers::advance(1h);
    EXPECT_TRUE(server.hears_nothing_of("SUBSCRIBE", 200ms));
}

// Else a client goes on showing that there is no mailbox, or no lamp, until somebody starts it anew.
TEST_F(Subscriptions, ThatAServerTakesLaterAreTold) {
    EXPECT_EQ(zan_call_SCA_sub_state(0), 0u);
    subscribed("call-info", 503);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_CALLINFO_SUB_FAILED));
    // No second call is made to the client. Moving the timers past a minute must be enough for it
    // to ask again after the 503.
    timers::advance(61s);
    subscribed("call-info");
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_CALLINFO_SUB_SUCCESS));
}

TEST_F(Subscriptions, SharedLinesShowWhoUsesThem) {
    EXPECT_EQ(zan_call_SCA_sub_state(0), 0u);
    const SipText subscription = subscribed("call-info");
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_CALLINFO_SUB_SUCCESS));

    // Two entries become 24 records, since the index * covers the lines that are not named. The
    // quoted name inside appearance-uri holds escaped quotes, which must not end the value early.
    notify(subscription, "active;expires=300",
           "<sip:1001@x>;appearance-index=*;appearance-state=idle, "
           "<sip:1001@x>;appearance-index=3;appearance-state=active;appearance-uri=\"\\\"Ann\\\" <sip:4711@x>\"");
    auto news = client.next(CALL_E_EVT_CALL_CALLINFO_NOTIFY);
    ASSERT_TRUE(news);
    EXPECT_EQ(news->data.size(), 24 * sizeof(CALL_S_SCA_LINE_INFO));

    // A notice without * tells of its own line only: one record comes out, with index 3, instead
    // of 24.
    notify(subscription, "active;expires=300", "<sip:1001@x>;appearance-index=3;appearance-state=held");
    news = client.next(CALL_E_EVT_CALL_CALLINFO_NOTIFY);
    ASSERT_TRUE(news);
    ASSERT_EQ(news->data.size(), sizeof(CALL_S_SCA_LINE_INFO));
    EXPECT_EQ(news->as<CALL_S_SCA_LINE_INFO>().ulAppearanceIndex, 3u);
}

TEST_F(Subscriptions, ALineIsSeizedAndReleased) {
    EXPECT_EQ(zan_call_SCA_offhook(0, 1), 0u);
    // Taken without subscribed(), which would answer at once, because here the NOTIFY has to come
    // before the 200.
    const SipText subscription = server.expect("SUBSCRIBE");
    notify(subscription, "active;expires=15");  // it overtakes the answer
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_LINESEIZE_SUCCESS));
    // The late 200 arrives after the success was already told. The line must still count as
    // seized, so that giving it back sends an end.
    server.reply(subscription, 200);
    on_call_thread([] {});
    EXPECT_EQ(zan_call_SCA_onhook(0, 1), 0u);
    const SipText end = subscribed("line-seize");
    EXPECT_EQ(end.header("Expires"), "0");
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_LINESEIZE_UNSUB_SUCCESS));

    on_call_thread([] {
        // The first call fails on the line number, the second on the account: only account 0 is
        // registered here.
        EXPECT_EQ(seize_line(0, 0xFFFFFFFF), uint32_t{CALL_E_ERR_PARAM_ERROR});
        EXPECT_EQ(seize_line(1, 1), uint32_t{CALL_E_ERR_UNREGISTERED});
    });
}

TEST_F(Subscriptions, ALineThatIsGivenUpWhileItIsSeizedIsReleasedAfterwards) {
    zan_call_SCA_offhook(0, 1);
    // Accepted with 0 although the server has not answered to the beginning yet. The end has to
    // wait: the first request below is the seizure and gets its 200, and only the second carries
    // Expires 0.
    on_call_thread([] { EXPECT_EQ(unsubscribe_from_line_seize(0, 1, 0), 0u); });
    subscribed("line-seize");
    EXPECT_EQ(subscribed("line-seize").header("Expires"), "0");
}

TEST_F(Subscriptions, ThatTheUserHasGivenUpAreNotTriedAgainByThemselves) {
    EXPECT_EQ(zan_call_SCA_offhook(0, 1), 0u);
    subscribed("line-seize", 503);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_LINESEIZE_FAILED));
    EXPECT_EQ(zan_call_subcribe_acbcall(0, 0, "2001"), 0u);
    subscribed("call-completion", 503);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_ACBCALL_ACTIVE_FAILED));
    // The same 61 seconds after which a refused call-info subscription is tried again. Line-seize
    // and call-completion must stay silent.
    timers::advance(61s);
    EXPECT_TRUE(server.hears_nothing_of("SUBSCRIBE", 200ms)) << "the line is free for the colleagues";

    // The earlier refusal does not block the line: a new request by the user sends a new
    // SUBSCRIBE.
    EXPECT_EQ(zan_call_SCA_offhook(0, 1), 0u);
    notify(subscribed("line-seize"), "active;expires=15");
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_LINESEIZE_SUCCESS));
}

TEST_F(Subscriptions, ToASharedLineEndWithoutAWordWhenTheCallHasIt) {
    EXPECT_EQ(zan_call_SCA_offhook(0, 1), 0u);
    const SipText subscription = subscribed("line-seize");
    notify(subscription, "active;expires=15");
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_LINESEIZE_SUCCESS));
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 1, 1, &call), 0u);
    ASSERT_EQ(zan_call_start_call_bycallid(call, 0, "2001"), 0u);
    // The INVITE has to be out before the server ends the subscription, because the end counts as
    // normal only when a call has taken the line.
    server.expect("INVITE");
    notify(subscription, "terminated;reason=noresource");
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_CALL_LINESEIZE_FAILED, 200ms));
}

// Who gives the line back makes it look free at the server.
TEST_F(Subscriptions, ToASharedLineAreForgottenWhenAColleagueIsOnIt) {
    ASSERT_EQ(zan_call_SCA_sub_state(0), 0u);
    // Kept because the news about the colleague has to be sent in this subscription, not in the
    // one for the seizure.
    const SipText states = subscribed("call-info");
    EXPECT_EQ(zan_call_SCA_offhook(0, 1), 0u);
    subscribed("line-seize");
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 1, 1, &call), 0u);
    ASSERT_EQ(zan_call_start_call_bycallid(call, 0, "2001"), 0u);
    const SipText invite = server.expect("INVITE");
    notify(states, "active;expires=300", "<sip:" + server.host + ">;appearance-index=1;appearance-state=active");
    server.reply(invite, 486);
    ASSERT_TRUE(client.next(CALL_E_EVT_CALL_DESTROY));
    // The end of the call would be the moment to give the line back. Here no SUBSCRIBE with
    // Expires 0 may follow.
    EXPECT_TRUE(server.hears_nothing_of("SUBSCRIBE", 200ms));

    EXPECT_EQ(zan_call_SCA_offhook(0, 1), 0u);
    EXPECT_NE(subscribed("line-seize").header("Expires"), "0") << "later she can have it again";
}

TEST_F(Subscriptions, OfALineThatIsLoggedOutAreToldAsFailed) {
    EXPECT_EQ(zan_call_deregister_for_account(0), 0u);
    // The logout is told in two steps, state 2 and then 0. Both are taken here, so that the calls
    // below are made when it is complete.
    EXPECT_EQ(client.next_registration().state, 2u);
    EXPECT_EQ(client.next_registration().state, 0u);
    // The call itself returns 0; the failure comes later as an event.
    EXPECT_EQ(zan_call_subcribe_acbcall(0, 0, "2001"), 0u);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_ACBCALL_ACTIVE_FAILED));
    EXPECT_EQ(zan_call_subscribe_contact(0, 0, "2001"), 0u);
    // Other tests get this same event after a 200, so this line shows only that an outcome is
    // told, not which one.
    EXPECT_TRUE(client.next(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY));
}

TEST_F(Subscriptions, BeginAnewBeforeTheServerHasAnsweredToTheirEnd) {
    EXPECT_EQ(zan_call_subscribe_contact(0, 0, "2001"), 0u);
    subscribed("dialog");
    EXPECT_TRUE(client.next(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY));

    EXPECT_EQ(zan_call_unsubscribe_contact(0, "2001"), 0u);
    // Left unanswered on purpose, so that the new subscription begins while the end of the old one
    // is still open.
    const SipText end = server.expect("SUBSCRIBE");
    EXPECT_EQ(zan_call_subscribe_contact(0, 0, "2001"), 0u);
    const SipText beginning = server.expect("SUBSCRIBE");
    // The answer to the end comes after the new request was sent and must not take the new
    // subscription down with it.
    server.reply(end, 200);
    server.send_back(beginning, server.answer_to(beginning, 200).set("Expires", beginning.header("Expires")));
    EXPECT_TRUE(client.next(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY, 5s));
    // The client must still accept a notice in the new subscription; notify() waits for its 200.
    notify(beginning, "active;expires=300");
}

TEST_F(Subscriptions, PresenceIsAskedForOnceAtATime) {
    // All three calls run in one job on the call thread. The first is therefore still open when
    // the second comes, which is refused, and only one SUBSCRIBE is expected below.
    on_call_thread([] {
        EXPECT_EQ(subscribe(0, event_online, by_subscribe), 0u);
        EXPECT_EQ(subscribe(0, event_online, by_subscribe), uint32_t{CALL_E_ERR_SUBSCRIBING});
        EXPECT_EQ(subscribe(0, event_contacts, by_subscribe), uint32_t{CALL_E_ERR_PARAM_ERROR});
    });
    subscribed("presence");
    const auto result = client.next(CALL_E_EVT_SUB_ONLINESTATE_RESULT_INFO);
    ASSERT_TRUE(result);
    // The server said 200, and p2 is 0 for that outcome.
    EXPECT_EQ(result->p2, 0u);
}

}  // namespace
}  // namespace zan::test
