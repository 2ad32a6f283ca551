// What an exchange does for a line: do not disturb, absence, forwarding, barring, hunt groups.

#include "api/request_frame.h"
#include "common/log.h"
#include "common/text.h"
#include "events/client_names.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_set_DND_for_account(uint32_t accountid) { return ask(CALL_E_MSG_SET_DND_ON, {accountid}); }
uint32_t zan_call_cancel_DND_for_account(uint32_t accountid) { return ask(CALL_E_MSG_SET_DND_OFF, {accountid}); }
uint32_t zan_call_set_all_account_DND_on() { return ask(CALL_E_MSG_SET_DND_ALL_ON); }
uint32_t zan_call_set_all_account_DND_off() { return ask(CALL_E_MSG_SET_DND_ALL_OFF); }

uint32_t zan_call_switch_DND_type(uint32_t dnd_type, uint32_t local_dnd_type) {
    return post(CALL_E_MSG_SWITH_DND_TYPE, {dnd_type, local_dnd_type});
}

uint32_t zan_call_set_absent_for_account(uint32_t accountid) { return ask(CALL_E_MSG_SET_ABSENT_ON, {accountid}); }
uint32_t zan_call_cancel_absent_for_account(uint32_t accountid) { return ask(CALL_E_MSG_SET_ABSENT_OFF, {accountid}); }
uint32_t zan_call_set_all_account_absent_on() { return ask(CALL_E_MSG_SET_ABSENT_ALL_ON); }
uint32_t zan_call_set_all_account_absent_off() { return ask(CALL_E_MSG_SET_ABSENT_ALL_OFF); }
uint32_t zan_call_set_alertsilence_on(uint32_t accountid) { return post(CALL_E_MSG_SET_ALERT_SILENCE_ON, {accountid}); }

uint32_t zan_call_set_alertsilence_off(uint32_t accountid) {
    return post(CALL_E_MSG_SET_ALERT_SILENCE_OFF, {accountid});
}

uint32_t zan_call_set_privacy_on(uint32_t accountid) { return post(CALL_E_MSG_SET_PRIVACY_ON, {accountid}); }
uint32_t zan_call_set_privacy_off(uint32_t accountid) { return post(CALL_E_MSG_SET_PRIVACY_OFF, {accountid}); }
uint32_t zan_call_set_MCID(uint32_t accountid) { return ask(CALL_E_MSG_SET_MCID, {accountid}); }

uint32_t zan_call_set_DICF_switct(uint32_t accountid, uint32_t is_on) {
    return ask(is_on == 1 ? CALL_E_MSG_SET_DICF_ON : CALL_E_MSG_SET_DICF_OFF, {accountid});
}

// The result of such a service comes later, to the client that asked for it.
static call_s_ipt_data from_this_client(const call_s_ipt_data& data) {
    call_s_ipt_data request = data;
    copy_text(request.acRecvNotifyApp, client_name());
    return request;
}

static uint32_t ask_exchange(uint32_t id, Parameters parameters, const call_s_ipt_data* data,
                             const char* function = __builtin_FUNCTION()) {
    if (!data) return ask(id, parameters, data, function);
    return ask(id, parameters, from_this_client(*data), function);
}

uint32_t zan_call_set_IPTservice(uint32_t service_type, const char* data) {
    call_s_ipt_data request{};
    request.enIPTServiceType = service_type;
    const bool needs_number = (service_type >= 25 && service_type <= 31) || service_type == 51 || service_type == 52;
    if (needs_number && !data) {
        LOG_ERROR("input NULL data, type:%u", service_type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (needs_number)
        copy_text(request.data.forward.number, data);
    else if (service_type == 0 || service_type > 4)
        LOG_WARNING("Unkonw IPT service type, type:%u", service_type);
    return zan_call_set_IPTservice_for_accout(0, &request);
}

uint32_t zan_call_set_IPTservice_for_accout(uint32_t accountid, const call_s_ipt_data* data) {
    return ask_exchange(CALL_E_MSG_SET_IPT_SERVICE, {accountid}, data);
}

uint32_t zan_call_set_IPTservice_batch(const call_s_ipt_data* data) {
    return ask_exchange(CALL_E_MSG_SET_IPT_SERVICE_BATCH, {}, data);
}

static const call_s_ipt_data* with_valid_limit(const call_s_ipt_data* data) {
    return data && data->data.barring.limit_type < 4 ? data : nullptr;
}

uint32_t zan_call_set_callbarring_for_account(uint32_t accountid, const call_s_ipt_data* data) {
    return ask_exchange(CALL_E_MSG_CALL_LIMIT_ON, {accountid}, with_valid_limit(data));
}

uint32_t zan_call_cancel_callbarring_for_account(uint32_t accountid, const call_s_ipt_data* data) {
    return ask_exchange(CALL_E_MSG_CALL_LIMIT_OFF, {accountid}, with_valid_limit(data));
}

uint32_t zan_call_forward_config(const call_s_forward_info* settings, uint32_t count) {
    return ask(CALL_E_MSG_SET_FORWARD, {count}, rows(count ? settings : nullptr, count));
}

uint32_t zan_call_get_service_code(uint32_t accountid, const call_s_ipt_data* data, char* code, uint32_t size) {
    if (!data || !code || size == 0) return CALL_E_ERR_PARAM_ERROR;
    const Answer answer = request(CALL_E_MSG_GET_SERVEICE_CODE, {accountid}, from_this_client(*data));
    if (!answer.data().empty())
        copy_text(code, size, text_of(reinterpret_cast<const char*>(answer.data().data()), answer.data().size()));
    return answer.call_result();
}

uint32_t zan_call_paging_accept(uint32_t groupid) { return ask(CALL_E_MSG_ACCEPT_PAGING, {groupid}); }
uint32_t zan_call_paging_end(uint32_t groupid) { return ask(CALL_E_MSG_END_PAGING, {groupid}); }

uint32_t zan_call_huntgroup_signin(uint32_t callid, const char* group_number) {
    return ask(CALL_E_MSG_HUNTGROUP_SIGNIN, {callid}, group_number);
}

uint32_t zan_call_huntgroup_signout(uint32_t callid, const char* group_number) {
    return ask(CALL_E_MSG_HUNTGROUP_SIGNOUT, {callid}, group_number);
}

uint32_t zan_call_huntgroup_getstatus(uint32_t accountid, CALL_S_HUNTGROUP_STATUS* status) {
    if (!status) {
        LOG_ERROR("Invalid param, pstStatus NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    status->account_id = accountid;
    const Answer answer = request(CALL_E_MSG_HUNTGROUP_GETSTATUS, {accountid}, status);
    answer.copy_to(status);
    return answer.call_result();
}
