/*
 * One thread, run(), works through the beats: it hears the calls, sums them, tells each call its
 * share, feeds recordings and writes to the loudspeaker. Other threads alter parts_ under mutex_,
 * mostly through change(), which wakes that thread. A beat works on a copy of parts_ with the
 * mutex released, so slow devices hold nobody up, and what has just been removed stays alive, and
 * may still be used, until that beat is over. The same thread calls tell_, without the mutex: the
 * receiver may call back into the mixer, but not stop(), which would join its own thread.
 */
#include "platform/media/sound/mixer.h"

#include <ctime>

#include "common/thread_name.h"
#include "platform/media/sound/urgent_thread.h"

namespace zan::media {

using namespace std::chrono_literals;
using std::chrono::nanoseconds;

namespace {

// After a longer stall the beat starts afresh: nobody wants to hear the missed time in one go.
constexpr nanoseconds longest_to_catch_up = 500ms;

nanoseconds steady_now() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return std::chrono::seconds(now.tv_sec) + nanoseconds(now.tv_nsec);
}

// The time is absolute, so a beat that wakes a little late doesn't push back those after it.
void sleep_until(nanoseconds time) {
    const timespec until{time.count() / 1'000'000'000, time.count() % 1'000'000'000};
    clock_nanosleep(CLOCK_MONOTONIC, TIMER_ABSTIME, &until, nullptr);
}

// One call during a single beat. Its passage is copied once, so the mixing and the telling go by
// the same switches. The reference holds because the beat's copy of the parts owns the call.
struct Voice {
    CallSound& call;
    Passage passage;
    Frame heard, passed_on;

    bool is_heard_by_others() const { return passage.is_mixed && passage.is_heard_by_others; }
};

// Three who have each other in conferences of their own send every word round: it must die away.
Frame passed_on(const CallSound& call, Frame heard) {
    if (call.is_another_conference()) scale(heard, 0.6f);
    return heard;
}

// What one of a conference hears of the others: not itself, and not what its own telephone has mixed, too.
Frame told_in_conference(const Voice& one, Sum sound, std::span<const Voice> voices) {
    // `sound` is a copy of the sum, so what is taken out here is missing for this call alone. With
    // A, B and C mixed, A is left with B, C and the microphone.
    std::vector<uint32_t> sources;
    for (const Voice& other : voices) {
        // Who isn't heard by others was not added to the conference either: removing it would put
        // its inverted sound into the sum.
        if (!other.is_heard_by_others()) continue;
        if (&other == &one || one.call.meets(other.call)) sound.remove(other.passed_on);
        // A call that this one meets elsewhere still counts as a source, though its sound was
        // taken out. Source 0 means none.
        if (const uint32_t source = other.call.source(); source && &other != &one) sources.push_back(source);
    }
    one.call.mix_in(sources);
    return sound.frame();
}

// The order decides: a closed passage silences even a far loop, and a far loop goes before the
// conference and the microphone.
Frame told_to(const Voice& one, const Frame& mic, const Sum& conference, std::span<const Voice> voices) {
    const Passage& passage = one.passage;
    if (!passage.is_mixed) one.call.mix_in({});
    // Nor is it recorded: the user may be talking to somebody else.
    if (!passage.is_open || !one.call.reaches_far_end()) return Frame(mic.rate());
    if (one.call.far_loop) return one.heard;
    if (!passage.is_mixed) return passage.hears_user ? mic : Frame(mic.rate());
    Sum sound = conference;
    if (passage.hears_user) sound.add(mic);
    return told_in_conference(one, sound, voices);
}

}  // namespace

// The thread starts at once and uses the other members, so thread_ must stay the last one
// declared.
Mixer::Mixer(Devices& devices, Tell tell) : devices_(devices), tell_(std::move(tell)), thread_([this] { run(); }) {}

// A second call, or one after end_by_itself(), finds no thread to join and does nothing. The
// recordings are finished after the join, when no beat can add to them any more.
void Mixer::stop() {
    if (!thread_.joinable()) return;
    change([this](Parts&) { ends_ = true; });
    thread_.join();
    for (const auto& recording : parts_.recordings) recording->finish();
}

