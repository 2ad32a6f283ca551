// The visual voice mailbox: its list, and the keys that steer what is played.

#include "api/request_frame.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_VVM_query(const call_s_vvm_query_msg* query) {
    return post(CALL_E_MSG_VVM_DOWNLOAD_MESSAGE, {}, query);
}

uint32_t zan_call_VVM_delete(const call_s_vvm_del_msg* del) { return post(CALL_E_MSG_VVM_DELETE_MESSAGE, {}, del); }
uint32_t zan_call_VVM_forward(const call_s_vvm_fwd_msg* fwd) { return post(CALL_E_MSG_VVM_FORWARD_MESSAGE, {}, fwd); }

uint32_t zan_call_VVM_listen(uint32_t callid, const char* callee_number) {
    return ask(CALL_E_MSG_VVM_LISTEN_MESSAGE, {callid}, {callee_number, CALL_E_ERR_MESSAGE_ERROR});
}

uint32_t zan_call_VVM_pausal(uint32_t callid) { return ask(CALL_E_MSG_VVM_PLAY_PAUSAL, {callid}); }
uint32_t zan_call_VVM_fast_forward(uint32_t callid) { return ask(CALL_E_MSG_VVM_FASTFORWARD, {callid}); }
uint32_t zan_call_VVM_rewind(uint32_t callid) { return ask(CALL_E_MSG_VVM_REWIND, {callid}); }
