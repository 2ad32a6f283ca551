// What the two sides agree on, and how it is written.
#include <gtest/gtest.h>

#include "platform/sip/sdp/negotiation.h"
#include "platform/sip/sdp/picture_parameters.h"
#include "platform/sip/wire/settings.h"
#include "support/diary.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

using sip::Description;

// Each text breaks a different rule: no version line at all, a stream with no version line before
// it, a line of more than 5000 characters, and 100 streams. The last two are well formed apart
// from their size, so the parser must keep limits below these figures.
TEST(MediaDescription, RefusesWhatIsNone) {
    const std::string long_line = "v=0\r\na=" + std::string(5000, 'x') + "\r\n";
    std::string many_streams = "v=0\r\n";
    for (int i = 0; i < 100; ++i) many_streams += "m=audio 4000 RTP/AVP 0\r\n";
    for (const std::string& text :
         {std::string("hello"), std::string("m=audio 1 RTP/AVP 0\r\n"), long_line, many_streams})
        EXPECT_FALSE(Description::parse(text)) << text.substr(0, 40);
}

TEST(MediaDescription, IsReadAsItWasMeant) {
    // The session comes first and gives defaults; what a stream says about itself goes before
    // them. The text also holds details that are easily misread: a port with a count ("4000/2"), a
    // lifetime between key and MKI, and a group of sources with something in it that is no number.
    const auto parsed = Description::parse(
        "v=0\r\no=- 7 9 IN IP4 10.0.0.1\r\ns=-\r\nc=IN IP4 10.0.0.1\r\nb=TIAS:512000\r\nt=0 0\r\na=sendonly\r\n"
        "m=audio 4000/2 RTP/SAVP 96 8\r\nc=IN IP4 10.0.0.2\r\na=rtpmap:96 opus/48000/2\r\na=fmtp:96 useinbandfec=1\r\n"
        "a=crypto:2 AES_CM_128_HMAC_SHA1_80 inline:QUJD|2^31|1:4\r\na=rtcp:4011 IN IP4 10.0.0.2\r\n"
        "m=video 0 RTP/AVP 34\r\na=ssrc-group:FID 8 9\r\na=ssrc-group:SIM 11 12 x 13\r\na=recvonly\r\n");
    ASSERT_TRUE(parsed);
    ASSERT_EQ(parsed->media.size(), 2u);
    // TIAS counts bits per second and the description kilobits, so 512000 becomes 512.
    EXPECT_EQ(parsed->bandwidth, 512u);
    const sip::MediaLine& audio = parsed->media[0];
    EXPECT_EQ(audio.address, "10.0.0.2");
    EXPECT_EQ(audio.port, 4000);
    EXPECT_EQ(audio.rtcp_port, 4011);
    EXPECT_EQ(audio.direction, send_only);  // said for the whole session
    EXPECT_EQ(audio.formats[0].codec, &codec_named("OPUS"));
    EXPECT_EQ(audio.formats[1].codec, &codec_named("G711A"));  // known by its number
    // The key is followed by two optional parts divided by bars. "2^31" is the lifetime and must
    // not be taken for the MKI, which is the part with the colon.
    EXPECT_EQ(audio.cryptos.at(0).mki, "1:4");
    EXPECT_EQ(parsed->media[1].direction, receive_only);
    // Sources are taken from the SIM group alone. 8 and 9 belong to a FID group and stay out, and
    // the "x" is passed over without losing the 13 behind it.
    EXPECT_EQ(parsed->media[1].sources, (std::vector<uint32_t>{11, 12, 13}));

    // The fmtp line comes before the rtpmap line that names its format. Parameters must therefore
    // be kept by number, not dropped because the codec isn't known yet.
    const auto other_number = Description::parse(
        "v=0\r\nm=video 4000 RTP/AVP 106\r\nc=IN IP4 10.0.0.2\r\na=fmtp:96 profile-level-id=428029\r\n"
        "a=rtpmap:106 H264/90000\r\n");
    ASSERT_TRUE(other_number);
    EXPECT_EQ(other_number->media[0].formats[0].parameters, "profile-level-id=428029");
}

// Feedback for "*" holds for every format, so copying it to each would multiply the text: 50 lines
// with more than 22,000 characters, times up to 200 formats, make over four million. The sum over
// all formats has to stay below the size of what was read.
TEST(MediaDescription, IsNotLargerOnceItIsRead) {
    std::string text = "v=0\r\nm=audio 4000 RTP/AVP";
    for (int format = 0; format < 200; ++format) text += ' ' + std::to_string(format % 100);
    text += "\r\n";
    for (int line = 0; line < 50; ++line) text += "a=rtcp-fb:* " + std::string(200 + line * 10, 'x') + "\r\n";
    const auto parsed = Description::parse(text);
    ASSERT_TRUE(parsed);
    size_t size = 0;
    for (const Format& format : parsed->media.at(0).formats) size += format.feedback.size();
    EXPECT_LT(size, text.size());
}

