/*
 * Checks that things that happen to accounts, calls, devices and conferences turn into the right
 * messages for the right clients. A client here is a mailbox opened under a name, and whatever is
 * delivered to that name is stored for the test to look at. The fixture starts the settings and
 * announces P1, then the tests call the telling functions directly and read number, parameters and
 * body of what arrived. Bodies are read as raw structures, so the tests also pin their layout. The
 * last test works without the fixture and plays the module that steers conferences.
 */
#include <gtest/gtest.h>

#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "calls/feature_codes/codes.h"
#include "calls/media/device_notices.h"
#include "calls/transfer/transfer_result.h"
#include "common/text.h"
#include "config/store.h"
#include "events/accounts.h"
#include "events/call_media.h"
#include "events/client_names.h"
#include "events/conference_control.h"
#include "events/conferences.h"
#include "events/telephone_services.h"
#include "messages/message_sending.h"
#include "platform/signalling/signalling_records.h"
#include "portal/portal.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

using namespace zan;

namespace {

// A client that only keeps what it gets.
struct Client {
    explicit Client(std::string name) : name(std::move(name)) {
        // The parameter has been moved from by now, so this->name means the member. The handler
        // keeps this, so a client has to stay at its place until the destructor closes the name.
        messaging::open(this->name, [this](CallMessage message) {
            events.emplace_back(std::move(message));
            return true;
        });
    }
    ~Client() { messaging::close(name); }

    // Looks at the body in place, without a copy. The reference points into the stored message and
    // ends with it, for instance when events is cleared.
    template <typename T>
    const T& data(size_t event) const {
        // at() throws if the event never came, so the plain index on the next line is within
        // range.
        EXPECT_GE(events.at(event).body().size(), sizeof(T));
        return *reinterpret_cast<const T*>(events[event].body().data());
    }

    std::string name;
    std::vector<CallMessage> events;
};

struct Events : testing::Test {
    // It is built before SetUp runs, so the mailbox is open by the time its name is announced.
    Client client{"P1"};
    void SetUp() override {
        ASSERT_EQ(start_settings(), 0u);
        set_client_name("P1", true, true);
    }
};

}  // namespace

// P1 gets both the news for everybody and the logout. P2 was announced with false as its first
// flag and gets just the news for everybody. P3 was never announced and is reached by name alone.
TEST_F(Events, OfAccountsReachEveryClientAndOthersOnlyTheirOwn) {
    Client second("P2"), stranger("P3");
    set_client_name("P2", false, true);
    CALL_S_SIPACCOUNT_INFO account{};
    tell_everybody(events::sip_account_info, account);
    tell(events::logout);
    tell_only("P3", events::switch_dnd_success, 1, 2, 3);
    EXPECT_EQ(client.events.size(), 2u);
    EXPECT_EQ(second.events.size(), 1u);
    ASSERT_EQ(stranger.events.size(), 1u);
    EXPECT_EQ(stranger.events[0].p3(), 3u);
}

// 61 people are cut into 30, 30 and 1. The last entry is the one with a number, so finding it in
// the third message shows that nobody was lost or shifted on the way.
TEST_F(Events, ALongPresenceListComesInPiecesAndOnlyTheLastSaysSo) {
    std::vector<PresenceEntry> people(61);
    copy_text(people[60].number, "last");
    const PresenceList list{0, true, 61, people.data()};
    on_presence(4, &list);
    ASSERT_EQ(client.events.size(), 3u);
    EXPECT_EQ(client.events[0].p2(), 30u);
    // A piece is a head of 10 bytes and then 259 bytes for each person, so a full one has 10 + 30
    // * 259 = 7780 bytes.
    EXPECT_EQ(client.events[0].body().size(), 10u + 30 * 259);
    EXPECT_EQ(client.events[2].body().size(), 10u + 259);
    EXPECT_EQ(client.data<uint32_t>(0), 0u);
    // The mark of the last piece is the 32-bit number at byte 4 of the head.
    const auto flag = [&](size_t event) {
        return *reinterpret_cast<const uint32_t*>(client.events[event].body().data() + 4);
    };
    EXPECT_EQ(flag(1), 0u);
    EXPECT_EQ(flag(2), 1u);
    EXPECT_STREQ(reinterpret_cast<const char*>(client.events[2].body().data() + 10), "last");
}

// Of twelve inputs the first ten fit, numbered 0 to 9, and the count says 10 rather than 12. The
// three outputs leave the fourth place at zero.
TEST_F(Events, DeviceListsHoldTenOfAKind) {
    media::AudioDevicesChanged devices;
    for (uint32_t i = 0; i < 12; ++i) devices.inputs.push_back({.number = DeviceNumber{i}});
    devices.outputs.assign(devices.inputs.begin(), devices.inputs.begin() + 3);
    on_device_notice(devices);
    ASSERT_EQ(client.events.size(), 1u);
    const auto& list = client.data<CALL_S_AUDIO_DEVICE_LIST>(0);
    EXPECT_EQ(list.ucInputNum, 10);
    EXPECT_EQ(list.ucOutputNum, 3);
    EXPECT_EQ(list.astInput[9].ucIndex, 9);
    EXPECT_EQ(list.astOutput[3].ucIndex, 0);
}

