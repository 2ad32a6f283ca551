// A call gets its id before anybody is called, so that the client can tell whose events arrive.

#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/ending/end_many.h"
#include "calls/find_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/room_for_calls.h"
#include "calls/stages.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"

namespace zan {

// create_call_id only warns about an account of no_id; whether such a call goes on is settled by
// the lookup here. The line is written after both checks, so a refused call keeps the line it had.
static Result set_line(Call& call, uint32_t line, uint32_t shared_line) {
    if (!config::sip_account(call.account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", call.account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    if (shared_line > 1) return CALL_E_ERR_PARAM_ERROR;
    call.line.id = line;
    call.line.is_shared = shared_line;
    return 0;
}

// With several users there is one call at a time, and some telephone systems let a client place no second one.
Result refuse_second_call(uint32_t account, uint32_t call_id) {
    // An account that is a desk phone escapes the limit of its telephone system, but not the one
    // for several users below.
    const bool has_one_call = config::telephone_system(account).has_one_call && !config::is_desk_phone(account);
    if (!has_one_call && !config::has_several_users()) return 0;
    // Idle calls don't count, so a call that was created but not started blocks nobody. start_call
    // passes the id of its own call for the same reason: a call must not stand in its own way.
    if (!first_call([=](const Call& call) { return call.id != call_id && call.state != CallState::idle; })) return 0;
    LOG_ERROR("norlay uc is not support muti line call");
    return CALL_E_ERR_SERVICE_FULL;
}

FoundCall services::create_call(uint32_t account, uint32_t shared_line, uint32_t line) {
    if (const uint32_t refused = refuse_second_call(account)) return {nullptr, refused};
    // With all places taken, one ringing call is given up for the new one; the limit is reported
    // only if none could be ended.
    if (has_all_calls() && !end_a_ringing_call()) return {nullptr, CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT};
    return create_call_id(account, shared_line, line);
}

FoundCall services::create_call_id(uint32_t account, uint32_t shared_line, uint32_t line, const WantedCall* wanted) {
    const auto refuse = [](uint32_t error) { return FoundCall{nullptr, error}; };
    if (shared_line > 1) {
        LOG_ERROR("Create callid param Invalid, line type: %d", shared_line);
        return refuse(CALL_E_ERR_PARAM_ERROR);
    }
    if (account == no_id) {
        LOG_WARNING("INAILID SipAccountID(-1)!!!!!!");
    } else if (!config::sip_account(account)) {
        LOG_ERROR("can not find the SIP Account(%u) Error=0x%x", account, CALL_E_ERR_SIPID_NOEXIST);
        return refuse(CALL_E_ERR_SIPID_NOEXIST);
    }
    CallType type = wanted ? wanted->type : CallType::unknown;
    // Lack of room doesn't refuse the call here, it only makes it an audio call. start_call asks
    // the same question later and does return the refusal.
    if (wanted && refuse_without_room(account, &type)) type = CallType::audio;

    make_room_for_call();
    // The outcome may be ignored: if no place came free, open_another_call fails and its error
    // goes to the caller.
    if (has_all_calls()) end_a_ringing_call();
    const FoundCall call = open_another_call(account);
    if (!call) {
        LOG_ERROR("Create Basic Call ID Error=0x%x", call.error);
        return call;
    }
    // The call exists by now, so a refused line has to end it, or it would go on taking up a
    // place. The caller gets the reason of the refusal, not the result of the ending.
    if (const uint32_t result = set_line(*call, line, shared_line)) {
        LOG_ERROR("Set SipAccount Error=0x%x", result);
        logged(end_call(*call));
        return refuse(result);
    }
    if (wanted) {
        call->type = type;
        call->protocol = wanted->protocol.value_or(config::preferred_protocol(account));
        // Only a caller who named no protocol leaves the choice open; connect() reads this flag
        // when the first protocol fails.
        call->auto_re_call = !wanted->protocol;
    }
    // Runs last, when line, type and protocol are set. Its result doesn't change what is returned.
    logged(run_stage(*call, CallStage::created));
    return call;
}

}  // namespace zan
