// What a call knows about its own sound and picture; a part of its record, written by call control's media side.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>

#include "calls/policy/bandwidth_share.h"
#include "calls/policy/video_policy.h"
#include "calls/presentation/presentation_state.h"
#include "platform/media/channel_record.h"
#include "platform/media/passage.h"
#include "zan_call/media_records.h"

namespace zan {

// By Codec::number; the lowest comes first, not_offered leaves a codec out.
using SoundPriorities = std::array<uint32_t, sound_codec_count>;

// By PictureFormat; the lowest comes first.
using PicturePriorities = std::array<uint32_t, CALL_D_VIDEO_FORMAT_NUM>;

// The call's own copy of what may be offered: later changes of the configuration don't reach a running call.
struct CallCapabilities {
    uint32_t total_bandwidth = 0;  // kbit/s
    bool aux_enabled = false;
    StreamOffer sound;
    SoundPriorities sound_priorities{};
    StreamOffer picture;
    PicturePriorities picture_priorities{};
    StreamOffer slides;
    PicturePriorities slide_priorities{};
    CALL_S_BFCP_SETTING bfcp{};
};

// One stream in one direction: it exists in the media engine, and it runs.
struct ChannelState {
    bool open = false;
    bool started = false;
};

// What is sent where the account wants its pictures to follow the line.
struct AdaptedSending {
    std::array<uint32_t, 3> rates{};  // by media type, kbit/s
    Picture last;
    bool slower = false;  // the far end asked for less the last time
    bool is_new = false;  // ... and no picture was chosen since
};

// To test a stream, it is led back to whoever sends it.
enum class MediaLoop {
    none,
    own_sound,
    own_picture,
    far_ends_sound_here,
    far_ends_picture_here,
    sound_at_far_end,
    picture_at_far_end
};

// What of himself the user keeps from the others, or doesn't want to hear.
struct Mutes {
    bool microphone = false, loudspeaker = false;
    bool in_conference = false;     // his voice, towards this member of the local conference
    bool camera = false;            // the others see black
    bool camera_follows = false;    // ... only since he had covered it in another call
    bool camera_uncovered = false;  // the user has asked for it, whatever is covered in calls that wait
    bool pictures_stopped = false;  // they see nothing new
    bool unseen = false;            // he has taken his pictures back, until he adds some again

    bool operator==(const Mutes&) const = default;
};

struct CallMediaState {
    CallCapabilities capabilities;
    // The caller asked for either protocol: what is set for the other one waits here.
    std::unique_ptr<CallCapabilities> other_protocol;
    uint32_t local_bandwidth = 0;  // of the offered capabilities, kbit/s
    uint32_t peer_bandwidth = 0;
    uint32_t orientation = 0;  // how the device is held: 1 portrait, 3 seascape, others landscape

    CALL_S_USER_CAP_SET negotiated{};  // what both sides can do
    bool capabilities_compared = false;
    bool uses_svc = false;
    uint32_t svc_labels[7] = {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};
    bool key_update_running = false;
    std::optional<std::chrono::milliseconds> key_renewed_at;
    bool turned_to_audio = false;                        // for lack of bandwidth
    std::optional<std::pair<uint32_t, bool>> fitted_to;  // the low bandwidth, and whether there was a picture

    std::array<std::array<ChannelState, 3>, 5> channels{};  // by media type and direction
    std::array<std::array<std::optional<media::ChannelRecord>, 3>, 3> last_parameters;
    BandwidthShare bandwidth;
    AdaptedSending adapted;
    bool channels_open = false;  // the signalling was asked to open them
    bool preview_open = false;
    bool encrypted = false;
    bool recording = false;  // into a file
    Mutes mutes;
    bool is_mixed = false;   // its sound with that of the other calls that are
    media::Passage passage;  // as the media engine knows it
    MediaLoop loop = MediaLoop::none;

    CALL_S_STREAM_MOS mos{};

    PresentationState presentation;

    // Both sides have a place for slides.
    bool can_present() const { return negotiated.ulAuxSendMode != 0; }
    // A channel that carries both ways counts for each.
    bool is_open(media::MediaType media_type, media::Direction direction) const {
        return channels[media_type][direction].open || channels[media_type][media::send_receive].open;
    }
    bool is_started(media::MediaType media_type, media::Direction direction) const {
        return channels[media_type][direction].started || channels[media_type][media::send_receive].started;
    }
};

}  // namespace zan
