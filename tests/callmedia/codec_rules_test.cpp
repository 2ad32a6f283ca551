// Which codecs a call offers, and in which order.

#include <gtest/gtest.h>

#include <algorithm>

#include "calls/media/client_capabilities.h"
#include "calls/media/offered_picture.h"
#include "calls/media/offered_sound.h"
#include "calls/media/picture_formats.h"
#include "config/install_tables.h"
#include "config/regions.h"

namespace zan {
namespace {

// Checks how settings become an offer, and how an offer is turned into the client's capability
// structures and back. Most tests fill a MediaSettings, ask for the offered sound or pictures,
// sort the formats by priorities and compare payload types or parameters. In the sorting a lower
// priority number comes first, and not_offered takes a codec out. The later tests change flags in
// a capability set and see what is left of the formats. Codecs are fixed table entries, compared
// by address.
constexpr const Codec &a_law = codec_named("G711A"), &u_law = codec_named("G711U"), &opus = codec_named("OPUS");

// Marks these codecs as ones that can be run and leaves the rest of the settings at their
// defaults, so whether a codec is switched on is a separate matter.
MediaSettings settings_with_supported(std::initializer_list<const Codec*> supported) {
    MediaSettings settings;
    for (const Codec* codec : supported) settings.codecs[*codec].supported = true;
    return settings;
}

// Null if the codec isn't offered. The pointer leads into the offer itself, so it may be followed
// only while that offer lives; with a temporary offer it is good for a yes or no at most.
const Format* find(const StreamOffer& offer, const Codec& codec) {
    const auto found = std::ranges::find(offer.formats, &codec, &Format::codec);
    return found == offer.formats.end() ? nullptr : &*found;
}

TEST(Offer, HoldsOnlyWhatIsSwitchedOnAndRuns) {
    MediaSettings settings = settings_with_supported({&a_law, &u_law, &opus});
    // It can be run and is still left out, since a codec has to be both supported and enabled.
    settings.codecs[u_law].enabled = false;
    const StreamOffer offer = offered_sound(settings);

    EXPECT_TRUE(find(offer, a_law));
    EXPECT_FALSE(find(offer, u_law)) << "switched off";
    EXPECT_FALSE(find(offer, codec_named("ILBC"))) << "switched on, but nobody can run it";
    EXPECT_FALSE(find(offer, codec_named("G729")) || find(offer, codec_named("G729AB")));
    ASSERT_TRUE(find(offer, opus));
    EXPECT_EQ(find(offer, opus)->payload_type, 112U);
    EXPECT_EQ(find(offer, opus)->sample_rate, 16000U);
}

TEST(Offer, SendsDigitsAsEventsWhenTheModeSaysSo) {
    MediaSettings settings;
    // Goes through six modes, of which 1 and 2 send digits as events. In the others the format
    // must be missing altogether.
    for (uint32_t mode = 0; mode <= 5; ++mode) {
        settings.digit_mode = DigitMode{mode};
        const StreamOffer offer = offered_sound(settings);
        const Format* events = find(offer, codec_named("DTMF"));
        EXPECT_EQ(events != nullptr, mode == 1 || mode == 2) << mode;
        EXPECT_TRUE(!events || events->payload_type == 97U);
    }
}

TEST(Offer, LeavesPausesToPlainG729) {
    MediaSettings settings = settings_with_supported({&codec_named("G729AB")});
    EXPECT_TRUE(find(offered_sound(settings), codec_named("G729AB")));
    // Only G729AB was marked as supported, yet with pause detection on, the offer names G729 in
    // its stead, and the priorities have a place for it too.
    settings.vad = true;
    const StreamOffer offer = offered_sound(settings);
    EXPECT_TRUE(find(offer, codec_named("G729")));
    EXPECT_FALSE(find(offer, codec_named("G729AB")));
    EXPECT_EQ(sound_priorities(settings)[codec_named("G729").number], 6U);
}

TEST(Offer, NamesTheBestFirstAndDigitsLast) {
    MediaSettings settings = settings_with_supported({&a_law, &u_law, &opus, &codec_named("ILBC")});
    settings.digit_mode = DigitMode::events;
    // Two codecs can't share a payload type in one offer. Opus is the one that goes, although its
    // priority of 0 would have put it before iLBC with 5.
    settings.codecs[opus].payload_type = 102;  // as iLBC's
    StreamOffer offer = offered_sound(settings);
    SoundPriorities priorities{};
    // PCMU keeps 0 and leads. PCMA and iLBC are equal at 5 and stand in that order, and the digits
    // come last whatever the numbers say.
    priorities[a_law.number] = priorities[codec_named("ILBC").number] = 5;
    put_in_order(offer.formats, priorities);

    std::string order;
    for (const Format& format : offer.formats) order += std::string(format.codec->name) + ' ';
    EXPECT_EQ(order, "PCMU PCMA iLBC telephone-event ");
}

TEST(Offer, TakesSmallerCodecsWhereBandwidthIsLow) {
    MediaSettings settings = settings_with_supported({&a_law, &u_law, &opus});
    settings.lower_bandwidth = 512;
    settings.lowest_bandwidth = 256;
    // Nothing is offered at either low bandwidth except what the next two lines let in again:
    // A-law at the lower one and Opus at the lowest.
    for (CodecSetting& codec : settings.codecs)
        codec.order[bandwidth_lower] = codec.order[bandwidth_lowest] = not_offered;
    settings.codecs[a_law].order[bandwidth_lower] = 0;
    settings.codecs[opus].order[bandwidth_lowest] = 0;

    struct Case {
        uint32_t bandwidth;
        bool a_law, opus;
    };
    // The limits belong to the lower side: 513 is above both and leaves the two codecs in, 512 and
    // 257 count as lower and leave A-law, 256 and 1 count as lowest and leave Opus.
    for (const Case& one :
         {Case{513, true, true}, {512, true, false}, {257, true, false}, {256, false, true}, {1, false, true}}) {
        // Made anew in each round, because sorting removes formats from the offer and the
        // bandwidth rewrites the priorities.
        StreamOffer offer = offered_sound(settings);
        SoundPriorities priorities = sound_priorities(settings);
        order_for_bandwidth(settings, one.bandwidth, priorities);
        put_in_order(offer.formats, priorities);
        EXPECT_EQ(find(offer, a_law) != nullptr, one.a_law) << one.bandwidth;
        EXPECT_EQ(find(offer, opus) != nullptr, one.opus) << one.bandwidth;
    }
}

TEST(Offer, HasThePicturesThatTheSettingsName) {
    constexpr const Codec &h264 = codec_named("H264"), &h263 = codec_named("H263");
    // Static, so that the lambda below can use it without capturing; one that captures wouldn't
    // convert to the plain function pointer in the table.
    static constexpr CALL_S_CFG_H264_QUALITY qualities[] = {
        {"", 120, 100, 1, 0, 0, 1}, {"", 121, 66, 1, 0, 0, 2}, {"", 122, 66, 2, 0, 0, 0}, {"", 123, 99, 1, 0, 0, 0}};
    // Each case changes fresh settings in which H.264 is on and H.263 can be run but isn't
    // switched on by the test. The table of profiles isn't put into those settings, so a case
    // added after it would still meet it. Of its four rows, 120 and 121 are offered.
    struct {
        const char* name;
        void (*change)(MediaSettings&);
        std::vector<uint32_t> payload_types;
    } const cases[] = {
        {"both ways of packing", [](MediaSettings&) {}, {106, 107}},
        {"one payload type", [](MediaSettings& s) { s.h264_single_payload_type = true; }, {106}},
        {"old packing alone", [](MediaSettings& s) { s.packet_mode = 0; }, {106}},
        {"H.263 last", [](MediaSettings& s) { s.video.codecs[h263].enabled = true; }, {106, 107, 34}},
        {"as a client orders them",
         [](MediaSettings& s) { choose_picture_codecs(s.video.codecs, "34,106"); },
         {34, 106, 107}},
        {"what nobody can run", [](MediaSettings& s) { s.video.codecs[h264].supported = false; }, {}},
        {"a table of profiles",
         [](MediaSettings&) { set_h264_quality_table(0, {std::size(qualities), qualities}, Stream::main_video); },
         {120, 121}},
    };
    for (const auto& one : cases) {
        MediaSettings settings;
        settings.video.codecs[h264].enabled = true;
        settings.video.codecs[h264].supported = settings.video.codecs[h263].supported = true;
        // Comes after the common settings, so that a case can take back what they allow, as the
        // one with an unsupported H.264 does.
        one.change(settings);
        std::vector<Format> formats = offered_picture(settings, 0, 1024).formats;
        put_in_order(formats, picture_priorities(settings, 0));
        std::vector<uint32_t> payload_types;
        for (const Format& format : formats) payload_types.push_back(format.payload_type);
        EXPECT_EQ(payload_types, one.payload_types) << one.name;
    }
}

TEST(Offer, HasTheSizesOfH263ThatAClientWishes) {
    // The two bits in 0b110 ask for CIF and QCIF. Packets of 2190 give payload type 34 and those
    // of 2429 give 96, but other sizes need 96 in both cases, with 34 kept beside it for the named
    // ones. A rate becomes an interval at 30 pictures a second: 15 gives 2 and 30 gives 1. The
    // size with rate 0 is dropped, and so is 101 by 99, whose sides aren't multiples of four as
    // H.263 wants them.
    struct {
        const char* name;
        uint32_t packets, named;
        std::vector<CALL_S_H263_SETTING> others;
        std::vector<std::string> offered;
    } const cases[] = {
        {"named ones", 2190, 0b110, {}, {"34 CIF=1;QCIF=1"}},
        {"in the newer packets", 2429, 0b110, {}, {"96 CIF=1;QCIF=1"}},
        {"others beside them",
         2190,
         0b110,
         {{640, 480, 0, 0, 15}, {1024, 768, 0, 0, 0}, {101, 99, 0, 0, 15}},
         {"96 CUSTOM=640,480,2;CIF=1;QCIF=1;PAR=1:1", "34 CIF=1;QCIF=1"}},
        {"others alone", 2429, 0, {{640, 480, 0, 0, 30}}, {"96 CUSTOM=640,480,1;PAR=1:1"}},
    };
    MediaSettings settings;
    settings.video.codecs[codec_named("H263")].supported = true;
    for (const auto& one : cases) {
        CALL_S_VIDEO_SETTING wish{};
        wish.stDecoder.ulH263Rfc = one.packets;
        wish.stDecoder.ulH263Formats = one.named;
        wish.stDecoder.ulH263CustomNum = static_cast<uint32_t>(one.others.size());
        // Goes into an array of fixed length, so a case may not list more sizes than that holds.
        std::ranges::copy(one.others, wish.stDecoder.astH263Custom);
        std::vector<std::string> offered;
        for (const Format& format : offered_picture(settings, wish).formats)
            offered.push_back(std::to_string(format.payload_type) + ' ' + format.parameters);
        EXPECT_EQ(offered, one.offered) << one.name;
    }
}

TEST(CommonSet, HasThePicturesAsTheClientChangedThem) {
    StreamOffer picture{.kind = media::main_video,
                        .formats = {{&codec_named("H264"), 106, "profile-level-id=42c01f;packetization-mode=1"},
                                    {&codec_named("H264"), 107, "profile-level-id=64001f;packetization-mode=1"},
                                    {&codec_named("H263_1998"), 96,
                                     "CUSTOM=1024,768,2;CUSTOM=640,480,1;CIF=1;CUSTOM=320,240,1;QCIF=1;PAR=1:1"}}};
    for (Format& format : picture.formats) format.bit_rate = 1024;
    CALL_S_USER_CAP_SET set{};
    show_pictures(picture, set);
    // A set that nobody touched must give back the same formats, parameters and order included.
    // The copy is needed because take_changes alters the offer in place.
    StreamOffer same = picture;
    take_changes(set, same);
    EXPECT_EQ(same.formats, picture.formats);

    // The level is the last byte of profile-level-id: 13 is 0d in hexadecimal, so 42c01f becomes
    // 42c00d while the profile stays.
    set.astH264[0].usLevel = 13;
    set.aulVideoBandwidth[static_cast<size_t>(PictureFormat::h264_baseline)] = 384;
    set.abVideo[static_cast<size_t>(PictureFormat::h264_high)] = 0;
    set.abVideo[static_cast<size_t>(PictureFormat::h263_cif)] = 0;
    set.abVideo[static_cast<size_t>(PictureFormat::h263_xga)] = 0;
    // Makes sure that the third entry really is 320 by 240 before it is emptied. Together with the
    // two flags above this leaves 640 by 480 and QCIF.
    ASSERT_EQ(set.astH263Custom[2].maxCustomPictureWidth, 320);
    set.astH263Custom[2] = {};
    take_changes(set, picture);
    ASSERT_EQ(picture.formats.size(), 2U);
    EXPECT_EQ(picture.formats[0].parameters, "profile-level-id=42c00d;packetization-mode=1");
    EXPECT_EQ(picture.formats[0].bit_rate, 384U);
    EXPECT_EQ(picture.formats[1].parameters, "CUSTOM=640,480,1;QCIF=1;PAR=1:1");

    picture.kind = media::presentation;
    show_pictures(picture, set);
    // For a presentation the payload types go to fields of their own, here that of the baseline
    // format, which is still 106.
    EXPECT_EQ(set.aucAuxPayloadType[static_cast<size_t>(PictureFormat::h264_baseline)], 106U);
}

TEST(CommonSet, LosesWhatTheClientTookOut) {
    StreamOffer common{.formats = {{&a_law, 8}, {&u_law, 0}, {&opus, 112}, digit_events(101)}};
    CALL_S_USER_CAP_SET set = shown_capabilities(common);
    EXPECT_EQ(set.aulAudioBandwidth[a_law.number], 64U);
    EXPECT_EQ(set.rfc2833pt, 101U);
    EXPECT_FALSE(set.abAudio[codec_named("G722_64K").number]);

    // The client takes codecs out by clearing flags. The digits have a flag apart from the audio
    // table, so they are tested separately.
    set.abAudio[a_law.number] = 0;
    set.rfc2833 = 0;
    take_out(set, common);
    EXPECT_FALSE(find(common, a_law));
    EXPECT_TRUE(find(common, u_law) && find(common, opus));
    EXPECT_FALSE(find(common, codec_named("DTMF")));
}

// One G.729 entry stands for two modes. Without annexb both count as taken, as the parameter
// defaults to yes, and annexb=no leaves the one without pauses. The entry with a null codec is a
// format we don't know, and it must be passed over.
TEST(FarEnd, IsShownWithAllModesThatItTakes) {
    constexpr uint32_t with_pauses = codec_named("G729AB").number, without_pauses = codec_named("G729").number;
    const auto shown = [](const char* parameters) {
        return shown_capabilities_of_far_end({.formats = {{find_codec(18), 18, parameters}, {nullptr, 97}}});
    };
    EXPECT_TRUE(shown("").abAudio[with_pauses] && shown("").abAudio[without_pauses]);
    EXPECT_TRUE(!shown("annexb=no").abAudio[with_pauses] && shown("annexb=no").abAudio[without_pauses]);

    // Both entries fall to one codec, found in either spelling. The one with 32000 wins although
    // it comes second, and brings its own payload type 98.
    const CALL_S_USER_CAP_SET wide =
        shown_capabilities_of_far_end({.formats = {{find_codec("G7221", 16000), 99, "bitrate=24000"},
                                                   {find_codec("g7221", 16000), 98, "bitrate=32000"}}});
    EXPECT_TRUE(wide.abG7221[2] && !wide.abG7221[1]) << "the better of its modes";
    EXPECT_EQ(wide.astG7221[2].usPayloadType, 98);
}

}  // namespace
}  // namespace zan
