// Before every offer and answer the signalling hears what this side of the call can send and receive.

#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/media/negotiation.h"
#include "calls/media/offered_picture.h"
#include "calls/media/offered_sound.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The values for TCP and TLS are cast straight to FloorOffer::Transport further down, so the two
// sets of numbers have to agree.
enum BfcpTransport : uint32_t { bfcp_udp = 1, bfcp_tcp = 2, bfcp_tls = 4 };

// Where little bandwidth is left the sound takes less of it; when no picture is offered it has room enough.
void order_audio(const MediaSettings& settings, const CapabilityControl& control, CallMediaState& media) {
    // One above the lower limit stands for enough room, and is used as it is when no picture is
    // offered.
    uint32_t bandwidth = settings.lower_bandwidth + 1;
    if (control.sets_video) {
        // What was chosen with the far end stays, until there is a picture more to carry.
        if (media.capabilities_compared && !control.video_added) return;
        // The smaller of both sides counts, and 0 means not known: 1024 here and 512 there give
        // 512, while 1024 and 0 give 1024. If the lowest limit is 64, a result of 50 is then
        // raised to 65, but an unknown 0 stays 0.
        bandwidth = media.local_bandwidth;
        if (media.peer_bandwidth && (!bandwidth || media.peer_bandwidth < bandwidth)) bandwidth = media.peer_bandwidth;
        // The picture will give way first.
        if (bandwidth && bandwidth <= settings.lowest_bandwidth) bandwidth = settings.lowest_bandwidth + 1;
    }
    order_for_bandwidth(settings, bandwidth, media.capabilities.sound_priorities);
}

constexpr uint32_t most_sizes = 4;  // the last one has an eighth of the width

// As telephone events, whatever the setting says of SIP.
void offer_digits(const MediaSettings& settings, StreamOffer& sound) {
    // Nothing is added if the events are already among the formats. Otherwise they go to the end,
    // behind the sound codecs.
    constexpr const Codec& events = codec_named("DTMF");
    if (std::ranges::count(sound.formats, &events, &Format::codec) == 0)
        sound.formats.push_back(digit_events(settings.codecs[events].payload_type));
}

// The stream keeps its place in every offer, also while the call has no picture.
StreamOffer picture_to_offer(const Call& call, const MediaSettings& settings, bool is_wanted) {
    // This is a copy: clearing its formats empties this one offer, while the call keeps them for a
    // later offer with a picture.
    StreamOffer picture = call.media.capabilities.picture;
    if (!is_wanted) picture.formats.clear();
    put_in_order(picture.formats, call.media.capabilities.picture_priorities);
    picture.direction = call.hold.directions.video;
    picture.frame_rate = settings.video.frame_rate.frame_rate;
    picture.orientation = call.media.orientation;
    // The number of sizes is kept between 1 and 4: a setting of 0 gives 1 and one of 6 gives 4.
    // Without SVC the number from the kept capabilities stands.
    if (settings.svc_enabled) picture.sizes = std::clamp<uint32_t>(settings.svc.send_count, 1, most_sizes);
    return picture;
}

// Slides come beside a picture.
StreamOffer slides_to_offer(const Call& call, const MediaSettings& settings, bool has_picture) {
    const CallCapabilities& capabilities = call.media.capabilities;
    StreamOffer slides = capabilities.slides;
    // The call's own mark and the account's present setting must both allow slides. The mark was
    // copied when the capabilities were filled, so the two can differ later.
    if (!has_picture || !capabilities.aux_enabled || !settings.data_enabled) slides.formats.clear();
    put_in_order(slides.formats, capabilities.slide_priorities);
    slides.direction = call.hold.directions.data;
    slides.frame_rate = settings.data.frame_rate.frame_rate;
    return slides;
}

// What a client hasn't said, or said in no known way, is open.
std::optional<FloorOffer> floor_to_offer(const Call& call) {
    // No value at all means that the offer says nothing of the right to present, which differs
    // from an offer with open fields.
    if (!config::bfcp_enabled(call.account)) return std::nullopt;
    // Each field is checked by itself, so one unknown value leaves the others in force. Datagrams
    // aren't copied either: the transport then keeps the default of FloorOffer.
    const auto [transport, role, setup] = call.media.capabilities.bfcp;
    FloorOffer floor;
    if (transport == bfcp_tcp || transport == bfcp_tls) floor.transport = static_cast<FloorOffer::Transport>(transport);
    if (role == FloorOffer::asks || role == FloorOffer::decides) floor.role = static_cast<FloorOffer::Role>(role);
    if (setup == FloorOffer::connects || setup == FloorOffer::is_connected)
        floor.setup = static_cast<FloorOffer::Setup>(setup);
    return floor;
}

}  // namespace

