/*
 * Sends a ringing call on to another number, and tells whether a number is the telephone's own.
 * The user's request and the forwarding settings both end in divert_call, which runs the divert
 * stage; the row at the end puts divert_incoming_call, the request to the signalling, into that
 * stage. Once the stage has succeeded the call is ended through on_ended, so whoever held a
 * reference to it has to look it up again by its id.
 */
#include "calls/incoming/divert_call.h"

#include <arpa/inet.h>
#include <cstring>

#include "accounts/account_rights.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

// Compares the bytes of the address, not its text, so "::1" and "0:0:0:0:0:0:0:1" count as the
// same. Text that is neither an IPv4 nor an IPv6 address gives false.
bool is_own_address(const char* text) {
    LocalAddress own;
    get_local_address(main_account, &own);
    in_addr v4;
    if (inet_pton(AF_INET, text, &v4) == 1) return own.has_ipv4 && own.ipv4 == v4.s_addr;
    in6_addr v6;
    return inet_pton(AF_INET6, text, &v6) == 1 && own.has_ipv6 && !memcmp(own.ipv6, v6.s6_addr, sizeof v6.s6_addr);
}

}  // namespace

Result divert_call(Call& call, const char* number, DivertReason why) {
    if (!number || !*number) {
        LOG_ERROR("Invalid param, pszDivertNumber %s !", number ? "len is 0" : "NULL");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t call_id = call.id;
    if (call.state != CallState::incoming) return refuse_in_state(call);
    call.end.by_peer = true;
    const DivertParameters parameters{number, why};
    if (const uint32_t result = run_stage(call, CallStage::divert, &parameters)) {
        LOG_ERROR("Divert Call Failed Error=0x%x!", result);
        return result;
    }
    const CallEndInfo diverted{};
    const uint32_t result = for_call<on_ended>(call_id, diverted);
    if (result) LOG_WARNING("CallBasicOnEndCall Error=%#x!", result);
    return result;
}

static Result divert_incoming_call(Call& call, const DivertParameters& parameters) {
    const uint32_t result =
        signalling::divert_connection(call.connection, call.protocol, parameters.number, parameters.why);
    if (result) LOG_ERROR("Divert Call Failed Error=0x%x!", result);
    return result;
}

// False lets the call go on as if nothing were set: there is no target, or the diversion failed
// while the call may still ring here. Only for unanswered does a failure end the call as well, and
// then the answer is true.
bool forward_locally(Call& call, DivertReason when) {
    if (const auto& system = config::telephone_system(call.account); system.refuses_redirection) {
        LOG_WARNING("the %u env dont support sip resp 302", system.number);
        return false;
    }
    const uint32_t call_id = call.id;
    const std::string target = local_forward_target(call.account, when);
    if (target.empty()) return false;
    // A target for busy counts only while another call keeps the user busy; this call's own id is
    // passed so that it isn't the one found.
    if (when == DivertReason::busy && !another_call_is_busy(call_id)) return false;

    const uint32_t result = divert_call(call, target.c_str(), when);
    if (!result) return true;
    LOG_ERROR("local forward call error lRet=0x%x", result);
    if (when != DivertReason::unanswered) return false;
    // Nobody has answered in all that time, and nobody else takes the call.
    if (Call* unanswered = find_call(call_id)) {
        unanswered->end.timed_out = true;
        logged(for_call<end_call>(call_id));
    }
    return true;
}

bool is_own_number(const char* number, Protocol protocol) {
    if (!number) {
        LOG_ERROR("Null pointer");
        return false;
    }
    if (is_own_address(number)) {
        LOG_INFO("the number is local addr");
        return true;
    }
    if (protocol == Protocol::sip) {
        SipAccountRecord account{};
        if (!config::get_sip_account_record(main_account, &account) && !strcmp(number, account.auth.number))
            return true;
    }
    // An empty number is left out here, or it would equal that of an H.323 account that has no
    // number set.
    if (protocol == Protocol::h323 && *number) {
        H323AccountRecord account{};
        if (!config::get_h323_account_record(main_account, &account) && !strcmp(number, account.auth.number))
            return true;
    }
    return false;
}

Result services::divert(Call& call, const char* number) {
    constexpr size_t longest = 32;
    // 32 characters pass and 33 are refused. Null is tested first because a string_view can't be
    // made from it; an empty number gets through here and is refused in divert_call.
    if (!number || std::string_view(number).size() > longest) {
        LOG_ERROR("Invalid param, pszNumber %s !", number ? "too long" : "NULL");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return divert_call(call, number, DivertReason::by_user);
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::divert, always, in_stage<divert_incoming_call>, stop},
};

constinit const StageTable diverting_stages = rows;

}  // namespace zan
