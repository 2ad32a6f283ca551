// Single switches of the media engine that settings, requests and the signalling change while the service runs.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/engine.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/video_policy_tables.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

// The two streams are configured one after the other, each with a record of its own. Only the
// result of the presentation is returned; a refusal for the main picture shows in the log alone.
Result set_packet_mode(uint32_t mode) {
    media::Config main;
    main.video.packet_mode = mode;
    logged("packet mode of the video", media::configure(&main));
    media::Config presentation;
    presentation.presentation.packet_mode = mode;
    return logged("packet mode of the presentation", media::configure(&presentation));
}

// The first row that fits decides, so narrow rows have to stand before wide ones. No table, no
// fitting row and a mode of 4 all give 0.
uint32_t multi_slice_mode_of(const Call& call) {
    constexpr uint32_t not_known = 4;
    const RemoteParty& peer = call.remote;
    const MultisliceRows* rows = multislice_table(call.account);
    if (!rows) return 0;
    for (const CALL_S_CFG_MULTISLICE_ROW& row : *rows) {
        if (static_cast<uint32_t>(row.protocol_type) != as_number(call.protocol)) continue;
        // A part of the name is enough: a row for "TE" fits the product "TE40". A row with an
        // empty product fits every product.
        if (peer.product.find(text_of(row.product_id)) == std::string::npos) continue;
        // A far end that hasn't told its version passes this test, so the product alone decides.
        if (!peer.version.empty() && peer.version.find(text_of(row.version_id)) == std::string::npos) continue;
        return row.multi_mode == not_known ? 0 : row.multi_mode;
    }
    return 0;
}

}  // namespace zan
