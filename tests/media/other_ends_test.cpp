// Ends that others made: GStreamer speaks and listens.

#include <gst/app/gstappsink.h>
#include <unistd.h>

#include "media/picture_test.h"
#include "platform/media/picture/picture.h"

namespace zan::media {

using namespace std::chrono_literals;

// GStreamer takes its port a little later: no test that runs beside this one may choose the same meanwhile.
static uint16_t port_for_other_end() {
    // Starting from the process number sets tests that run side by side on different ports:
    // process 1234 begins at 46468.
    static auto next = static_cast<uint32_t>(getpid());
    for (;;) {
        // Steps of two keep the ports even, from 46000 to 46998, and leave the odd one above for
        // RTCP. A pair that can't be bound is passed over.
        const auto port = static_cast<uint16_t>(46000 + 2 * (next++ % 500));
        if (PortPair::bind_in({port, static_cast<uint16_t>(port + 1)})) return port;
    }
}

class OtherEnds : public EngineTest {};

TEST_F(OtherEnds, UnderstandAndAreUnderstood) {
    // The encoder and decoder texts go into the pipeline as they are, so their payload types must
    // agree with the params beside them. The clock is text for the same reason.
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
    ASSERT_EQ(configure(config), done);
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        const uint32_t session = new_session();
        const uint16_t far_port = port_for_other_end();
        // One pipeline holds two separate chains: a tone of 1000 Hz sent to our session, and a
        // receiver on far_port that turns what we send into 16 bit samples. With async=false the
        // pipeline doesn't wait for a first buffer, which can't come before our channel has
        // started.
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
        // The far end listens before the channel is opened, so that what we send first finds
        // somebody there.
        gst_element_set_state(pipeline, GST_STATE_PLAYING);
        const ChannelRecord channel = channel_to(far_port, one.params);
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
        settle();
        const RecordRequest recording{.session = session, .kind = record_call, .file_name = file("ours.wav")};
        ASSERT_EQ(start_recording(recording), done);

        std::vector<int16_t> theirs;
        GstElement* ear = gst_bin_get_by_name(GST_BIN(pipeline), "ear");
        // Three quarters of a second are gathered. The first quarter, where the sound may still be
        // starting, is thrown away below, which leaves half a second to measure.
        while (theirs.size() < usual_rate * 3 / 4) {
            // Null after two seconds without sound, or at the end of the stream.
            GstSample* sample = gst_app_sink_try_pull_sample(GST_APP_SINK(ear), 2 * GST_SECOND);
            ASSERT_TRUE(sample) << "nothing arrives there";
            GstMapInfo map;
            gst_buffer_map(gst_sample_get_buffer(sample), &map, GST_MAP_READ);
            const auto* samples = reinterpret_cast<const int16_t*>(map.data);
            // The size is in bytes, two to a sample. The samples have to be copied before the
            // buffer is unmapped.
            theirs.insert(theirs.end(), samples, samples + map.size / 2);
            gst_buffer_unmap(gst_sample_get_buffer(sample), &map);
            gst_sample_unref(sample);
        }
        // Looking up an element by name gives a reference of our own, which has to be returned
        // apart from the pipeline's.
        gst_object_unref(ear);
        theirs.erase(theirs.begin(), theirs.begin() + usual_rate / 4);
        EXPECT_GT(tone_in(theirs, mic_tone), loud);

        // The recording is ended before it is read below, where the far end's 1000 Hz must be
        // found in it.
        ASSERT_EQ(stop_recording(recording.session), done);
        // An element must be in the NULL state before its last reference goes.
        gst_element_set_state(pipeline, GST_STATE_NULL);
        gst_object_unref(pipeline);
        delete_session(session);
        settle();
        EXPECT_GT(tone_in(*read_sound_file(file("ours.wav")), 1000), loud);
    }
}

