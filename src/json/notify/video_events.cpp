// What is seen in a call, and the devices that pictures and sound come from.

#include "events/call_media.h"
#include "events/calls.h"
#include "events/devices.h"
#include "events/presentation.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

// The call isn't part of this record, the row takes it from the first parameter.
constexpr Member operation_members[] = {
    MEMBER("operation", CALL_S_VIDEO_OPERATION, ulOperation),
    MEMBER("render_handle", CALL_S_VIDEO_OPERATION, ulRender),
    MEMBER("type", CALL_S_VIDEO_OPERATION, ulType),
};
// Binds the table to its struct once, so that the rows below stay short and can't pair it with
// another type.
constexpr MembersOf<CALL_S_VIDEO_OPERATION> operation{operation_members};

constexpr Member frame_size_members[] = {
    MEMBER("width", CALL_S_FRAME_SIZE, ulWidth),
    MEMBER("height", CALL_S_FRAME_SIZE, ulHeight),
};
// Used by two rows, the size of the video and that of the data picture: a member added to its
// table appears in both texts.
constexpr MembersOf<CALL_S_FRAME_SIZE> frame_size{frame_size_members};

// The hold type and the three send modes are read with their sign, so a negative value stays
// negative in the text. The other members don't need that.
constexpr Member session_members[] = {
    MEMBER("is_focus", CALL_S_SESSION_MODIFIED, bIsFocus),
    MEMBER("serverconf_type", CALL_S_SESSION_MODIFIED, acServerConfType),
    MEMBER("serverconf_id", CALL_S_SESSION_MODIFIED, acServerConfID),
    MEMBER("orient_type", CALL_S_SESSION_MODIFIED, ulOrientType),
    MEMBER("local_addr", CALL_S_SESSION_MODIFIED, acLocalAddr),
    MEMBER("remote_addr", CALL_S_SESSION_MODIFIED, acRemoteAddr),
    SIGNED_MEMBER("hold_type", CALL_S_SESSION_MODIFIED, enHoldType),
    SIGNED_MEMBER("audio_send_mode", CALL_S_SESSION_MODIFIED, enAudioSendMode),
    SIGNED_MEMBER("video_send_mode", CALL_S_SESSION_MODIFIED, enVideoSendMode),
    SIGNED_MEMBER("data_send_mode", CALL_S_SESSION_MODIFIED, enDataSendMode),
};
constexpr MembersOf<CALL_S_SESSION_MODIFIED> session{session_members};

constexpr Member codec_members[] = {
    MEMBER("media_type", CALL_S_SESSION_CODEC, ulMediaType), MEMBER("codec_type", CALL_S_SESSION_CODEC, ulCodecType),
    MEMBER("cedec_name", CALL_S_SESSION_CODEC, acCodecName),  // clients know it by this spelling
};
constexpr MembersOf<CALL_S_SESSION_CODEC> codec{codec_members};

// This record brings its own call_id, so its row lists no parameters. Adding param1 under the same
// name, as in most rows around it, would give two sources for one name.
constexpr Member media_error_members[] = {
    MEMBER("call_id", CALL_S_MEDIA_ERROR_INFO, ulCallID),
    MEMBER("media_type", CALL_S_MEDIA_ERROR_INFO, ulMediaType),
    MEMBER("error_type", CALL_S_MEDIA_ERROR_INFO, ulErrorType),
};
constexpr MembersOf<CALL_S_MEDIA_ERROR_INFO> media_error{media_error_members};

// is_mute, volume and gain all read ulValue: a value of 30 is shown as is_mute 30, volume 30 and
// gain 30. The table doesn't choose between them, but audio_op_type stands beside them for the
// client to go by.
constexpr Member operation_result_members[] = {
    MEMBER("dev_name", CALL_S_AUDIO_OPERATE_RESULT, acDevName),
    SIGNED_MEMBER("audio_op_type", CALL_S_AUDIO_OPERATE_RESULT, ulOperationType),
    MEMBER("is_mute", CALL_S_AUDIO_OPERATE_RESULT, ulValue),
    MEMBER("volume", CALL_S_AUDIO_OPERATE_RESULT, ulValue),
    MEMBER("gain", CALL_S_AUDIO_OPERATE_RESULT, ulValue),
};
constexpr MembersOf<CALL_S_AUDIO_OPERATE_RESULT> operation_result{operation_result_members};

// Used in two places: shown writes devices by it, and the declarations of sound_devices and
// cameras refer to it. A member added here therefore reaches both without further change.
constexpr Member device_members[] = {
    MEMBER("index", CALL_S_DEVICE_ENTRY, ucIndex),
    MEMBER("orienation", CALL_S_DEVICE_ENTRY, ulOrientation),
    MEMBER("name", CALL_S_DEVICE_ENTRY, acName),
};

Json::Value shown(std::span<const CALL_S_DEVICE_ENTRY> devices) {
    // Starts as null and becomes an array with the first append. Without any device it stays null,
    // which a client sees instead of an empty array.
    Json::Value list;
    // append returns a reference to the new element in the list, so write_members fills it in
    // place and nothing has to be put back.
    for (const CALL_S_DEVICE_ENTRY& device : devices)
        write_members(list.append(Json::Value()), device_members, &device);
    return list;
}

