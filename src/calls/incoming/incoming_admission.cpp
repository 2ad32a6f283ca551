/*
 * Decides whether an incoming call may ring, and fills in the shared line of a secretary's
 * telephone. Admission goes from the checks that concern calls answered by themselves to those for
 * ordinary calls between persons, and the first one that objects ends it. Any result but 0 means
 * that the call doesn't ring here, also when it has been diverted and its record may be gone.
 */
#include "calls/incoming/incoming_admission.h"

#include "accounts/account_rights.h"
#include "calls/call_info.h"
#include "calls/call_table.h"
#include "calls/far_end.h"
#include "calls/incoming/divert_call.h"
#include "common/log.h"
#include "common/service_right.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/calls.h"
#include "zan_call/calls.h"
#include "zan_call/errors.h"

namespace zan {

void tell_call_rejected(const ConnectionInfo& info, uint32_t cause) {
    CALL_S_CALL_INFO refused = info_of(info);
    refused.stCallStateInfo.ulCause = cause;
    tell(events::local_end_call_result, refused);
}

Result admit_incoming_call(Call& call, const ConnectionInfo& info) {
    // While somebody calls for help nobody gets through to him by himself.
    const bool is_answered_by_itself = info.uri_type != UriType::person || info.auto_answer;
    if (is_answered_by_itself && !info.is_replacing && emergency_call()) return 1;
    // Announcements, intercom and replacing calls ring whatever else goes on.
    if (info.uri_type != UriType::person || info.is_replacing) return 0;

    const uint32_t account = call.account;
    const bool call_waiting = call_waiting_right_is_on(account);
    // Forwarding comes before the busy check, so a busy user's call can still reach its target.
    // The target for busy is tried only where the call waiting right is on; without it a busy
    // user's call is refused below.
    if (forward_locally(call, DivertReason::always)) return 1;
    if (call_waiting && forward_locally(call, DivertReason::busy)) return 1;

    // Strangers ring one after the other, or they could take every place and port that there is.
    if (call.from_stranger && another_stranger_rings(call.id)) return 1;

    const bool remote_control = remote_control_call_exists();
    const bool busy = another_call_is_busy(call.id);
    // With another call busy and call waiting on, the call rings; with call waiting off it is
    // refused. A remote control call refuses it in both cases.
    if (remote_control || (busy && !call_waiting)) {
        LOG_INFO("bBusy:[%u], bHaveCallWait:[%u], bHaveRmtCtrlCall:[%u], uritype:[%u]", busy, call_waiting,
                 remote_control, as_number(info.uri_type));
        return 1;
    }
    return 0;
}

Result take_secretary_line(uint32_t account, Call& call) {
    if (!config::sip_account(account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    if (!config::telephone_system(account).has_secretary_lines) return 0;
    for (const ServiceRight right : {ServiceRight::secretary, ServiceRight::secretary_station}) {
        call_s_service_info service{};
        // A right that can't be read, isn't granted or isn't registered is passed over. The first
        // one that holds ends the search, and having none is no error.
        if (get_service_right(account, right, &service) || !service.right || !service.registered) continue;
        call.line.is_shared = true;
        call.line.id = call.line.boss_line = 1;
        break;
    }
    return 0;
}

}  // namespace zan
