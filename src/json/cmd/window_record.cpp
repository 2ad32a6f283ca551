#include "json/cmd/window_record.h"

#include "json/base/record_members.h"

namespace zan {

namespace {

constexpr Member members[] = {
    MEMBER("render", call_s_videownd_info, render),           MEMBER("index", call_s_videownd_info, index),
    MEMBER("sessionid", call_s_videownd_info, sessionid),     MEMBER("refcount", call_s_videownd_info, refcount),
    MEMBER("displaytype", call_s_videownd_info, displaytype), MEMBER("startimage", call_s_videownd_info, startimage),
};

}  // namespace

call_s_videownd_info read_window(const Json::Value& record, const char* type_key) {
    call_s_videownd_info window{};
    window.videowndtype = record[type_key].asUInt();
    Json::ArrayIndex place = 0;
    for (uint32_t& coordinate : window.coordinate)
        coordinate = static_cast<uint32_t>(record["coordinate"][place++].asInt());
    read_members(record, members, &window);
    return window;
}

}  // namespace zan
