// A service that was stopped and starts again begins anew.
#include <gtest/gtest.h>

#include "calls/conference/conference_control_mode.h"
#include "support/client.h"
#include "zan_call/media.h"

namespace zan::test {
namespace {

TEST(Restart, FindsNothingOfTheLastRun) {
    {
        Client alice;
        ASSERT_EQ(zan_call_open_audio_preview(), 0u);
        on_call_thread([] { set_conference_control(true); });
    }
    Client alice;
    EXPECT_EQ(zan_call_close_audio_preview(), 0u) << "nothing is left to close";
    on_call_thread([] { EXPECT_FALSE(conference_control_is_on()); });
}

}  // namespace
}  // namespace zan::test
