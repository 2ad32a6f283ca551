// The right to present passes between the two sides of a call, and the client hears of each turn once.

#include "calls/call_record_test.h"
#include "calls/find_call.h"
#include "calls/media/figures.h"
#include "calls/presentation/presentation.h"
#include "events/client_names.h"
#include "messages/message_sending.h"
#include "platform/signalling/signalling_records.h"
#include "presentation/far_end.h"
#include "support/call_thread_pump.h"
#include "zan_call/event_ids.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

constexpr PresentationRequest wish, urgent_wish{.has_priority = true}, taken_away{.is_own = true};
constexpr uint32_t denied = 4;

class Turns : public CallRecords {
protected:
    void SetUp() override {
        CallRecords::SetUp();
        messaging::open("P1", [this](const CallMessage& event) {
            told_ += (told_.empty() ? "" : " ") + std::to_string(event.id());
            if (event.id() == CALL_E_EVT_AUXVIDEO_TOKEN_RESULT) told_ += ":" + std::to_string(event.p2());
            return true;
        });
        set_client_name("P1", true, true);
        call_ = find_call(new_call());
        ASSERT_TRUE(call_);
        call_->state = CallState::live;
        call_->type = CallType::video;
        CALL_S_USER_CAP_SET& agreed = call_->media.negotiated;
        agreed.totalbandwidth = 1024;
        agreed.aux_tx_bandwidth = 512;
        agreed.aux_comm_bandwidth = 768;
        agreed.ulAudioSendMode = 4;
    }
    void TearDown() override {
        messaging::close("P1");
        CallRecords::TearDown();
    }

    uint32_t token() const {
        uint32_t token = 99;
        EXPECT_EQ(get_presentation_token(call_->id, &token), 0U);
        CALL_S_CURRENT_STATE_INFO state{};
        EXPECT_EQ(get_current_state(*call_, &state), 0U);
        EXPECT_EQ(state.aux_token_status, token);
        return token;
    }
    std::string told() { return std::exchange(told_, {}); }
    void presents() {
        start_presenting(*call_);
        on_presentation_answered(*call_, 0, 0, 0);
        ASSERT_EQ(token(), 3U);
        wanted();
        told();
    }

    Call* call_ = nullptr;

private:
    std::string told_;
};

TEST_F(Turns, AreAskedForTakenAndGivenBack) {
    start_presenting(*call_);
    start_presenting(*call_);
    EXPECT_EQ(wanted(), "asks") << "once is enough";
    EXPECT_EQ(token(), 1U);
    on_presentation_answered(*call_, 0, 0, 0);
    EXPECT_EQ(wanted(), "opens 512");
    EXPECT_EQ(token(), 3U);
    EXPECT_EQ(told(), "271:0");
    EXPECT_EQ(stop_presenting(*call_), 0U);
    EXPECT_EQ(wanted(), "gives back; closes");
    EXPECT_EQ(token(), 0U);
    EXPECT_NE(stop_presenting(*call_), 0U);
    EXPECT_EQ(wanted(), "");
}

TEST_F(Turns, GoToTheFarEndWheneverItAsks) {
    presents();
    on_presentation_requested(*call_, &wish);
    EXPECT_EQ(wanted(), "grants; closes");
    EXPECT_EQ(token(), 4U);
    EXPECT_EQ(told(), "272");
    EXPECT_NE(stop_presenting(*call_), 0U);

    on_presentation_released(*call_, &wish);
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "273");
}

TEST_F(Turns, AreDecidedWhenBothAskAtOnce) {
    start_presenting(*call_);
    on_presentation_requested(*call_, &wish);
    EXPECT_EQ(wanted(), "asks; refuses");
    EXPECT_EQ(token(), 1U);

    // The other side of the same moment.
    on_presentation_requested(*call_, &urgent_wish);
    EXPECT_EQ(wanted(), "grants");
    on_presentation_answered(*call_, denied, 0, 0);
    EXPECT_EQ(token(), 4U) << "the far end goes on";
    EXPECT_EQ(told(), "272 272 35 271:4");
}

TEST_F(Turns, DontComeWhenTheFarEndNeverAnswers) {
    start_presenting(*call_);
    pass(59s);
    EXPECT_EQ(told(), "");
    pass(1s);
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "35 271:1");
    EXPECT_EQ(wanted(), "asks; gives back") << "the far end may still think about it";

    // Too late: the client has heard that it won't.
    on_presentation_answered(*call_, 0, 0, 0);
    EXPECT_EQ(wanted(), "gives back");
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "");
}

TEST_F(Turns, DontComeToWhoHasGivenUpWaiting) {
    start_presenting(*call_);
    EXPECT_EQ(stop_presenting(*call_), 0U);
    EXPECT_EQ(wanted(), "asks; gives back");
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "35 271:1");
    on_presentation_answered(*call_, 0, 0, 0);
    pass(61s);
    EXPECT_EQ(wanted(), "gives back");
    EXPECT_EQ(told(), "");
}

TEST_F(Turns, DontComeWhileTheCallIsHeld) {
    start_presenting(*call_);
    call_->state = CallState::held;
    on_presentation_answered(*call_, 0, 0, 0);
    EXPECT_EQ(wanted(), "asks; gives back");
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "35 271:1");
}

TEST_F(Turns, AreLostWhereNothingCanBeShown) {
    cannot_ask();
    start_presenting(*call_);
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "35 271:1");
    cannot_ask(false);
    wanted();

    cannot_open();
    start_presenting(*call_);
    on_presentation_answered(*call_, 0, 0, 0);
    EXPECT_EQ(wanted(), "asks; opens 512; gives back; closes");
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "35 271:1");
    cannot_open(false);

    call_->hold.by_peer = true;
    start_presenting(*call_);
    EXPECT_EQ(wanted(), "") << "nobody looks";
    EXPECT_EQ(told(), "35 271:1");
}

TEST_F(Turns, EndWhenTheyAreTakenAway) {
    presents();
    on_presentation_released(*call_, &taken_away);
    EXPECT_EQ(wanted(), "closes");
    EXPECT_EQ(token(), 0U);
    EXPECT_EQ(told(), "273");
}

TEST_F(Turns, LeaveRoomForSoundAndPicture) {
    call_->media.negotiated.totalbandwidth = 320;
    call_->media.bandwidth.rates[media::audio][media::send] = 64;
    start_presenting(*call_);
    on_presentation_answered(*call_, 0, 0, 0);
    EXPECT_EQ(wanted(), "asks; opens 224");
}

}  // namespace
}  // namespace zan::test
