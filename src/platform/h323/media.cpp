// The streams of a call: what this side offers, and the channels that the H.323 stack opens for them.

#include <algorithm>

#include "common/h263_sizes.h"
#include "common/text.h"
#include "platform/h323/abilities.h"
#include "platform/h323/conversions.h"
#include "platform/h323/h323_api.h"
#include "platform/h323/listeners.h"
#include "platform/h323/stack.h"

namespace zan::h323 {

namespace {

const Codec* sound_codec(uint32_t number) {
    const auto* found = std::ranges::find_if(
        codecs, [number](const Codec& codec) { return codec.kind == CodecKind::sound && codec.number == number; });
    return found == std::end(codecs) ? nullptr : found;
}

const Codec* picture_codec(uint32_t number) {
    return number == 0 ? &codec_named("H264") : number == 1 ? &codec_named("H263") : nullptr;
}

media::MediaAddress address_of(const ChannelAddress& from) {
    media::MediaAddress to;
    to.family = from.version == 6 ? media::ipv6 : media::ipv4;
    copy_text(to.address.data(), to.address.size(), text_of(from.text));
    to.rtp_port = from.rtp_port;
    to.rtcp_port = from.rtcp_port;
    return to;
}

media::AudioParams sound_of(const Channel& channel, const Codec& codec) {
    media::AudioParams sound;
    sound.codec = &codec;
    sound.payload_type = channel.payload_type;
    if (channel.packet_time) sound.packet_time = channel.packet_time;
    sound.telephone_event_payload_type = channel.event_payload_type;
    sound.remote_address = address_of(channel.remote);
    sound.local_address = address_of(channel.local);
    return sound;
}

media::DecodePayload decoder_of(const PictureDecoder& from) {
    const Codec* codec = picture_codec(from.codec);
    return {codec ? codec : media::usual_picture,
            from.payload_type,
            from.profile,
            from.level,
            from.width,
            from.height,
            from.frame_rate};
}

media::VideoParams picture_of(const Channel& channel, const Codec& codec) {
    media::VideoParams picture;
    picture.codec = &codec;
    picture.has_custom_sizes = is_h263(&codec) && channel.width && !has_h263_name(channel.width, channel.height);
    if (picture.has_custom_sizes) picture.codec = &codec_named("H263_1998");
    picture.payload_type = channel.payload_type;
    picture.h264profile = channel.h264_profile;
    picture.h264level = channel.h264_level;
    picture.frame_width = channel.width;
    picture.frame_height = channel.height;
    picture.min_data_rate = from_stack_rate(channel.min_rate);
    picture.max_data_rate = from_stack_rate(channel.max_rate);
    picture.frame_rate = channel.frame_rate;
    picture.min_frame_rate = channel.min_frame_rate;
    picture.packet_mode = 1;
    picture.custom_max_fs = channel.max_fs != 0;
    picture.max_fs = channel.max_fs;
    picture.remote_address = address_of(channel.remote);
    picture.local_address = address_of(channel.local);
    const size_t count = std::min<size_t>(channel.decoder_count, picture.decode_payload_type.size());
    std::transform(channel.decoders, channel.decoders + count, picture.decode_payload_type.begin(), decoder_of);
    picture.payload_type_number = static_cast<uint16_t>(count);
    return picture;
}

void on_channel_opened(uint32_t call, const Channel* opened) {
    if (!opened) return;
    const bool is_sound = opened->kind == sound_channel;
    const Codec* codec = is_sound ? sound_codec(opened->codec) : picture_codec(opened->codec);
    if (!codec || opened->direction > channel_does_both) return;
    media::ChannelRecord channel;
    channel.media_type = media::MediaType{opened->kind};
    channel.direction = media::Direction{opened->direction};
    channel.encrypted = opened->is_encrypted;
    channel.srtp_encrypted = opened->uses_srtp;
    channel.bandwidth = from_stack_rate(opened->bandwidth);
    if (is_sound)
        channel.audio_parameters = sound_of(*opened, *codec);
    else
        channel.video_parameters = picture_of(*opened, *codec);
    call_control.channel_opened(call, &channel);
    // A presentation goes on beside the picture.
    if (opened->kind == picture_channel && opened->direction == channel_sends) call_control.may_present_again(call);
}

void on_channel_closed(uint32_t call, uint32_t channel, uint32_t direction) {
    call_control.channel_closed(call, media::MediaType{channel}, media::Direction{direction}, false);
}

void on_keys_changed(uint32_t call, uint32_t channel, uint32_t direction, uint32_t payload_type,
                     const media::CryptoRecord* keys) {
    call_control.keys_changed(call, media::MediaType{channel}, media::Direction{direction}, payload_type, keys);
}

void on_loss_protection_agreed(uint32_t call, uint32_t channel, uint32_t direction, uint32_t method) {
    call_control.loss_protection_agreed(call, media::MediaType{channel}, media::Direction{direction}, method);
}

void on_rate_request(uint32_t call, uint32_t channel, uint32_t rate) {
    call_control.bandwidth_request(call, channel, from_stack_rate(rate));
}
void on_rate_told(uint32_t call, uint32_t channel, uint32_t rate) {
    call_control.bandwidth_told(call, channel, from_stack_rate(rate));
}

void on_freeze_request(uint32_t call, uint32_t) { call_control.freeze_picture_request(call); }

void on_channel_active(uint32_t call, uint32_t channel, uint32_t active) {
    call_control.channel_active(call, static_cast<uint8_t>(channel), active);
}

Result get_receive_ports(uint32_t call, uint32_t channel, uint32_t, uint32_t, uint32_t version, uint16_t* rtp_port,
                         uint16_t* rtcp_port) {
    IpAddress address{.family = family_of(version)};
    return call_control.receive_ports(call, media::MediaType{channel}, &address, rtp_port, rtcp_port);
}

Result get_send_port(uint32_t call, uint32_t channel, uint32_t, uint32_t, uint32_t version, uint16_t* rtcp_port) {
    return call_control.send_port(call, media::MediaType{channel}, family_of(version), rtcp_port);
}

}  // namespace

Result set_offered_capabilities(uint32_t connection, const MediaOffer& offer, bool) {
    const SoundOrder sounds = sound_order(offer);
    const PictureOrder pictures = picture_order(offer, media::main_video);
    const PictureOrder presentations = picture_order(offer, media::presentation);
    if (const Result error = stack.H323C_SetAudioOrder(connection, &sounds)) return error;
    if (const Result error = stack.H323C_SetVideoOrder(connection, &pictures)) return error;
    if (const Result error = stack.H323C_SetAuxOrder(connection, &presentations)) return error;
    OwnAbilities own = own_abilities(offer);
    own.h235_policy = stack.h235_policy;
    return stack.H323C_SetLocalCaps(connection, &own);
}

Result request_key_frame(uint32_t connection, uint32_t media_type) {
    const bool is_picture = media_type == media::main_video || media_type == media::presentation;
    return is_picture ? stack.H323C_FastUpdateReq(connection, media_type) : no_stack;
}

Result open_presentation_channel(uint32_t connection, uint32_t bandwidth) {
    constexpr uint32_t presentation_role = 1;
    return stack.H323C_OpenAuxChan(connection, presentation_role, to_stack_rate(bandwidth), nullptr);
}

void listen_to_media(StackEvents& events) {
    events.channel_opened = on_channel_opened;
    events.channel_closed = on_channel_closed;
    events.rate_request = on_rate_request;
    events.rate_told = on_rate_told;
    events.freeze_request = on_freeze_request;
    events.whole_picture_request = call_control.whole_picture_request;
    events.channel_active = on_channel_active;
    events.keys_changed = on_keys_changed;
    events.receive_ports = get_receive_ports;
    events.send_port = get_send_port;
    events.may_open_channels = call_control.may_open_channels;
    events.must_close_channels = call_control.must_close_channels;
    events.loss_protection_agreed = on_loss_protection_agreed;
}

}  // namespace zan::h323
