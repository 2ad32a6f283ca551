// A call's session and its channels.

#include <cstring>

#include "common/log.h"
#include "common/text.h"
#include "platform/media/engine.h"

namespace zan {

using namespace media;

namespace {

ChannelRecord* record_of(Session& session, uint32_t media_type, uint32_t direction) {
    const bool sends = direction == media::send;
    switch (media_type) {
        case media::audio:
            return sends ? &session.channels.audio_send : &session.channels.audio_receive;
        case main_video:
            return sends ? &session.channels.video_send : &session.channels.video_receive;
        case presentation:
            return sends ? &session.channels.presentation_send : &session.channels.presentation_receive;
        default:
            return nullptr;
    }
}

// "Both" is two channels that are opened and closed together.
std::vector<Direction> directions_of(uint32_t direction) {
    if (direction == send_receive) return {media::receive, media::send};
    return {static_cast<Direction>(direction)};
}

uint32_t bit_of(uint32_t direction) { return 1u << direction; }

uint32_t check(uint32_t media_type, uint32_t direction) {
    if (media_type > presentation || direction > send_receive) return bad_parameter;
    return media_type == media::audio ? done : not_built;
}

std::string_view text_in(const MediaAddress& address) { return text_of(address.acAddr.data(), address.acAddr.size()); }

// Where packets go. Without a port, or with the old address of a held call, the channel is there but nothing leaves.
uint32_t direct(CallSound& sound, const AudioParams& params) {
    if (const auto local = parse_endpoint(text_in(params.stLocalAddr), 1)) sound.stream().send_from(*local);
    const MediaAddress& remote = params.stRemoteAddr;
    if (remote.usRtpPort == 0 || text_in(remote) == "0.0.0.0") {
        sound.stream().send_to({}, {});
        return done;
    }
    const auto rtp = parse_endpoint(text_in(remote), remote.usRtpPort);
    if (!rtp) return bad_parameter;
    const uint16_t rtcp = remote.usRtcpPort ? remote.usRtcpPort : static_cast<uint16_t>(remote.usRtpPort + 1);
    sound.stream().send_to(*rtp, rtp->with_port(rtcp));
    return done;
}

}  // namespace

uint32_t MEDIA_CreateSession(uint32_t call_id, uint32_t, uint32_t rtp_redirection, uint32_t* session) {
    if (!session) return bad_parameter;
    Access access;
    if (!access.engine) return not_started;
    auto ports = PortPair::bind_in(access.settings.audio.ports.value_or(PortRange{}));
    if (!ports) {
        LOG_ERROR("no free pair of ports from %u to %u", access.settings.audio.ports->minimum,
                  access.settings.audio.ports->maximum);
        return no_port;
    }
    const uint32_t id = access.engine->next_session++;
    auto sound = std::make_shared<CallSound>(id, std::move(*ports));
    sound->stream().follow_source(rtp_redirection != 0);
    sound->stream().set_dscp(access.settings.audio.dscp.value_or(0));
    sound->stream().set_keep_alive(std::chrono::seconds(access.settings.transport.rtp_keep_alive_interval.value_or(0)));
    sound->set_depth(access.settings.depth);
    Session& made = access.engine->sessions[id];
    made.call_id = call_id;
    made.sound = std::move(sound);
    *session = id;
    return done;
}

uint32_t MEDIA_DeleteSession(uint32_t session) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    access.engine->mixer.end_recording(session);
    access.engine->mixer.remove(*found->sound);
    found->sound->stream().close();
    access.engine->sessions.erase(session);
    return done;
}

uint32_t MEDIA_GetLocalAddr(uint32_t session, uint32_t media_type, MediaAddress* address) {
    if (!address) return bad_parameter;
    Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    if (const uint32_t error = check(media_type, media::receive)) return error;
    RtpStream& stream = found->sound->stream();
    if (const auto local = parse_endpoint(text_in(*address), 1)) stream.send_from(*local);
    address->usRtpPort = stream.port(PortPair::rtp);
    address->usRtcpPort = stream.port(PortPair::rtcp);
    found->local = *address;
    return done;
}

