// What the two ends of a call see of each other, by its colours: two of our telephones, and ours with somebody else's.

#include <gst/app/gstappsink.h>
#include <gst/gst.h>

#include <filesystem>

#include "callmedia/two_telephones.h"
#include "support/client.h"
#include "support/foreign_exchange.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Places real calls and judges them by the colours that arrive, since each side films something
// the other can tell apart. The far end is started first, either as a process of its own or as a
// foreign telephone, and then Alice's client calls or is called. Events say when a step of the
// signalling is done, and sees() waits for the matching picture. Between steps sees_nothing()
// drops the last picture where an old one could pass for a new one. The parameter tells whether
// both sides encrypt.
class SeenPictures : public testing::TestWithParam<bool> {};

TEST_P(SeenPictures, TwoOfOurTelephonesShowEachOther) {
    const uint32_t srtp_mode = GetParam() ? 2 : 0;  // for both, or for nobody
    const Folder folder;
    media::write_bmp(folder.path("red.bmp"), 640, 360, 0xff0000, 0xff0000);
    const std::string alices = own_address(1), bobs = own_address(2), nobody = own_address(9);
    // Bob's lambda runs in a process of its own, because the camera is chosen through environment
    // variables that hold for a whole process. Its return value comes back through ends(): 1 means
    // that no call came or it couldn't be taken, 2 that he saw no test picture.
    OtherProcess bob([&] {
        uses_camera("file:" + folder.path("red.bmp"));
        Client client(bobs);
        looks_at_screen();
        client.set(CALL_D_CFG_MEDIA_SRTP_MODE, srtp_mode);
        client.set_up_account(0, "1002", "secret", nobody);
        client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
        const auto call = client.next(CALL_E_EVT_CALL_INCOMING, 30s);
        if (!call || zan_call_accept_call(call->p1, with_picture) != 0) return 1;
        const bool saw_alice = sees(is_test_picture);
        // Written whether or not he saw her, so that Alice needn't wait out her full time when he
        // has failed.
        folder.write("done", "");
        client.next(CALL_E_EVT_CALL_ENDED, 30s);
        return saw_alice ? 0 : 2;
    });

    uses_camera("test");
    Client alice(alices);
    looks_at_screen();
    alice.set(CALL_D_CFG_MEDIA_SRTP_MODE, srtp_mode);
    alice.set_up_account(0, "1001", "secret", nobody);
    alice.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
    std::this_thread::sleep_for(1s);  // Bob has to be there
    uint32_t call = 0;
    // The call goes straight to Bob's address, so no exchange has to run at the one the accounts
    // name.
    ASSERT_EQ(zan_call_start_call(&call, with_picture, bobs.c_str()), 0U);
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED, 10s));
    const auto shows_bob = [](const Shown& shown) { return is_all(shown, red); };
    EXPECT_TRUE(sees(shows_bob));
    // With the loopback on, Alice sees her own test picture; switched off, it must give way to
    // Bob's red again.
    for (const bool on : {true, false}) {
        constexpr uint32_t own_picture = 2;
        const CALL_S_LOOPBACK_REQUEST test{call, own_picture, on};
        EXPECT_EQ(zan_call_loopback_request(&test), 0U);
        // Both branches need one type, hence the wrapping of the lambda.
        EXPECT_TRUE(sees(on ? is_test_picture : std::function<bool(const Shown&)>(shows_bob)));
    }
    // Hanging up earlier could end the call before Bob has seen anything. 400 times 100 ms makes
    // 40 seconds, as long as his sees() may take.
    for (int tries = 0; tries < 400 && !std::filesystem::exists(folder.path("done")); ++tries)
        std::this_thread::sleep_for(100ms);
    EXPECT_EQ(zan_call_end_call(call), 0U);
    EXPECT_EQ(bob.ends(), 0) << "2: he didn't see her";
}

INSTANTIATE_TEST_SUITE_P(Encrypted, SeenPictures, testing::Bool());

