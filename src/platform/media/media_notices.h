// What the media engine tells by itself, on its own threads: one record a kind, each with the number it is known by.
#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "platform/media/media_figures.h"
#include "platform/media/media_settings.h"

namespace zan::media {

template <uint32_t number>
struct NoticeOf {
    static constexpr uint32_t type = number;
};

// Kinds that carry a single value, or nothing worth reading.
template <uint32_t number>
struct ValueNotice : NoticeOf<number> {
    uint32_t value = 0;
};

template <uint32_t number>
struct RateNotice : NoticeOf<number> {
    uint32_t session = 0;
    uint32_t channel_type = 0;
    uint32_t rate = 0;  // kbit/s
};

template <uint32_t number>
struct FrameSizeNotice : NoticeOf<number> {
    uint32_t session = 0;
    uint32_t width = 0;
    uint32_t height = 0;
};

struct VideoOperation : NoticeOf<3> {
    uint32_t session = 0;
    uint32_t operation = 0;
    uint32_t render = 0;
    uint32_t window_type = 0;
};
using FileEnded = ValueNotice<4>;  // the play handle
using MicVolumeChanged = ValueNotice<5>;
using SpeakerVolumeChanged = ValueNotice<6>;
struct NetQuality : NoticeOf<7> {
    uint32_t session = 0;
    uint32_t error = 0;
    uint32_t level = 0;  // 5 best, 1 worst
};
struct AudioNetwork : NoticeOf<8> {
    uint32_t session = 0;
    uint32_t lost = 0;  // percent
    uint32_t delay = 0;
    uint32_t jitter = 0;
};
struct MosValue : NoticeOf<9> {
    uint32_t session = 0;
    float mos = 0;  // thousandths
};
struct VideoNetwork : NoticeOf<10> {
    uint32_t session = 0;
    uint32_t lost = 0, delay = 0, jitter = 0;
    uint32_t send_lost = 0, send_delay = 0, send_jitter = 0;
};
struct VideoQuality : NoticeOf<11> {
    uint32_t session = 0;
    uint32_t error = 0;
    uint32_t level = 0;
};
using VideoFrameSize = FrameSizeNotice<12>;
using MobileRouteChanged = ValueNotice<15>;
struct SessionCodec : NoticeOf<19> {
    uint32_t session = 0;
    uint32_t media_type = 0;
    uint32_t coder_type = 0;  // 0 encoder, 1 decoder
    std::string name{};
};
using DeviceStatusChanged = ValueNotice<20>;
struct AttenderStatus : NoticeOf<21> {
    uint32_t session = 0;
    uint32_t status = 0;
};
using ConferencePlayback = ValueNotice<22>;
struct AudioDevicesChanged : NoticeOf<23> {
    std::vector<Device> inputs{};
    std::vector<Device> outputs{};
};
using AudioInputChanged = ValueNotice<24>;
using AudioOutputChanged = ValueNotice<25>;
struct CamerasChanged : NoticeOf<26> {
    std::vector<Device> cameras{};
    bool device_lost = false;
};
using DataFrameSize = FrameSizeNotice<30>;
struct MediaState : NoticeOf<31> {
    uint32_t session = 0;
    uint32_t audio = 0, video = 0, data = 0;
};
struct RefreshView : NoticeOf<32> {
    uint32_t session = 0;
    uint32_t media_type = 0;
    uint32_t view = 0;
};
using VideoDecoded = FrameSizeNotice<33>;  // the first picture
using DataDecoded = FrameSizeNotice<34>;
struct KeyFrameRequest : NoticeOf<35> {  // this side needs one
    uint32_t session = 0;
    MediaType media_type = main_video;
};
using AudioUnitReady = ValueNotice<36>;
using InputDeviceFailed = ValueNotice<37>;
using OutputDeviceFailed = ValueNotice<38>;
using FlowControlRequested = RateNotice<40>;
using FlowControlIndicated = RateNotice<41>;
struct DecodeBandwidthChanged : NoticeOf<42> {
    uint32_t session = 0;
    uint32_t bandwidth = 0;
};
struct ReinviteRequested : NoticeOf<43> {
    uint32_t session = 0;
    uint32_t media_type = 0;
};
using FlowControlToSend = RateNotice<44>;
using SpeakerMuteChanged = ValueNotice<70>;
using MicMuteChanged = ValueNotice<71>;
using ThinClientVersion = ValueNotice<72>;
using ThinClientGone = ValueNotice<73>;
using ThinClientConnected = ValueNotice<74>;

// Frames for the client's own callbacks; hand them on with run_video_callback and its sisters.
template <uint32_t number>
struct FrameNotice : NoticeOf<number> {
    uint32_t first = 0;
    uint32_t second = 0;
    std::vector<uint8_t> data;
};
using AudioFrame = FrameNotice<100>;
using VideoFrame = FrameNotice<101>;
using SecondVideoFrame = FrameNotice<102>;

struct QosReport : NoticeOf<103> {
    uint32_t session = 0;
    QosFigures figures;
};
struct LocalQosReport : NoticeOf<104> {
    uint32_t session = 0;
    QosFigures figures;
};
struct VqmDiagnosis : NoticeOf<105> {
    uint32_t first = 0;
    uint32_t second = 0;
};
struct VolumeScaleChanged : NoticeOf<106> {
    uint32_t direction = 0;
    float scale = 1;
};
struct ServerAudioNetwork : NoticeOf<107> {
    uint32_t session = 0;
    uint32_t lost = 0, delay = 0, jitter = 0;
    std::string text{};
};
using AudioSchemeChanged = ValueNotice<108>;
struct AnnouncementChanged : NoticeOf<109> {
    uint32_t group = 0;
    bool is_on_air = false;
};

using Notice =
    std::variant<VideoOperation, FileEnded, MicVolumeChanged, SpeakerVolumeChanged, NetQuality, AudioNetwork, MosValue,
                 VideoNetwork, VideoQuality, VideoFrameSize, MobileRouteChanged, SessionCodec, DeviceStatusChanged,
                 AttenderStatus, ConferencePlayback, AudioDevicesChanged, AudioInputChanged, AudioOutputChanged,
                 CamerasChanged, DataFrameSize, MediaState, RefreshView, VideoDecoded, DataDecoded, KeyFrameRequest,
                 AudioUnitReady, InputDeviceFailed, OutputDeviceFailed, FlowControlRequested, FlowControlIndicated,
                 DecodeBandwidthChanged, ReinviteRequested, FlowControlToSend, SpeakerMuteChanged, MicMuteChanged,
                 ThinClientVersion, ThinClientGone, ThinClientConnected, AudioFrame, VideoFrame, SecondVideoFrame,
                 QosReport, LocalQosReport, VqmDiagnosis, VolumeScaleChanged, ServerAudioNetwork, AudioSchemeChanged,
                 AnnouncementChanged>;

// Called on the engine's threads: copy the notice and hand it on, never call back into the engine from here.
using NotifyCallback = uint32_t (*)(uintptr_t user, const Notice& notice);

}  // namespace zan::media
