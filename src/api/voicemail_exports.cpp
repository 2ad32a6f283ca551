// The visual voice mailbox: its list, and the keys that steer what is played.

#include "calls/dtmf.h"
#include "calls/find_call.h"
#include "calls/outgoing/call_setup.h"
#include "service/client_work.h"
#include "voicemail/voicemail.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_VVM_query(const call_s_vvm_query_msg* query) { return run_later<voicemail::list>(query); }
uint32_t zan_call_VVM_delete(const call_s_vvm_del_msg* del) { return run_later<voicemail::remove>(del); }
uint32_t zan_call_VVM_forward(const call_s_vvm_fwd_msg* fwd) { return run_later<voicemail::forward>(fwd); }

// Listening is a normal audio call to the given number. The functions below steer it by keys, so
// they need the number of this call.
uint32_t zan_call_VVM_listen(uint32_t callid, const char* callee_number) {
    // A missing number gives the message error, not the parameter error.
    if (!callee_number) return CALL_E_ERR_MESSAGE_ERROR;
    return run<services::start_call_for_client>(callid, CallType::audio, callee_number, CallAim::normal);
}

// The mailbox understands keys.
constexpr uint32_t key_rewind = 1, key_pause = 2, key_fast_forward = 3;

// Nothing here remembers whether the message is paused: key 2 is sent each time, and the mailbox
// decides what it means.
uint32_t zan_call_VVM_pausal(uint32_t callid) { return run<for_call<send_dtmf>>(callid, key_pause); }
uint32_t zan_call_VVM_fast_forward(uint32_t callid) { return run<for_call<send_dtmf>>(callid, key_fast_forward); }
uint32_t zan_call_VVM_rewind(uint32_t callid) { return run<for_call<send_dtmf>>(callid, key_rewind); }
