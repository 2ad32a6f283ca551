// A window of the client, as the commands for pictures describe it.
#pragma once

#include <json/value.h>

#include "zan_call/video.h"

namespace zan {

// What is missing is 0, but a start image, if only an empty one, must be named.
call_s_videownd_info read_window(const Json::Value& record, const char* type_key = "videowndtype");

}  // namespace zan