TEST_F(PictureTest, AreSeenByOtherEndsWhichAreSeenHere) {
    // Each row is one way of packing pictures, tried in both directions. With gop-size=25 at 25
    // pictures a second a whole one comes every second, and config-interval=-1 sends the parameter
    // sets along with it, so a receiver that joins late can still begin.
    struct {
        const char *name, *size, *encoder, *decoder;
        VideoParams params;
    } const cases[] = {
        {"H264",
         "width=640,height=360",
         "openh264enc gop-size=25 ! rtph264pay pt=106 config-interval=-1",
         "rtph264depay ! avdec_h264",
         {.payload_type = 106, .frame_width = 640, .frame_height = 360, .packet_mode = 1}},
        {"H264",
         "width=640,height=360",
         "openh264enc gop-size=25 ! rtph264pay pt=106 config-interval=-1",
         "rtph264depay ! avdec_h264",
         {.payload_type = 106, .frame_width = 640, .frame_height = 360, .packet_mode = 0}},
        {"H263",
         "width=352,height=288,pixel-aspect-ratio=12/11",
         "avenc_h263 ps=600 ! rtph263pay pt=34",
         "rtph263depay ! avdec_h263",
         {.codec = &codec_named("H263"), .payload_type = 34, .frame_width = 352, .frame_height = 288}},
        // Without places to cut it, each picture fills one long packet.
        {"H263",
         "width=352,height=288,pixel-aspect-ratio=12/11",
         "avenc_h263 ! rtph263pay pt=34",
         "rtph263depay ! avdec_h263",
         {.codec = &codec_named("H263"), .payload_type = 34, .frame_width = 352, .frame_height = 288}},
        {"H263-1998",
         "width=352,height=288,pixel-aspect-ratio=12/11",
         "avenc_h263p ! rtph263ppay pt=96",
         "rtph263pdepay ! avdec_h263",
         {.codec = &codec_named("H263_1998"), .payload_type = 96, .frame_width = 352, .frame_height = 288}},
        {"H263-1998",
         "width=640,height=480",
         "avenc_h263p ! rtph263ppay pt=96",
         "rtph263pdepay ! avdec_h263",
         {.codec = &codec_named("H263_1998"),
          .payload_type = 96,
          .frame_width = 640,
          .frame_height = 480,
          .has_custom_sizes = true}},
    };
    // They speak from another port than they listen on.
    Config config;
    config.loose_port_nego = 1;
    ASSERT_EQ(configure(config), done);
    for (const auto& one : cases) {
        // The packet mode is added because the two H264 rows differ in nothing else.
        SCOPED_TRACE(std::string(one.name) + " " + std::to_string(one.params.packet_mode));
        const uint32_t session = new_session();
        const uint16_t far_port = port_for_other_end();
        const std::string text = std::string(
                                     "videotestsrc is-live=true pattern=ball background-color=0xff2040c0 "
                                     "foreground-color=0xffffe000 ! video/x-raw,format=I420,framerate=25/1,") +
                                 one.size + " ! " + one.encoder +
                                 " ! udpsink async=false host=127.0.0.1 port=" + std::to_string(picture_port(session)) +
                                 " udpsrc port=" + std::to_string(far_port) +
                                 " caps=application/x-rtp,media=video,clock-rate=90000,encoding-name=" + one.name +
                                 ",payload=" + std::to_string(one.params.payload_type) + " ! " + one.decoder +
                                 " ! videoconvert ! video/x-raw,format=I420 ! appsink name=eye sync=false async=false";
        GstElement* pipeline = gst_parse_launch(text.c_str(), nullptr);
        ASSERT_TRUE(pipeline);
        gst_element_set_state(pipeline, GST_STATE_PLAYING);
        ChannelRecord channel = video_to(far_port, send_receive);
        // The row's params replace everything that video_to() has filled in, so the address is
        // saved and put back. Frame rate and data rate are set afterwards for the same reason.
        const MediaAddress there = channel.video_parameters.remote_address;
        channel.video_parameters = one.params;
        channel.video_parameters.remote_address = there;
        channel.video_parameters.frame_rate = 25;
        channel.video_parameters.max_data_rate = 800;
        run(session, channel);

        EXPECT_TRUE(wait_for(shows_ball).width) << "nothing is seen here";
        GstElement* eye = gst_bin_get_by_name(GST_BIN(pipeline), "eye");
        bool is_seen = false;
        // The first pictures may not show the ball yet, so up to a hundred are looked at. Two
        // seconds without any end the search.
        for (int i = 0; i < 100 && !is_seen; ++i) {
            GstSample* sample = gst_app_sink_try_pull_sample(GST_APP_SINK(eye), 2 * GST_SECOND);
            if (!sample) break;
            const media::Picture picture(sample);
            gst_sample_unref(sample);
            // H.263 has black edges: its pixels aren't square.
            is_seen = Shown{picture.size().width, picture.size().height, picture.i420()}.mark().first >= 0;
        }
        EXPECT_TRUE(is_seen) << "nothing is seen there";
        gst_object_unref(eye);
        gst_element_set_state(pipeline, GST_STATE_NULL);
        gst_object_unref(pipeline);
        delete_session(session);
    }
}

