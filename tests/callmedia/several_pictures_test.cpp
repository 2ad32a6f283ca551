// Two telephones send their picture in several sizes at once; the client chooses what it looks at.

#include "callmedia/two_telephones.h"
#include "support/client.h"
#include "zan_call/calls.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Lets two telephones agree on a picture sent in three sizes and checks that only the sizes
// somebody looks at are decoded. Both sides are prepared the same way, after their Client exists,
// because the screen callbacks need a running service. Alice then calls Bob, reads the labels of
// the sizes from the connected event, opens a window for one of them and follows the stream
// statistics.
void sends_several_sizes(Client& client, const std::string& number) {
    looks_at_screen();
    client.set(CALL_D_CFG_VIDEO_SVC_ENABLE, 1u);
    client.set_up_account(0, number, "secret", own_address(9));
    client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
}

TEST(SeveralPictures, AreAgreedOnAndLookedAtOneByOne) {
    const std::string bobs = own_address(2);
    OtherProcess bob([&] {
        uses_camera("test");
        Client client(bobs);
        sends_several_sizes(client, "1002");
        const auto call = client.next(CALL_E_EVT_CALL_INCOMING, 30s);
        if (!call || zan_call_accept_call(call->p1, with_picture) != 0) return 1;
        return client.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 2;
    });
    uses_camera("test");
    Client alice(own_address(1));
    sends_several_sizes(alice, "1001");
    std::this_thread::sleep_for(1s);  // Bob has to be there
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, with_picture, bobs.c_str()), 0U);
    const auto connected = alice.next(CALL_E_EVT_CALL_CONNECTED, 10s);
    ASSERT_TRUE(connected);
    const auto info = connected->as<CALL_S_CALL_INFO>();
    ASSERT_EQ(info.ucSvcLableCount, 3);
    EXPECT_TRUE(sees(is_test_picture)) << "the largest is the one that others see too";

    constexpr uint32_t window = 1;  // without a display nothing appears, but it is decoded
    // The third label belongs to the smallest size. Label 7 was never agreed on, so its window
    // must be refused.
    const call_s_svc_videownd smallest{window, info.aulSvcLable[2]}, unknown{window, 7};
    EXPECT_EQ(zan_call_add_svc_video_window(call, &smallest), 0U);
    EXPECT_NE(zan_call_add_svc_video_window(call, &unknown), 0U);
    CALL_S_STREAM_INFO streams{};
    const auto width_of = [&](size_t picture) { return streams.astSvcVideoStreamInfo[picture].ulWidth; };
    // Decoding starts some time after the window is added, so the statistics are asked again for
    // up to 20 seconds.
    for (int tries = 0; tries < 200 && !width_of(2); ++tries) {
        std::this_thread::sleep_for(100ms);
        ASSERT_EQ(zan_call_get_callstatics(&streams), 0U);
    }
    EXPECT_GT(width_of(0), 0U);
    EXPECT_EQ(width_of(1), 0U) << "nobody looks at it";
    // A quarter of the largest width: 1280 would give 320.
    EXPECT_EQ(width_of(2), width_of(0) / 4);
    EXPECT_EQ(zan_call_remove_svc_video_window(call, &smallest), 0U);
    EXPECT_EQ(zan_call_end_call(call), 0U);
    EXPECT_EQ(bob.ends(), 0);
}

}  // namespace
}  // namespace zan::test