// The count comes with the event and may exceed the room in the array. The smaller of the two is
// taken, so that shown never reads past the end. The type is spelled out for min because the count
// has only 8 bits and the limit another type.
std::span<const CALL_S_DEVICE_ENTRY> first(const CALL_S_DEVICE_ENTRY (&all)[CALL_D_MAX_DEVICES], uint8_t count) {
    return {all, std::min<size_t>(count, CALL_D_MAX_DEVICES)};
}

// Data shorter than the record gives null, longer data is accepted and the rest ignored. The
// pointer leads into the event's own data, nothing is copied, so it must not outlive the event.
template <typename Record>
const Record* record_of(const CallEvent& event) {
    return event.data.size() < sizeof(Record) ? nullptr : reinterpret_cast<const Record*>(event.data.data());
}

void add_sound_devices(Json::Value& param, const CallEvent& event) {
    const auto* list = record_of<CALL_S_AUDIO_DEVICE_LIST>(event);
    // Without a whole record none of the four names is written, not even the counts.
    if (!list) return;
    param["input_num"] = list->ucInputNum;
    // The number above is the count as it was sent. The array is built from what first lets
    // through.
    param["input_array"] = shown(first(list->astInput, list->ucInputNum));
    param["output_num"] = list->ucOutputNum;
    param["output_array"] = shown(first(list->astOutput, list->ucOutputNum));
}

// Works as add_sound_devices does, with a single list. The call and is_device_lost don't come from
// the record: the row names them as parameters, so they don't depend on its data being complete.
void add_cameras(Json::Value& param, const CallEvent& event) {
    const auto* list = record_of<CALL_S_VIDEO_DEVICE_LIST>(event);
    if (!list) return;
    param["capture_num"] = list->ucCaptureNum;
    param["array"] = shown(first(list->astCapture, list->ucCaptureNum));
}

// Declares what add_sound_devices writes. Nothing ties the two together but the names, so a change
// in one must be made in the other. The arrays also refer to the members of a device, the counts
// need only their name.
constexpr Parameter sound_devices[] = {{"input_num"},
                                       {"input_array", As::uint32, device_members, true},
                                       {"output_num"},
                                       {"output_array", As::uint32, device_members, true}};
constexpr Parameter cameras[] = {{"capture_num"}, {"array", As::uint32, device_members, true}};

// Where a record needs more than a table of members, the row gives a function in add and its
// description in added, which belong together. Names of parameters differ between rows, call_id in
// some and CallId in others, and clients read them exactly so.
constexpr CallEventEntry texts[] = {
    as_text(CALL_E_EVT_VIDEO_OPERATION, operation, {.parameters = {param1("call_id")}}),
    as_text(events::video_frame_size_changed, frame_size, {.parameters = {param1("call_id")}}),
    as_text(events::data_frame_size_changed, frame_size, {.parameters = {param1("call_id")}}),
    as_text(events::data_ready, {.parameters = {param1("call_id"), param2("is_data_ready")}}),
    as_text(events::data_sending, {.parameters = {param1("call_id")}}),
    as_text(events::data_receiving, {.parameters = {param1("call_id")}}),
    as_text(events::data_stopped, {.parameters = {param1("call_id")}}),
    as_text(events::session_modified, session, {.parameters = {param1("call_id")}}),
    as_text(events::session_codec, codec, {.parameters = {param1("call_id")}}),
    as_text(events::speaker_mute_changed, {.parameters = {param1("mute")}}),
    as_text(events::mic_mute_changed, {.parameters = {param1("mute")}}),
    as_text(events::audio_devices_changed, {.add = add_sound_devices, .added = sound_devices}),
    as_text(events::audio_input_changed, {.key = nullptr}),
    as_text(events::audio_output_changed, {.key = nullptr}),
    as_text(events::cameras_changed,
            {.parameters = {param1("call_id"), param2("is_device_lost")}, .add = add_cameras, .added = cameras}),
    as_text(events::presentation_failed, {.parameters = {param1("call_id")}}),
    as_text(CALL_E_EVT_MEDIA_ERROR_INFO, media_error),
    as_text(CALL_E_EVT_LISTEN_LOCAL_AUDIO, {.key = nullptr}),
    as_text(CALL_E_EVT_SWITCH_CALL, {.parameters = {param1("CallId"), param2("result")}}),
    as_text(CALL_E_EVT_SECONDARY_AUDIO_STOPED, {.parameters = {param1("CallId"), param2("result")}}),
    as_text(CALL_E_EVT_SECONDARY_PROCESS_RESULT, {.parameters = {param1("result")}}),
    as_text(CALL_E_EVT_AUDIO_OPERATE_RES, operation_result, {.parameters = {param1("result")}}),
    as_text(CALL_E_EVT_DEVICE_STATUS_CHANGE, {.parameters = {param1("istatus")}}),
};

}  // namespace

// The way out of the unnamed namespace for the rows. Other files have an array called texts as
// well, and only the spans bear different names.
constinit const std::span<const CallEventEntry> video_event_rows = texts;

}  // namespace zan