TEST(MediaDescription, KnowsPicturesByTheirProfile) {
    // The six digits are three bytes in hexadecimal: 42 is profile 66, e0 holds the constraint
    // flags, and 1f is level 31. The blank after the first semicolon must not hide the next
    // parameter.
    const auto h264 = sip::H264Parameters::parse("profile-level-id=42e01f; packetization-mode=1;max-fs=3600");
    EXPECT_EQ(h264.profile, 66);
    EXPECT_EQ(h264.level, 31);
    EXPECT_EQ(h264.packet_mode, 1u);
    EXPECT_EQ(h264.max_fs, 3600u);
    EXPECT_EQ(find_codec("h264", 90000), &codec_named("H264"));
    // Two H.264 formats are the same codec if their profiles agree. Payload number, level and the
    // case of the digits don't count: 42e01f matches 42C00D, while 64001f is another profile.
    const Format baseline{&codec_named("H264"), 96, "profile-level-id=42e01f"};
    EXPECT_TRUE(sip::is_same_codec(baseline, {&codec_named("H264"), 97, "profile-level-id=42C00D"}));
    EXPECT_FALSE(sip::is_same_codec(baseline, {&codec_named("H264"), 97, "profile-level-id=64001f"}));
}

TEST(MediaDescription, NarrowsPicturesToWhatTheWeakerSideCanDo) {
    constexpr const Codec &h264 = codec_named("H264"), &h263 = codec_named("H263"),
                          &newer_h263 = codec_named("H263_1998");
    // In each row the expected text is what remains after both sides have been heard. For H.264
    // the lower level wins, but larger limits that are named beside it count up to what our own
    // level bears: 245760 and 8192 are cut to 108000 and 3600, the limits of level 3.1. For H.263
    // the number after a size is the least interval between pictures, so of CIF=1 and CIF=2 the
    // larger number, the slower rate, is kept.
    struct {
        const char* name;
        const Codec& codec;
        const char *ours, *theirs, *both;
    } const cases[] = {
        {"the lower level", h264, "profile-level-id=42c01f;packetization-mode=1",
         "profile-level-id=42801e;packetization-mode=1", "profile-level-id=42801e;packetization-mode=1"},
        {"a low level with larger pictures", h264, "profile-level-id=42c01f",
         "profile-level-id=42800d;max-mbps=245760;max-fs=8192",
         "profile-level-id=42800d;packetization-mode=0;max-mbps=108000;max-fs=3600"},
        {"nothing said", h264, "profile-level-id=42c01f", "", "profile-level-id=42c00a;packetization-mode=0"},
        {"sizes of both, at the slower rate", h263, "CIF4=1;CIF=1", "CIF=2;QCIF=1", "CIF=2;QCIF=1;SQCIF=1"},
        {"sizes that everybody takes", h263, "CIF=1;QCIF=1", "", "QCIF=1;SQCIF=1"},
        {"smaller ones that nobody names", h263, "CIF=1", "QCIF=2", "QCIF=2;SQCIF=2"},
        {"a wrong size", h263, "CIF=1;QCIF=1", "CIF=999999;QCIF=-1;CIF16", "QCIF=1;SQCIF=1"},
        {"custom sizes", newer_h263, "CUSTOM=640,480,1", "cif=1;custom=1024,768,4;custom=512,288,1",
         "CUSTOM=640,480,4;CUSTOM=512,288,1;CIF=1;QCIF=1;SQCIF=1;PAR=1:1"},
        {"custom sizes here only", newer_h263, "CUSTOM=640,480,1;CIF=1", "CIF4=1", "CIF=1;QCIF=1;SQCIF=1"},
        {"custom sizes in old packets", h263, "CUSTOM=640,480,1", "CUSTOM=640,480,1", "CIF=1;QCIF=1;SQCIF=1"},
        {"sizes that can't be", newer_h263, "CUSTOM=640,480,1", "CUSTOM=6,4,1;CUSTOM=99999,480,1;CUSTOM=;CUSTOM=8,8,0",
         "QCIF=1;SQCIF=1"},
    };
    // A null in the last column would stand for no agreement, which common_parameters reports as
    // an empty optional. Both are turned into "none", so that one comparison serves either
    // outcome.
    for (const auto& one : cases) {
        const auto both = sip::common_parameters(one.codec, one.ours, one.theirs);
        EXPECT_EQ(both.value_or("none"), one.both ? one.both : "none") << one.name;
    }
    // Entries are compared whole, so "nack pli" doesn't count as "nack". The result keeps the
    // order of the first list, and the comma at the end of the second adds no empty entry.
    EXPECT_EQ(sip::common_feedback("nack,ccm fir,ccm tmmbr", "nack pli,ccm fir,nack,"), "nack,ccm fir");
}

struct Agreement : testing::Test {
    Telephone alice;
    SipPhone bob;

