// Commands about the client itself: its logs and name, what the service brings up, diagnosis, wireless presentation.

#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"
#include "zan_call/media.h"
#include "zan_call/notifications.h"
#include "zan_call/video.h"

namespace zan {

namespace {

// These keys are matched by exact spelling and case, so "H323" stays in capitals while "bfcp"
// stays in small letters. The row for 331 reads them from the object "feature" into a
// CALL_S_FEATURE that starts zeroed, and passes its address.
constexpr Member feature_members[] = {
    FLAG_MEMBER("audio", CALL_S_FEATURE, bEnableAudio),
    FLAG_MEMBER("video", CALL_S_FEATURE, bEnableVideo),
    FLAG_MEMBER("cloudvideo", CALL_S_FEATURE, bSupportCloudVideo),
    FLAG_MEMBER("bfcp", CALL_S_FEATURE, bEnableBfcp),
    FLAG_MEMBER("H323", CALL_S_FEATURE, bEnableH323),
    FLAG_MEMBER("callpolicy", CALL_S_FEATURE, bEnableCallPolicy),
    FLAG_MEMBER("httpclt", CALL_S_FEATURE, bEnableHttpClt),
    FLAG_MEMBER("tunl", CALL_S_FEATURE, bEnableTunl),
};

// An address means nothing to a client that writes texts.
uint32_t forget_address(uint32_t) { return 0; }

// One table fills two records: the rows for 315 and 316 use it for CALL_S_LOOPBACK_REQUEST and
// CALL_S_LOOPBACK_ANSWER, though the offsets are taken from CALL_S_LOOPBACK_INFO. All three must
// keep these fields at the same places; a record that changes its layout needs a table of its own.
constexpr Member loopback_members[] = {
    MEMBER("callid", CALL_S_LOOPBACK_INFO, callid),
    MEMBER("type", CALL_S_LOOPBACK_INFO, type),
    MEMBER("operate", CALL_S_LOOPBACK_INFO, operate),
};

// The last two members give kind, offset and size by hand. The offsets follow the struct, but the
// sizes 4 and 8 are plain numbers, so a change to argc or argv in CALL_S_DEBUG_COMMAND must be
// repeated here.
constexpr Member debug_members[] = {
    MEMBER("connection_id", CALL_S_DEBUG_COMMAND, connect_id),
    MEMBER("mode", CALL_S_DEBUG_COMMAND, mode),
    {"argc", As::uint32, offsetof(CALL_S_DEBUG_COMMAND, argc), 4},
    {"argv", As::text, offsetof(CALL_S_DEBUG_COMMAND, argv), 8},
};

// ---- Wireless presentation

constexpr Member codec_members[] = {
    MEMBER("proto", call_s_codec_info, proto),
    MEMBER("H264_level", call_s_codec_info, H264_level),
    MEMBER("H264_profile", call_s_codec_info, H264_profile),
    MEMBER("width", call_s_codec_info, width),
    MEMBER("height", call_s_codec_info, height),
    MEMBER("max_frame_rate", call_s_codec_info, max_frame_rate),
    MEMBER("band_width", call_s_codec_info, band_width),
    MEMBER("param_type", call_s_codec_info, param_type),
};

// Kept apart from the address members because these two stand directly in "vyre_audio_param",
// while an address stands one level deeper, in an element of "stListenAddr".
constexpr Member link_members[] = {
    MEMBER("max_link_num", vyre_audio_param, max_link_num),
    MEMBER("sock_recv_timeout", vyre_audio_param, sock_recv_timeout),
};
constexpr Member address_members[] = {
    MEMBER("address", vyre_audio_param, address),
    MEMBER("data_port", vyre_audio_param, data_port),
    MEMBER("control_port", vyre_audio_param, control_port),
};

// There is an address for each link. All must be right, though the first alone is used.
struct Links {
    // Built at compile time to describe both levels in one list: slots 0 and 1 are the link
    // members, 2 to 4 the address members under longer keys. Only the copies are renamed, so
    // read() still looks for plain "address". A member added to either table changes the size 5
    // and these indexes.
    static constexpr auto members = [] {
        std::array<Member, 5> all{link_members[0], link_members[1]};
        std::ranges::copy(address_members, all.begin() + 2);
        all[2].key = "stListenAddr[].address";
        all[3].key = "stListenAddr[].data_port";
        all[4].key = "stListenAddr[].control_port";
        return all;
    }();
    static constexpr Parameter reads{"vyre_audio_param", As::uint32, members};

