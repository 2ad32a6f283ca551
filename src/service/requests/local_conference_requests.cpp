// A client joins its own calls into a conference.
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "service/requests/request_rows.h"
#include "zan_call/conferences.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void get_state(Request& request) {
    call_s_confer_local_info info{};
    const uint32_t result = CallBasicGetLocalConfInfo(&info);
    request.reply_record(result, info);
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_CREATE_LOCAL_CONF, answer<for_call<CallServiceCreateLocalConf>>},
    {CALL_E_MSG_GET_LOCAL_CONF_STATE, get_state},
    {CALL_E_MSG_JOIN_LOCAL_CONF, answer<for_call<CallServiceJoinLocalConf>>},
    {CALL_E_MSG_DROP_LOCAL_CONFREE, answer<for_call<CallServiceDropLocalConferee>>},
    {CALL_E_MSG_MUTE_LOCAL_CONFREE, answer<for_call<CallBasicMuteLocalConferee>>},
    {CALL_E_MSG_UNMUTE_LOCAL_CONFREE, answer<for_call<CallBasicUnMuteLocalConferee>>},
    {CALL_E_MSG_HOLD_LOCAL_CONF, answer<CallServiceHoldLocalConf>},
    {CALL_E_MSG_UNHOLD_LOCAL_CONF, answer<CallServiceUnHoldLocalConf>},
    {CALL_E_MSG_END_LOCAL_CONF, answer<CallServiceEndLocalConf>},
    {CALL_E_MSG_MUTE_LOCAL_SELF, answer<for_call<CallBasicMuteLocalSelf>>},
    {CALL_E_MSG_UNMUTE_LOCAL_SELF, answer<for_call<CallBasicUnMuteLocalSelf>>},
};

}  // namespace

constinit const std::span<const RequestRow> local_conference_requests(rows);

}  // namespace zan
