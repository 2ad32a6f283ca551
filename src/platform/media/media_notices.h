// What the media engine tells by itself, on its own threads.
#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "platform/media/media_figures.h"
#include "platform/media/media_settings.h"

namespace zan::media {

// ---- Devices

struct AudioDevicesChanged {
    std::vector<Device> inputs{};
    std::vector<Device> outputs{};
};
struct CamerasChanged {
    std::vector<Device> cameras{};
    bool device_lost = false;
};

struct ValueNotice {
    uint32_t value = 0;
};
struct AudioInputChanged : ValueNotice {};
struct AudioOutputChanged : ValueNotice {};
struct InputDeviceFailed : ValueNotice {};
struct OutputDeviceFailed : ValueNotice {};
struct MobileRouteChanged : ValueNotice {};
struct MicVolumeChanged : ValueNotice {};
struct SpeakerVolumeChanged : ValueNotice {};
struct MicMuteChanged : ValueNotice {};
struct SpeakerMuteChanged : ValueNotice {};
struct FileEnded : ValueNotice {};  // its play handle
struct VolumeScaleChanged {
    uint32_t direction = 0;
    float scale = 1;
};

// ---- How well a session goes

struct NetQuality {
    uint32_t session = 0;
    uint32_t error = 0;
    uint32_t level = 0;  // 5 best, 1 worst
};
struct AudioNetwork {
    uint32_t session = 0;
    uint32_t lost = 0;  // percent
    uint32_t delay = 0;
    uint32_t jitter = 0;
};
struct MosValue {
    uint32_t session = 0;
    float mos = 0;  // thousandths
};
struct VideoNetwork {
    uint32_t session = 0;
    uint32_t lost = 0, delay = 0, jitter = 0;
    uint32_t send_lost = 0, send_delay = 0, send_jitter = 0;
};
struct VideoQuality {
    uint32_t session = 0;
    uint32_t error = 0;
    uint32_t level = 0;
};
struct QosReport {
    uint32_t session = 0;
    QosFigures figures;
};
struct LocalQosReport {
    uint32_t session = 0;
    QosFigures figures;
};

// ---- What is heard and seen in it

struct SessionCodec {
    uint32_t session = 0;
    uint32_t media_type = 0;
    uint32_t coder_type = 0;  // 0 encoder, 1 decoder
    std::string name{};
};
struct AttenderStatus {
    uint32_t session = 0;
    uint32_t status = 0;
};
struct PictureNotice {
    uint32_t session = 0;
    uint32_t width = 0;
    uint32_t height = 0;
};
struct VideoDecoded : PictureNotice {};  // the first picture
struct DataDecoded : PictureNotice {};
struct VideoFrameSize : PictureNotice {};
struct DataFrameSize : PictureNotice {};

struct KeyFrameRequest {  // this side needs one
    uint32_t session = 0;
    MediaType media_type = main_video;
};
struct RateNotice {
    uint32_t session = 0;
    uint32_t channel_type = 0;
    uint32_t rate = 0;  // kbit/s
};
struct FlowControlRequested : RateNotice {};
struct FlowControlIndicated : RateNotice {};

// ---- Announcements to a group of telephones

struct AnnouncementChanged {
    uint32_t group = 0;
    bool is_on_air = false;
};

using Notice = std::variant<AudioDevicesChanged, CamerasChanged, AudioInputChanged, AudioOutputChanged,
                            InputDeviceFailed, OutputDeviceFailed, MobileRouteChanged, MicVolumeChanged,
                            SpeakerVolumeChanged, MicMuteChanged, SpeakerMuteChanged, FileEnded, VolumeScaleChanged,
                            NetQuality, AudioNetwork, MosValue, VideoNetwork, VideoQuality, QosReport, LocalQosReport,
                            SessionCodec, AttenderStatus, VideoDecoded, DataDecoded, VideoFrameSize, DataFrameSize,
                            KeyFrameRequest, FlowControlRequested, FlowControlIndicated, AnnouncementChanged>;

// Called on the engine's threads: copy the notice and hand it on, never call back into the engine from here.
using NotifyCallback = uint32_t (*)(uintptr_t user, const Notice& notice);

}  // namespace zan::media