    void SetUp() override {
        const SipAccount account = alice.account("1001", {});
        sip::set_account(0, &account, false);
    }
    // The answer to an offer of Bob's.
    SipText answer_to(const std::string& description) {
        // Tests read channels.back() after the answer. Without this they could find a channel of
        // the call before and pass or fail for the wrong reason.
        alice.channels.clear();
        SipLeg call = bob.begins_call("sip:1001@" + alice.address, alice.address, 5060, description);
        // The number of the new call is worked out from the last one before the event arrives, so
        // a test can make several calls in a row.
        EXPECT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        // An offer that can't be taken makes answer_connection return something other than zero.
        // The empty text, seen by tests as an empty start line, stands for that, and the refusal
        // is left for the test to expect at Bob's side.
        if (sip::answer_connection(alice.connection, alice.last_call)) return {};
        const SipText answer = bob.expect("200");
        // The To header of the answer carries the tag that Alice's side added. It has to be taken
        // over before the confirmation, which belongs to the dialog with that tag.
        call.remote = answer.header("To");
        call.confirms(answer);
        EXPECT_TRUE(alice.hears("connected " + std::to_string(alice.last_call)));
        return answer;
    }
};

TEST_F(Agreement, FollowsTheOrderThatIsSet) {
    // The numbers 0 and 8 are the fixed ones of G.711 in its U and A forms. As the offer stays the
    // same for both calls, only the setting can change which of them is chosen.
    const std::string offer = sdp(bob.host, 4000, "", "0 8 9 101");
    answer_to(offer);
    EXPECT_EQ(alice.channels.back().audio_parameters.codec, &codec_named("G711U"));  // Bob's first
    sip::set_codec_choice(1);
    answer_to(offer);
    EXPECT_EQ(alice.channels.back().audio_parameters.codec, &codec_named("G711A"));  // Alice's first
}

TEST_F(Agreement, FailsWithoutACommonCodec) {
    alice.answer_to_calls = 0;
    // Number 3 is the only sound on offer. The call is begun without answer_to, because here the
    // refusal must come without anyone calling answer_connection.
    bob.begins_call("sip:1001@" + alice.address, alice.address, 5060, sdp(bob.host, 4000, "", "3"));
    alice.hears("incoming_call 7001");
    bob.expect("486");  // what call control was told made it refuse
}

// They count time as the codec does, or some telephones don't understand them.
TEST_F(Agreement, HasDigitsThatSuitTheCodec) {
    alice.offer.streams[0].formats = {{&codec_named("OPUS"), 112}, {&codec_named("G711A"), 8}, digit_events(97)};
    const std::string names = "a=rtpmap:96 opus/48000/2\r\na=rtpmap:99 telephone-event/48000\r\n";
    // If Opus is chosen, digits at 48000 are preferred, and with G.711 those at 8000. The third
    // case offers Opus with digits at 8000 only: these are then used, since digits with another
    // clock are better than none.
    for (const auto& [formats, digits] : {std::pair{"96 99 101", "99 telephone-event/48000"},
                                          {"8 99 101", "101 telephone-event/8000"},
                                          {"96 101", "101 telephone-event/8000"}}) {
        const SipText answer = answer_to(sdp(bob.host, 4000, names, formats));
        EXPECT_NE(answer.body.find(std::string("a=rtpmap:") + digits), std::string::npos) << answer.body;
        // What the answer promises and what the media channel is told must be the same, both the
        // number and the clock.
        const media::AudioParams& sound = alice.channels.back().audio_parameters;
        EXPECT_EQ(std::to_string(sound.telephone_event_payload_type) + " telephone-event/" +
                      std::to_string(sound.telephone_event_clock),
                  digits);
    }
}

// Longer ones are dropped by some far ends, and the user isn't heard.
TEST_F(Agreement, PacketsAreAsShortAsTheFarEndTakesThem) {
    // With nothing said it is 20 ms. A wish for 40 is followed if the maximum allows it; with a
    // maximum of 35 the result is 30, which stays within the limit in whole steps of 10 ms.
    for (const auto& [lines, time] : {std::pair{"", 20u},
                                      {"a=maxptime:10\r\n", 10u},
                                      {"a=ptime:40\r\na=maxptime:35\r\n", 30u},
                                      {"a=ptime:40\r\na=maxptime:120\r\n", 40u}}) {
        answer_to(sdp(bob.host, 4000, lines));
        EXPECT_EQ(alice.channels.back().audio_parameters.packet_time, time) << lines;
    }
}

