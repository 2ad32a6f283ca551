// What the media engine notices about microphones, loudspeakers and cameras.
#pragma once

#include "platform/media/media_notices.h"

namespace zan {

void on_device_notice(const media::Notice& notice);

void on_audio_scheme_changed();

// The devices behind a terminal that is connected over the network may have changed.
bool terminal_devices_changed();
void set_terminal_devices_changed(bool changed);

}  // namespace zan