// Both directions go through one lossy line, for RTP as well as for RTCP, since the requests for
// lost packets have to cross it too. GStreamer's own counters then tell whether each side has
// understood the other.
TEST_F(PictureTest, LostPacketsComeAgainToAndFromOtherEnds) {
    const uint32_t session = new_session();
    const uint16_t far_port = port_for_other_end();
    Line line(picture_port(session), far_port);
    const auto out = [&](int part) {
        return " ! udpsink async=false sync=false host=127.0.0.1 port=" + std::to_string(line.right_door() + part) +
               " ";
    };
    const auto in = [&](int part) {
        // The type is cut off on purpose: the text that follows completes it with "p" to x-rtp or
        // with "cp" to x-rtcp.
        return "udpsrc port=" + std::to_string(far_port + part) + " caps=application/x-rt";
    };
    // Resent packets of type 106 travel as 107. Sender and receiver use the same map, and the
    // channel below must name the same 107.
    const std::string map = " payload-type-map=\"application/x-rtp-pt-map,106=(uint)107\" ! ";
    // A gop-size of 250 puts ten seconds between whole pictures, so the next one doesn't soon hide
    // a loss. The avpf profile lets feedback leave early, here after 50 ms at the least, and the
    // jitter buffer's 200 ms leave time for a packet to be asked for and to come again.
    const std::string text =
        "rtpsession name=both rtp-profile=avpf rtcp-min-interval=50000000 videotestsrc is-live=true pattern=ball "
        "background-color=0xff2040c0 "
        "foreground-color=0xffffe000 ! video/x-raw,format=I420,framerate=25/1,width=640,height=360 ! "
        "openh264enc gop-size=250 ! rtph264pay pt=106 config-interval=-1 ! rtprtxsend name=sent" +
        map + "both.send_rtp_sink both.send_rtp_src" + out(PortPair::rtp) + "both.send_rtcp_src" + out(PortPair::rtcp) +
        in(PortPair::rtp) + "p,media=video,clock-rate=90000,encoding-name=H264,payload=106 ! both.recv_rtp_sink " +
        in(PortPair::rtcp) + "cp ! both.recv_rtcp_sink both.recv_rtp_src ! rtprtxreceive name=received" + map +
        "rtpssrcdemux name=each each. ! rtpjitterbuffer do-retransmission=true latency=200 ! fakesink async=false "
        "sync=false";
    GstElement* pipeline = gst_parse_launch(text.c_str(), nullptr);
    ASSERT_TRUE(pipeline);
    gst_element_set_state(pipeline, GST_STATE_PLAYING);
    ChannelRecord channel = video_to(line.left_door(), send_receive);
    channel.video_parameters.resent_payload_type = 107;
    run(session, channel);
    EXPECT_TRUE(wait_for(shows_ball).width);

    line.loss = 10;
    // Looks at the counter every 100 ms, for ten seconds at most, and is content with four
    // packets: one alone could be chance.
    const auto understood = [&](const char* element, const char* counter) {
        GstElement* found = gst_bin_get_by_name(GST_BIN(pipeline), element);
        guint count = 0;
        for (int tries = 0; tries < 100 && count < 4; ++tries) {
            std::this_thread::sleep_for(100ms);
            g_object_get(found, counter, &count, nullptr);
        }
        gst_object_unref(found);
        return count >= 4;
    };
    // GStreamer counts here what it has sent again, which it does only when our requests reach it
    // and are understood.
    EXPECT_TRUE(understood("sent", "num-rtx-packets")) << "what we ask for";
    // This one counts resent packets that could be matched to their original stream, so ours must
    // be packed as expected.
    EXPECT_TRUE(understood("received", "num-rtx-assoc-packets")) << "what we send again";
    EXPECT_TRUE(wait_for(shows_ball, 1s).width);
    gst_element_set_state(pipeline, GST_STATE_NULL);
    gst_object_unref(pipeline);
}