// Gives a call its own copy of the account's capabilities, which later offers reorder and change
// without touching the settings. If the settings are missing, the call is left as it was.
void copy_global_capabilities(Call& call) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    const CallSettings* limits = config::call_settings_of(call.account);
    if (!settings || !limits) {
        LOG_ERROR("Global config null, Call ID(0x%x)", call.id);
        return;
    }
    const CALL_S_CFG_BFCP_PARAM& bfcp = config::bfcp_settings_of(call.account)->parameters;
    // Everything is emptied first, so priorities or a transport that were changed during the call
    // are lost when this runs again.
    CallCapabilities& capabilities = call.media.capabilities = {};
    capabilities.total_bandwidth = limits->max_bandwidth;
    capabilities.aux_enabled = settings->data_enabled;
    capabilities.sound = offered_sound(*settings);
    capabilities.sound_priorities = sound_priorities(*settings);
    capabilities.picture = offered_picture(*settings, call.account, limits->max_bandwidth);
    capabilities.picture_priorities = picture_priorities(*settings, call.account);
    capabilities.slides = offered_picture(*settings, call.account, limits->max_bandwidth, media::presentation);
    capabilities.slide_priorities = picture_priorities(*settings, call.account, media::presentation);
    call.media.orientation = settings->orientation.choice;
    capabilities.bfcp = {bfcp.trans_type, bfcp.floor_ctrl, bfcp.setup};
    // Until something better is known, the far end is taken to manage the smaller of both
    // settings: 2048 for the picture and 1024 for the call give 1024.
    call.media.peer_bandwidth = std::min(settings->video.data_rate.data_rate, limits->max_bandwidth);
}

// Builds the offer from the capabilities kept in the call and from the present settings, then
// hands it to the signalling. The formats are ordered in copies, but the bandwidth, the sound
// priorities and the BFCP transport may be changed in the call itself.
Result offer_capabilities(Call& call, const CapabilityControl* control) {
    if (!control) return CALL_E_ERR_PARAM_ERROR;
    const MediaSettings* settings = config::media_settings_of(call.account);
    const CallSettings* call_settings = config::call_settings_of(call.account);
    if (!settings || !call_settings) {
        LOG_ERROR("account %u has no media settings", call.account);
        return CALL_E_ERR_CONFIG_ERROR;
    }

    CallMediaState& media = call.media;
    // This has to come before order_audio, which reads the local bandwidth.
    media.local_bandwidth = media.capabilities.total_bandwidth;
    // The priorities may change here, so this must happen before the formats of the sound are put
    // in order by them.
    if (settings->low_bandwidth_ability) order_audio(*settings, *control, media);
    // It is written into the call, not just into this offer, so later offers use datagrams too
    // until the transport is set anew.
    if (call_settings->firewall == Firewall::passes_datagrams) media.capabilities.bfcp.ulTransport = bfcp_udp;

    StreamOffer sound = media.capabilities.sound;
    put_in_order(sound.formats, media.capabilities.sound_priorities);
    sound.direction = call.hold.directions.audio;
    sound.packet_time = settings->packet_time;
    sound.fec = settings->audio_fec;
    sound.fec2 = settings->audio_fec2;
    // This follows the ordering, so that events added here stay behind the sound codecs.
    if (call.protocol == Protocol::h323) offer_digits(*settings, sound);
    // The streams always stand in the order sound, picture, slides. One that isn't wanted is sent
    // without formats rather than left out, which would move those behind it.
    const MediaOffer offer{
        media.local_bandwidth,
        std::string(text_of(settings->sdp_origin.user_name)),
        {sound, picture_to_offer(call, *settings, control->sets_video),
         slides_to_offer(call, *settings, control->sets_video)},
        floor_to_offer(call),
    };
    const uint32_t result =
        signalling::set_offered_capabilities(call.connection, call.protocol, offer, control->new_srtp_key);
    if (result) LOG_WARNING("PA_SetLocalCaps failed[%u]", result);
    return result;
}

// The capabilities kept in the call are asked, not the last offer, so a call that shows no picture
// at the moment can still give true.
bool can_have_video(const Call& call) { return !call.media.capabilities.picture.formats.empty(); }

// Undoes a change of transport that was made during the call, but only where the mode is 0 and the
// choice is thus left open. With another mode, or with BFCP off, nothing changes and the result is
// still 0.
Result reset_bfcp_capability(Call& call) {
    const CallSettings* settings = config::call_settings_of(call.account);
    if (!settings) return CALL_E_ERR_CONFIG_ERROR;
    if (!config::bfcp_enabled(call.account)) return 0;

    uint32_t transport = 0;
    uint32_t tls_mode = 0;
    config::get_bfcp_tls(call.account, &transport, &tls_mode);
    if (tls_mode != 0) return 0;
    // A firewall in the way overrules the configured transport, because only datagrams get through
    // its tunnel.
    call.media.capabilities.bfcp.ulTransport = is_in_the_way(settings->firewall) ? uint32_t{bfcp_udp} : transport;
    return 0;
}

}  // namespace zan
