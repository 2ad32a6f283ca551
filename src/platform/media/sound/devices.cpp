/*
 * Keeps a microphone and a loudspeaker open as long as a call wants them, or lets a tone or a file
 * stand in for them. Callers only note what they want under mutex_ and post the slow part to the
 * worker; there adjust compares, side by side, what should run with what runs, and change closes
 * and opens devices. Failed devices are tried again after growing pauses, and mend also asks for a
 * new list of cards. read and write take whatever is open at that moment and do without when
 * nothing fits.
 */
#include "platform/media/sound/devices.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "common/log.h"
#include "common/text.h"
#include "platform/timers/timers.h"

namespace zan::media {

namespace {

constexpr std::chrono::seconds between_looks{5};
constexpr char silent_device[] = "Null device";

// What stands behind "file:" or "tone:".
std::optional<std::string> after(const std::string& text, std::string_view kind) {
    if (!text.starts_with(kind)) return std::nullopt;
    return text.substr(kind.size());
}

}  // namespace

Devices::Devices(Worker& worker, Tell tell) : worker_(worker), tell_(std::move(tell)) {
    in_.stand_in = text_or_empty(std::getenv("ZAN_CALL_AUDIO_IN"));
    out_.stand_in = text_or_empty(std::getenv("ZAN_CALL_AUDIO_OUT"));
    if (const auto hertz = after(in_.stand_in, "tone:")) {
        tone_.emplace(std::atof(hertz->c_str()), 0, 5000);
    } else if (const auto path = after(in_.stand_in, "file:")) {
        read_in_file(*path, rate_);
    }
    if (const auto path = after(out_.stand_in, "file:")) {
        out_file_ = WavWriter::create(*path, 0);
        if (!out_file_) LOG_ERROR("ZAN_CALL_AUDIO_OUT: can't write %s", path->c_str());
    }
    if (in_.stand_in.empty() || out_.stand_in.empty()) {
        plugged_.emplace({"Audio/Source", "Audio/Sink"}, [this] { worker_.post([this] { cards_changed(); }); });
        list_cards();
        wait_for_server();
    }
    // Who only listens has to know what there is from the start.
    worker_.post([this] { tell_(AudioDevicesChanged{inputs(), outputs()}); });
}

Devices::~Devices() {
    timers::cancel(next_look_);
    plugged_.reset();
    // The last samples, less than half a second of them, haven't reached the worker through write
    // and would be lost.
    if (out_file_) out_file_->write(out_samples_, out_samples_rate_);
}

void Devices::read_in_file(const std::string& path, uint32_t rate) {
    const auto samples = read_sound_file(path, rate);
    if (!samples) LOG_ERROR("ZAN_CALL_AUDIO_IN: no sound in %s", path.c_str());
    // An unreadable file still gives a playback, though an empty one, so that read doesn't turn to
    // a microphone instead. It is filled before the lock is taken, which keeps read from waiting
    // for the disk.
    auto file = std::make_shared<Playback>(0, 0, 1.0f);
    if (samples) file->add(*samples);
    file->complete();
    const std::lock_guard lock(mutex_);
    in_file_ = std::move(file);
    in_file_rate_ = rate;
}

void Devices::list_cards() {
    // This lock covers the whole listing, the numbering too; mutex_ is taken only for the exchange
    // at the end, since the sound of each beat waits for it.
    const std::lock_guard turn(one_list_at_a_time_);
    std::vector<std::shared_ptr<GstDevice>> inputs, outputs;
    for (const std::shared_ptr<GstDevice>& device : plugged_->now()) {
        gboolean is_default = FALSE;
        bool is_monitor = false;
        if (GstStructure* facts = gst_device_get_properties(device.get())) {
            gst_structure_get_boolean(facts, "is-default", &is_default);
            // What a loudspeaker plays can be recorded as if it were a microphone; in a call that is only an echo.
            const char* kind = gst_structure_get_string(facts, "device.class");
            is_monitor = kind && std::strcmp(kind, "monitor") == 0;
            gst_structure_free(facts);
        }
        if (is_monitor) continue;
        auto& side = gst_device_has_classes(device.get(), "Source") ? inputs : outputs;
        // Whoever never chose uses the first one: let it be the one this machine's user chose.
        side.insert(is_default ? side.begin() : side.end(), device);
    }
    // A sound server always has something to offer. Without an answer it starts again just now.
    if (inputs.empty() && outputs.empty()) return;
    auto numbered_inputs = input_numbers_.number(inputs), numbered_outputs = output_numbers_.number(outputs);
    const std::lock_guard lock(mutex_);
    in_.cards = std::move(numbered_inputs);
    out_.cards = std::move(numbered_outputs);
}

// Nothing tells of a sound server that starts later than this program.
void Devices::wait_for_server() {
    const std::lock_guard lock(mutex_);
    // One card on either side ends the search for good, as list_cards never replaces a list by two
    // empty ones.
    if (!in_.cards.empty() || !out_.cards.empty()) return;
    next_look_ = timers::after(between_looks, [this] {
        worker_.post([this] {
            PluggedDevices::ask_anew();
            cards_changed();
            wait_for_server();
        });
    });
}

void Devices::cards_changed() {
    const auto before_in = inputs(), before_out = outputs();
    list_cards();
    AudioDevicesChanged lists{inputs(), outputs()};
    // The worker may be called for changes that leave the same names: then nobody is told and
    // nothing is adjusted, so a caller that needs adjust in any case has to call it itself, as
    // mend does.
    if (lists.inputs == before_in && lists.outputs == before_out) return;
    tell_(lists);
    adjust();
}

std::vector<Device> Devices::names_of(const Side& side) const {
    const std::lock_guard lock(mutex_);
    if (!side.stand_in.empty()) return {{.name = side.stand_in}};
    if (side.cards.empty()) return {{.name = silent_device}};
    return described(side.cards);
}

std::vector<Device> Devices::inputs() const { return names_of(in_); }
std::vector<Device> Devices::outputs() const { return names_of(out_); }

void Devices::choose(Side& side, DeviceNumber number) {
    {
        const std::lock_guard lock(mutex_);
        side.chosen = number;
        // Pauses earned by the device before must not hold up the one just chosen.
        side.failures = 0;
        side.next_try = {};
    }
    worker_.post([this] { adjust(); });
}

void Devices::use(bool microphone, bool loudspeaker, uint32_t rate) {
    bool is_new = false, is_broken = false;
    {
        const std::lock_guard lock(mutex_);
        const bool same_rate = std::exchange(rate_, rate) == rate;
        // The samples of a file are kept at one rate only. Until the worker has read it anew, read
        // finds the wrong rate and answers false.
        if (const auto path = same_rate ? std::nullopt : after(in_.stand_in, "file:"))
            worker_.post([this, path = *path, rate] { read_in_file(path, rate); });
        const bool same = same_rate && in_.is_wanted == microphone && out_.is_wanted == loudspeaker;
        is_new = !same && !in_.is_wanted && !out_.is_wanted;
        in_.is_wanted = microphone;
        out_.is_wanted = loudspeaker;
        if (is_new) log_what_is_missing();
        const auto now = Clock::now();
        const auto must_be_mended = [now](Side& side, const auto& running) {
            // A side works if its open device hasn't failed, or if none is open and none should
            // be: side.running without a device means that opening failed. The flag is set last,
            // only when a repair is really due, so that the following beats don't post another one
            // before change has cleared it.
            const bool works = running ? !running->has_failed() : !side.running;
            return !works && now >= side.next_try && !std::exchange(side.is_being_mended, true);
        };
        // Both sides are asked before the results are joined: a short-circuit would leave the
        // second one unmarked.
        const bool in_is_broken = must_be_mended(in_, microphone_), out_is_broken = must_be_mended(out_, loudspeaker_);
        is_broken = in_is_broken || out_is_broken;
        if (!is_broken && (same || (in_.cards.empty() && out_.cards.empty()))) return;
    }
    if (!is_broken) worker_.post([this] { adjust(); });
    // The sound server may have started again since the last call, too.
    if (is_broken || is_new) worker_.post([this] { mend(); });
}

void Devices::let_go(bool on) {
    {
        const std::lock_guard lock(mutex_);
        if (std::exchange(lets_go_, on) == on) return;
    }
    worker_.post([this] { adjust(); });
}

// Whoever isn't heard looks for the reason in the log.
void Devices::log_what_is_missing() {
    // use calls this with mutex_ held, so the lists can be read here, while the writing of the log
    // is left to the worker.
    const auto is_missing = [](const Side& side) { return side.stand_in.empty() && side.cards.empty(); };
    if (!is_missing(in_) && !is_missing(out_)) return;
    const char* what = !is_missing(out_) ? "microphone" : !is_missing(in_) ? "loudspeaker" : "sound device";
    worker_.post([what] { LOG_WARNING("this machine has no %s", what); });
}

// A device may fail for a moment, when it wakes up or its server starts again: it is tried again at once, then less and
// less often.
void Devices::Side::note_failure() {
    constexpr std::chrono::seconds lasting{10}, longest_pause{60};
    const auto now = Clock::now();
    if (now - opened > lasting) failures = 0;
    // The first failure sets no pause. The next ones wait 2, 4, 8, 16 and 32 seconds, then 60 each
    // time; the inner limit keeps the shift small however often it fails. A device that ran for
    // more than ten seconds starts again from the first.
    if (failures) next_try = now + std::min(std::chrono::seconds(1 << std::min(failures, 6u)), longest_pause);
    ++failures;
}

void Devices::mend() {
    adjust();
    if (!has_server()) {
        // It may be away for hours: whoever talks then wants to be heard as soon as it is back.
        const std::lock_guard lock(mutex_);
        // The pause may have grown to a minute by now; this cuts it to five seconds at most.
        for (Side* side : {&in_, &out_}) side->next_try = std::min(side->next_try, Clock::now() + between_looks);
        return;
    }
    // Only with a server that answers is a new list worth asking for. The adjust behind it is
    // needed because cards_changed skips its own when the names are the same.
    PluggedDevices::ask_anew();
    cards_changed();
    adjust();
}

// A microphone that is asked for in vain costs descriptors, which nobody gives back.
bool Devices::has_server() const {
    // The shared pointer keeps the device alive if the list is replaced meanwhile, so the server
    // can be asked without holding mutex_.
    std::shared_ptr<GstDevice> loudspeaker;
    {
        const std::lock_guard lock(mutex_);
        if (!out_.cards.empty()) loudspeaker = out_.cards.front().device;
    }
    return !loudspeaker || Loudspeaker::has_server(loudspeaker.get());
}

const NumberedDevice* Devices::card_for(const Side& side) const {
    // The answer points into side.cards: it holds only while the caller has mutex_, which is why
    // change copies it.
    return side.is_wanted && !lets_go_ && side.stand_in.empty() ? device_in_use(side.cards, side.chosen) : nullptr;
}

// Opens or closes what has changed on one side, the old device first.
template <typename Card, typename Open>
void Devices::change(Side& side, std::unique_ptr<Card>& running, Open open, const Notice& changed,
                     const Notice& failed) {
    std::unique_lock lock(mutex_);
    const NumberedDevice* found = card_for(side);
    const auto card = found ? std::optional(*found) : std::nullopt;
    const auto is_running = [&](const NumberedDevice& one) { return side.running && one.is(*side.running); };
    const bool has_failed = running && running->has_failed();
    if (has_failed) side.note_failure();
    // From here on a beat may ask for the next repair.
    side.is_being_mended = false;
    const uint32_t rate = rate_;
    const bool has_other_rate = running && running->rate() != rate;
    // Another card, another rate, or none wanted any more: what failed before no longer counts.
    // Otherwise only a failed device, or one that couldn't be opened and whose pause is over, gets
    // past the next condition.
    if (has_other_rate || (card ? !is_running(*card) : side.running.has_value()))
        side.failures = 0, side.next_try = {};
    else if (running ? !has_failed : !card || Clock::now() < side.next_try)
        return;
    // This has to be known before side.running is overwritten. It is true only if the card has
    // left the list, not if the user chose another.
    const bool has_vanished = side.running && std::ranges::none_of(side.cards, is_running);
    side.running = card;
    auto old = std::exchange(running, nullptr);
    // Closing and opening may take long, and read and write need the lock at each beat. Meanwhile
    // they find no device and do without.
    lock.unlock();
    old.reset();
    if (has_vanished) tell_(changed);
    // A row of failures is told once. If a running device fails, failures becomes 1 and the notice
    // goes out; if opening it again fails at once, failures becomes 2 and the end of this method
    // stays silent.
    if (has_failed && side.failures <= 1) tell_(failed);
    if (!card || Clock::now() < side.next_try) return;
    side.opened = Clock::now();
    auto fresh = open(card->device.get(), rate);
    lock.lock();
    running = std::move(fresh);
    if (running) return;
    side.note_failure();
    if (side.failures > 1) return;
    lock.unlock();
    LOG_ERROR("sound device can't be opened: %s", card->name.c_str());
    tell_(failed);
}

// On the worker.
void Devices::adjust() {
    const auto open_microphone = [this](GstDevice* device, uint32_t rate) {
        // Without a server the microphone counts as one that couldn't be opened, and gets the same
        // pauses.
        return has_server() ? Microphone::open(device, rate) : nullptr;
    };
    change(in_, microphone_, open_microphone, AudioInputChanged{}, InputDeviceFailed{});
    change(out_, loudspeaker_, Loudspeaker::open, AudioOutputChanged{}, OutputDeviceFailed{});
}

bool Devices::read(Frame& frame) {
    if (tone_) {
        frame = tone_->next(frame.rate());
        return true;
    }
    const std::lock_guard lock(mutex_);
    if (in_file_) return in_file_rate_ == frame.rate() && in_file_->next(frame);
    // After a change of rate the old microphone may still be open for a moment; its samples
    // wouldn't fit the frame.
    if (!microphone_ || microphone_->rate() != frame.rate()) return false;
    microphone_->read(frame);
    return true;
}

void Devices::write(const Frame& frame) {
    if (out_file_) {
        // What is gathered has one rate, so it is handed over before a frame with another one is
        // added.
        if (out_samples_rate_ != frame.rate()) write_out_file();
        out_samples_rate_ = frame.rate();
        out_samples_.insert(out_samples_.end(), frame.begin(), frame.end());
        // Half a second is 25 frames; writing each one would keep the worker busy with small
        // pieces.
        if (out_samples_.size() >= out_samples_rate_ / 2) write_out_file();
        return;
    }
    const std::lock_guard lock(mutex_);
    if (loudspeaker_ && loudspeaker_->rate() == frame.rate()) loudspeaker_->write(frame);
}

void Devices::write_out_file() {
    // The exchange leaves an empty vector for the next frames, and the task's own share in the
    // file keeps it open until this is written.
    worker_.post([file = out_file_, samples = std::exchange(out_samples_, {}), rate = out_samples_rate_] {
        file->write(samples, rate);
    });
}

}  // namespace zan::media