void Mixer::end_by_itself() {
    change([this](Parts&) { ends_ = true; });
    thread_.detach();
}

template <class Change>
uint32_t Mixer::change(Change apply) {
    // The rate changes only if there was nothing to play or record before `apply`. With a call
    // running at 16000 and 48000 wanted, a new playback is answered 16000 and must bring its
    // samples at that rate.
    uint32_t rate = 0;
    {
        const std::lock_guard lock(mutex_);
        if (parts_.is_empty()) rate_ = wanted_rate;
        rate = rate_;
        apply(parts_);
    }
    wake_.notify_one();
    return rate;
}

void Mixer::add(std::shared_ptr<CallSound> call) {
    change([&](Parts& parts) {
        if (std::ranges::find(parts.calls, call) == parts.calls.end()) parts.calls.push_back(std::move(call));
    });
}

void Mixer::remove(const CallSound& call) {
    change([&](Parts& parts) { std::erase_if(parts.calls, [&](const auto& one) { return one.get() == &call; }); });
}

uint32_t Mixer::play(std::shared_ptr<Playback> playback) {
    return change([&](Parts& parts) { parts.playbacks.push_back(std::move(playback)); });
}

// True for only one of two that end the same playback. If the client was first, the beat gets
// false and reports no end of the file.
bool Mixer::end_playback(uint32_t handle) {
    const std::lock_guard lock(mutex_);
    return std::erase_if(parts_.playbacks, [&](const auto& one) { return one->handle() == handle; }) > 0;
}

bool Mixer::set_gain_of_playback(uint32_t handle, float gain) {
    const std::lock_guard lock(mutex_);
    const auto found = std::ranges::find(parts_.playbacks, handle, &Playback::handle);
    if (found == parts_.playbacks.end()) return false;
    (*found)->set_own_gain(gain);
    return true;
}

void Mixer::record(std::shared_ptr<Recording> recording) {
    change([&](Parts& parts) { parts.recordings.push_back(std::move(recording)); });
}

bool Mixer::is_recorded(uint32_t session) {
    const std::lock_guard lock(mutex_);
    return std::ranges::any_of(parts_.recordings, [&](const auto& one) { return one->session() == session; });
}

// Taking it out of the list needs the mutex; finish() runs after that is released, as it may take
// long.
std::optional<bool> Mixer::end_recording(uint32_t session) {
    std::vector<std::shared_ptr<Recording>> ended;
    change([&](Parts& parts) {
        std::erase_if(parts.recordings,
                      [&](const auto& one) { return one->session() == session && (ended.push_back(one), true); });
    });
    // The beat doesn't wait for it.
    std::optional<bool> is_whole;
    for (const auto& one : ended) is_whole = one->finish();
    return is_whole;
}

void Mixer::preview(bool on) {
    change([&](Parts& parts) { parts.previews = on; });
}

void Mixer::set_reports(const ReportTimes& times) {
    const std::lock_guard lock(mutex_);
    reports_ = times;
}

void Mixer::run() {
    name_this_thread("zan-sound");
    come_first();
    nanoseconds next = steady_now();
    Parts parts;
    uint32_t rate = usual_rate;
    for (uint32_t beats = 0;; ++beats) {
        {
            std::unique_lock lock(mutex_);
            const auto has_work = [this] { return ends_ || !parts_.is_empty(); };
            if (!has_work()) {
                // The last copy would otherwise keep calls and playbacks alive throughout the
                // silence.
                parts = {};
                mic_level = speaker_level = 0;
                // Whoever adds something meanwhile needn't wait for the devices. The wait checks
                // for work before it sleeps, so a change made in this gap isn't missed.
                lock.unlock();
                devices_.use(false, false, rate);
                lock.lock();
                wake_.wait(lock, has_work);
                // Without this, a silence of 300 ms would be caught up by 15 beats in a row.
                next = steady_now();
            }
            if (ends_) return;
            parts = parts_;
            rate = rate_;
        }
        devices_.use(parts.previews || !parts.recordings.empty() ||
                         std::ranges::any_of(parts.calls, [](const auto& call) { return call->needs_microphone(); }),
                     true, rate);
        // The calls get the planned time of the beat, not the clock's: it advances evenly even
        // when the thread wakes late.
        mix(parts, rate, std::chrono::duration_cast<std::chrono::milliseconds>(next));
        if (beats % beats_a_second == 0) once_a_second(parts);

        // A beat that took 70 ms is followed by three without a pause, then the plan is met again.
        next += beat;
        const nanoseconds now = steady_now();
        if (now - next > longest_to_catch_up) next = now;
        sleep_until(next);
    }
}

