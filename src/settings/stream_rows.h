// What the settings of the main video and of the presentation have in common.
#pragma once

#include "adapters/media/media_adapter.h"
#include "common/result.h"
#include "config/install_tables.h"
#include "settings/rows.h"

namespace zan {

// Writes the picture codecs, tables and ports of one video stream. The stream or kind is a
// template argument or a plain number, so the main video and the presentation share one body.
// set_picture_codecs changes the account's stored region, while set_table and use_video_ports hand
// the value on to a function that installs it.
template <auto Stream>
Result set_picture_codecs(uint32_t account, const void* value) {
    MediaSettings* media = region<MediaSettings>(account);
    if (!media) return CALL_E_ERR_PARAM_ERROR;
    VideoStreamSettings& stream = media->*Stream;
    choose_picture_codecs(stream.codecs, static_cast<const char*>(value));
    stream.codecs_chosen_by_client = true;
    return 0;
}

template <typename Table, typename Kind>
Table table_of(Result (*)(uint32_t, const Table&, Kind));

// The record type is read off Install's own signature through table_of, which needs no body
// because it stands only inside decltype. The cast thus follows the function that is installed.
template <auto Install, auto kind>
Result set_table(uint32_t account, const void* value) {
    return Install(account, *static_cast<const decltype(table_of(Install))*>(value), kind);
}

inline Result use_video_ports(const CALL_S_CFG_PORT_RANGE* range, uint32_t presentation) {
    return engine::set_video_ports(range->min_port & 0xFFFF, range->max_port, presentation);
}

}  // namespace zan
