#include <utility>

#include "platform/media/sound/devices.h"

#include <cstdlib>
#include <cstring>

#include "common/log.h"
#include "common/text.h"

namespace zan::media {

namespace {

constexpr char silent_device[] = "Null device";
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
    if (in_.stand_in.empty() || out_.stand_in.empty()) watch_cards();
}

Devices::~Devices() {
    if (monitor_) {
        GstBus* bus = gst_device_monitor_get_bus(monitor_);
        gst_bus_set_sync_handler(bus, nullptr, nullptr, nullptr);
        gst_object_unref(bus);
        gst_device_monitor_stop(monitor_);
        gst_object_unref(monitor_);
    }
    if (out_file_) out_file_->write(out_samples_);
}

void Devices::watch_cards() {
    monitor_ = gst_device_monitor_new();
    gst_device_monitor_add_filter(monitor_, "Audio/Source", nullptr);
    gst_device_monitor_add_filter(monitor_, "Audio/Sink", nullptr);
    GstBus* bus = gst_device_monitor_get_bus(monitor_);
    gst_bus_set_sync_handler(
        bus,
        [](GstBus*, GstMessage* message, gpointer self) {
            auto* devices = static_cast<Devices*>(self);
            devices->worker_.post([devices] { devices->cards_changed(); });
            gst_message_unref(message);
            return GST_BUS_DROP;
        },
        this, nullptr);
    gst_object_unref(bus);
    gst_device_monitor_start(monitor_);
    list_cards();
}

void Devices::list_cards() {
    std::vector<Card> inputs, outputs;
    GList* list = gst_device_monitor_get_devices(monitor_);
    for (GList* entry = list; entry; entry = entry->next) {
        Card card;
        card.device.reset(static_cast<GstDevice*>(entry->data), gst_object_unref);
        gchar* name = gst_device_get_display_name(card.device.get());
        card.name = name;
        g_free(name);
        if (GstStructure* facts = gst_device_get_properties(card.device.get())) {
            gboolean is_default = FALSE;
            gst_structure_get_boolean(facts, "is-default", &is_default);
            card.is_default = is_default;
            gst_structure_free(facts);
        }
        (gst_device_has_classes(card.device.get(), "Source") ? inputs : outputs).push_back(std::move(card));
    }
    g_list_free(list);
    const std::lock_guard lock(mutex_);
    in_.cards = std::move(inputs);
    out_.cards = std::move(outputs);
}

void Devices::cards_changed() {
    list_cards();
    AudioDevicesChanged lists;
    lists.inputs = inputs();
    lists.outputs = outputs();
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
        if (same || (in_.cards.empty() && out_.cards.empty())) return;
    }
    worker_.post([this] { adjust(); });
}

// The chosen device; while it isn't there the usual one of this machine.
const Devices::Card* Devices::card_for(const Side& side) {
    if (!side.is_wanted || !side.stand_in.empty() || side.cards.empty()) return nullptr;
    for (const Card& card : side.cards)
        if (card.name == side.chosen) return &card;
    for (const Card& card : side.cards)
        if (card.is_default) return &card;
    return &side.cards.front();
}

// On the worker: opens and closes what has changed. The old device is closed before the new one is opened.
void Devices::adjust() {
    const auto change = [this](Side& side, auto& running, auto open, const Notice& changed, const Notice& failed) {
        std::unique_lock lock(mutex_);
        const Card* card = card_for(side);
        const std::string name = card ? card->name : std::string();
        const auto device = card ? card->device : nullptr;
        const bool has_failed = running && running->has_failed();
        if (name == side.running && !has_failed) return;
        const bool was_running = !side.running.empty();
        side.running = name;
        const auto old = std::exchange(running, nullptr);
        lock.unlock();
        if (was_running && device) tell_(changed);
        if (!device) return;
        const auto fresh = open(device.get());
        if (!fresh) {
            LOG_ERROR("sound device can't be opened: %s", name.c_str());
            tell_(failed);
        }
        lock.lock();
        running = fresh;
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
    std::shared_ptr<Microphone> microphone;
    {
        const std::lock_guard lock(mutex_);
        microphone = microphone_;
    }
    frame = {};
    if (!microphone) return false;
    microphone->read(frame);
    return true;
}

void Devices::write(const Frame& frame) {
    if (out_file_) {
        out_samples_.insert(out_samples_.end(), frame.begin(), frame.end());
        if (out_samples_.size() >= samples_at_once) write_out_file();
        return;
    }
    std::shared_ptr<Loudspeaker> loudspeaker;
    {
        const std::lock_guard lock(mutex_);
        loudspeaker = loudspeaker_;
    }
    if (loudspeaker) loudspeaker->write(frame);
}

void Devices::write_out_file() {
    worker_.post([file = out_file_, samples = std::exchange(out_samples_, {})] { file->write(samples); });
}

}  // namespace zan::media
