// A client enters a server's conference with a call, and sets how calls send.
#include "calls/conference/call_conference_data.h"
#include "calls/find_call.h"
#include "calls/media/engine.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/special_calls.h"
#include "calls/transfer/transfer_call.h"
#include "common/log.h"
#include "common/text.h"
#include "service/requests/request_rows.h"
#include "zan_call/conferences.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void join_conference(Request& request) {
    const auto* conference = request.record<CALL_S_CONF_PARAM>();
    const uint32_t result =
        conference ? for_call<set_conference_parameters>(request.p1(), conference) : uint32_t{CALL_E_ERR_PARAM_ERROR};
    if (result) {
        LOG_ERROR("Call Service Set Conference param Error");
        request.reply(result);
        return;
    }
    const std::string number(text_of(conference->access_number));
    request.reply(services::start_call_for_client(request.p1(), request.p2(), number.c_str(), ServiceAim::ordinary));
}

void get_data_frame_size_limit(Request& request) {
    constexpr uint32_t no_limit = 0;
    request.reply_record(0, no_limit);
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_GET_DATA_MAX_FRAME_SIZE, get_data_frame_size_limit},
    {CALL_E_MSG_MEDIA_DELAY_PKTMODE, answer<set_delayed_packet_mode>},
    {CALL_E_MSG_MEDIA_REDEC_MODE, answer<set_repeated_decoding>},
    {CALL_E_MSG_MEDIA_H263PLUS_ENC_FMT, answer<set_h263_plus_presentation>},
    {CALL_E_MSG_ATTENDCONF_BY_ONEKEY, answer<for_call<services::enter_conference_by_one_key>>},
    {CALL_E_MSG_ATTENDCONF_BY_ONEKEY_EX, join_conference},
    {CALL_E_MSG_SERVERCONF_TRANSFERTOCONF_EX, answer<for_call<transfer_call_to_conference>>},
    {CALL_E_MSG_START_CALL_BACK, answer<for_call<services::call_back>>},
};

}  // namespace

constinit const std::span<const RequestRow> call_requests(rows);

}  // namespace zan
