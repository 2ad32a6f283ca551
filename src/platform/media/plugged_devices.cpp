#include "platform/media/plugged_devices.h"

namespace zan::media {

PluggedDevices::PluggedDevices(std::initializer_list<const char*> kinds, std::function<void()> on_change)
    : monitor_(gst_device_monitor_new()), bus_(gst_device_monitor_get_bus(monitor_)), on_change_(std::move(on_change)) {
    for (const char* kind : kinds) gst_device_monitor_add_filter(monitor_, kind, nullptr);
    gst_device_monitor_start(monitor_);
    // It has also named everything that was there from the start.
    gst_bus_set_flushing(bus_, TRUE);
    gst_bus_set_flushing(bus_, FALSE);
    gst_bus_set_sync_handler(
        bus_,
        [](GstBus*, GstMessage* message, gpointer self) {
            static_cast<PluggedDevices*>(self)->on_change_();
            gst_message_unref(message);
            return GST_BUS_DROP;
        },
        this, nullptr);
}

PluggedDevices::~PluggedDevices() {
    gst_device_monitor_stop(monitor_);  // whoever tells of a device just now comes to an end first
    gst_bus_set_sync_handler(bus_, nullptr, nullptr, nullptr);
    gst_object_unref(bus_);
    gst_object_unref(monitor_);
}

std::vector<std::shared_ptr<GstDevice>> PluggedDevices::now() const {
    std::vector<std::shared_ptr<GstDevice>> devices;
    GList* list = gst_device_monitor_get_devices(monitor_);
    for (GList* entry = list; entry; entry = entry->next)
        devices.emplace_back(static_cast<GstDevice*>(entry->data), gst_object_unref);
    g_list_free(list);
    return devices;
}

std::string name_of(GstDevice* device) {
    gchar* text = gst_device_get_display_name(device);
    const std::string name = text;
    g_free(text);
    return name;
}

}  // namespace zan::media