// A request whose answer goes to the named client.
call_s_ipt_data asked_by(const char* client) {
    call_s_ipt_data request{};
    copy_text(request.acRecvNotifyApp, client);
    return request;
}

// Each row causes one thing and names the one event that has to follow. For a batch a single 0
// among the results is enough for success: 5, 0, 7 succeeds, while 5, 7 fails.
TEST_F(Events, TheResultChoosesTheEvent) {
    const struct {
        const char* name;
        void (*happens)();
        uint32_t event;
    } cases[] = {
        {"batch", [] { tell_batch_result(asked_by("P1"), std::array{5u, 0u, 7u}); },
         CALL_E_EVT_SET_IPT_SERVICE_BATCH_SUCCESS},
        {"bad batch", [] { tell_batch_result(asked_by("P1"), std::array{5u, 7u}); },
         CALL_E_EVT_SET_IPT_SERVICE_BATCH_FAILED},
        {"not subscribed", [] { on_shared_lines_subscribed(1, 1); }, CALL_E_EVT_CALL_CALLINFO_SUB_FAILED},
        {"not unsubscribed", [] { on_shared_lines_unsubscribed(1, 1); }, CALL_E_EVT_CALL_CALLINFO_UNSUB_FAILED},
        {"not seized", [] { on_line_seize_subscribed(1, 2, 1); }, CALL_E_EVT_CALL_LINESEIZE_FAILED},
        {"not released", [] { on_line_seize_unsubscribed(1, 2, 1); }, CALL_E_EVT_CALL_LINESEIZE_UNSUB_FAILED},
        {"transferred", [] { tell_transferred_to_conference(1, 2, 0); }, CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS},
        {"call-back expired", [] { on_call_completion(1, "12", true); }, CALL_E_EVT_CALL_ACBCALL_TIMEOUT},
    };
    for (const auto& one : cases) {
        // Without this the events of earlier rows would be counted again.
        client.events.clear();
        one.happens();
        ASSERT_EQ(client.events.size(), 1u) << one.name;
        EXPECT_EQ(client.events[0].id(), one.event) << one.name;
    }
    // Stands outside the table because just the last event is looked at, however many the refused
    // login causes.
    portal::on_login_result(0, 403);
    EXPECT_EQ(client.events.back().id(), uint32_t{CALL_E_EVT_CALL_AUTHORIZE_FAILED});
}

// No call 7 exists, so no account can be found through it. The event goes out all the same, with
// account 0 in p2.
TEST_F(Events, OfACallThatIsGoneStillGoOutForTheFirstAccount) {
    tell(events::data_frame_size_changed, 7, {7, 640, 480});
    EXPECT_EQ(client.events[0].id(), uint32_t{CALL_E_EVT_DATA_FRAMESIZE_CHANGE});
    EXPECT_EQ(client.events[0].p2(), 0u);
    EXPECT_EQ(client.data<CALL_S_FRAME_SIZE>(0).ulHeight, 480u);
}

// Missing data is reported to the caller as a parameter error. on_presence returns nothing that is
// checked, so there the silence of the client is the proof.
TEST_F(Events, NothingIsSentForWhatIsMissing) {
    EXPECT_EQ(try_to_tell(events::conference_chairman, 1, nullptr), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(try_to_tell(events::server_conference_members, 1, 0, 0, {}), uint32_t{CALL_E_ERR_PARAM_ERROR});
    on_presence(1, nullptr);
    EXPECT_TRUE(client.events.empty());
}

TEST(ConferenceControl, HearsOfAnIncomingConferenceCall) {
    // The notices go to the mailbox of this name, so it has to be open before anything is told.
    Client module("confctrl");
    CALL_S_SERVERCONF_INCOMING_CALL call{};
    call.ulCallID = 9;
    call.ulSipAccountID = 3;
    copy_text(call.acRemoteNum, "conference");
    conference_control::tell_incoming(call);
    conference_control::tell(conference_control::Notice::hold_result, 9, 5);
    ASSERT_EQ(module.events.size(), 2u);
    EXPECT_EQ(module.events[0].id(), 10501u);
    EXPECT_EQ(module.events[0].p2(), 9u);
    EXPECT_EQ(module.events[0].envelope().receiver_part, 2u);
    const auto& conference = module.data<ConferenceOfCall>(0);
    EXPECT_STREQ(conference.number, "conference");
    EXPECT_EQ(conference.account, 3u);
    // The kind of notice travels in p1, as 8 for a hold result, and the result itself, 5, in p3.
    EXPECT_EQ(module.events[1].p1(), 8u);
    EXPECT_EQ(module.events[1].p3(), 5u);
}
