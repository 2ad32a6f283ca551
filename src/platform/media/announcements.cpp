#include "platform/media/announcements.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

#include "common/log.h"
#include "common/thread_name.h"
#include "platform/media/engine.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {
constexpr auto silence_at_end = 2s;
}

std::optional<PortPair> join(const AnnouncementGroup& group) {
    if (group.port == 0 || group.port > UINT16_MAX) return std::nullopt;
    const auto address = parse_endpoint(group.address, static_cast<uint16_t>(group.port));
    return address ? PortPair::join(*address, {group.own_ipv4}) : std::nullopt;
}

AnnouncementWatch::AnnouncementWatch(const std::vector<AnnouncementGroup>& groups, Tell tell)
    : tell_(std::move(tell)), wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    for (const AnnouncementGroup& group : groups) {
        auto ports = group.codec && has_coder(*group.codec) ? join(group) : std::nullopt;
        if (ports)
            watched_.push_back({group, std::move(*ports)});
        else
            LOG_WARNING("announcements to %s port %u can't be heard", group.address.c_str(), group.port);
    }
    thread_ = std::jthread([this](const std::stop_token& ends) { run(ends); });
}

AnnouncementWatch::~AnnouncementWatch() {
    thread_.request_stop();
    eventfd_write(wake_, 1);
    thread_.join();
    ::close(wake_);
}

const AnnouncementGroup* AnnouncementWatch::find(uint32_t group) const {
    const auto found = std::ranges::find(watched_, group, [](const Watched& one) { return one.group.id; });
    return found == watched_.end() ? nullptr : &found->group;
}

void AnnouncementWatch::run(const std::stop_token& ends) {
    name_this_thread("zan-announced");
    std::vector<pollfd> sources{{wake_, POLLIN, 0}};
    for (const Watched& one : watched_) sources.push_back({one.ports.socket(PortPair::rtp), POLLIN, 0});
    while (!ends.stop_requested()) {
        constexpr int for_ever = -1, to_notice_silence = 500;
        poll(sources.data(), sources.size(),
             std::ranges::any_of(watched_, &Watched::is_on_air) ? to_notice_silence : for_ever);
        for (Watched& one : watched_) look_at(one);
    }
}

void AnnouncementWatch::look_at(Watched& watched) const {
    const auto now = std::chrono::steady_clock::now();
    watched.ports.receive(PortPair::rtp, [&](std::span<uint8_t> bytes, const Endpoint&, ArrivalTime) {
        const auto packet = read_rtp(bytes);
        if (packet && packet->payload_type == watched.group.payload_type) watched.last_heard = now;
    });
    const bool is_on_air = watched.last_heard && now - *watched.last_heard < silence_at_end;
    if (std::exchange(watched.is_on_air, is_on_air) != is_on_air)
        tell_(AnnouncementChanged{watched.group.id, is_on_air});
}

// ---- What the rest of the service asks for

Result watch_announcements(const std::vector<AnnouncementGroup>& groups) {
    Access access;
    if (!access.engine) return not_started;
    Engine& engine = *access.engine;
    while (!engine.played_announcements.empty()) engine.end_announcement(engine.played_announcements.begin()->first);
    engine.announcements = groups.empty() ? nullptr : std::make_unique<AnnouncementWatch>(groups, tell);
    return done;
}

Result play_announcement(uint32_t id) {
    Access access;
    if (!access.engine) return not_started;
    Engine& engine = *access.engine;
    const AnnouncementGroup* group = engine.announcements ? engine.announcements->find(id) : nullptr;
    if (!group) return no_session;
    if (engine.played_announcements.contains(id)) return done;
    auto ports = join(*group);
    if (!ports) return no_port;
    const auto stream = std::make_shared<RtpStream>(std::move(*ports));
    stream->set_tolerance({.unnamed = true});
    auto sound = std::make_shared<CallSound>(engine.next_session++, stream);
    AudioParams params;
    params.codec = group->codec;
    params.payload_type = group->payload_type;
    if (!sound->open(media::receive, params)) return no_codec;
    sound->set_depth(access.settings.depth);
    sound->start(media::receive);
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
    mixer.remove(*played->second);
    played_announcements.erase(played);
    return true;
}

}  // namespace zan::media
