/*
 * Watches multicast groups for announcements and plays them on request. A watch has its own
 * thread, which decodes nothing: it notes whether packets of the agreed payload type arrive, and
 * tells when that begins and ends. Playing joins the group a second time and puts the sound into
 * the engine's mixer. It takes the group from the watch, so watching comes first.
 */
#include "platform/media/announcements.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <array>
#include <utility>

#include "common/log.h"
#include "common/thread_name.h"
#include "platform/media/engine.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

constexpr auto silence_at_end = 2s;

// Where the group's sound comes in; nothing when its address is none of a group, or can't be reached.
std::optional<PortPair> join(const AnnouncementGroup& group) {
    // Checked before the cast, which would turn 65537 into port 1.
    if (group.port == 0 || group.port > UINT16_MAX) return std::nullopt;
    const auto address = parse_endpoint(group.address, static_cast<uint16_t>(group.port));
    return address ? PortPair::join(*address, {group.own_ipv4}) : std::nullopt;
}

}  // namespace

// Members are made in the order of their declaration. thread_ has to stay the last, because run
// uses all the others at once.
AnnouncementWatch::AnnouncementWatch(const AnnouncementGroup& group, PortPair ports, Tell tell)
    : group(group),
      ports_(std::move(ports)),
      tell_(std::move(tell)),
      wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)),
      thread_([this](const std::stop_token& ends) { run(ends); }) {}

AnnouncementWatch::~AnnouncementWatch() {
    thread_.request_stop();
    // Nobody reads the counter back, so poll returns at once even if this comes just before it.
    // The stop is requested first, or the woken thread could go back to sleep.
    eventfd_write(wake_, 1);
    thread_.join();
    ::close(wake_);
}

void AnnouncementWatch::run(const std::stop_token& ends) {
    name_this_thread("zan-announced");
    bool is_on_air = false;
    auto last_heard = std::chrono::steady_clock::now();
    while (!ends.stop_requested()) {
        constexpr int for_ever = -1, to_notice_silence = 500;
        std::array<pollfd, 2> sources{{{wake_, POLLIN, 0}, {ports_.socket(PortPair::rtp), POLLIN, 0}}};
        // Silence brings no packet to wake it, so on the air it looks every 500 ms: the end is
        // told about 2 to 2.5 s after the last packet. Off the air there is nothing to time.
        poll(sources.data(), sources.size(), is_on_air ? to_notice_silence : for_ever);
        const auto now = std::chrono::steady_clock::now();
        bool is_heard = false;
        ports_.receive(PortPair::rtp, [&](std::span<uint8_t> bytes, const Endpoint&, ArrivalTime) {
            const auto packet = read_rtp(bytes);
            is_heard |= packet && packet->payload_type == group.payload_type;
        });
        if (is_heard) last_heard = now;
        const bool goes_on = is_heard || (is_on_air && now - last_heard < silence_at_end);
        // exchange gives the state before, so a change is told once and not with each packet.
        if (std::exchange(is_on_air, goes_on) != goes_on) tell_(goes_on);
    }
}

// ---- What the rest of the service asks for

Result watch_announcements(uint32_t id, const AnnouncementGroup& group) {
    Access access;
    if (!access.engine) return not_started;
    access.engine->end_announcement(id);
    // This waits for the old thread, so no late notice of the old group can follow those of the
    // new one.
    access.engine->announcements.erase(id);
    if (group.address.empty()) return done;
    auto ports = group.codec && has_coder(*group.codec) ? join(group) : std::nullopt;
    // Still done for the caller, but the id has no watch now: play_announcement will answer
    // no_session.
    if (!ports) {
        LOG_WARNING("announcements to %s port %u can't be heard", group.address.c_str(), group.port);
        return done;
    }
    access.engine->announcements[id] = std::make_unique<AnnouncementWatch>(
        group, std::move(*ports), [id](bool is_on_air) { tell(AnnouncementChanged{id, is_on_air}); });
    return done;
}

Result play_announcement(uint32_t id) {
    Access access;
    if (!access.engine) return not_started;
    Engine& engine = *access.engine;
    const auto watch = engine.announcements.find(id);
    if (watch == engine.announcements.end()) return no_session;
    if (engine.played_announcements.contains(id)) return done;
    const AnnouncementGroup& group = watch->second->group;
    // The watch keeps its ports and goes on listening, so the sound needs its own.
    auto ports = join(group);
    if (!ports) return no_port;
    const auto stream = std::make_shared<RtpStream>(std::move(*ports));
    stream->set_tolerance({.unnamed = true});
    auto sound = std::make_shared<CallSound>(engine.next_session++, stream);
    AudioParams params;
    params.codec = group.codec;
    params.payload_type = group.payload_type;
    if (!sound->open(media::receive, params)) return no_codec;
    sound->set_depth(access.settings.depth);
    sound->passage = everything;
    sound->start(media::receive);
    // Nothing has reached the mixer or the map before this, so the failures above have nothing to
    // undo.
    engine.mixer.add(sound);
    engine.played_announcements.emplace(id, std::move(sound));
    return done;
}

Result end_announcement(uint32_t id) {
    Access access;
    if (!access.engine) return not_started;
    return access.engine->end_announcement(id) ? done : no_session;
}

bool Engine::end_announcement(uint32_t id) {
    const auto played = played_announcements.find(id);
    if (played == played_announcements.end()) return false;
    // The mixer needs the sound that the entry holds, so the entry goes last.
    mixer.remove(*played->second);
    played_announcements.erase(played);
    return true;
}

}  // namespace zan::media
