// Answering, ending, holding and transferring calls, and what is sent within them.

#include "api/request_frame.h"
#include "zan_call/calls.h"

using namespace zan;

constexpr uint32_t ended_by_the_user = 7;

uint32_t zan_call_alerting_call(uint32_t callid) { return ask(CALL_E_MSG_ALERTING_CALL, {callid}); }

uint32_t zan_call_accept_call(uint32_t callid, uint32_t is_video) {
    return reported(zan_call_accept_call_with_lineid(callid, 0, is_video));
}

uint32_t zan_call_accept_call_with_lineid(uint32_t callid, uint32_t lineid, uint32_t is_video) {
    return ask(CALL_E_MSG_ACCEPT_CALL, {callid, lineid, is_video});
}

uint32_t zan_call_answer_intercom_call(uint32_t callid) { return ask(CALL_E_MSG_PICKUP_INTERCOM_CALL, {callid}); }

uint32_t zan_call_end_call(uint32_t callid) {
    return reported(zan_call_end_call_with_cause(callid, ended_by_the_user));
}

uint32_t zan_call_end_call_with_cause(uint32_t callid, uint32_t cause) {
    return post(CALL_E_MSG_END_CALL, {callid, cause});
}

uint32_t zan_call_set_end_call_reason(uint32_t callid, uint32_t reason, uint32_t value) {
    return ask(CALL_E_MSG_END_CALL_REASON, {callid, reason, value});
}

uint32_t zan_call_end_allcall() { return ask(CALL_E_MSG_END_ALL_CALL); }

uint32_t zan_call_hold_call(uint32_t callid) { return reported(ask(CALL_E_MSG_HOLD_CALL, {callid})); }
uint32_t zan_call_unhold_call(uint32_t callid) { return reported(ask(CALL_E_MSG_UNHOLD_CALL, {callid})); }
uint32_t zan_call_private_hold_call(uint32_t callid) { return ask(CALL_E_MSG_PRIVATE_HOLD_CALL, {callid}); }

uint32_t zan_call_pnotification_holdcall(uint32_t callid) { return ask(CALL_E_MSG_PNOTIFICATIONHOLD_CALL, {callid}); }

uint32_t zan_call_pnotification_unholdcall(uint32_t callid) {
    return ask(CALL_E_MSG_PNOTIFICATIONUNHOLD_CALL, {callid});
}

uint32_t zan_call_reinvite(uint32_t callid) { return post(CALL_E_MSG_REINVITE_CALL, {callid}); }

uint32_t zan_call_blind_transfer(uint32_t callid, const char* transto_number) {
    return ask(CALL_E_MSG_BLD_TRANSFER, {callid}, transto_number);
}

uint32_t zan_call_consult_transfer(uint32_t callid, uint32_t transto_callid) {
    return ask(CALL_E_MSG_ATD_TRANSFER, {callid, transto_callid});
}

uint32_t zan_call_divert_call(uint32_t callid, const char* divert_number) {
    return post(CALL_E_MSG_DIVERT_CALL, {callid}, divert_number);
}

uint32_t zan_call_onekey_transferto_VM(uint32_t callid, const char* vm_number, uint32_t is_picked) {
    return ask(is_picked == 1 ? CALL_E_MSG_CALL_ONEKEY_TO_WM_ON_CALL : CALL_E_MSG_CALL_ONEKEY_TO_WM_ON_RINGING,
               {callid}, {vm_number, 1});
}

uint32_t zan_call_mobile_extend_call(uint32_t callid, const char* mobile_number) {
    return ask(CALL_E_MSG_MOBILE_EXTEND, {callid}, mobile_number);
}

uint32_t zan_call_send_DTMF(uint32_t callid, uint32_t tone) { return ask(CALL_E_MSG_SEND_DTMF, {callid, tone}); }

uint32_t zan_call_play_signaltone(uint32_t callid, uint32_t tone) {
    return ask(CALL_E_MSG_PLAY_SIGNAL_TONE, {callid, tone});
}

uint32_t zan_call_stop_signaltone(uint32_t callid) { return ask(CALL_E_MSG_STOP_TONE, {callid}); }

uint32_t zan_call_ctd_destroy_call(uint32_t callid) { return ask(CALL_E_MSG_CTD_DESTROY_CALL, {callid}); }
