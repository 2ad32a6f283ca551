// What the servers keep for a user beside the calls: the company's address books, access numbers, an own meeting room.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

constexpr std::string_view directory_package = "corporate-directory", meeting_room_package = "meeting-room";

// False: the text is none of these.
bool tell_user_data(const Line& line, std::string_view package, const std::string& xml);

}  // namespace zan::sip