Frame Mixer::from_microphone(uint32_t rate) {
    Frame mic(rate);
    if (devices_.read(mic)) {
        scale(mic, mic_gain);
        cleaner_.clean(mic);
        mic_tone.shape(mic);
    }
    // Measured before the mute, so the level moves even while the user is muted.
    mic_level = loudness(mic);
    return mic_muted ? Frame(rate) : mic;
}

void Mixer::mix(const Parts& parts, uint32_t rate, std::chrono::milliseconds now) {
    const Frame mic = from_microphone(rate);
    std::vector<Voice> voices;
    voices.reserve(parts.calls.size());
    Sum conference(rate), speaker(rate);
    // All must be heard before any is told, since each call's share is made from the whole
    // conference. hear() uses sound up, so it's called once a beat and its frame kept.
    for (const auto& call : parts.calls) {
        const Frame heard = call->hear(now, rate);
        const Voice& voice = voices.emplace_back(*call, call->passage, heard, passed_on(*call, heard));
        if (voice.passage.is_mixed && call->talk.hear(heard))
            tell_(AttenderStatus{call->session(), uint32_t{call->talk.talks()}});
        if (voice.is_heard_by_others()) conference.add(voice.passed_on);
        if (voice.passage.is_heard) speaker.add(heard);
    }

    for (const Voice& voice : voices) {
        CallSound& call = voice.call;
        const Frame told = told_to(voice, mic, conference, voices);
        call.speak(told);
        if (call.near_loop) speaker.add(told);
        for (const auto& recording : parts.recordings) {
            if (recording->session() != call.session()) continue;
            Sum both(rate);
            both.add(told);
            both.add(voice.heard);
            recording->add(both.frame());
        }
    }
    // Session 0 belongs to no call: such a recording gets the microphone alone, silent while
    // muted.
    for (const auto& recording : parts.recordings)
        if (recording->session() == 0) recording->add(mic);

    if (parts.previews) speaker.add(mic);
    to_loudspeaker(speaker, parts, rate);
}

void Mixer::to_loudspeaker(Sum& speaker, const Parts& parts, uint32_t rate) {
    Sum own(rate);  // what has a gain of its own
    // This walks the beat's copy, so end_playback() can erase from parts_ meanwhile; it locks the
    // mutex itself, which must be free here.
    for (const auto& playback : parts.playbacks) {
        Frame sound(rate);
        if (playback->next(sound)) {
            (playback->has_own_gain() ? own : speaker).add(sound);
        } else if (end_playback(playback->handle())) {
            tell_(FileEnded{playback->handle()});
        }
    }
    Frame out = speaker.frame();
    // Comes before `own` is added: with a common gain of 0.2, voices drop to a fifth while a ring
    // with its own gain keeps its strength. The speaker's gain below applies to both.
    scale(out, common_gain);
    own.add(out);
    // Muting replaces only the result: the playbacks have moved on and end in their time.
    out = speaker_muted ? Frame(rate) : own.frame();
    speaker_tone.shape(out);
    scale(out, speaker_gain);
    speaker_level = loudness(out);
    devices_.write(out);
    // The cleaner must get exactly what was written, after tone and gains.
    cleaner_.played(out);
}

void Mixer::once_a_second(const Parts& parts) {
    ReportTimes times;
    {
        const std::lock_guard lock(mutex_);
        times = reports_;
    }
    std::vector<Notice> notices;
    for (const auto& call : parts.calls) call->second(times, notices);
    for (const Notice& notice : notices) tell_(notice);
}

}  // namespace zan::media