// Both directions lose packets, and nothing comes again.
TEST_F(PictureTest, LostPacketsAreMadeAgainByAndFromOtherEnds) {
    Config config;
    config.video.ars = std::array<uint32_t, 6>{};
    config.video.fec_rate = {100, 100};
    ASSERT_EQ(configure(config), done);
    const uint32_t session = new_session();
    const uint16_t far_port = port_for_other_end();
    Line line(picture_port(session), far_port);
    // At 100 percent each media packet gets a correcting one. These have type 120 and are wrapped
    // as 121, which the channel's corrections must repeat. Storage keeps packets for 500 ms,
    // longer than the 200 ms after which the jitter buffer gives one up, so what is needed to
    // rebuild it is still there.
    const std::string text =
        "videotestsrc is-live=true pattern=ball background-color=0xff2040c0 foreground-color=0xffffe000 ! "
        "video/x-raw,format=I420,framerate=25/1,width=640,height=360 ! openh264enc gop-size=250 bitrate=600000 ! "
        "rtph264pay pt=106 config-interval=-1 mtu=1000 ! rtpulpfecenc pt=120 percentage=100 percentage-important=100 ! "
        "rtpredenc pt=121 ! udpsink async=false sync=false host=127.0.0.1 port=" +
        std::to_string(line.right_door()) + " udpsrc port=" + std::to_string(far_port) +
        " caps=application/x-rtp,media=video,clock-rate=90000,encoding-name=H264,payload=106 ! rtpreddec pt=121 ! "
        "rtpstorage name=kept size-time=500000000 ! rtpssrcdemux ! "
        "application/x-rtp,media=video,clock-rate=90000,encoding-name=H264,payload=106 ! "
        "rtpjitterbuffer do-lost=true latency=200 ! rtpulpfecdec name=corrected pt=120 ! fakesink async=false "
        "sync=false";
    GstElement* pipeline = gst_parse_launch(text.c_str(), nullptr);
    ASSERT_TRUE(pipeline);
    GstElement *kept = gst_bin_get_by_name(GST_BIN(pipeline), "kept"),
               *corrected = gst_bin_get_by_name(GST_BIN(pipeline), "corrected");
    // The decoder rebuilds packets from what the storage element has kept. The link between them
    // is an object and can't be written in the launch text, so it is made by hand before anything
    // plays. The object read here is a reference of our own, returned at the end.
    GObject* storage = nullptr;
    g_object_get(kept, "internal-storage", &storage, nullptr);
    g_object_set(corrected, "storage", storage, nullptr);
    gst_element_set_state(pipeline, GST_STATE_PLAYING);

    ChannelRecord channel = video_to(line.left_door(), send_receive);
    // With neither resending nor requests for whole pictures over RTCP, corrections alone have to
    // make up for the loss.
    channel.video_parameters.rtcp_nack = channel.video_parameters.rtcp_pli = false;
    channel.video_parameters.corrections = {.payload_type = 120, .wrapped_as = 121};
    run(session, channel);
    EXPECT_TRUE(wait_for(shows_ball).width);
    // Requests made while the call was starting don't count, only those after the loss begins.
    const long asked = count_notices<KeyFrameRequest>();
    line.loses_every = 19;
    guint made_again = 0;
    for (int tries = 0; tries < 100 && made_again < 4; ++tries) {
        std::this_thread::sleep_for(100ms);
        g_object_get(corrected, "recovered", &made_again, nullptr);
    }
    EXPECT_GE(made_again, 4) << "there";
    // Some losses may remain, but fewer than one request for four lost packets: with 40 lost, at
    // most 9.
    EXPECT_LT(count_notices<KeyFrameRequest>() - asked, line.lost / 4) << "what was missed here";
    // Everything is stopped before the references to its parts are returned.
    gst_element_set_state(pipeline, GST_STATE_NULL);
    g_object_unref(storage);
    gst_object_unref(kept);
    gst_object_unref(corrected);
    gst_object_unref(pipeline);
}

}  // namespace zan::media
