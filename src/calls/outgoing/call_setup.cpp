#include "calls/outgoing/call_setup.h"

#include <algorithm>

#include "absent/linkage.h"
#include "calls/call_table.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/ending/hang_up.h"
#include "calls/find_call.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace service_rows;

constexpr uint32_t most_digits = 255;

Result set_line(Call& call, uint32_t line, uint32_t shared_line) {
    if (!config::sip_account(call.account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", call.account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    if (shared_line > 1) return CALL_E_ERR_PARAM_ERROR;
    call.line.id = line;
    call.line.is_shared = shared_line;
    return 0;
}

std::string without_hyphens(std::string number) {
    const auto domain = std::ranges::find(number, '@');
    number.erase(std::remove(number.begin(), domain, '-'), domain);
    return number;
}

Result refuse_call_state(const Call& call) {
    if (call.state == CALL_E_CALL_STATE_IDLE) return 0;
    LOG_ERROR("Call State(%d) Error!", call.state);
    return CALL_E_ERR_CALL_STATE_ERROR;
}

Result find_aim(Call& call, const std::string& number, ServiceAim asked, uint32_t* aim) {
    *aim = aim_of_call(call, number.c_str(), asked);
    if (*aim == aim_ip_address && !config::ip_calls_enabled(0)) {
        LOG_ERROR("not support ip call!!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    uint32_t account = 0;
    // An emergency call leaves by any account that is registered.
    if (*aim == aim_emergency && config::select_emergency_account(0, &account) == 0 && config::sip_account(account))
        call.account = account;
    return 0;
}

Result place_call(const ServiceTarget& target) { return for_call<start_call>(target.main_call); }

void drop_main_call(const ServiceTarget& target, uint32_t) { hang_up_later(target.main_call); }

void all_held_for_new_call(CallService& service, uint32_t call_id) {
    all_others_held(service, call_id);
    set_local_conference_state(CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
}

constexpr ServiceRow new_call_rows[] = {
    {CALL_E_EVT_CALL_OUTGOING, Party::main_call, end_service},
    {CALL_E_EVT_CALL_CONNECTED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_held_for_new_call},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

}  // namespace

constinit const ServiceKind calling{
    .number = 0, .first = &all_others, .step = place_call, .give_up = drop_main_call, .rows = new_call_rows};

FoundCall services::create_call(uint32_t account, uint32_t shared_line, uint32_t line, CallAttributes* attributes) {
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
    if (config::network_of(account) == 8 && config::product_type(account) != 0 && !all_calls_free()) {
        LOG_ERROR("norlay uc is not support muti line call");
        return refuse(CALL_E_ERR_SERVICE_FULL);
    }
    if (attributes)
        if (const uint32_t refused = refuse_without_room(account, &attributes->call_type)) return refuse(refused);

    make_room_for_call();
    const FoundCall call = zan::create_call(account);
    if (!call) {
        LOG_ERROR("Create Basic Call ID Error=0x%x", call.error);
        return call;
    }
    const uint32_t call_id = call->id;
    end_answered_incoming_calls();
    if (!find_call(call_id)) return refuse(CALL_E_ERR_CALLID_NOEXIT_ERROR);
    if (const uint32_t result = set_line(*call, line, shared_line)) {
        LOG_ERROR("Set SipAccount Error=0x%x", result);
        logged(end_call(*call));
        return refuse(result);
    }
    logged(set_attributes(*call, attributes));
    constexpr uint32_t call_created = 1;
    tell_paired_phone(call_id, call_created, nullptr, nullptr);
    return call;
}

Result services::start_call(Call& call, uint32_t call_type, const char* number, ServiceAim asked) {
    const uint32_t call_id = call.id;
    if (call_type >= CALL_E_CALL_TYPE_BUTT || !number) {
        LOG_ERROR("Param(id=0x%x) Error!", call_id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::string dialled = number;
    if (dialled.empty() || dialled.size() > most_digits) {
        LOG_ERROR("TelNumber Length Error,len=%zu!", dialled.size());
        return CALL_E_ERR_PARAM_ERROR;
    }
    char masked[256] = "";
    LOG_INFO("Start call Begin callid[0x%x],number[%s],aim[%d] enCallType[%d]!", call_id,
             sip::masked_number(number, masked, sizeof(masked)), static_cast<int>(asked), call_type);
    const bool filter_hyphens = config::strips_hyphens(0) != 0;
    if (filter_hyphens) dialled = without_hyphens(std::move(dialled));
    if (dialled.empty()) return CALL_E_ERR_PARAM_ERROR;

    if (call.state == CALL_E_CALL_STATE_OUT) return 0;
    if (const uint32_t refused = refuse_call_state(call)) return refused;
    uint32_t registration = 0;
    if (const uint32_t result = get_registration_state(0, call.protocol, &registration)) {
        LOG_ERROR("Get Register State Error=0x%x", result);
        return result;
    }
    call.service.strip_hyphens = filter_hyphens && registration == registered;
    if (const uint32_t refused = refuse_number(0, call.protocol, dialled.c_str())) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;

    end_idle_calls_except(call_id);
    if (asked != ServiceAim::beside_other_calls) end_outgoing_calls();
    uint32_t aim = 0;
    if (const uint32_t refused = find_aim(call, dialled, asked, &aim)) return refused;
    if (aim != aim_emergency && !call.emergency && call.is_conversation())
        if (const uint32_t refused = refuse_without_room(call.account, &call_type)) return refused;
    if (const uint32_t result = remember_callee(call, call_type, aim, dialled.c_str())) {
        LOG_ERROR("Save Error!ret[%d]Aim[%d]", result, aim);
        return result;
    }
    return run_service(calling, {.main_call = call_id, .holds_nobody = !call.needs_hold});
}

}  // namespace zan
