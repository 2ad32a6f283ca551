// A call's session and its channels.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "platform/media/engine.h"

namespace zan::media {

namespace {

// "Both" is two channels that are opened and closed together.
std::vector<Direction> directions_of(Direction direction) {
    if (direction == send_receive) return {media::receive, media::send};
    return {direction};
}

// What a request is about, or why it can't be done.
struct Subject {
    // `done` is 0, so a test of the error is enough; both pointers are set only then.
    uint32_t error = done;
    Session* session = nullptr;
    Medium* medium = nullptr;
};

std::shared_ptr<RtpStream> make_stream(PortPair ports, uint32_t dscp, const Config& transport, const Session& session) {
    auto stream = std::make_shared<RtpStream>(std::move(ports));
    stream->set_dscp(dscp);
    stream->follow_source(session.follows_source);
    stream->set_tolerance(tolerance_of(session, transport));
    // 0 turns it off: exchange_reports() then sends no empty packets.
    stream->set_keep_alive(std::chrono::seconds(transport.rtp_keep_alive_interval.value_or(0)));
    return stream;
}

// Most calls never show a picture: its ports are taken when somebody first asks for them.
uint32_t add_pictures(const Access& access, uint32_t session, MediaType type, Medium& medium) {
    if (picture_codecs().empty()) return no_codec;
    const VideoTransport& transport = type == presentation ? access.settings.presentation : access.settings.video;
    auto ports = PortPair::bind_in(transport.ports.value_or(PortRange{}));
    if (!ports) {
        LOG_ERROR("no free pair of ports for pictures");
        return no_port;
    }
    Engine& engine = *access.engine;
    const Session& call = engine.sessions.at(session);
    // find() takes a stream as the sign that the whole medium is set up, so whatever can fail
    // comes before this line.
    medium.stream = make_stream(std::move(*ports), transport.dscp.value_or(0), access.settings.transport, call);
    const bool is_shared = type == presentation;
    // Calls don't own their source: they share the engine's one camera and one screen.
    PictureSource& source = is_shared ? static_cast<PictureSource&>(engine.display->screen) : engine.cameras->camera;
    // What is presented has no voice of its own.
    const auto sound_delay = [sound = call.sound] { return sound->delay(); };
    medium.pictures =
        std::make_shared<CallPictures>(session, type, medium.stream, call.media[media::audio].stream, source, tell,
                                       is_shared ? PictureStream::SoundDelay() : sound_delay);
    let_pass(call.sound->passage, type, *medium.pictures);
    medium.view = std::make_shared<View>(engine.display->worker);
    medium.view->use(access.settings.look_of(session, type));
    SharedScreen* screen = call.is_of_device ? &engine.display->screen : nullptr;
    // The callback shares ownership of the view, since the pictures may outlive the session until
    // picture_worker has ended them. The screen is a bare pointer and relies on the engine
    // staying.
    medium.pictures->first().seen().show_to([view = medium.view, is_shared, screen](const Picture& picture) {
        if (screen) screen->pass_on(picture);
        if (!view->is_seen()) return;
        (is_shared ? presented_frames : remote_frames).show(picture);
        view->show(picture);
    });
    return done;
}

// Finds a session and one of its media. Asking is enough to take ports for pictures, even from
// get_local_address() or close_channel(), so those can fail with no_port or no_codec too.
Subject find(const Access& access, uint32_t session, MediaType media_type, Direction direction) {
    Session* found = access.find(session);
    if (!found) return {no_session};
    // The type is an index into `media` and the direction one into `channels`, so both are checked
    // before use.
    if (media_type > presentation || direction > send_receive) return {bad_parameter};
    Medium& medium = found->media[media_type];
    if (!medium.stream)
        if (const uint32_t error = add_pictures(access, session, media_type, medium)) return {error};
    return {done, found, &medium};
}

bool is_open(const Medium& medium, Direction direction) {
    // For both directions, one open channel isn't enough.
    return std::ranges::all_of(directions_of(direction), [&](Direction one) { return medium.channels[one].is_open; });
}

std::string_view text_in(const MediaAddress& address) {
    return text_of(address.address.data(), address.address.size());
}

// Where packets go. Without a port, or with the old address of a held call, the channel is there but nothing leaves.
Result direct(RtpStream& stream, const MediaAddress& near, const MediaAddress& remote) {
    // An address that can't be read is passed over: the stream keeps what it had.
    if (const auto local = parse_endpoint(text_in(near), 1)) stream.send_from(*local);
    if (remote.rtp_port == 0 || text_in(remote) == "0.0.0.0") {
        stream.send_to({}, {});
        return done;
    }
    const auto rtp = parse_endpoint(text_in(remote), remote.rtp_port);
    if (!rtp) return bad_parameter;
    // By custom RTCP has the port after RTP: 5004 gives 5005 when none is named.
    const uint16_t rtcp = remote.rtcp_port ? remote.rtcp_port : static_cast<uint16_t>(remote.rtp_port + 1);
    stream.send_to(*rtp, rtp->with_port(rtcp));
    return done;
}

// A table's peak may lie above what the line carries: the coder gets the stream's own rate.
VideoParams coded_at_own_rate(const ChannelRecord& channel) {
    VideoParams video = channel.video_parameters;
    // The encrypted rate goes before the plain one, and either before the table's: 1920 encrypted,
    // 2048 plain and a peak of 4000 give 1920. With both at 0 the peak stays.
    const uint32_t rate = channel.encrypt_bandwidth ? channel.encrypt_bandwidth : channel.bandwidth;
    if (rate) video.max_data_rate = rate;
    return video;
}

PictureRules rules_for(const Settings& settings, const Session& session, MediaType type) {
    PictureRules rules = settings.rules_of(type);
    // Only the main video can be filled: a presentation gets false whatever the session says.
    rules.is_filled = type == main_video && session.fills_picture;
    return rules;
}

void stop(const Session& session, const Medium& medium, Direction direction) {
    // Sound has no `pictures`, so their absence leads to the call's sound.
    if (medium.pictures)
        medium.pictures->stop(direction);
    else
        session.sound->stop(direction);
}

}  // namespace

// Makes a session with its audio ports and sound; pictures come later through find(). The ports
// come from the range in the settings, and only a call that must get through may fall back to
// 49152 to 65535. `session` is written only on success.
Result create_session(uint32_t call_id, uint32_t kind, bool rtp_redirection, uint32_t* session, bool must_get_through) {
    constexpr PortRange of_anybody{49152, 65535};
    if (!session) return bad_parameter;
    Access access;
    if (!access.engine) return not_started;
    auto ports = PortPair::bind_in(access.settings.audio.ports.value_or(PortRange{}));
    if (!ports && must_get_through) ports = PortPair::bind_in(of_anybody);
    if (!ports) {
        LOG_ERROR("no free pair of ports from %u to %u", access.settings.audio.ports->minimum,
                  access.settings.audio.ports->maximum);
        return no_port;
    }
    // Only while no session exists: the camera is shared, and other calls may already be using it.
    if (access.engine->sessions.empty()) {
        access.engine->cameras->camera.begin_anew();
        apply(access.settings, *access.engine);  // whoever looks into a camera now shares it with the call
    }
    const uint32_t id = access.engine->next_session++;
    Session& made = access.engine->sessions[id];
    made.call_id = call_id;
    // Set before make_stream(), which reads it from the session.
    made.follows_source = rtp_redirection;
    constexpr uint32_t device = 2;
    made.is_of_device = kind == device;
    made.audio().stream =
        make_stream(std::move(*ports), access.settings.audio.dscp.value_or(0), access.settings.transport, made);
    made.sound = std::make_shared<CallSound>(id, made.audio().stream);
    made.sound->set_depth(access.settings.depth);
    if (made.is_of_device) made.sound->passage = everything;
    *session = id;
    return done;
}

// Takes the session out of what others use before it is erased: first the mixer, then its streams
// and views. The pictures are moved into a task of picture_worker, which lets go of them there, so
// this call doesn't wait for the coder.
Result delete_session(uint32_t session) {
    Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    access.engine->mixer.end_recording(session);
    access.engine->mixer.remove(*found->sound);
    for (Medium& medium : found->media) {
        if (medium.stream) medium.stream->close();
        if (medium.view) medium.view->use({});
        // What codes pictures takes its time to end.
        if (medium.pictures)
            access.engine->picture_worker.post([ends = std::move(medium.pictures)]() mutable { ends.reset(); });
    }
    // `found` is dead from here on.
    access.engine->sessions.erase(session);
    // Added, not joined with ||, so that both are erased; the settings are applied again only if
    // one of them had an entry.
    if (access.settings.video_caps.erase(session) + access.settings.second_video.erase(session))
        apply(access.settings, *access.engine);
    return done;
}

Result get_local_address(uint32_t session, MediaType media_type, MediaAddress* address) {
    if (!address) return bad_parameter;
    Access access;
    const auto [error, found, medium] = find(access, session, media_type, media::receive);
    if (error) return error;
    // `address` is read before it is filled: the address in it, if readable, becomes the one to
    // send from, and only the ports are written.
    if (const auto local = parse_endpoint(text_in(*address), 1)) medium->stream->send_from(*local);
    address->rtp_port = medium->stream->port(PortPair::rtp);
    address->rtcp_port = medium->stream->port(PortPair::rtcp);
    if (media_type == media::audio) found->local = *address;
    return done;
}

Result get_current_address(uint32_t session, MediaAddress* address) {
    if (!address) return bad_parameter;
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    *address = found->local;
    return done;
}

// Opens the coder first, then sets where packets go, and marks the channels last, so a refused
// codec or address leaves their records as they were. It also serves a channel that is open
// already: update_channel() comes here with the new record.
Result open_channel(uint32_t session, const ChannelRecord& channel) {
    Access access;
    const auto [not_found, found, medium] = find(access, session, channel.media_type, channel.direction);
    if (not_found) return not_found;
    const auto direction = static_cast<Direction>(channel.direction);
    const AudioParams& sound = channel.audio_parameters;
    const VideoParams video = coded_at_own_rate(channel);
    // Sending a presentation needs something to show; only receiving one doesn't.
    if (channel.media_type == presentation && direction != media::receive) {
        access.engine->display->screen.follow_device(video.video_stream_src_type == presented_by_device);
        if (!access.engine->display->screen.is_there()) return no_device;
    }
    if (medium->pictures
            ? !medium->pictures->open(direction, video, rules_for(access.settings, *found, channel.media_type))
            : !found->sound->open(direction, sound)) {
        const Codec* codec = medium->pictures ? video.codec : sound.codec;
        LOG_ERROR("codec %s doesn't run here", codec ? codec->shown.data() : "of the far end");
        return no_codec;
    }
    const MediaAddress& local = medium->pictures ? video.local_address : sound.local_address;
    const MediaAddress& remote = medium->pictures ? video.remote_address : sound.remote_address;
    if (const uint32_t error = direct(*medium->stream, local, remote)) return error;
    for (const Direction one : directions_of(direction)) {
        medium->stream->set_secure(one, channel.srtp_encrypted);
        Channel& opened = medium->channels[one];
        opened.is_open = true;
        opened.record = channel;
        // keys_changed() compares with this key from now on, so a new key counts as changed until
        // the channel is opened again.
        opened.opened_with = opened.newest_key;
    }
    // Only sound sets the call's address, and only if the record names a family.
    if (!medium->pictures && local.family != no_address) found->local = local;
    return done;
}

Result update_channel(uint32_t session, const ChannelRecord& channel) {
    {
        // open_channel() makes an Access of its own, so this one ends with the block.
        Access access;
        const auto [error, found, medium] = find(access, session, channel.media_type, channel.direction);
        if (error) return error;
        if (!is_open(*medium, channel.direction)) return no_channel;
    }
    return open_channel(session, channel);
}

Result fill_sent_pictures(uint32_t session, bool on) {
    const Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    // Kept even when nothing is sent yet: open_channel() reads it later through rules_for().
    found->fills_picture = on;
    const Medium& video = found->media[main_video];
    const Channel& sent = video.channels[media::send];
    // An open channel is opened again with its own record, so that only the rules change.
    if (sent.is_open)
        video.pictures->open(media::send, coded_at_own_rate(sent.record),
                             rules_for(access.settings, *found, main_video));
    return done;
}

Result start_channel(uint32_t session, MediaType media_type, Direction direction) {
    Access access;
    const auto [error, found, medium] = find(access, session, media_type, direction);
    if (error) return error;
    if (!is_open(*medium, direction)) return no_channel;
    if (medium->pictures) {
        medium->pictures->start(direction);
        return done;
    }
    found->sound->start(direction);
    // Sound needs the mixer, pictures don't. delete_session() takes it out again.
    access.engine->mixer.add(found->sound);
    return done;
}

// The channel stays open with its record, so start_channel() can follow without another
// open_channel().
Result stop_channel(uint32_t session, MediaType media_type, Direction direction) {
    Access access;
    const auto [error, found, medium] = find(access, session, media_type, direction);
    if (error) return error;
    stop(*found, *medium, direction);
    return done;
}

Result close_channel(uint32_t session, MediaType media_type, Direction direction) {
    Access access;
    const auto [error, found, medium] = find(access, session, media_type, direction);
    if (error) return error;
    stop(*found, *medium, direction);
    // Keys, stream and ports stay, so the channel can be opened again on the same ports until
    // delete_session() closes the stream.
    for (const Direction one : directions_of(direction)) {
        medium->channels[one].is_open = false;
        medium->channels[one].record = {};
    }
    return done;
}

// Looks the session up without find(), so asking takes no ports. A closed channel gives an empty
// record.
Result get_channel_info(uint32_t session, ChannelInfo* channels) {
    if (!channels) return bad_parameter;
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    const auto record = [&](MediaType type, Direction direction) {
        return found->media[type].channels[direction].record;
    };
    *channels = {record(media::audio, media::send), record(media::audio, media::receive),
                 record(main_video, media::send),   record(main_video, media::receive),
                 record(presentation, media::send), record(presentation, media::receive)};
    return done;
}

Result set_keys(uint32_t session, MediaType media_type, Direction direction, const CryptoRecord& crypto) {
    Access access;
    const auto [error, found, medium] = find(access, session, media_type, direction);
    if (error) return error;
    for (const Direction one : directions_of(direction)) {
        // The stream gets the key first, so `newest_key` holds only what it accepted. With both
        // directions, the first keeps its new key if the second is refused.
        if (!medium->stream->set_key(one, crypto)) return no_key;
        medium->channels[one].newest_key = crypto;
    }
    return done;
}

// True from a set_keys() with a different key until the next open_channel(), even if only one
// direction has changed. An unknown session counts as unchanged.
bool keys_changed(uint32_t session, MediaType media_type, Direction direction) {
    Access access;
    const auto [error, found, medium] = find(access, session, media_type, direction);
    if (error) return false;
    return std::ranges::any_of(directions_of(direction), [&](Direction one) {
        return medium->channels[one].newest_key != medium->channels[one].opened_with;
    });
}

}  // namespace zan::media
