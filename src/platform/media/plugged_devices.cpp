#include "platform/media/plugged_devices.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>
#include <mutex>
#include <optional>
#include <set>
#include <thread>
#include <utility>

#include "common/thread_name.h"

namespace zan::media {

namespace {

bool is_same(GstDevice* one, GstDevice* other) {
    GstStructure *facts = gst_device_get_properties(one), *others = gst_device_get_properties(other);
    const bool are_equal = facts && others ? gst_structure_is_equal(facts, others) : facts == others;
    g_clear_pointer(&facts, gst_structure_free);
    g_clear_pointer(&others, gst_structure_free);
    const auto kind_of = [](GstDevice* device) {
        const std::unique_ptr<gchar, decltype(&g_free)> kind(gst_device_get_device_class(device), g_free);
        return std::string(kind.get());
    };
    return are_equal && kind_of(one) == kind_of(other) && name_of(one) == name_of(other);
}

constexpr const char* all_kinds[] = {"Video/Source", "Audio/Source", "Audio/Sink"};

// One for the process. GstDeviceMonitor isn't used: it also asks a sound server that doesn't run, and each time that
// costs descriptors that nobody gives back.
class Monitor {
public:
    Monitor() {
        GList* factories = gst_device_provider_factory_list_get_device_providers(GST_RANK_MARGINAL);
        for (GList* entry = factories; entry; entry = entry->next) {
            auto* factory = GST_DEVICE_PROVIDER_FACTORY(entry->data);
            const auto knows = [&](const char* kind) { return gst_device_provider_factory_has_classes(factory, kind); };
            GstDeviceProvider* provider =
                std::ranges::any_of(all_kinds, knows) ? gst_device_provider_factory_get(factory) : nullptr;
            if (!provider) continue;
            GstBus* bus = gst_device_provider_get_bus(provider);
            gst_bus_set_sync_handler(bus, on_message, this, nullptr);
            gst_object_unref(bus);
            providers_.push_back({provider, {}});
        }
        gst_plugin_feature_list_free(factories);
        ask_anew();
    }

    // A sound server that stands still holds up nobody for longer than this.
    void ask_anew() {
        const std::lock_guard lock(devices_lock_);
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
        for (Provider& one : providers_) {
            if (one.stands_still()) continue;
            std::promise<void> answer;
            one.answer = answer.get_future();
            std::thread([this, provider = one.provider, answer = std::move(answer)]() mutable {
                name_this_thread("zan-media");
                if (gst_device_provider_is_started(provider)) gst_device_provider_stop(provider);
                gst_device_provider_start(provider);
                answer.set_value();
                tell();
            }).detach();
            one.answer.wait_until(end);
        }
        is_old_ = true;
    }

    std::vector<std::shared_ptr<GstDevice>> devices() {
        const std::lock_guard lock(devices_lock_);
        if (!is_old_.exchange(false)) return devices_;
        auto before = std::exchange(devices_, {});
        for (const std::shared_ptr<GstDevice>& found : plugged()) {
            // Whoever uses one needn't close it because somebody has asked anew.
            const auto known =
                std::ranges::find_if(before, [&](const auto& one) { return is_same(one.get(), found.get()); });
            devices_.push_back(known == before.end() ? found : *known);
            if (known != before.end()) before.erase(known);  // there may be two of a kind
        }
        return devices_;
    }

    void add(const std::function<void()>* listener) {
        const std::lock_guard lock(listeners_lock_);
        listeners_.insert(listener);
    }
    void remove(const std::function<void()>* listener) {
        const std::lock_guard lock(listeners_lock_);
        listeners_.erase(listener);
    }

private:
    struct Provider {
        GstDeviceProvider* provider;
        std::future<void> answer;  // when it was last asked

        // Whatever else is asked of it waits as well.
        bool stands_still() const {
            return answer.valid() && answer.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
        }
        bool is_started() const { return !stands_still() && gst_device_provider_is_started(provider); }
    };

