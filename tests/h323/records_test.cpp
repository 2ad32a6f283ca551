// What a stack tells, in call control's words; and nonsense from it.

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "common/text.h"
#include "platform/h323/abilities.h"
#include "platform/h323/calls.h"
#include "platform/h323/conversions.h"
#include "platform/h323/h323_api.h"
#include "platform/h323/listeners.h"

namespace zan::h323 {
namespace {

// Checks the translation between the stack's records and call control's, with records filled by
// hand, some of them absurd. Several tests pass a StackEvents to a listen_to function, which fills
// in its callbacks, and then call these as the stack would; others call the conversions directly.
// The objects stack and call_control are shared, so a function that one test puts there stays
// until it is replaced.
TEST(H323Reasons, HaveCallControlsNumbers) {
    struct Case {
        CallEndInfo (*why)(uint32_t);
        uint32_t reason, expected, kept;
    };
    // The same number means different things to different functions, so each case names its own. A
    // reason told as 818 keeps the stack's number beside it: 529 becomes 818 with 529 kept, while
    // 530, one further, becomes 819 with nothing kept.
    for (const Case& one : {Case{why_not_registered, 13, 403, 0},
                            {why_not_registered, 9, 819, 0},
                            {why_not_registered, 105, 818, 105},
                            {why_not_registered, 127, 819, 0},
                            {why_call_failed, 16, 819, 0},
                            {why_call_failed, 3, 486, 0},
                            {why_call_failed, 99, 819, 0},
                            {why_call_failed, 100, 818, 100},
                            {why_call_ended, 529, 818, 529},
                            {why_call_ended, 530, 819, 0},
                            {why_call_ended, 2, 832, 0},
                            {why_call_ended, 0, 0, 0}}) {
        const CallEndInfo told = one.why(one.reason);
        EXPECT_EQ(told.reason, one.expected) << one.reason;
        EXPECT_EQ(told.non_standard_reason, one.kept) << one.reason;
    }
}

// At namespace scope because the lambdas below become plain function pointers and can capture
// nothing.
StackEvents events;

template <typename Function>
void* address_of(Function* function) {
    // Takes a function pointer only, hence the plus before each lambda: it forces the conversion
    // that template deduction would not make.
    return reinterpret_cast<void*>(function);
}

TEST(H323Notices, CountWhenTheyComeBeforeTheStacksAnswer) {
    constexpr uint32_t connection = 5, id = 7;
    listen_to_calls(events);
    listen_to_changes(events);
    stack.H323C_StartCall.bind(address_of(+[](uint32_t, const CallStart*) -> uint32_t {
        const ConnectedCall connected;
        // The notice arrives while H323C_StartCall is still running. The 0 returned afterwards
        // must not set the call back from talking.
        events.connected(id, &connected);
        return 0;
    }));
    stack.H323C_ReTCS.bind(address_of(+[](uint32_t, uint32_t, uint32_t) -> uint32_t {
        // Here too the result comes before the request returns, so no change may be left pending
        // once modify_connection is done.
        events.change_result(id, 0);
        return 0;
    }));
    const CallDestination somebody;
    new_call(connection, id, CallState::prepared);
    EXPECT_EQ(start_connection(connection, &somebody), 0u);
    EXPECT_EQ(find_connection(connection)->state, CallState::talking);
    EXPECT_EQ(modify_connection(connection, CallChange::hold), 0u);
    EXPECT_EQ(find_connection(connection)->change, Change::none);

    stack.H323C_StartCall.bind(address_of(+[](uint32_t, const CallStart*) -> uint32_t {
        // The failure is told twice, first by the notice and then by the return value. The caller
        // must get an error, and the connection must be gone.
        events.start_result(id, connection, nullptr, 1);
        return 1;
    }));
    EXPECT_NE(start_connection(connection, &somebody), 0u);
    EXPECT_EQ(find_connection(connection), nullptr);
}

NetAddress told;

TEST(H323Servers, AreReadAsFarAsTheRecordGoes) {
    call_control.directory_addresses = [](uint32_t, uint32_t, const NetAddress* address, bool) { told = *address; };
    StackEvents events;
    listen_to_gatekeepers(events);
    FileServers servers;
    // Neither a missing record nor one without entries may leave an address behind.
    events.file_servers(nullptr);
    events.file_servers(&servers);
    EXPECT_STREQ(told.address, "");

    copy_text(servers.entries[0].name, "srv1");
    servers.entries[0].has_name = 1;
    servers.entries[1].version = 4;
    std::memcpy(servers.entries[1].address, "\x0a\0\0\x02", 4);
    servers.count = 2;
    events.file_servers(&servers);
    EXPECT_STREQ(told.address, "srv1;10.0.0.2");

    servers.count = 255;  // four have a place
    servers.user_length = servers.password_length = servers.text_length = 255;
    // The user's name is filled to its last byte and has no terminating zero, so only the stated
    // length of 255 can end the reading.
    std::memset(servers.user, 'u', sizeof servers.user);
    events.file_servers(&servers);
    EXPECT_EQ(text_of(told.user_name).size(), 255u);
}

// Makes an offer of the given sounds, in that order, and a picture with two H264 formats that
// differ only in their packetization mode.
MediaOffer offer_of(std::initializer_list<const Codec*> sounds) {
    StreamOffer sound;
    for (const Codec* codec : sounds) sound.formats.push_back({codec, codec->payload_type});
    StreamOffer picture{.kind = media::main_video, .frame_rate = 25};
    picture.formats = {{&codec_named("H264"), 106, "profile-level-id=42801F;packetization-mode=1"},
                       {&codec_named("H264"), 107, "profile-level-id=42801F"}};
    return {.bandwidth = 1920, .streams = {sound, picture}};
}

TEST(H323Abilities, FollowTheOffer) {
    const MediaOffer offer = offer_of({&codec_named("G722_64K"), &codec_named("G711A"), &codec_named("OPUS")});
    const OwnAbilities own = own_abilities(offer);
    // The units differ: an offered bandwidth of 1920 becomes 19200 for the whole call, ten times
    // the number, and 192000 for the picture, a hundred times.
    EXPECT_EQ(own.bandwidth, 19200u);
    EXPECT_EQ(own.takes_picture.rates[0], 192000u);
    EXPECT_TRUE(own.g722_64 && own.g711a);
    EXPECT_FALSE(own.g711u);
    EXPECT_EQ(own.takes_picture.h264_count, 1);  // two ways of packing are one ability
    // The level is the last byte of 42801F: hexadecimal 1F is 31.
    EXPECT_EQ(own.takes_picture.h264[0].level, 31);
    const SoundOrder order = sound_order(offer);
    // A lower rank is preferred. G711U was not offered and has to rank behind the sounds that
    // were.
    EXPECT_LT(order.ranks[rank_g722_64], order.ranks[rank_g711a]);
    EXPECT_LT(order.ranks[rank_g711a], order.ranks[rank_g711u]);
}

TEST(H323Abilities, LoseWhatTheClientTakesOut) {
    AbilitySet common;
    common.sound.codecs = 1 << bit_g711a | 1 << bit_g722_64 | 1 << bit_events;
    // The second place is filled and the first left empty, so the places have to be judged by
    // exists and not read up to the first gap.
    common.picture.h264[1] = {.exists = 1, .profile = 66, .level = 31, .payload_type = 106, .frame_rate = 25};
    std::vector<StreamOffer> streams = streams_of(common);
    ASSERT_EQ(streams[0].formats.size(), 3u);
    ASSERT_EQ(streams[1].formats.size(), 1u);
    // Stands in for a client that strikes one sound and the whole picture from the list it was
    // shown.
    std::erase_if(streams[0].formats, [](const Format& format) { return format.codec == &codec_named("G722_64K"); });
    streams[1].formats.clear();
    keep_only(streams, common);
    // Only the bit of the sound taken out is cleared; the events keep theirs because their format
    // is still in the list.
    EXPECT_EQ(common.sound.codecs, 1u << bit_g711a | 1u << bit_events);
    EXPECT_FALSE(has_picture(common));
}

TEST(H323Abilities, HaveTheSizesOfH263) {
    MediaOffer offer;
    offer.streams = {{.kind = media::main_video,
                      .formats = {{.codec = &codec_named("H263_1998"),
                                   .payload_type = 96,
                                   .parameters = "CUSTOM=640,480,2;CIF=1;QCIF=1",
                                   .bit_rate = 512}}}};
    const PictureAbility own = own_abilities(offer).takes_picture;
    // The sizes have fixed places: CIF is at index 2 and QCIF at index 3, and the value is the
    // interval from the parameters.
    EXPECT_EQ(std::vector(std::begin(own.h263), std::end(own.h263)), (std::vector<uint8_t>{0, 0, 1, 1, 0}));
    ASSERT_EQ(own.custom_size_count, 1);
    const H263Custom& custom = own.custom_sizes[0];
    // The interval 2 in CUSTOM=640,480,2 means every second picture of 30 a second, which gives
    // 15. The bit rate of 512 becomes 5120.
    EXPECT_EQ(std::tuple(custom.max_width, custom.max_height, custom.frame_rate, custom.max_bit_rate),
              std::tuple(640, 480, 15u, 5120u));

    AbilitySet common;
    common.picture.h263[2] = {.exists = 1, .interval = 1};
    common.picture.custom_sizes[4] = custom;
    std::vector<StreamOffer> streams = streams_of(common);
    ASSERT_EQ(streams[1].formats.size(), 1u);
    // The way back turns 15 pictures a second into the interval 2 again and names the shape of the
    // pixels as well.
    EXPECT_EQ(streams[1].formats[0].parameters, "CUSTOM=640,480,2;CIF=1;PAR=1:1");
    streams[1].formats[0].parameters = "CIF=1";
    keep_only(streams, common);
    EXPECT_TRUE(common.picture.h263[2].exists);
    // A frame rate of 0 marks the custom place as empty. CIF was still in the client's parameters
    // and stays.
    EXPECT_EQ(common.picture.custom_sizes[4].frame_rate, 0u);
}

ConnectionInfo caller;
uint32_t rate_told = 0;

TEST(H323Events, AreInCallControlsUnits) {
    call_control.incoming_call = [](ConnectionInfo& info) -> Result {
        caller = info;
        return 0;
    };
    call_control.bandwidth_request = [](uint32_t, uint32_t, uint32_t rate) { rate_told = rate; };
    StackEvents events;
    listen_to_calls(events);
    listen_to_media(events);
    IncomingCall incoming;
    incoming.connection = 7;
    incoming.bandwidth = 7;
    incoming.line_type = over_ip;
    incoming.remote_address = to_stack(*address_in("10.0.0.2"));
    // The number has to be cut to its own field with room left for the zero, as checked below.
    std::memset(incoming.alias, '1', sizeof incoming.alias);  // without its end
    events.incoming_call(&incoming);
    EXPECT_EQ(caller.protocol, Protocol::h323);
    EXPECT_EQ(caller.bandwidth, 0u) << "700 bit/s";
    EXPECT_TRUE(caller.is_video);
    EXPECT_EQ(caller.remote_address.address[3], 2);
    EXPECT_EQ(text_of(caller.number).size(), sizeof caller.number - 1);
    // Only the line type changes before the record is sent again, so the picture flag has to
    // follow from it.
    incoming.line_type = 5;  // PSTN
    events.incoming_call(&incoming);
    EXPECT_FALSE(caller.is_video);
    events.rate_request(1, picture_channel, 7680);
    // The stack counts in hundreds of bits and call control in thousands, so 7680 becomes 768.
    EXPECT_EQ(rate_told, 768u);
}

std::vector<media::ChannelRecord> opened;

TEST(H323Channels, OfUnknownKindsStayClosed) {
    call_control.channel_opened = [](uint32_t, const media::ChannelRecord* channel) { opened.push_back(*channel); };
    StackEvents events;
    listen_to_media(events);
    Channel channel;
    // A codec number that is not in the table, like a missing record, must not reach call control
    // at all.
    channel.codec = 4711;
    events.channel_opened(1, &channel);
    events.channel_opened(1, nullptr);
    EXPECT_TRUE(opened.empty());
    channel.codec = codec_named("G711A").number;
    events.channel_opened(1, &channel);
    ASSERT_EQ(opened.size(), 1u);
    EXPECT_EQ(opened[0].audio_parameters.codec, &codec_named("G711A"));

    channel = {};
    channel.kind = picture_channel;
    // The count claims far more decoders than the record has places for, so it must be cut to the
    // size of the array. The address text, filled without an end, must still arrive with a zero in
    // its last byte.
    channel.decoder_count = 0xFFFF;
    std::memset(channel.remote.text, '1', sizeof channel.remote.text);
    events.channel_opened(1, &channel);
    ASSERT_EQ(opened.size(), 2u);
    EXPECT_EQ(opened[1].video_parameters.payload_type_number, std::size(channel.decoders));
    EXPECT_EQ(opened[1].video_parameters.remote_address.address.back(), '\0');
}

TEST(H323Texts, AreConvertedBothWays) {
    StackEvents events;
    give_services(events);
    char16_t wide[16];
    char narrow[16];
    // The name has six UTF-16 units but seven bytes in UTF-8, where the ü takes two. The counts
    // returned leave out the terminating zero.
    EXPECT_EQ(events.to_utf16("J\xC3\xBCrgen", wide, 16), 6u);
    EXPECT_EQ(events.to_utf8(wide, 16, narrow, sizeof narrow), 7u);
    EXPECT_STREQ(narrow, "J\xC3\xBCrgen");
    // Six units would hold the letters but not the zero after them. Too little room gives
    // UINT32_MAX rather than a shortened text.
    EXPECT_EQ(events.to_utf16("J\xC3\xBCrgen", wide, 6), UINT32_MAX);
    EXPECT_EQ(events.to_utf8(wide, 16, narrow, 3), UINT32_MAX);
    // These bytes cannot occur in UTF-8, and the answer is the same as for too little room.
    EXPECT_EQ(events.to_utf16("\xFF\xFE", wide, 16), UINT32_MAX);
}

}  // namespace
}  // namespace zan::h323