TEST_F(Agreement, IncludesAPictureThatBothHave) {
    const sip::H264Parameters parameters{.profile = 66, .level = 31, .packet_mode = 1};
    // Alice knows H.264 under 106 and Bob under 99, so the checks below can tell whose number is
    // used.
    alice.offer.streams.push_back(
        {.kind = media::main_video, .formats = {{&codec_named("H264"), 106, parameters.text(), "nack pli,ccm fir"}}});
    const SipText answer = answer_to(sdp(bob.host, 4000,
                                         "m=video 4002 RTP/AVP 34 99\r\na=rtpmap:99 H264/90000\r\n"
                                         "a=fmtp:99 profile-level-id=42801e;packetization-mode=1;"
                                         "sprop-parameter-sets=Z0KAHg==,aM4=\r\n"
                                         "a=rtcp-fb:* ccm fir\r\nb=TIAS:384000\r\n"
                                         "m=application 4004 UDP/BFCP *\r\n"));
    // Only the common format is left, under Bob's number; 34 is gone because Alice has no H.263
    // here.
    EXPECT_NE(answer.body.find("RTP/AVP 99\r\n"), std::string::npos) << answer.body;
    // A stream that isn't taken keeps its place in the answer with port 0, because streams are
    // matched by their order.
    EXPECT_NE(answer.body.find("m=application 0 UDP/BFCP *"), std::string::npos);
    EXPECT_EQ(alice.channels.back().media_type, media::main_video);
    EXPECT_EQ(alice.channels.back().video_parameters.payload_type, 99u);
    // Alice allows level 31 and Bob 1e, which is 30. The lower one holds, and 40500 is the number
    // of macroblocks per second that belongs to level 3.
    EXPECT_EQ(alice.channels.back().video_parameters.h264level, 30);
    EXPECT_EQ(alice.channels.back().video_parameters.block_rate, 40500u);
    EXPECT_EQ(alice.channels.back().bandwidth, 384u);
    const auto receives = [](const media::ChannelRecord& channel) {
        return channel.media_type == media::main_video && channel.direction == media::receive;
    };
    // The parameter sets describe the pictures that Bob sends, so they are looked for in the
    // channel that receives.
    const auto received = std::ranges::find_if(alice.channels, receives);
    ASSERT_NE(received, alice.channels.end());
    // The two sets are decoded from Base64 and each gets the start code 0, 0, 0, 1 before it:
    // "Z0KAHg==" gives 67 42 80 1e and "aM4=" gives 68 ce.
    EXPECT_EQ(received->video_parameters.decoder_setup,
              (std::vector<uint8_t>{0, 0, 0, 1, 0x67, 0x42, 0x80, 0x1e, 0, 0, 0, 1, 0x68, 0xce}));
    // Bob asked with "*", and the answer names the one format that is left.
    EXPECT_NE(answer.body.find("a=rtcp-fb:99 ccm fir\r\n"), std::string::npos);
    EXPECT_EQ(answer.body.find("nack pli"), std::string::npos) << "Bob wouldn't understand it";
}

TEST(H263Pictures, AreAsLargeAsTheRateCanMove) {
    // The number after each size is its least interval, counted in pictures of about 30 a second.
    // CIF16=10 thus allows only some three pictures a second, and even 4000 kbit/s gives the width
    // 704 and not the largest size.
    const auto all = sip::H263Parameters::parse("CIF16=10;CIF4=2;CIF=1;QCIF=1");
    for (const auto& [rate, width] : {std::pair{20U, 176U}, {256U, 352U}, {768U, 704U}, {4000U, 704U}}) {
        ASSERT_TRUE(all.best(rate));
        EXPECT_EQ(all.best(rate)->width, width) << rate << " kbit/s";
    }
}

// As room systems and conference servers say what their line bears.
TEST_F(Agreement, LeavesPicturesWhatTheSoundLeavesOfTheWholeCallsLimit) {
    alice.offer.bandwidth = 1920;
    alice.offer.streams.push_back(
        {.kind = media::main_video, .formats = {{&codec_named("H264"), 106, sip::H264Parameters{}.text()}}});
    alice.offer.streams.back().formats[0].bit_rate = 1920;
    // The limit is for sound and pictures together: of 384 kbit/s, 64 are kept for the sound and
    // 320 remain. 48 is less than that share, yet the pictures get 32 and not zero or a number
    // that has wrapped round. 1920, as much as Alice has set herself, is passed on whole.
    for (const auto& [limit, rate] :
         {std::pair{"b=CT:384\r\n", 320U}, {"b=AS:384\r\n", 320U}, {"b=CT:1920\r\n", 1920U}, {"b=CT:48\r\n", 32U}}) {
        std::string offer = sdp(bob.host, 4000,
                                "m=video 4002 RTP/AVP 99\r\na=rtpmap:99 H264/90000\r\n"
                                "a=fmtp:99 profile-level-id=42800a\r\n");
        // Put before "t=0", the limit stands ahead of the first stream and so holds for the whole
        // session. After an m= line it would limit that stream alone.
        answer_to(offer.insert(offer.find("t=0"), limit));
        EXPECT_EQ(alice.channels.back().media_type, media::main_video);
        EXPECT_EQ(alice.channels.back().bandwidth, rate) << limit;
    }
}

