// The conference of three that this machine mixes itself.

#include "api/request_frame.h"
#include "zan_call/conferences.h"

using namespace zan;

uint32_t zan_call_localconf_create(uint32_t callid) { return ask(CALL_E_MSG_CREATE_LOCAL_CONF, {callid}); }
uint32_t zan_call_localconf_join(uint32_t callid) { return ask(CALL_E_MSG_JOIN_LOCAL_CONF, {callid}); }
uint32_t zan_call_localconf_drop_conferee(uint32_t callid) { return ask(CALL_E_MSG_DROP_LOCAL_CONFREE, {callid}); }
uint32_t zan_call_localconf_mute_conferee(uint32_t callid) { return ask(CALL_E_MSG_MUTE_LOCAL_CONFREE, {callid}); }
uint32_t zan_call_localconf_unmute_conferee(uint32_t callid) { return ask(CALL_E_MSG_UNMUTE_LOCAL_CONFREE, {callid}); }
uint32_t zan_call_localconf_mute_self(uint32_t callid) { return ask(CALL_E_MSG_MUTE_LOCAL_SELF, {callid}); }
uint32_t zan_call_localconf_unmute_self(uint32_t callid) { return ask(CALL_E_MSG_UNMUTE_LOCAL_SELF, {callid}); }
uint32_t zan_call_localconf_hold() { return ask(CALL_E_MSG_HOLD_LOCAL_CONF); }
uint32_t zan_call_localconf_unhold() { return ask(CALL_E_MSG_UNHOLD_LOCAL_CONF); }
uint32_t zan_call_localconf_end() { return ask(CALL_E_MSG_END_LOCAL_CONF); }

uint32_t zan_call_localconf_get_conferstate(call_s_confer_local_info* info) {
    return ask_for(info, CALL_E_MSG_GET_LOCAL_CONF_STATE);
}
