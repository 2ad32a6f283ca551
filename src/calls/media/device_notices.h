// What the media engine notices about microphones, loudspeakers and cameras.
#pragma once

#include "platform/media/media_notices.h"

namespace zan {

void on_device_notice(const media::Notice& notice);

}  // namespace zan