TEST_F(Agreement, LetsLostPacketsComeAgainAsAStreamOfTheirOwn) {
    const sip::H264Parameters parameters{.profile = 66, .level = 31, .packet_mode = 1};
    const Format picture{&codec_named("H264"), 106, parameters.text(), "nack"};
    alice.offer.streams.push_back({.kind = media::main_video, .formats = {picture}, .resends = true});
    const std::string fmtp = "\r\na=fmtp:99 profile-level-id=42801e;packetization-mode=1\r\n";
    // 106 is listed but not named yet, so the first calls have a number without a meaning. It is
    // also the number Alice uses for H.264, which must not be mixed up with Bob's use of it for
    // repeated packets.
    const std::string theirs = "m=video 4002 RTP/AVP 99 106\r\na=rtpmap:99 H264/90000" + fmtp + "a=rtcp-fb:* nack\r\n";
    // This is a function and not a plain reference because answer_to empties the list of channels
    // and fills it again; a reference kept from one call would be invalid in the next.
    const auto& video = [&]() -> const media::VideoParams& { return alice.channels.back().video_parameters; };

    const SipText plain = answer_to(sdp(bob.host, 4000, theirs));
    EXPECT_EQ(plain.body.find("rtx"), std::string::npos) << plain.body;
    // Zero means that nothing is sent again as a stream of its own. Plain nack is agreed all the
    // same, as the two are independent.
    EXPECT_EQ(video().resent_payload_type, 0u);
    EXPECT_TRUE(video().rtcp_nack);
    EXPECT_FALSE(video().knows_requests);
    // It was never offered, but whoever names it will ask.
    answer_to(sdp(bob.host, 4000, theirs + "a=rtcp-fb:* nack pli\r\n"));
    EXPECT_FALSE(video().rtcp_pli);
    EXPECT_TRUE(video().knows_requests);

    // "apt=99" ties the repeated packets to the picture format 99. Only with the name and this
    // link does the answer take up 106.
    const SipText answer = answer_to(sdp(bob.host, 4000, theirs + "a=rtpmap:106 rtx/90000\r\na=fmtp:106 apt=99\r\n"));
    EXPECT_NE(answer.body.find("RTP/AVP 99 106\r\n"), std::string::npos) << answer.body;
    EXPECT_NE(answer.body.find("a=rtpmap:106 rtx/90000\r\na=fmtp:106 apt=99\r\n"), std::string::npos) << answer.body;
    EXPECT_EQ(video().resent_payload_type, 106u);

    // In several sizes it is sent by several sources: nothing would say whose packet comes again.
    alice.offer.streams.back().sizes = 2;
    const SipText sizes = answer_to(sdp(bob.host, 4000,
                                        theirs + "a=rtpmap:106 rtx/90000\r\na=fmtp:106 apt=99\r\n"
                                                 "a=ssrc-group:SIM 11 12\r\n"));
    EXPECT_NE(sizes.body.find("a=ssrc-group:SIM "), std::string::npos) << sizes.body;
    EXPECT_EQ(sizes.body.find("rtx"), std::string::npos) << sizes.body;
    EXPECT_EQ(video().resent_payload_type, 0u);
}

TEST_F(Agreement, LetsCorrectionsMakeUpForLostPackets) {
    const sip::H264Parameters parameters{.profile = 66, .level = 31, .packet_mode = 1};
    const Format picture{&codec_named("H264"), 106, parameters.text(), "nack"};
    alice.offer.streams.push_back({.kind = media::main_video, .formats = {picture}, .resends = true, .corrects = true});
    // 101 wraps the packets, and 103 repeats what is sent as 101. Neither 100 nor 102 has a name
    // yet, so the corrections themselves are missing at first.
    const std::string theirs =
        "m=video 4002 RTP/AVP 99 100 101 102 103\r\na=rtpmap:99 H264/90000\r\na=fmtp:99 profile-level-id=42801e;"
        "packetization-mode=1\r\na=rtpmap:101 red/90000\r\na=rtpmap:103 rtx/90000\r\na=fmtp:103 apt=101\r\n";
    const auto corrections = [&] { return alice.channels.back().video_parameters.corrections; };

    const SipText half = answer_to(sdp(bob.host, 4000, theirs));
    EXPECT_EQ(half.body.find("red"), std::string::npos) << "of no use alone";
    EXPECT_EQ(corrections(), CorrectionTypes{});

    const SipText answer = answer_to(sdp(bob.host, 4000, theirs + "a=rtpmap:102 ulpfec/90000\r\n"));
    // 100 was never given a name and is left out, while the others keep Bob's numbers and order.
    EXPECT_NE(answer.body.find("RTP/AVP 99 101 102 103\r\n"), std::string::npos) << answer.body;
    EXPECT_NE(answer.body.find("a=rtpmap:101 red/90000\r\na=rtpmap:102 ulpfec/90000\r\na=rtpmap:103 rtx/90000\r\n"
                               "a=fmtp:103 apt=101\r\n"),
              std::string::npos)
        << answer.body;
    // All three numbers must reach the channel: 102 for the corrections, 101 for what they are
    // wrapped in, and 103 for packets sent again in that wrapping.
    EXPECT_EQ(corrections(), (CorrectionTypes{.payload_type = 102, .wrapped_as = 101, .resent_as = 103}));

    // Bob's offer is the same as before, so it is Alice's own setting that now keeps the
    // corrections out.
    alice.offer.streams.back().corrects = false;
    const SipText without = answer_to(sdp(bob.host, 4000, theirs + "a=rtpmap:102 ulpfec/90000\r\n"));
    EXPECT_EQ(without.body.find("ulpfec"), std::string::npos) << without.body;
    EXPECT_EQ(corrections(), CorrectionTypes{});
}

