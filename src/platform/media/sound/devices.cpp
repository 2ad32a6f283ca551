#include "platform/media/sound/devices.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "common/log.h"
#include "common/text.h"

namespace zan::media {

namespace {

constexpr char silent_device[] = "Null device";
constexpr uint32_t most_failures = 3;
constexpr size_t samples_at_once = engine_rate / 2;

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
        auto samples = read_sound_file(*path);
        if (!samples) LOG_ERROR("ZAN_CALL_AUDIO_IN: no sound in %s", path->c_str());
        file_ = std::make_shared<Playback>(0, 0, 1.0f);
        file_->set_sound(samples ? std::move(*samples) : std::vector<int16_t>());
    }
    if (const auto path = after(out_.stand_in, "file:")) {
        out_file_ = WavWriter::create(*path, engine_rate);
        if (!out_file_) LOG_ERROR("ZAN_CALL_AUDIO_OUT: can't write %s", path->c_str());
    }
    if (in_.stand_in.empty() || out_.stand_in.empty()) {
        plugged_.emplace({"Audio/Source", "Audio/Sink"}, [this] { worker_.post([this] { cards_changed(); }); });
        list_cards();
    }
    // Who only listens has to know what there is from the start.
    worker_.post([this] { tell_(AudioDevicesChanged{{}, inputs(), outputs()}); });
}

Devices::~Devices() {
    plugged_.reset();
    if (out_file_) out_file_->write(out_samples_);
}

void Devices::list_cards() {
    std::vector<Card> inputs, outputs;
    for (const std::shared_ptr<GstDevice>& device : plugged_->now()) {
        Card card{.device = device, .name = name_of(device.get())};
        if (GstStructure* facts = gst_device_get_properties(device.get())) {
            gboolean is_default = FALSE;
            gst_structure_get_boolean(facts, "is-default", &is_default);
            card.is_default = is_default;
            // What a loudspeaker plays can be recorded as if it were a microphone; in a call that is only an echo.
            const char* kind = gst_structure_get_string(facts, "device.class");
            card.is_monitor = kind && std::strcmp(kind, "monitor") == 0;
            gst_structure_free(facts);
        }
        if (card.is_monitor) continue;
        (gst_device_has_classes(device.get(), "Source") ? inputs : outputs).push_back(std::move(card));
    }
    // Whoever never chose uses the first one: let it be the one this machine's user chose.
    for (auto* cards : {&inputs, &outputs}) std::ranges::stable_partition(*cards, &Card::is_default);
    const std::lock_guard lock(mutex_);
    in_.cards = std::move(inputs);
    out_.cards = std::move(outputs);
}

void Devices::cards_changed() {
    const auto before_in = inputs(), before_out = outputs();
    list_cards();
    AudioDevicesChanged lists{{}, inputs(), outputs()};
    if (lists.inputs == before_in && lists.outputs == before_out) return;
    tell_(lists);
    adjust();
}

std::vector<Device> Devices::names_of(const Side& side) const {
    const std::lock_guard lock(mutex_);
    if (!side.stand_in.empty()) return {{0, 0, side.stand_in}};
    if (side.cards.empty()) return {{0, 0, silent_device}};
    std::vector<Device> names;
    for (const Card& card : side.cards) names.push_back({static_cast<uint32_t>(names.size()), 0, card.name});
    return names;
}

std::vector<Device> Devices::inputs() const { return names_of(in_); }
std::vector<Device> Devices::outputs() const { return names_of(out_); }

bool Devices::choose_input(uint32_t index) { return choose(in_, index); }
bool Devices::choose_output(uint32_t index) { return choose(out_, index); }

bool Devices::choose(Side& side, uint32_t index) {
    {
        const std::lock_guard lock(mutex_);
        if (!side.stand_in.empty() || side.cards.empty()) return index == 0;
        if (index >= side.cards.size()) return false;
        side.chosen = side.cards[index].name;
        side.failures = 0;
    }
    worker_.post([this] { adjust(); });
    return true;
}

void Devices::use(bool microphone, bool loudspeaker) {
    {
        const std::lock_guard lock(mutex_);
        const bool same = in_.is_wanted == microphone && out_.is_wanted == loudspeaker;
        in_.is_wanted = microphone;
        out_.is_wanted = loudspeaker;
        // A device may fail for a moment, when it wakes up for instance: it gets another chance, but not for ever.
        const auto fails_anew = [](Side& side, const auto& running) {
            return running && running->has_failed() && !std::exchange(side.is_failing, true) && ++side.failures;
        };
        const bool in_fails = fails_anew(in_, microphone_), out_fails = fails_anew(out_, loudspeaker_);
        if (!in_fails && !out_fails && (same || (in_.cards.empty() && out_.cards.empty()))) return;
    }
    worker_.post([this] { adjust(); });
}

// The chosen device; while it isn't there the usual one of this machine.
const Devices::Card* Devices::card_for(const Side& side) {
    if (!side.is_wanted || !side.stand_in.empty() || side.cards.empty()) return nullptr;
    for (const Card& card : side.cards)
        if (card.name == side.chosen) return &card;
    return &side.cards.front();
}

// On the worker: opens and closes what has changed, the old device first.
void Devices::adjust() {
    const auto change = [this](Side& side, auto& running, auto open, const Notice& changed, const Notice& failed) {
        std::unique_lock lock(mutex_);
        const Card* card = card_for(side);
        const std::string name = card ? card->name : std::string();
        const auto device = card ? card->device : nullptr;
        const bool has_failed = running && running->has_failed();
        if (name == side.running && !has_failed) return;
        const bool has_vanished = !side.running.empty() && !std::ranges::count(side.cards, side.running, &Card::name);
        side.running = name;
        auto old = std::exchange(running, nullptr);
        lock.unlock();
        old.reset();
        if (has_vanished) tell_(changed);
        if (has_failed) tell_(failed);
        if (!device || side.failures >= most_failures) return;
        auto fresh = open(device.get());
        if (!fresh) {
            LOG_ERROR("sound device can't be opened: %s", name.c_str());
            tell_(failed);
        }
        lock.lock();
        running = std::move(fresh);
        side.is_failing = false;
    };
    change(in_, microphone_, Microphone::open, AudioInputChanged{}, InputDeviceFailed{});
    change(out_, loudspeaker_, Loudspeaker::open, AudioOutputChanged{}, OutputDeviceFailed{});
}

bool Devices::read(Frame& frame) {
    if (tone_) {
        frame = tone_->next();
        return true;
    }
    if (file_) return file_->next(frame);
    frame = {};
    const std::lock_guard lock(mutex_);
    if (!microphone_) return false;
    microphone_->read(frame);
    return true;
}

void Devices::write(const Frame& frame) {
    if (out_file_) {
        out_samples_.insert(out_samples_.end(), frame.begin(), frame.end());
        if (out_samples_.size() >= samples_at_once) write_out_file();
        return;
    }
    const std::lock_guard lock(mutex_);
    if (loudspeaker_) loudspeaker_->write(frame);
}

void Devices::write_out_file() {
    worker_.post([file = out_file_, samples = std::exchange(out_samples_, {})] { file->write(samples); });
}

}  // namespace zan::media