// In a conference that she holds Bob is seen on, though Cleo, who has come back last, shows nothing.
TEST(SeenPicturesInConference, AreThoseThatCome) {
    const Folder folder;
    media::write_bmp(folder.path("red.bmp"), 640, 360, 0xff0000, 0xff0000);
    const std::string alices = own_address(1), bobs = own_address(2), nobody = own_address(9);
    OtherProcess bob([&] {
        uses_camera("file:" + folder.path("red.bmp"));
        Client client(bobs);
        client.set_up_account(0, "1002", "secret", nobody);
        client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
        const auto call = client.next(CALL_E_EVT_CALL_INCOMING, 30s);
        if (!call || zan_call_accept_call(call->p1, with_picture) != 0) return 1;
        return client.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 2;
    });
    uses_camera("test");
    Client alice(alices);
    looks_at_screen();
    alice.set_up_account(0, "1001", "secret", nobody);
    alice.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
    SipPhone cleo;
    RtpCounter cleos_screen(cleo.host);
    // Sets the video part of Cleo's session description. The direction is hers: "sendonly"
    // promises a picture, though the test sends none on her behalf.
    const auto shows = [&](const std::string& direction) {
        cleo.picture = "m=video " + std::to_string(cleos_screen.port()) +
                       " RTP/AVP 99\r\na=rtpmap:99 H264/90000\r\na=fmtp:99 profile-level-id=42801f\r\na=" + direction +
                       "\r\n";
    };
    shows("sendrecv");
    uint32_t with_cleo = 0, with_bob = 0;
    ASSERT_EQ(zan_call_start_call(&with_cleo, with_picture, cleo.host.c_str()), 0U);
    SipLeg leg = cleo.takes_call();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    ASSERT_EQ(zan_call_start_call(&with_bob, with_picture, bobs.c_str()), 0U);
    shows("inactive");
    leg.is_asked("recvonly");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED, 10s));
    const auto shows_bob = [](const Shown& shown) { return is_all(shown, red); };
    ASSERT_TRUE(sees(shows_bob));

    // Bob's call founds the conference and Cleo's joins it, so she is the last to come back.
    ASSERT_EQ(zan_call_localconf_create(with_bob), 0U);
    ASSERT_EQ(zan_call_localconf_join(with_cleo), 0U);
    shows("sendonly");
    leg.is_asked("sendonly");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    // Cleared only after Cleo is off hold, so the red seen next must have come with both of them
    // in the conference.
    sees_nothing();
    EXPECT_TRUE(sees(shows_bob, 10s));
    EXPECT_EQ(zan_call_end_call(with_bob), 0U);
    EXPECT_EQ(bob.ends(), 0);
}

// Turns a snapshot file into the same I420 form that the screen callbacks deliver, so the same
// colour checks serve both. If no picture comes out within five seconds, the result stays empty.
Shown read_png(const std::string& path) {
    const std::string description = "filesrc location=" + path +
                                    " ! pngdec ! videoconvert ! video/x-raw,format=I420 ! appsink name=end "
                                    "sync=false";
    Shown shown;
    GstElement* pipeline = gst_parse_launch(description.c_str(), nullptr);
    GstElement* end = gst_bin_get_by_name(GST_BIN(pipeline), "end");
    gst_element_set_state(pipeline, GST_STATE_PLAYING);
    if (GstSample* sample = gst_app_sink_try_pull_sample(GST_APP_SINK(end), 5 * GST_SECOND)) {
        int width = 0, height = 0;
        const GstStructure* form = gst_caps_get_structure(gst_sample_get_caps(sample), 0);
        gst_structure_get_int(form, "width", &width);
        gst_structure_get_int(form, "height", &height);
        GstMapInfo map;
        gst_buffer_map(gst_sample_get_buffer(sample), &map, GST_MAP_READ);
        // The bytes are copied here because the mapped memory may not be used after the unmap.
        shown = {static_cast<uint32_t>(width), static_cast<uint32_t>(height), {map.data, map.data + map.size}};
        gst_buffer_unmap(gst_sample_get_buffer(sample), &map);
        gst_sample_unref(sample);
    }
    // GStreamer wants a pipeline stopped before its last reference goes. The sink found by name
    // carries a reference of its own, so it is released separately.
    gst_element_set_state(pipeline, GST_STATE_NULL);
    gst_object_unref(end);
    gst_object_unref(pipeline);
    return shown;
}

