// Ends that others made: GStreamer speaks and listens.

#include <gst/app/gstappsink.h>

#include "media/engine_test.h"

namespace zan::media {

using namespace std::chrono_literals;

class OtherEnds : public EngineTest {};

TEST_F(OtherEnds, UnderstandAndAreUnderstood) {
    struct {
        const char *name, *encoder, *decoder, *clock;
        AudioParams params;
    } const cases[] = {
        {"PCMU", "mulawenc ! rtppcmupay", "rtppcmudepay ! mulawdec", "8000", {.codec = &codec_named("G711U")}},
        {"PCMA",
         "alawenc ! rtppcmapay",
         "rtppcmadepay ! alawdec",
         "8000",
         {.codec = &codec_named("G711A"), .payload_type = 8}},
        {"OPUS",
         "opusenc frame-size=20 ! rtpopuspay pt=112",
         "rtpopusdepay ! opusdec",
         "48000",
         {.codec = &codec_named("OPUS"), .payload_type = 112}},
    };
    // They speak from another port than they listen on.
    Config config;
    config.loose_port_nego = 1;
    ASSERT_EQ(configure(&config), done);
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        const uint32_t session = new_session();
        const uint16_t far_port = PortPair::bind_in({43000, 43999})->port(PortPair::rtp);
        const std::string text = std::string("audiotestsrc is-live=true freq=1000 ! audio/x-raw,channels=1,rate=") +
                                 one.clock + " ! " + one.encoder +
                                 " ! udpsink async=false host=127.0.0.1 port=" + std::to_string(port_of(session)) +
                                 " udpsrc port=" + std::to_string(far_port) +
                                 " caps=application/x-rtp,media=audio,encoding-name=" + one.name +
                                 ",clock-rate=" + one.clock + " ! " + one.decoder +
                                 " ! audioconvert ! audioresample ! audio/x-raw,format=S16LE,rate=16000,channels=1 ! "
                                 "appsink name=ear sync=false async=false";
        GstElement* pipeline = gst_parse_launch(text.c_str(), nullptr);
        ASSERT_TRUE(pipeline);
        gst_element_set_state(pipeline, GST_STATE_PLAYING);
        const ChannelRecord channel = channel_to(far_port, one.params);
        ASSERT_EQ(open_channel(session, &channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
        settle();
        const RecordRequest recording{.session = session, .kind = record_call, .file_name = file("ours.wav")};
        ASSERT_EQ(start_recording(&recording), done);

        std::vector<int16_t> theirs;
        GstElement* ear = gst_bin_get_by_name(GST_BIN(pipeline), "ear");
        while (theirs.size() < engine_rate * 3 / 4) {
            GstSample* sample = gst_app_sink_try_pull_sample(GST_APP_SINK(ear), 2 * GST_SECOND);
            ASSERT_TRUE(sample) << "nothing arrives there";
            GstMapInfo map;
            gst_buffer_map(gst_sample_get_buffer(sample), &map, GST_MAP_READ);
            const auto* samples = reinterpret_cast<const int16_t*>(map.data);
            theirs.insert(theirs.end(), samples, samples + map.size / 2);
            gst_buffer_unmap(gst_sample_get_buffer(sample), &map);
            gst_sample_unref(sample);
        }
        gst_object_unref(ear);
        theirs.erase(theirs.begin(), theirs.begin() + engine_rate / 4);
        EXPECT_GT(tone_in(theirs, mic_tone), loud);

        ASSERT_EQ(stop_recording(&recording), done);
        gst_element_set_state(pipeline, GST_STATE_NULL);
        gst_object_unref(pipeline);
        delete_session(session);
        settle();
        EXPECT_GT(tone_in(*read_sound_file(file("ours.wav")), 1000), loud);
    }
}

}  // namespace zan::media
