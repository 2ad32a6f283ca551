#include "platform/media/plugged_devices.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <optional>
#include <set>
#include <utility>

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

// One for the process, and asked only when something has changed: where no sound server runs, each question costs
// descriptors that nobody gives back.
class Monitor {
public:
    Monitor() {
        for (const char* kind : {"Video/Source", "Audio/Source", "Audio/Sink"})
            gst_device_monitor_add_filter(monitor_, kind, nullptr);
        GstBus* bus = gst_device_monitor_get_bus(monitor_);
        gst_bus_set_sync_handler(bus, on_message, this, nullptr);
        gst_object_unref(bus);
        gst_device_monitor_start(monitor_);
    }

    void ask_anew() {
        const std::lock_guard lock(devices_lock_);
        gst_device_monitor_stop(monitor_);
        gst_device_monitor_start(monitor_);
        is_old_ = true;
    }

    std::vector<std::shared_ptr<GstDevice>> devices() {
        const std::lock_guard lock(devices_lock_);
        if (!is_old_.exchange(false)) return devices_;
        auto before = std::exchange(devices_, {});
        GList* list = gst_device_monitor_get_devices(monitor_);
        for (GList* entry = list; entry; entry = entry->next) {
            const std::shared_ptr<GstDevice> found(static_cast<GstDevice*>(entry->data), gst_object_unref);
            // Whoever uses one needn't close it because somebody has asked anew.
            const auto known =
                std::ranges::find_if(before, [&](const auto& one) { return is_same(one.get(), found.get()); });
            devices_.push_back(known == before.end() ? found : *known);
            if (known != before.end()) before.erase(known);  // there may be two of a kind
        }
        g_list_free(list);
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
    static GstBusSyncReply on_message(GstBus*, GstMessage* message, gpointer pointer) {
        auto* self = static_cast<Monitor*>(pointer);
        self->is_old_ = true;
        {
            const std::lock_guard lock(self->listeners_lock_);
            for (const auto* listener : self->listeners_) (*listener)();
        }
        gst_message_unref(message);
        return GST_BUS_DROP;
    }

    GstDeviceMonitor* const monitor_ = gst_device_monitor_new();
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

    std::vector<NumberedDevice> numbered;
    for (size_t i = 0; i < plugged.size(); ++i) {
        size_t number = numbers[i].value_or(0);
        if (number == 0 && i > 0) number = known_.size(), known_.emplace_back();
        known_[number] = {static_cast<uint32_t>(number), name_of(plugged[i].get()), plugged[i]};
        numbered.push_back(known_[number]);
    }
    return numbered;
}

const NumberedDevice* find_device(std::span<const NumberedDevice> devices, uint32_t number) {
    if (number == 0) return devices.empty() ? nullptr : &devices.front();
    const auto found = std::ranges::find(devices, number, &NumberedDevice::number);
    return found == devices.end() ? nullptr : &*found;
}

std::vector<Device> described(std::span<const NumberedDevice> devices) {
    std::vector<Device> shown;
    for (const NumberedDevice& device : devices) shown.push_back({device.number, 0, device.name});
    return shown;
}

}  // namespace zan::media