    std::vector<std::shared_ptr<GstDevice>> plugged() const {
        std::vector<std::shared_ptr<GstDevice>> found;
        const auto name = [](GstDeviceProvider* provider) {
            return std::string(GST_OBJECT_NAME(gst_device_provider_get_factory(provider)));
        };
        const auto is_pulse_audio = [&](const Provider& one) {
            return name(one.provider) == "pulsedeviceprovider" && (one.stands_still() || one.is_started());
        };
        std::set<std::string> hidden;  // a sound server offers the cards that it uses
        // PipeWire's own plug-in stands still for ever when its server starts again. Where it can, it speaks as
        // PulseAudio.
        if (std::ranges::any_of(providers_, is_pulse_audio)) hidden.insert("pipewiredeviceprovider");
        for (const Provider& one : providers_) {
            GstDeviceProvider* const provider = one.provider;
            const bool lacks_server = gst_device_provider_can_monitor(provider) && !one.is_started();
            if (lacks_server || hidden.contains(name(provider))) continue;
            gchar** names = gst_device_provider_get_hidden_providers(provider);
            for (gchar** name = names; name && *name; ++name) hidden.insert(*name);
            g_strfreev(names);
            GList* list = gst_device_provider_get_devices(provider);
            for (GList* entry = list; entry; entry = entry->next)
                found.emplace_back(static_cast<GstDevice*>(entry->data), gst_object_unref);
            g_list_free(list);
        }
        return found;
    }

    void tell() {
        is_old_ = true;
        const std::lock_guard lock(listeners_lock_);
        for (const auto* listener : listeners_) (*listener)();
    }

    static GstBusSyncReply on_message(GstBus*, GstMessage* message, gpointer self) {
        static_cast<Monitor*>(self)->tell();
        gst_message_unref(message);
        return GST_BUS_DROP;
    }

    std::vector<Provider> providers_;  // the preferred one first
    std::mutex devices_lock_, listeners_lock_;
    std::atomic<bool> is_old_{true};
    std::vector<std::shared_ptr<GstDevice>> devices_;
    std::set<const std::function<void()>*> listeners_;
};

Monitor& monitor() {
    static Monitor& one = *new Monitor;  // it tells until the process has ended
    return one;
}

}  // namespace

PluggedDevices::PluggedDevices(std::initializer_list<const char*> kinds, std::function<void()> on_change)
    : kinds_(kinds.begin(), kinds.end()), on_change_(std::move(on_change)) {
    monitor().add(&on_change_);
}

PluggedDevices::~PluggedDevices() { monitor().remove(&on_change_); }

std::vector<std::shared_ptr<GstDevice>> PluggedDevices::now() const {
    auto devices = monitor().devices();
    std::erase_if(devices, [this](const auto& device) {
        return std::ranges::none_of(
            kinds_, [&](const std::string& kind) { return gst_device_has_classes(device.get(), kind.c_str()); });
    });
    return devices;
}

void PluggedDevices::ask_anew() { monitor().ask_anew(); }

std::string name_of(GstDevice* device) {
    gchar* text = gst_device_get_display_name(device);
    const std::string name = text;
    g_free(text);
    return name;
}

std::vector<NumberedDevice> DeviceNumbers::number(std::span<const std::shared_ptr<GstDevice>> plugged) {
    std::vector<std::optional<size_t>> numbers(plugged.size());
    std::vector<bool> is_taken(known_.size());
    const auto recognize = [&](auto is_it) {
        for (size_t i = 0; i < plugged.size(); ++i)
            for (size_t number = 0; number < known_.size() && !numbers[i]; ++number)
                if (!is_taken[number] && is_it(plugged[i], known_[number]))
                    numbers[i] = number, is_taken[number] = true;
    };
    recognize([](const auto& device, const NumberedDevice& known) { return device == known.device; });
    // All are described anew when a sound server starts again: those of one name come in the same order.
    recognize([](const auto& device, const NumberedDevice& known) { return name_of(device.get()) == known.name; });

    for (size_t i = 1; i < plugged.size(); ++i)
        if (numbers[i] == 0U) numbers[i].reset(), known_[0] = {};

    std::vector<NumberedDevice> numbered;
    for (size_t i = 0; i < plugged.size(); ++i) {
        const size_t number = numbers[i].value_or(i == 0 ? 0 : known_.size());
        if (number == known_.size()) known_.emplace_back();
        known_[number] = {DeviceNumber(number), name_of(plugged[i].get()), plugged[i]};
        numbered.push_back(known_[number]);
    }
    return numbered;
}

const NumberedDevice* find_device(std::span<const NumberedDevice> plugged, DeviceNumber number) {
    if (number == DeviceNumber::usual) return plugged.empty() ? nullptr : &plugged.front();
    const auto found = std::ranges::find(plugged, number, &NumberedDevice::number);
    return found == plugged.end() ? nullptr : &*found;
}

const NumberedDevice* device_in_use(std::span<const NumberedDevice> plugged, DeviceNumber chosen) {
    const NumberedDevice* there = find_device(plugged, chosen);
    return there ? there : find_device(plugged, DeviceNumber::usual);
}

std::vector<Device> described(std::span<const NumberedDevice> devices) {
    std::vector<Device> shown;
    for (const NumberedDevice& device : devices) shown.push_back({device.number, 0, device.name});
    return shown;
}

}  // namespace zan::media
