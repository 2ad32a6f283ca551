// Ports, errors, and what is left when a call is over.

#include "media/engine_test.h"
#include "platform/media/engine.h"

namespace zan::media {

using namespace std::chrono_literals;

// Drives sessions and their channels through the engine's calls and checks the answers, the ports
// and the packets that reach sockets of the test's own. The usual path is to create a session,
// open a channel on it with a ChannelRecord, start that channel and then look at what arrives. A
// channel has to be opened before it can be started or updated. Tests that need their own settings
// call configure before they create a session.
class Sessions : public EngineTest {};

TEST_F(Sessions, NeverShareAPortAndGiveItBackAtOnce) {
    Config config;
    config.audio.ports = PortRange{44001, 44010};  // 44002 to 44009: four pairs
    ASSERT_EQ(configure(config), done);
    std::vector<uint32_t> sessions;
    std::vector<uint16_t> ports;
    for (int i = 0; i < 4; ++i) {
        sessions.push_back(new_session());
        ports.push_back(port_of(sessions.back()));
    }
    // Which pair a session gets first is left open; only the set of ports counts. The odd 44001
    // can't begin a pair, and 44010 would need 44011, which lies outside the range.
    std::ranges::sort(ports);
    EXPECT_EQ(ports, (std::vector<uint16_t>{44002, 44004, 44006, 44008}));
    uint32_t one_more = 0;
    EXPECT_EQ(create_session(9, 0, 0, &one_more), no_port);
    uint32_t call_for_help = 0;
    EXPECT_EQ(create_session(9, 0, 0, &call_for_help, true), done) << "other programs may have taken them all";
    ASSERT_EQ(delete_session(sessions[2]), done);
    // The range was full a moment ago, so this succeeds only if the deleted session's pair is free
    // at once. The old number stays invalid even though its ports may be in use again.
    EXPECT_EQ(create_session(9, 0, 0, &one_more), done);
    EXPECT_EQ(delete_session(sessions[2]), no_session);
}

TEST_F(Sessions, RefuseWhatTheyCantDo) {
    const uint32_t session = new_session();
    ChannelRecord channel = channel_to(9);
    EXPECT_EQ(start_channel(session, media::audio, media::send), no_channel);
    EXPECT_EQ(update_channel(session, channel), no_channel);
    channel.audio_parameters.codec = &codec_named("ILBC");
    EXPECT_EQ(open_channel(session, channel), no_codec);
    // Replaces all the audio parameters, so the codec refused above is gone too and only the
    // address can be at fault: it is a host name, not a numeric address.
    channel.audio_parameters = {.remote_address = address("phone.example", 5004)};
    EXPECT_EQ(open_channel(session, channel), bad_parameter);
    channel.media_type = main_video;
    channel.video_parameters.codec = nullptr;
    EXPECT_EQ(open_channel(session, channel), no_codec);
    // The record still lacks a codec, yet the answer is about the session, so the session is
    // looked up first.
    EXPECT_EQ(open_channel(777, channel), no_session);

    AudioAbilities abilities;
    ASSERT_EQ(get_audio_capabilities(&abilities), done);
    std::string names;
    for (const auto& codec : abilities.codecs) names += std::string(codec->name) + " ";
    // The order is checked along with the names; the space at the end comes from the loop.
    EXPECT_EQ(names, "PCMU PCMA G722 opus ");
    EXPECT_FALSE(abilities.inputs.empty());
    VideoAbilities video;
    ASSERT_EQ(get_video_capabilities(&video), done);
    ASSERT_FALSE(video.codecs.empty());
    EXPECT_EQ(video.codecs[0].codec, &codec_named("H264"));
}

TEST_F(Sessions, HoldTheirSoundBackForTheirOwnPictureOnly) {
    const uint32_t with_picture = new_session(), without = new_session();
    ASSERT_EQ(set_audio_play_delay(with_picture, 200), done);
    ASSERT_EQ(set_audio_play_delay(without, 0), done);
    const Access access;
    // held_back counts beats, so it is multiplied by the length of a beat to compare it with the
    // 200 ms asked for.
    EXPECT_EQ(access.find(with_picture)->sound->held_back.load() * beat, 200ms);
    EXPECT_EQ(access.find(without)->sound->held_back, 0U);
}

TEST_F(Sessions, MayBeLeftBehindWhenTheProgramEnds) {
    // In this style the child process starts the test program afresh and runs this test again up
    // to the exit, instead of going on from a fork, which would carry over only the calling thread
    // and none of the engine's.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const ChannelRecord channel = channel_to(9);
    const uint32_t session = new_session();
    ASSERT_EQ(open_channel(session, channel), done);
    ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
    // std::exit destroys static objects while the channel is still running. Exit code 7 shows that
    // this went through; a crash there would end the child by a signal instead.
    EXPECT_EXIT(std::exit(7), testing::ExitedWithCode(7), "");
}

TEST_F(Sessions, SpeakFromTheAddressTheyOffered) {
    for (const char* text : {"127.0.0.9", "::1"}) {
        auto far_end = *PortPair::bind_in({43000, 43999});
        MediaAddress local = address(text, 0);
        const uint32_t session = new_session();
        ASSERT_EQ(get_local_address(session, media::audio, &local), done);
        ChannelRecord channel;
        channel.direction = media::send;
        channel.audio_parameters.remote_address =
            address(text[0] == ':' ? text : "127.0.0.1", far_end.port(PortPair::rtp));
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, media::send), done);
        settle();
        Endpoint from;
        // If nothing arrives, from keeps its initial value and the comparisons below fail.
        far_end.receive(PortPair::rtp, [&](auto, const Endpoint& source, auto) { from = source; });
        EXPECT_EQ(from.text(), text);
        EXPECT_EQ(from.port, local.rtp_port);
    }
}

