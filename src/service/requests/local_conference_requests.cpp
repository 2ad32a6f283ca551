// A client joins its own calls into a conference.
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "service/requests/request_rows.h"
#include "zan_call/conferences.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void get_state(Request& request) {
    // Zeroed, because the record is sent even when the question fails: the client then gets a body
    // of the usual size beside the error.
    call_s_confer_local_info info{};
    const uint32_t result = get_local_conference_info(&info);
    request.reply_record(result, info);
}

// for_call<> stands where an operation concerns a single call, which is looked up for it. Holding,
// resuming and ending take the conference as a whole, so their functions are called directly.
constexpr RequestRow rows[] = {
    {CALL_E_MSG_CREATE_LOCAL_CONF, answer<for_call<create_local_conference>>},
    {CALL_E_MSG_GET_LOCAL_CONF_STATE, get_state},
    {CALL_E_MSG_JOIN_LOCAL_CONF, answer<for_call<join_local_conference>>},
    {CALL_E_MSG_DROP_LOCAL_CONFREE, answer<for_call<drop_local_conferee>>},
    {CALL_E_MSG_MUTE_LOCAL_CONFREE, answer<for_call<mute_local_conferee>>},
    {CALL_E_MSG_UNMUTE_LOCAL_CONFREE, answer<for_call<unmute_local_conferee>>},
    {CALL_E_MSG_HOLD_LOCAL_CONF, answer<hold_local_conference>},
    {CALL_E_MSG_UNHOLD_LOCAL_CONF, answer<unhold_local_conference>},
    {CALL_E_MSG_END_LOCAL_CONF, answer<end_local_conference>},
    {CALL_E_MSG_MUTE_LOCAL_SELF, answer<for_call<mute_self_in_local_conference>>},
    {CALL_E_MSG_UNMUTE_LOCAL_SELF, answer<for_call<unmute_self_in_local_conference>>},
};

}  // namespace

constinit const std::span<const RequestRow> local_conference_requests(rows);

}  // namespace zan
