/*
 * Gives GStreamer a device provider whose cameras are videotestsrc elements, each named after the
 * pattern it shows. plug_in() stores the colours and registers the provider; once started, the
 * provider notes itself in `running` and adds a device for each colour. pull_out() and
 * plug_in_again() change both the stored colours and the running provider, so they need one that
 * has started.
 */
#include "support/simulated_cameras.h"

#include <gst/gst.h>

#include <algorithm>

namespace zan::media::simulated_cameras {

namespace {

std::vector<std::string> colours;
GstDeviceProvider* running = nullptr;

struct SimulatedCamera {
    // GObject casts between a type and its parent, so the parent must be the first member.
    GstDevice parent;
};
struct SimulatedCameraClass {
    GstDeviceClass parent_class;
};
struct SimulatedCameras {
    GstDeviceProvider parent;
};
struct SimulatedCamerasClass {
    GstDeviceProviderClass parent_class;
};

G_DEFINE_TYPE(SimulatedCamera, simulated_camera, GST_TYPE_DEVICE)
G_DEFINE_TYPE(SimulatedCameras, simulated_cameras, GST_TYPE_DEVICE_PROVIDER)

void simulated_camera_init(SimulatedCamera*) {}
void simulated_camera_class_init(SimulatedCameraClass* self) {
    self->parent_class.create_element = [](GstDevice* device, const gchar* name) {
        GstElement* source = gst_element_factory_make("videotestsrc", name);
        gchar* colour = gst_device_get_display_name(device);
        g_object_set(source, "is-live", TRUE, nullptr);
        // The pattern is an enum property; this call turns a name such as "red" into its value,
        // which g_object_set would want as a number.
        gst_util_set_object_arg(G_OBJECT(source), "pattern", colour);
        g_free(colour);
        return source;
    };
}

void add(const std::string& colour) {
    GstCaps* caps = gst_caps_new_empty_simple("video/x-raw");
    gst_device_provider_device_add(
        running, GST_DEVICE(g_object_new(simulated_camera_get_type(), "display-name", colour.c_str(), "device-class",
                                         "Video/Source", "caps", caps, nullptr)));
    // The device holds its own reference to the caps, so ours is given up.
    gst_caps_unref(caps);
}

void simulated_cameras_init(SimulatedCameras*) {}
void simulated_cameras_class_init(SimulatedCamerasClass* self) {
    gst_device_provider_class_set_static_metadata(&self->parent_class, "Simulated cameras", "Source/Video", "For tests",
                                                  "Tests");
    self->parent_class.start = [](GstDeviceProvider* provider) {
        running = provider;
        std::ranges::for_each(colours, add);
        return gboolean{TRUE};
    };
    self->parent_class.stop = [](GstDeviceProvider*) { running = nullptr; };
}

}  // namespace

void plug_in(const std::vector<std::string>& wanted) {
    colours = wanted;
    // GStreamer must be initialised before anything is registered; repeated calls do no harm.
    gst_init(nullptr, nullptr);
    gst_device_provider_register(nullptr, "simulatedcameras", GST_RANK_PRIMARY, simulated_cameras_get_type());
}

void pull_out(const std::string& colour) {
    // Without this a restart of the provider would bring the camera back.
    std::erase(colours, colour);
    // This list is a copy with its own references, so removing a device doesn't disturb the walk;
    // both are freed below.
    GList* devices = gst_device_provider_get_devices(running);
    for (GList* entry = devices; entry; entry = entry->next) {
        gchar* name = gst_device_get_display_name(GST_DEVICE(entry->data));
        if (colour == name) gst_device_provider_device_remove(running, GST_DEVICE(entry->data));
        g_free(name);
    }
    g_list_free_full(devices, gst_object_unref);
}

void plug_in_again(const std::string& colour) {
    colours.push_back(colour);
    add(colour);
}

}  // namespace zan::media::simulated_cameras