// Looks at the middle of each third, halfway down: in a picture 640 wide at 106, 320 and 533.
bool shows_stripes(const Shown& shown) {
    const uint32_t middle = shown.height / 2;
    return shown.is(shown.width / 6, middle, red) && shown.is(shown.width / 2, middle, green) &&
           shown.is(shown.width * 5 / 6, middle, blue);
}

class ForeignPictures : public testing::Test {
protected:
    void SetUp() override {
        // The check comes before anything is started, so a skipped test leaves no exchange or
        // telephone behind.
        if (!exchange_is_installed() || !foreign_phones_have_pictures())
            GTEST_SKIP() << "needs kamailio and baresip-ffmpeg";
        kamailio_.emplace(server_);
        bob_.emplace("1002", server_, own_address(3), 700, true);
        // Bob has to be registered before anyone dials, as the calls here go by number through the
        // exchange.
        ASSERT_TRUE(bob_->says("200 OK"));
        uses_camera("test");
        alice_.emplace();
        looks_at_screen();
        alice_->set(CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, 1U);
        ASSERT_TRUE(alice_->registers_at(server_, "1001"));
    }

    uint32_t calls_bob() {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, with_picture, "1002"), 0U);
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
        see_each_other();
        return call;
    }

    // Alice's side is read from her screen callback, Bob's from a fresh snapshot each second, for
    // up to ten tries.
    void see_each_other() {
        EXPECT_TRUE(sees(shows_stripes));
        bool sees_alice = false;
        for (int tries = 0; tries < 10 && !sees_alice; ++tries) {
            std::this_thread::sleep_for(1s);
            sees_alice = is_test_picture(read_png(bob_->snapshot()));
        }
        EXPECT_TRUE(sees_alice);
    }

    const std::string server_ = own_address(2);
    // Members go in reverse order: Alice first, then Bob, and the exchange they are registered at
    // last.
    std::optional<ForeignExchange> kamailio_;
    std::optional<ForeignPhone> bob_;
    std::optional<Client> alice_;
};

TEST_F(ForeignPictures, ComeAndGoAsEitherSideWants) {
    const uint32_t call = calls_bob();
    bob_->is_told("video_dir", "inactive");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DEL_VIDEO));
    bob_->is_told("video_dir", "sendrecv");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_ADD_VIDEO));
    sees_nothing();
    // Bob's wish to show his picture again is only a question until Alice answers it; 1 agrees.
    ASSERT_EQ(zan_call_reply_add_video(call, 1), 0U);
    EXPECT_TRUE(sees(shows_stripes));

    ASSERT_EQ(zan_call_del_video(call), 0U);
    // Removing and adding report with the same event. Each has to be taken before the next
    // request, or the first result would pass for the second.
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
    sees_nothing();
    ASSERT_EQ(zan_call_add_video(call), 0U);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
    EXPECT_TRUE(sees(shows_stripes));
}

TEST_F(ForeignPictures, ComeWithACallThatIsTaken) {
    bob_->is_told("dial", "1001");
    const auto call = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(call);
    ASSERT_EQ(zan_call_accept_call(call->p1, with_picture), 0U);
    see_each_other();
}

TEST_F(ForeignPictures, TravelAsOldTelephonesKnowThem) {
    // 34 is the static RTP payload type of H.263. It is set before the call so that the offer
    // already carries it.
    const char h263[256] = "34";
    alice_->set(CALL_D_CFG_VIDEO_CODEC, h263);
    calls_bob();
    EXPECT_TRUE(bob_->says("Set video encoder: H263"));
}

}  // namespace
}  // namespace zan::test