TEST_F(Agreement, TakesH263HoweverItIsPacked) {
    alice.offer.streams.push_back({.kind = media::main_video, .formats = {{&codec_named("H263"), 34, "CIF=1;QCIF=1"}}});
    // Alice lists only the older H.263 with its fixed number 34, and Bob only the newer packing
    // under 98. The answer must use his name and number, with the slower of the two CIF rates.
    const SipText answer = answer_to(sdp(bob.host, 4000,
                                         "m=video 4002 RTP/AVP 98\r\na=rtpmap:98 H263-1998/90000\r\n"
                                         "a=fmtp:98 CIF=2\r\n"));
    EXPECT_NE(answer.body.find("a=rtpmap:98 H263-1998/90000\r\na=fmtp:98 CIF=2;"), std::string::npos) << answer.body;
    const media::VideoParams& video = alice.channels.back().video_parameters;
    EXPECT_EQ(std::tuple(video.codec, video.payload_type, video.frame_width),
              std::tuple(&codec_named("H263_1998"), 98u, 352u));
}

TEST_F(Agreement, EncryptsAsThePolicySays) {
    // 40 characters of Base64 are 30 bytes, which is what this suite needs: 16 for the key and 14
    // for the salt.
    const std::string key(40, 'A');
    const std::string secure =
        "v=0\r\no=- 1 1 IN IP4 " + bob.host + "\r\ns=-\r\nc=IN IP4 " + bob.host +
        "\r\nt=0 0\r\nm=audio 4000 RTP/SAVP 8\r\na=crypto:3 AES_CM_128_HMAC_SHA1_80 inline:" + key + "\r\n";
    EXPECT_TRUE(answer_to(secure).start.empty());  // no encryption is set: such a call can't be taken
    bob.expect("486");

    sip::set_srtp_type(1);
    const SipText answer = answer_to(secure);
    // The answer repeats the tag 3 of the line it accepts, which tells the caller which of its
    // offers was chosen.
    EXPECT_NE(answer.body.find("a=crypto:3 AES_CM_128_HMAC_SHA1_80 inline:"), std::string::npos);
    EXPECT_EQ(answer.body.find(key), std::string::npos);  // a key of our own
    EXPECT_EQ(alice.channels.back().srtp_encrypted, 1u);
}

// The caller only hears that it can't be, and the telephone never rings: its administrator learns the reason here.
TEST_F(Agreement, SaysInTheLogWhyACallHasNoSound) {
    const std::string plain = sdp(bob.host, 4000);
    std::string by_dtls = plain, encrypted = plain + "a=crypto:1 AES_CM_128_HMAC_SHA1_80 inline:key\r\n";
    // 7 is the length of "RTP/AVP". Only the protocol changes, so every other line of the offer
    // stays acceptable and can't be the cause of the refusal.
    by_dtls.replace(by_dtls.find("RTP/AVP"), 7, "UDP/TLS/RTP/SAVPF");
    encrypted.replace(encrypted.find("RTP/AVP"), 7, "RTP/SAVP");
    const struct {
        uint32_t encryption;
        std::string offer, reason;
    } cases[] = {{0, encrypted, "switched off here"},
                 {2, by_dtls, "by DTLS"},
                 {1, plain, "doesn't encrypt"},
                 {0, "v=0\r\nc=IN IP4 " + bob.host + "\r\nm=audio 4000 RTP/AVP 18\r\n", "no codec"}};
    for (const auto& [encryption, offer, reason] : cases) {
        // The diary has to exist before the call is made, and each case has its own, so a reason
        // is looked for beside the offer that caused it.
        const Diary diary;
        sip::set_srtp_type(encryption);
        EXPECT_TRUE(answer_to(offer).start.empty());
        bob.expect("486");
        EXPECT_TRUE(diary.has(reason)) << reason;
    }
}

// Some exchanges encrypt in one way only, which isn't the one that is offered to them.
TEST_F(Agreement, EncryptsAsTheCallerDoesAlsoOnHold) {
    sip::set_srtp_type(1);
    std::string offer =
        sdp(bob.host, 4000, "a=crypto:1 AES_CM_128_HMAC_SHA1_32 inline:" + std::string(40, 'A') + "\r\n");
    // Only the suite with the short tag is offered, and the answer has to take that one instead of
    // the longer.
    const SipText answer = answer_to(offer.replace(offer.find("RTP/AVP"), 7, "RTP/SAVP"));
    EXPECT_NE(answer.body.find("a=crypto:1 AES_CM_128_HMAC_SHA1_32 inline:"), std::string::npos) << answer.body;
    // Holding sends a new offer from Alice's side. It must name the suite in use, or a far end
    // that knows no other would lose the sound on hold.
    sip::modify_connection(alice.connection, CallChange::hold);
    EXPECT_NE(bob.expect("INVITE").body.find(" AES_CM_128_HMAC_SHA1_32 inline:"), std::string::npos);
}

