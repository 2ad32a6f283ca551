/*
 * Receives the pictures of a wireless device in a media session of its own, beside those of the
 * calls, and links them to the call that hands them on. Everything shares one device record:
 * enabling fills in its session, disabling clears it, and while the session is 0 the functions
 * that set the codec, start or stop return 1. When a call begins to present, present_device notes
 * the call, tells the client the codec and starts the pictures; on_device_presented undoes this.
 * What is presented in a call comes before the device.
 */
#include "calls/presentation/wireless.h"

#include "calls/find_call.h"
#include "calls/windows/windows.h"
#include "common/during_run.h"
#include "config/config_readers.h"
#include "events/presentation.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

using media::presentation, media::receive, media::send;

// Also used as param_type in the codecs told to the client, to say which of the two is meant.
enum CoderType : uint32_t { encoder = 0, decoder = 1 };

struct Device {
    uint32_t session = 0;  // of the media engine; 0: nobody may present over the air
    bool is_shown = false;
    // Kept while nothing is shown too, so that the next show() opens its channel with it.
    call_s_codec_info codec{};
    uint32_t presented_in = 0;  // the call that hands it on
};
DuringRun<Device> device;

enum Protocol : uint32_t { h264 = 0, h263 = 1 };

// Translates the stored codec into a channel for receiving. Everything but h263 counts as H.264,
// also a codec that was never set, since its proto is 0.
media::ChannelRecord channel_of_device() {
    constexpr uint32_t usual_payload_type = 106;
    const call_s_codec_info& codec = device->codec;
    media::ChannelRecord channel;
    channel.media_type = presentation;
    channel.direction = receive;
    channel.bandwidth = codec.band_width;
    media::VideoParams& video = channel.video_parameters;
    video.codec = codec.proto == h263 ? &codec_named("H263") : &codec_named("H264");
    video.payload_type = usual_payload_type;
    video.h264level = static_cast<uint16_t>(codec.H264_level);
    video.h264profile = static_cast<uint8_t>(codec.H264_profile);
    video.frame_width = codec.width;
    video.frame_height = codec.height;
    video.frame_rate = codec.max_frame_rate;
    return channel;
}

Result show() {
    const media::ChannelRecord channel = channel_of_device();
    if (const Result refused = media::open_channel(device->session, channel))
        return logged("MEDIA_OpenChannel", refused);
    // Set between opening and starting: if the start fails, the channel is open all the same, and
    // hide() has to be able to close it.
    device->is_shown = true;
    look_at_device(device->session);
    return logged("MEDIA_StartChannel", media::start_channel(device->session, presentation, receive));
}

// The device counts as hidden even if the engine refuses. A failed stop is only logged, so that
// the channel is still closed, and the result is that of closing.
Result hide() {
    device->is_shown = false;
    look_at_device(0);
    logged("MEDIA_StopChannel", media::stop_channel(device->session, presentation, receive));
    return logged("MEDIA_CloseChannel", media::close_channel(device->session, presentation, receive));
}

// Reads the channel that the call sends now and changes only its size and frame rate, so codec and
// bandwidth stay as agreed. If no call hands the device on, there is nothing to do, and that is no
// error.
Result change_what_is_handed_on(const call_s_codec_info& codec) {
    const Call* call = find_call(device->presented_in);
    if (!call) return 0;
    media::ChannelInfo channels;
    if (const Result failed = media::get_channel_info(call->media_session, &channels)) return failed;
    media::ChannelRecord& sent = channels.presentation_send;
    sent.video_parameters.frame_width = codec.width;
    sent.video_parameters.frame_height = codec.height;
    sent.video_parameters.frame_rate = codec.max_frame_rate;
    return logged("MEDIA_UpdateVyreAuxCodec", media::update_channel(call->media_session, sent)) ? 1 : 0;
}

// In which somebody else presents.
const Call* showing_call() {
    // An open channel isn't enough: the client must also have been told that the far end presents.
    // Gives null if there is no such call.
    return first_call(
        [](const Call& call) { return call.media.is_open(presentation, receive) && call.media.presentation.is_told; });
}

call_s_codec_info codec_in(const media::ChannelRecord& channel) {
    const media::VideoParams& video = channel.video_parameters;
    return {.proto = is_h263(video.codec) ? h263 : h264,
            .H264_level = video.h264level,
            .H264_profile = video.h264profile,
            .width = video.frame_width,
            .height = video.frame_height,
            .max_frame_rate = video.frame_rate,
            .band_width = channel.bandwidth,
            .param_type = encoder};
}

}  // namespace

