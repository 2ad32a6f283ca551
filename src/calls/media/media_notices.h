// What the media engine notices about the sound and picture of a call.
#pragma once

#include "platform/media/media_notices.h"

namespace zan {

void on_media_notice(const media::Notice& notice);  // hands on what concerns the devices

}  // namespace zan