uint32_t MEDIA_GetCurIPAddr(uint32_t session, MediaAddress* address) {
    if (!address) return bad_parameter;
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    *address = found->local;
    return done;
}

uint32_t MEDIA_OpenChannel(uint32_t session, const ChannelRecord* channel) {
    if (!channel) return bad_parameter;
    Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    if (const uint32_t error = check(channel->enMediaType, channel->enDir)) return error;
    CallSound& sound = *found->sound;
    if (!sound.open(static_cast<Direction>(channel->enDir), channel->stAudioParams)) {
        LOG_ERROR("codec %u doesn't run here", channel->stAudioParams.enCodec);
        return no_codec;
    }
    if (const uint32_t error = direct(sound, channel->stAudioParams)) return error;
    for (const Direction direction : directions_of(channel->enDir)) {
        sound.stream().set_secure(direction, channel->bSrtpEncrypted != 0);
        *record_of(*found, channel->enMediaType, direction) = *channel;
        found->open |= bit_of(direction);
        found->opened_with[direction] = found->keys[direction];
    }
    if (channel->stAudioParams.stLocalAddr.uiFamily != no_address) found->local = channel->stAudioParams.stLocalAddr;
    return done;
}

uint32_t MEDIA_UpdateChannel(uint32_t session, const ChannelRecord* channel) {
    if (!channel) return bad_parameter;
    {
        Access access;
        const Session* found = access.find(session);
        if (!found) return no_session;
        if (const uint32_t error = check(channel->enMediaType, channel->enDir)) return error;
        for (const Direction direction : directions_of(channel->enDir))
            if (!(found->open & bit_of(direction))) return no_channel;
    }
    return MEDIA_OpenChannel(session, channel);
}

uint32_t MEDIA_StartChannel(uint32_t session, uint32_t media_type, uint32_t direction) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    if (const uint32_t error = check(media_type, direction)) return error;
    for (const Direction one : directions_of(direction))
        if (!(found->open & bit_of(one))) return no_channel;
    found->sound->start(static_cast<Direction>(direction));
    access.engine->mixer.add(found->sound);
    return done;
}

uint32_t MEDIA_StopChannel(uint32_t session, uint32_t media_type, uint32_t direction) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    if (const uint32_t error = check(media_type, direction)) return error;
    found->sound->stop(static_cast<Direction>(direction));
    return done;
}

uint32_t MEDIA_CloseChannel(uint32_t session, uint32_t media_type, uint32_t direction) {
    Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    if (const uint32_t error = check(media_type, direction)) return error;
    found->sound->stop(static_cast<Direction>(direction));
    for (const Direction one : directions_of(direction)) {
        found->open &= ~bit_of(one);
        *record_of(*found, media_type, one) = {};
    }
    return done;
}

uint32_t MEDIA_GetChannelInfo(uint32_t session, ChannelInfo* channels) {
    if (!channels) return bad_parameter;
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    *channels = found->channels;
    return done;
}

uint32_t MEDIA_SetCryptoInfo(uint32_t session, uint32_t media_type, uint32_t direction, uint32_t,
                             const CryptoRecord* crypto) {
    if (!crypto) return bad_parameter;
    Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    if (const uint32_t error = check(media_type, direction)) return error;
    for (const Direction one : directions_of(direction)) {
        if (!found->sound->stream().set_key(one, *crypto)) return no_key;
        found->keys[one] = *crypto;
    }
    return done;
}

uint32_t MEDIA_IsChanSrtpInfoChanged(uint32_t session, uint32_t media_type, uint32_t direction) {
    Access access;
    const Session* found = access.find(session);
    if (!found || check(media_type, direction) != done) return 0;
    for (const Direction one : directions_of(direction))
        if (found->keys[one] != found->opened_with[one]) return 1;
    return 0;
}

}  // namespace zan
