// Whoever shows himself is seen through the camera that he chose, whatever is plugged in and pulled out beside it.

#include <gtest/gtest.h>

#include "callmedia/two_telephones.h"
#include "support/client.h"
#include "support/simulated_cameras.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/media.h"

namespace zan::test {
namespace {

// Puts three simulated cameras, red, green and blue, beside a client that calls a plain SIP phone,
// and watches the colour of its own picture. The fixture plugs in the cameras and registers the
// client. The test then chooses a camera by index, pulls some out during and between calls, and
// checks both the picture and the index.
class CamerasInCalls : public testing::Test {
protected:
    CamerasInCalls() {
        uses_camera("");
        media::simulated_cameras::plug_in({"red", "green", "blue"});
        // Built here and not as a plain member, so that the cameras are plugged in before the
        // client exists.
        alice_.emplace();
        media::set_frame_callbacks(media::take_frame, nullptr, nullptr);
        EXPECT_TRUE(alice_->registers_at(bob_, "1000"));
        bob_.picture = "m=video " + std::to_string(bobs_screen_.port()) +
                       " RTP/AVP 99\r\na=rtpmap:99 H264/90000\r\na=fmtp:99 profile-level-id=42801f\r\n";
    }

    void shows_herself_to_bob() {
        EXPECT_EQ(zan_call_start_call(&call_, with_picture, "2000"), 0U);
        leg_ = bob_.takes_call();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
    }
    void hangs_up() {
        EXPECT_EQ(zan_call_end_call(call_), 0U);
        leg_.is_hung_up_on();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
    static bool shows(Colour colour) {
        return sees([&](const Shown& shown) { return is_all(shown, colour); }, 10s);
    }
    // Once that has been heard of.
    static void pulls_out(const char* camera) {
        media::simulated_cameras::pull_out(camera);
        std::this_thread::sleep_for(1s);
        sees_nothing();
    }
    static uint32_t chosen() {
        // No camera has this index, so a call that left it untouched would be noticed.
        uint32_t index = 99;
        EXPECT_EQ(zan_call_media_get_video_index(&index), 0U);
        return index;
    }

    SipPhone bob_;
    RtpCounter bobs_screen_{bob_.host};
    std::optional<Client> alice_;
    SipLeg leg_;
    uint32_t call_ = 0;
};

TEST_F(CamerasInCalls, AreNotExchangedWhenOthersArePulledOut) {
    // Counted from 0 in the order of plugging in: red 0, green 1, blue 2.
    constexpr uint32_t third = 2;
    ASSERT_EQ(zan_call_media_set_video_index(third), 0U);
    shows_herself_to_bob();
    ASSERT_TRUE(shows(blue));
    pulls_out("red");
    EXPECT_TRUE(shows(blue));
    // Two cameras are left, yet the index stays 2 and isn't moved up.
    EXPECT_EQ(chosen(), third);

    pulls_out("blue");
    EXPECT_FALSE(sees([](const Shown&) { return true; }, 1s)) << "nobody is seen by another one within a call";
    hangs_up();
    shows_herself_to_bob();
    EXPECT_TRUE(shows(green)) << "the usual one, while the chosen one is gone";
    EXPECT_EQ(chosen(), third);
    media::simulated_cameras::plug_in_again("blue");
    // Blue comes back within the running call, with no new choice.
    EXPECT_TRUE(shows(blue));
}

}  // namespace
}  // namespace zan::test