TEST_F(Agreement, TalksToNobodyInTheClearWhenKeysHaveNoSafeWay) {
    sip::set_srtp_type(1);
    sip::set_srtp_keys_only_over_tls(true);
    // Encryption is required, but its keys may travel only over TLS, which this call doesn't use.
    // Falling back to open sound would break the first rule, so the call is refused.
    EXPECT_TRUE(answer_to(sdp(bob.host, 4000)).start.empty());
    bob.expect("486");
    // The same holds for calls going out: zero instead of a call number, and the reason is
    // reported as an event.
    EXPECT_EQ(alice.call(bob.host, CallAim::ip_address), 0u);
    EXPECT_TRUE(alice.heard("isn't started: " + std::to_string(sip::no_common_media)));
}

// Some telephones offer encryption as a second line, so that everybody finds what suits. Their text may end as C does.
TEST_F(Agreement, TakesTheBestOfTwoLinesOfSound) {
    const std::string key = "a=crypto:1 AES_CM_128_HMAC_SHA1_80 inline:" + std::string(40, 'A') + "\r\n";
    std::string both = sdp(bob.host, 4000);
    // The encrypted line is put first, so taking the other one shows that order alone doesn't
    // decide. insert returns the whole text, so the zero byte lands at its very end.
    both.insert(both.find("m=audio"), "m=audio 4004 RTP/SAVP 8\r\n" + key).push_back('\0');
    EXPECT_NE(answer_to(both).body.find("m=audio 0 RTP/SAVP"), std::string::npos);
    EXPECT_EQ(alice.channels.back().audio_parameters.remote_address.rtp_port, 4000);

    std::string by_ipv6_too = sdp(bob.host, 4000);
    // The second address belongs to the first stream only. Alice has no IPv6 address set here, so
    // the line with IPv4 is taken although it comes later.
    by_ipv6_too.insert(by_ipv6_too.find("m=audio"), "m=audio 4004 RTP/AVP 8\r\nc=IN IP6 2001:db8::1\r\n");
    EXPECT_NE(answer_to(by_ipv6_too).body.find("m=audio 0 RTP/AVP"), std::string::npos);
    EXPECT_EQ(alice.channels.back().audio_parameters.remote_address.rtp_port, 4000);

    // The same offer as in the first call now gives the opposite result: the open line gets port 0
    // and sound goes to 4004.
    sip::set_srtp_type(1);
    EXPECT_NE(answer_to(both).body.find("m=audio 0 RTP/AVP"), std::string::npos);
    EXPECT_EQ(alice.channels.back().audio_parameters.remote_address.rtp_port, 4004);
}

// The signalling goes by IPv4.
TEST_F(Agreement, HasItsSoundWhereTheFarEndHasIt) {
    const auto offer_at = [&](const std::string& address) {
        std::string offer = sdp(bob.host, 4000);
        // Placed before the first rtpmap line, the address belongs to the stream and overrides
        // that of the session.
        return offer.insert(offer.find("a=rtpmap"), "c=IN IP6 " + address + "\r\n");
    };
    EXPECT_TRUE(answer_to(offer_at("fe80::1")).start.empty());  // no way leads there
    bob.expect("486");
    const std::string by_ipv6 = offer_at("::1");
    EXPECT_NE(answer_to(by_ipv6).body.find("c=IN IP6 ::1"), std::string::npos) << "nobody has told that address";

    sip::settings.local_address.has_ipv6 = true;
    // The address has 16 bytes, and a 1 in the last of them makes it ::1.
    sip::settings.local_address.ipv6[15] = 1;
    EXPECT_NE(answer_to(by_ipv6).body.find("c=IN IP6 ::1"), std::string::npos);
    EXPECT_STREQ(alice.channels.back().audio_parameters.local_address.address.data(), "::1");
    // A held call makes a new offer, which must stay with the kind of address the sound already
    // uses. The next call, to an IPv4 address, must not inherit it.
    sip::modify_connection(alice.connection, CallChange::hold);
    EXPECT_NE(bob.expect("INVITE").body.find("c=IN IP6 ::1"), std::string::npos);
    EXPECT_EQ(answer_to(sdp(bob.host, 4000)).body.find("IP6"), std::string::npos);
}

