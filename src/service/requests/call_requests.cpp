// A client sets how calls send.
#include "calls/find_call.h"
#include "calls/media/engine.h"
#include "calls/outgoing/special_calls.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void get_data_frame_size_limit(Request& request) {
    // Zero stands for no limit and travels as the body of the reply, not as one of its numbers.
    constexpr uint32_t no_limit = 0;
    request.reply_record(0, no_limit);
}

// answer<> takes the arguments from the request by the function's parameter types, so changing a
// signature here changes what clients have to send.
constexpr RequestRow rows[] = {
    {CALL_E_MSG_GET_DATA_MAX_FRAME_SIZE, get_data_frame_size_limit},
    {CALL_E_MSG_MEDIA_DELAY_PKTMODE, answer<set_delayed_packet_mode>},
    {CALL_E_MSG_MEDIA_REDEC_MODE, answer<set_repeated_decoding>},
    {CALL_E_MSG_MEDIA_H263PLUS_ENC_FMT, answer<set_h263_plus_presentation>},
    {CALL_E_MSG_START_CALL_BACK, answer<for_call<services::call_back>>},
};

}  // namespace

constinit const std::span<const RequestRow> call_requests(rows);

}  // namespace zan