// Enabling twice gives 1 and keeps the first session; disabling twice gives 0.
Result enable_wireless_presentation(bool on) {
    constexpr uint32_t kind_of_session = 2;
    if (on) {
        if (device->session) {
            LOG_WARNING("a device may present already, in session %u", device->session);
            return 1;
        }
        return logged("MEDIA_CreateSession", media::create_session(0, kind_of_session, false, &device->session)) ? 1
                                                                                                                 : 0;
    }
    if (device->session == 0) return 0;
    // The channel belongs to the session, so it is closed before the session is deleted.
    if (device->is_shown) logged(hide());
    // If this fails, the record keeps the session number, and disabling can be tried again.
    if (const Result failed = media::delete_session(device->session)) return logged("MEDIA_DeleteSession", failed);
    *device = {};
    return 0;
}

// A decoder codec is stored at once and, if the device is shown, also changes the open channel. An
// encoder codec isn't stored; it goes straight to the call that hands the pictures on.
Result set_wireless_codec(uint32_t coder_type, const call_s_codec_info* codec) {
    if (!codec || device->session == 0 || coder_type > decoder) return 1;
    if (coder_type == encoder) return change_what_is_handed_on(*codec);
    device->codec = *codec;
    if (!device->is_shown) return 0;
    const media::ChannelRecord channel = channel_of_device();
    return logged("MEDIA_UpdateChannel", media::update_channel(device->session, channel)) ? 1 : 0;
}

// The result 0 doesn't prove that anything is shown: it also comes back when a call's presentation
// goes first.
Result start_wireless_presentation() {
    if (device->session == 0) return 1;
    // What somebody shows in a call goes first.
    if (device->is_shown || showing_call()) return 0;
    return show() ? 1 : 0;
}

Result stop_wireless_presentation() {
    if (device->session == 0) return 1;
    return device->is_shown ? hide() : Result(0);
}

void print_wireless_presentation(size_t place, TextPage& page) {
    if (device->session == 0) return page.print("\r\n==============[Vyre Aux Info NULL]==============");
    const std::span<const Call> places = call_places();
    // A place out of range or not in use is no error: the main account's settings are printed,
    // with 0 as the call's id.
    const Call* call = place < places.size() && places[place].in_use ? &places[place] : nullptr;
    const MediaSettings* settings = config::media_settings_of(call ? call->account : main_account);
    const Call* showing = showing_call();
    const call_s_codec_info& codec = device->codec;
    page.print("\r\n==============[Vyre Aux Info]==============");
    page.print("\r\nVyreEnabled[1], VyreDecOpened[%u], VyrePriority[%u]", device->is_shown,
               settings && settings->vyre_priority);
    page.print("\r\nVyre Media Sess:%u, NormalAuxExist:%u, NormalAuxCallID:%u, ulCallID:%u", device->session,
               showing != nullptr, showing ? showing->id : 0, call ? call->id : 0);
    page.print("\r\nCaps Used:proto[%u], level[%u], profile[%u], %ux%u@%ufps, bw[%uk]\r\n\r\n", codec.proto,
               codec.H264_level, codec.H264_profile, codec.width, codec.height, codec.max_frame_rate, codec.band_width);
}

// Changes the record of the call's channel, so it has to run before that record is used to open
// it. If the device neither is shown nor has priority, the record stays as it is. The call is
// noted before the client hears the codec, because the client's reply through set_wireless_codec
// is meant for the call in presented_in.
void present_device(const Call& call, media::ChannelRecord& channel) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    const bool goes_first = settings && settings->vyre_priority;
    if (device->session == 0 || !(device->is_shown || goes_first)) return;
    channel.video_parameters.video_stream_src_type = media::presented_by_device;
    device->presented_in = call.id;
    tell(events::wireless_codec, call.id, codec_in(channel));
    // Does nothing if the device is shown already.
    logged(start_wireless_presentation());
}

void make_way_for_call() {
    if (device->is_shown) logged(hide());
}

bool presents_device(const Call& call) { return device->presented_in == call.id; }

void tell_device_rate(const Call& call, uint32_t rate) {
    if (!presents_device(call)) return;
    // A copy, so the rate told to the client doesn't change the codec that the device's own
    // channel is opened with.
    call_s_codec_info codec = device->codec;
    codec.band_width = rate;
    codec.param_type = decoder;
    tell(events::wireless_codec, call.id, codec);
}

// The pictures are hidden whichever call this is, but the link is cut only for the call that
// handed them on.
void on_device_presented(const Call& call) {
    if (presents_device(call)) device->presented_in = 0;
    make_way_for_call();
}

// Session 0 is ruled out first, as it would equal the device's session while wireless presenting
// is off.
void ask_device_for_key_frame(uint32_t session) {
    if (session && session == device->session) tell(events::wireless_key_frame_wanted, device->presented_in);
}

}  // namespace zan
