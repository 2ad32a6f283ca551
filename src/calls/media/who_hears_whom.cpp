#include "calls/media/who_hears_whom.h"

#include <algorithm>

#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/windows/windows.h"
#include "common/during_run.h"

namespace zan {

namespace {

// The two talk, or hear what comes before the answer.
bool are_connected(const Call& call) {
    if (call.state == CallState::incoming) return call.answered && !waits(call);
    // Who hasn't answered a hold before it was taken back was never held.
    if (call.state == CallState::live && is_taken_back(call)) return true;
    return (call.state == CallState::outgoing || call.state == CallState::live) && !waits(call);
}

// Another call takes its place, as the far end wanted: meanwhile its pictures stand still.
bool gives_way_to(const Call& next, const Call& call) {
    return next.is_replacing && !next.is_incoming && next.replaced_call == call.id && next.state <= CallState::held;
}

// The others of a conference aren't to hear the music of a member that has put them on hold.
bool plays_music(const Call& call) {
    constexpr uint32_t receive_only = 2;
    return call.hold.by_peer || call.media.negotiated.ulAudioSendMode == receive_only;
}

// A camera starts only now that everything else is settled for it.
bool has_camera(const Call& call) {
    return call.media.preview_open || call.media.is_open(media::main_video, media::send);
}

auto among(std::span<const Call> calls) {
    return [calls](auto condition) {
        return std::ranges::any_of(calls, [&](const Call& call) { return call.in_use && condition(call); });
    };
}

DuringRun<std::optional<std::string>> chosen_picture;
DuringRun<media::ShownUser> shown;  // as the engine knows it

}  // namespace

// Nobody else hears how the user calls for help, unless he has drawn him into that call.
static bool is_beside_call_for_help(const Call& call, std::span<const Call> calls) {
    return !call.emergency && among(calls)([&](const Call& other) {
        const bool are_mixed = call.media.is_mixed && other.media.is_mixed;
        return other.emergency && are_connected(other) && !are_mixed;
    });
}

media::Passage passage_of(const Call& call, std::span<const Call> calls) {
    const auto any = among(calls);
    if (!are_connected(call) || is_beside_call_for_help(call, calls)) return {};

    const Mutes& mutes = call.media.mutes;
    const bool is_mixed = call.media.is_mixed;
    const bool is_kept_away = call.conference.muted || (is_mixed && plays_music(call));
    const bool has_pictures = !any([&](const Call& next) { return gives_way_to(next, call); });
    // Who is held is told that the pictures have gone, though some far ends only hold the sound.
    const bool is_shown = !mutes.pictures_stopped && !mutes.unseen;
    const bool sees_user = has_pictures && has_camera(call) && is_shown && !call.hold.by_peer;
    return {.is_open = true,
            .hears_user = hears_user(call) && !mutes.microphone && !mutes.in_conference,
            .is_heard = !mutes.loudspeaker && !is_kept_away,
            .is_mixed = is_mixed,
            .is_heard_by_others = !is_kept_away,
            .sees_user = sees_user,
            .is_seen = has_pictures};
}

media::ShownUser shown_user(std::span<const Call> calls, const std::optional<std::string>& chosen) {
    const auto any = among(calls);
    const auto sees_user = [&](const Call& call) { return passage_of(call, calls).sees_user; };
    // There is one camera. Whoever has covered it counts on that in his next call, too, until he uncovers it there.
    const bool is_uncovered =
        any([&](const Call& call) { return call.media.mutes.camera_uncovered && sees_user(call); });
    const auto hides_user = [&](const Call& call) {
        const bool has_pictures = has_camera(call) || call.belongs_with_pictures();
        return call.media.mutes.camera && (is_uncovered ? sees_user(call) : has_pictures);
    };
    return {.is_covered = any(hides_user), .image = chosen};
}

void choose_shown_picture(const std::string& file) { *chosen_picture = file; }

void follow_calls() {
    if (!first_call([](const Call&) { return true; })) chosen_picture->reset();
    // First the camera is covered, then it may be seen.
    if (const media::ShownUser now = shown_user(call_places(), *chosen_picture); now != *shown) {
        logged(media::show_user(now));
        *shown = now;
    }
    for (Call& call : all_calls()) {
        // The end of the call in which he has covered it doesn't open the camera for the others.
        const bool is_users = call.state != CallState::incoming || call.answered;
        Mutes& mutes = call.media.mutes;
        if (shown->is_covered && is_users && call.belongs_with_pictures() && !mutes.camera_uncovered && !mutes.camera)
            mutes.camera = mutes.camera_follows = true;
        const media::Passage now = passage_of(call, call_places());
        if (call.media_session == no_id || now == call.media.passage) continue;
        logged(media::let_pass(call.media_session, now));
        call.media.passage = now;
    }
    keep_looking();
}

}  // namespace zan
