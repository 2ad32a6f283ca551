#include "events/events.h"

#include <gtest/gtest.h>

#include "common/text.h"
#include "events/client_names.h"
#include "events/conference_control.h"
#include "messages/message_sending.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

using namespace zan;

namespace {

// A client that only keeps what it gets.
struct Client {
    explicit Client(std::string name) : name(std::move(name)) {
        messaging::open(this->name, [this](CallMessage message) {
            events.emplace_back(std::move(message));
            return true;
        });
    }
    ~Client() { messaging::close(name); }

    template <typename T>
    const T& data(size_t event) const {
        EXPECT_GE(events.at(event).body().size(), sizeof(T));
        return *reinterpret_cast<const T*>(events[event].body().data());
    }

    std::string name;
    std::vector<CallMessage> events;
};

struct Events : testing::Test {
    Client client{"P1"};
    void SetUp() override { CALL_SetNotifyClientName("P1", true, true); }
};

}  // namespace

TEST_F(Events, OfAccountsReachEveryClientAndOthersOnlyTheirOwn) {
    Client second("P2"), stranger("P3");
    CALL_SetNotifyClientName("P2", false, true);
    CALL_S_SIPACCOUNT_INFO account{};
    EXPECT_EQ(CALL_NotifySipAccountInfo(&account), 0u);
    EXPECT_EQ(CALL_NotifySipAccountInfo(nullptr), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(CALL_NotifyLogOut(), 0u);
    EXPECT_EQ(CALL_NotifySwitchDNDResult(CALL_E_EVT_SWITCH_DND_SUCCESS, "P3", 1, 2, 3), 0u);
    EXPECT_EQ(client.events.size(), 2u);
    EXPECT_EQ(second.events.size(), 1u);
    ASSERT_EQ(stranger.events.size(), 1u);
    EXPECT_EQ(stranger.events[0].p3(), 3u);
}

TEST_F(Events, ALongPresenceListComesInPiecesAndOnlyTheLastSaysSo) {
    std::vector<PA_S_PRESENCE_ENTRY> people(61);
    copy_text(people[60].acNumber, "last");
    const PA_S_PRESENCE_LIST list{0, 1, 61, people.data()};
    EXPECT_EQ(CALL_NotifyOnlineState(4, &list), 0u);
    ASSERT_EQ(client.events.size(), 3u);
    EXPECT_EQ(client.events[0].p2(), 30u);
    EXPECT_EQ(client.events[0].body().size(), 10u + 30 * 259);
    EXPECT_EQ(client.events[2].body().size(), 10u + 259);
    EXPECT_EQ(client.data<uint32_t>(0), 0u);
    const auto flag = [&](size_t event) {
        return *reinterpret_cast<const uint32_t*>(client.events[event].body().data() + 4);
    };
    EXPECT_EQ(flag(1), 0u);
    EXPECT_EQ(flag(2), 1u);
    EXPECT_STREQ(reinterpret_cast<const char*>(client.events[2].body().data() + 10), "last");
}

TEST_F(Events, DeviceListsHoldTenOfAKind) {
    CALL_S_DEVICE_ENTRY inputs[12] = {};
    for (uint8_t i = 0; i < 12; ++i) inputs[i].ucIndex = i;
    EXPECT_EQ(CALL_NotifyAudioIODeviceChange(12, 3, inputs, inputs), 0u);
    const auto& list = client.data<CALL_S_AUDIO_DEVICE_LIST>(0);
    EXPECT_EQ(list.ucInputNum, 10);
    EXPECT_EQ(list.ucOutputNum, 3);
    EXPECT_EQ(list.astInput[9].ucIndex, 9);
    EXPECT_EQ(list.astOutput[3].ucIndex, 0);
}

TEST_F(Events, TheResultChoosesTheEvent) {
    const uint32_t mixed[] = {5, 0, 7}, bad[] = {5, 7};
    const struct {
        const char* name;
        uint32_t posted;
        uint32_t event;
    } cases[] = {
        {"batch", CALL_NotifySetIPTSrvBatchResult(1, mixed, 3, "P1"), CALL_E_EVT_SET_IPT_SERVICE_BATCH_SUCCESS},
        {"bad batch", CALL_NotifySetIPTSrvBatchResult(1, bad, 2, "P1"), CALL_E_EVT_SET_IPT_SERVICE_BATCH_FAILED},
        {"subscribed", CALL_NotifySCASubResult(1, 1, 0), CALL_E_EVT_CALL_CALLINFO_SUB_SUCCESS},
        {"not unsubscribed", CALL_NotifySCASubResult(1, 0, 1), CALL_E_EVT_CALL_CALLINFO_UNSUB_FAILED},
        {"seized", CALL_NotifyLineSeizeResult(1, 2, 1, 0), CALL_E_EVT_CALL_LINESEIZE_SUCCESS},
        {"not released", CALL_NotifyLineSeizeResult(1, 2, 0, 1), CALL_E_EVT_CALL_LINESEIZE_UNSUB_FAILED},
        {"transferred", CALL_NotifyTransferToConfResult(1, 2, 0), CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS},
        {"call-back expired", CALL_NotifyACBCallState(1, "12", 1, 0), CALL_E_EVT_CALL_ACBCALL_TIMEOUT},
        {"login refused", CALL_NotifyAuthorizeResult(5), CALL_E_EVT_CALL_AUTHORIZE_FAILED},
    };
    ASSERT_EQ(client.events.size(), std::size(cases));
    for (size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_EQ(cases[i].posted, 0u) << cases[i].name;
        EXPECT_EQ(client.events[i].id(), cases[i].event) << cases[i].name;
    }
    EXPECT_EQ(CALL_NotifySCASubResult(1, 1, 2), 0u);
    EXPECT_EQ(client.events.size(), std::size(cases));
}

TEST_F(Events, OfACallThatIsGoneStillGoOutForTheFirstAccount) {
    EXPECT_EQ(CALL_NotifyVideoFramesizeChange(1, 7, 640, 480), 0u);
    EXPECT_EQ(client.events[0].id(), uint32_t{CALL_E_EVT_DATA_FRAMESIZE_CHANGE});
    EXPECT_EQ(client.events[0].p2(), 0u);
    EXPECT_EQ(client.data<CALL_S_FRAME_SIZE>(0).ulHeight, 480u);
}

TEST_F(Events, NothingIsSentForWhatIsMissing) {
    EXPECT_EQ(CALL_NotifyCallStateChange(1, CALL_E_EVT_CALL_CONNECTED, nullptr), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(CALL_NotifyMeetingMsg(1, nullptr), 1u);
    EXPECT_EQ(CALL_NotifyIntercomNumber(1, nullptr), uint32_t{CALL_E_ERR_MESSAGE_ERROR});
    EXPECT_EQ(CALL_NotifyServerConfRefreshList(1, 0, 0, nullptr), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_TRUE(client.events.empty());
}

TEST(ConferenceControl, HearsOfAnIncomingConferenceCall) {
    Client module("confctrl");
    CALL_S_SERVERCONF_INCOMING_CALL call{};
    call.ulCallID = 9;
    call.ulSipAccountID = 3;
    copy_text(call.acRemoteNum, "conference");
    EXPECT_EQ(CALL_NotifyConfCtrlIncomming(&call), 0u);
    EXPECT_EQ(CALL_NotifyConfCtrlHoldResult(9, 5), 0u);
    ASSERT_EQ(module.events.size(), 2u);
    EXPECT_EQ(module.events[0].id(), 10501u);
    EXPECT_EQ(module.events[0].p2(), 9u);
    EXPECT_EQ(module.events[0].envelope().receiver_part, 2u);
    const auto& conference = module.data<ConferenceOfCall>(0);
    EXPECT_STREQ(conference.number, "conference");
    EXPECT_EQ(conference.account, 3u);
    EXPECT_EQ(module.events[1].p1(), 8u);
    EXPECT_EQ(module.events[1].p3(), 5u);
    EXPECT_EQ(CALL_NotifyConfCtrlConnected(77, 1), uint32_t{CALL_E_ERR_CALLID_NOEXIT_ERROR});
}
