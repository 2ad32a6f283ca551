// A window of the client, as commands for pictures describe it.
#pragma once

#include "json/cmd/command_rows.h"
#include "zan_call/video.h"

namespace zan {

constexpr auto window_members(const char* type, As index) {
    using Window = call_s_videownd_info;
    Member index_member = MEMBER("index", Window, index);
    index_member.as = index;
    return std::array{
        MEMBER(type, Window, videowndtype),         MEMBER("coordinate", Window, coordinate),
        MEMBER("render", Window, render),           index_member,
        MEMBER("sessionid", Window, sessionid),     MEMBER("refcount", Window, refcount),
        MEMBER("displaytype", Window, displaytype), MEMBER("startimage", Window, startimage),
    };
}
inline constexpr auto window = window_members("videowndtype", As::uint32);

using Window = R<"call_s_videownd_info", call_s_videownd_info, window>;

}  // namespace zan