// Alice's server has both kinds of address.
TEST_F(Agreement, MovesToTheOnlyNetworkOfTheFarEnd) {
    sip::settings.local_address.has_ipv6 = true;
    sip::settings.local_address.ipv6[15] = 1;
    constexpr uint32_t when_possible = 2;
    sip::set_srtp_type(when_possible);
    SipPhone server(own_address(4));
    ASSERT_TRUE(alice.registers_at(server));
    alice.call("1002");
    // In each of them somebody may insist on encryption, or know none.
    for (const std::string& address : {"IP4 " + alice.address, std::string("IP6 ::1")})
        for (const char* protocol : {"RTP/AVP", "RTP/SAVP"}) {
            const SipText invite = server.expect("INVITE");
            EXPECT_NE(invite.body.find("c=IN " + address), std::string::npos) << invite.body;
            EXPECT_NE(invite.body.find(protocol), std::string::npos) << invite.body;
            server.reply(invite, 488, "Not Acceptable Here");
        }
    EXPECT_TRUE(alice.hears("ended 7001 488"));
}

// Bob takes only what says that it is encrypted, in the beginning and when the call is held.
struct InsistingPhone : Agreement {
    SipText first_offer() {
        constexpr uint32_t when_possible = 2;
        sip::set_srtp_type(when_possible);
        alice.call(bob.host, CallAim::ip_address);
        const SipText invite = bob.expect("INVITE");
        EXPECT_NE(invite.body.find("RTP/AVP"), std::string::npos);
        return invite;
    }
    // Bob accepts the line with the given suite and answers with a key of his own. As an ASSERT
    // only leaves this function, the test that called it goes on and fails at its next step.
    void takes(const SipText& invite, const std::string& suite = "AES_CM_128_HMAC_SHA1_80") {
        const size_t offered = invite.body.find(' ' + suite);
        ASSERT_NE(offered, std::string::npos) << invite.body;
        // The character before the blank is the tag of the crypto line, which the answer must
        // repeat. This works for tags of one digit.
        const std::string key =
            "a=crypto:" + invite.body.substr(offered - 1, 1) + ' ' + suite + " inline:" + std::string(40, 'A') + "\r\n";
        std::string answer = sdp(bob.host, 4000, key);
        EXPECT_NE(invite.body.find("RTP/SAVP"), std::string::npos) << invite.body;
        bob.send_back(invite, bob.answer_to(invite, 200)
                                  .with_body("application/sdp", answer.replace(answer.find("RTP/AVP"), 7, "RTP/SAVP")));
    }
};

TEST_F(InsistingPhone, IsOfferedKeysWhenItRefusesTheCall) {
    bob.reply(first_offer(), 488, "Not Acceptable Here");
    takes(bob.expect("INVITE"));
    ASSERT_TRUE(alice.hears("connected 7001"));
    EXPECT_EQ(alice.channels.back().srtp_encrypted, 1u);
    sip::modify_connection(alice.connection, CallChange::hold);
    // The offer for holding must bring keys again at once; takes would fail on an open one.
    takes(bob.expect("INVITE"));
    EXPECT_TRUE(alice.hears("change_result 7001 0 1"));
}

TEST_F(InsistingPhone, IsOfferedAllWaysToEncryptWhenItRefusesTheUsualOne) {
    sip::set_srtp_type(1);
    // Encryption is required here, so the first offer isn't open as in first_offer. After the
    // refusal the second must also contain the suite with the short tag.
    alice.call(bob.host, CallAim::ip_address);
    bob.reply(bob.expect("INVITE"), 488, "Not Acceptable Here");
    takes(bob.expect("INVITE"), "AES_CM_128_HMAC_SHA1_32");
    ASSERT_TRUE(alice.hears("connected 7001"));
    EXPECT_EQ(alice.channels.back().srtp_encrypted, 1u);
}

// Offered keys in the same call it would agree, and stay silent.
TEST_F(InsistingPhone, IsCalledAnewWhenItTakesTheCallWithoutItsSound) {
    const SipText open = first_offer();
    // Port 0 refuses the sound while the 200 accepts the call, so there is a connection in which
    // nobody could be heard.
    bob.send_back(open, bob.answer_to(open, 200).with_body("application/sdp", sdp(bob.host, 0)));
    bob.expect("ACK");
    const SipText goodbye = bob.expect("BYE");
    // Until Bob has answered the BYE his line is still busy, and a new call would be turned away.
    // It must wait for that reply.
    EXPECT_TRUE(bob.hears_nothing_of("INVITE", 200ms)) << "he has only one line";
    bob.reply(goodbye, 200);
    const SipText again = bob.expect("INVITE");
    // Without a tag in To this is a new call and not a change to the old one.
    EXPECT_EQ(again.header("To").find("tag="), std::string::npos);
    // The user isn't told of a connection for the first attempt, which would be followed by
    // silence; the event comes once the encrypted call is taken.
    EXPECT_FALSE(alice.heard("connected 7001"));
    takes(again);
    ASSERT_TRUE(alice.hears("connected 7001"));
    EXPECT_EQ(alice.channels.back().srtp_encrypted, 1u);
}

}  // namespace zan::test