    // The link members come first because max_link_num bounds the loop. With 3 links, element 0
    // goes into the result and elements 1 and 2 into a spare record that is dropped; with 0 links
    // the address fields stay zero.
    static ByAddress<vyre_audio_param> read(const Json::Value& param) {
        const Json::Value& object = member_of(param, "vyre_audio_param");
        ByAddress<vyre_audio_param> links;
        read_members(object, link_members, &links.value);
        const Json::Value& addresses = member_of(object, "stListenAddr");
        for (uint32_t i = 0; i < links.value.max_link_num; ++i) {
            vyre_audio_param link{};
            read_members(addresses[i], address_members, i == 0 ? &links.value : &link);
        }
        return links;
    }
};

// Arguments are passed in the order of the row, and two neighbouring U members have the same type,
// so exchanging them still compiles. Rows with done reply 0 whatever the function returns. The row
// for 319 reads its record first but passes "cmd" first.
constexpr JsonCmdEntry rows[] = {
    {76, "zan_call_log_start",
     plain<done<zan_call_log_start>, U<"log_level">, U<"max_size">, U<"file_count">, S<"log_path">>},
    {77, "zan_call_kro_log_info",
     plain<done<zan_call_kro_log_info>, U<"audio_log_level">, U<"audio_max_size">, U<"video_log_level">,
           U<"video_max_size">>},
    {78, "zan_call_log_stop", plain<done<zan_call_log_stop>>},
    {81, "zan_call_enable_ipaddr_call", plain<zan_call_enable_ipaddr_call>},
    {82, "zan_call_disable_ipaddr_call", plain<zan_call_disable_ipaddr_call>},
    {288, "zan_call_get_notifiy_msg_by_msgbody", plain<forget_address, U<"msgbody">>},
    {289, "zan_call_set_client_name", plain<done<zan_call_set_client_name>, S<"client_name">>},
    {290, "zan_call_set_notify_client_name",
     plain<zan_call_set_notify_client_name, S<"client_name">, U<"bisui">, U<"bisreg">>},
    {292, "zan_call_deregister_process_notifiy_ex", plain<zan_call_deregister_process_notifiy_ex>},
    {301, "zan_call_enable_test_callback", plain<zan_call_enable_test_callback, U<"bEnable">>, not_served},
    {315, "zan_call_loopback_request",
     plain<zan_call_loopback_request, R<"call_s_loopback_request", CALL_S_LOOPBACK_REQUEST, loopback_members>>},
    {316, "zan_call_loopback_answer",
     plain<zan_call_loopback_answer, R<"call_s_loopback_answer", CALL_S_LOOPBACK_ANSWER, loopback_members>>},
    {319, "zan_call_debug_command",
     swapped<zan_call_debug_command, R<"call_s_debug_command", CALL_S_DEBUG_COMMAND, debug_members>, U<"cmd">>},
    {331, "zan_call_set_feature", plain<zan_call_set_feature, R<"feature", CALL_S_FEATURE, feature_members>>},

    {321, "zan_call_enable_vyre_data", plain<zan_call_enable_vyre_data, U<"enable">>},
    {322, "zan_call_set_vyre_codec",
     plain<zan_call_set_vyre_codec, U<"coder_type">, R<"call_s_codec_info", call_s_codec_info, codec_members>>},
    {323, "zan_call_init_vyre_audio", plain<zan_call_init_vyre_audio, Links>, not_served},
    {324, "zan_call_send_call_audio", plain<zan_call_send_call_audio, U<"call_id">, U<"is_send">, U<"subprocess_id">>,
     not_served},
    {328, "zan_call_uinit_vyre_audio", plain<zan_call_uinit_vyre_audio>, not_served},
};

}  // namespace

// A view of the table, not a copy, so new rows are counted by themselves. As a constant
// initialiser it is ready before any dynamic initialisation in other files, whatever their order.
constinit const std::span<const JsonCmdEntry> client_commands = rows;

}  // namespace zan