TEST_F(Sessions, MarkTheirPacketsForTheNetwork) {
    Config config;
    config.audio.dscp = 46;
    ASSERT_EQ(configure(config), done);
    const int fd = socket(AF_INET, SOCK_DGRAM, 0), on = 1;
    // Asks the system to hand over the type-of-service byte of each packet as a control message,
    // which recvmsg collects below.
    setsockopt(fd, IPPROTO_IP, IP_RECVTOS, &on, sizeof on);
    sockaddr_in here{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t length = sizeof here;
    ASSERT_EQ(bind(fd, reinterpret_cast<sockaddr*>(&here), length), 0);
    // Port 0 let the system choose a port; this finds out which one, in network byte order.
    getsockname(fd, reinterpret_cast<sockaddr*>(&here), &length);

    const uint32_t session = new_session();
    const ChannelRecord channel = channel_to(ntohs(here.sin_port));
    ASSERT_EQ(open_channel(session, channel), done);
    ASSERT_EQ(start_channel(session, media::audio, media::send), done);
    char data[500], control[100];
    iovec vector{data, sizeof data};
    msghdr message{};
    message.msg_iov = &vector;
    message.msg_iovlen = 1;
    message.msg_control = control;
    message.msg_controllen = sizeof control;
    // Waits for the first packet: 12 bytes of RTP head and 160 of sound.
    EXPECT_EQ(recvmsg(fd, &message, 0), 172);
    ASSERT_TRUE(CMSG_FIRSTHDR(&message));
    // The mark fills the upper six bits of the byte, so 46 arrives as 184.
    EXPECT_EQ(*CMSG_DATA(CMSG_FIRSTHDR(&message)), 46 << 2);
    close(fd);
}

TEST_F(Sessions, FollowAMovedFarEndOnlyWhenAsked) {
    Config config;
    config.loose_port_nego = 1;
    ASSERT_EQ(configure(config), done);
    // The setting above is the same in both rounds; only the session's own redirection differs.
    for (const uint32_t redirection : {0, 1}) {
        uint32_t session = 0;
        ASSERT_EQ(create_session(1, 0, redirection, &session), done);
        // Both pairs are held at the same time, so their ports differ. The session is told to send
        // to the first, while the packet comes from the second.
        auto named = *PortPair::bind_in({43000, 43999}), real = *PortPair::bind_in({43000, 43999});
        const ChannelRecord channel = channel_to(named.port(PortPair::rtp));
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
        std::array<uint8_t, 172> packet{};
        write_rtp_head(std::span(packet).first<rtp_head_size>(), {.ssrc = 5});
        real.send(PortPair::rtp, *parse_endpoint("127.0.0.1", port_of(session)), packet);
        settle();
        int packets = 0;
        real.receive(PortPair::rtp, [&](auto&&...) { ++packets; });
        // Sound reaches the real sender only if the session turned to the address the packet came
        // from, which it may do only with redirection 1.
        EXPECT_EQ(packets > 0, redirection == 1);
    }
}

}  // namespace zan::media
