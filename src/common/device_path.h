// The fixed places of a device, /var, /data and /system, lie under ZAN_CALL_ROOT; without it they are what they say.
#pragma once

#include <string>
#include <string_view>

namespace zan {

std::string device_path(std::string_view absolute_path);

}  // namespace zan
