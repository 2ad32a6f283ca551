// The smaller things that the far end, or a server, says about a call.
#include <strings.h>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/conference/conference_speakers.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "calls/notices/system_notices.h"
#include "calls/request_results.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "zan_call/event_ids.h"

namespace zan {
uint32_t on_pin_code_call(uint32_t call_id, uint32_t valid) {
    return logged("CALL_NotifyPinCodeConnection", tell(events::pin_code_valid, call_id, valid));
}

uint32_t on_pin_code_result(uint32_t call_id, uint32_t result) {
    if (result > 1) {
        LOG_ERROR("CallBasicOnPinCodeResult Error, callID:0x%x, pinCodeRet:%u", call_id, result);
        return 1;
    }
    return tell(result ? events::pin_code_error : events::pin_code_ok, call_id);
}

uint32_t on_answered_elsewhere(Call& call) {
    call.end.completed_elsewhere = true;
    return 0;
}

uint32_t on_remote_control(Call& call, uint32_t remote_control) {
    call.remote_control = remote_control;
    return remote_control ? tell(events::remote_control_accepted, call.id, remote_control) : 0;
}

uint32_t on_record_result(Call& call, uint32_t result) {
    if (call.state != CALL_E_CALL_STATE_LIVE) return refuse_in_state(call);
    const PendingRequest request = call.pending;
    if (request != pending_record_on && request != pending_record_off) return 1;
    call.pending = pending_none;
    return request == pending_record_on ? services::on_record_result(call, result)
                                        : services::on_unrecord_result(call, result);
}

uint32_t on_call_back_request(uint32_t account, const char* number) {
    return logged("Notify ACB Call", services::on_call_back_request(account, number));
}

uint32_t on_call_back_timeout(uint32_t account, const char* number) {
    return logged("Notify ACBCall Timeout", services::on_call_back_timeout(account, number));
}

uint32_t on_park_refused(uint32_t call_id) {
    return logged("Notify CallPark Invalid", services::on_park_refused(call_id));
}

uint32_t on_turned_call(uint32_t account, const char* number, uint32_t indicate) {
    return logged("CallServiceOnTurnCallNotify", services::on_turned_call(account, number, indicate)) ? 1 : 0;
}

uint32_t on_ims_result(Call& call, uint32_t result, uint32_t cause) {
    // For call barring the server's cause says more than its result.
    constexpr uint32_t barring_on = 45, barring_off = 46;
    if (call.service_type == barring_on || call.service_type == barring_off) {
        if (cause == 0) result = 0;
        if (cause == 2 || cause == 3) result = 1;
    }
    call.ims_result = result;
    call.ims_cause = cause;
    return 0;
}

uint32_t on_dialog_info(Call& call, const ContentType* type, const char* body) {
    if (!type) {
        LOG_ERROR("param is null");
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!strcasecmp(type->subtype, conference_speakers_type)) tell_conference_speakers(call.id, body);
    CALL_S_DIALOG_INFO info{};
    copy_text(info.media_type, text_of(type->type));
    copy_text(info.sub_media_type, text_of(type->subtype));
    copy_text(info.body, text_or_empty(body));
    if (!config::content_type_is_registered(call.account, info.media_type, info.sub_media_type)) {
        LOG_ERROR("not find same content type in config");
        return 1;
    }
    return tell(events::dialog_info, call.id, info);
}

uint32_t on_check_sync(uint32_t account, uint32_t need_reboot) {
    LOG_INFO("CALL_NotifyCheckSync accountid[%u], bNeedReboot[%u]", account, need_reboot);
    return 0;
}

uint32_t on_conference_label(Call& call, uint8_t m, uint8_t t) {
    call.media.presentation.own_label = {m, t};
    call.service.focus = true;
    return on_multipoint_reported(call);
}

uint32_t on_site_call(uint32_t call_id) { return tell(events::paying_site_indicated, call_id); }
uint32_t on_empty_capabilities(uint32_t call_id) { return tell(events::null_capabilities_received, call_id); }

uint32_t on_dtmf(uint32_t call_id, uint8_t) {
    LOG_DEBUG("callid: %#x", call_id);
    return 0;
}

uint32_t on_h263_multi_picture(uint32_t call_id, uint32_t mode, uint32_t picture_mode, uint32_t pictures) {
    LOG_DEBUG("callid: %#x, EnMode: %u, PicMode: %u, PicNum: %u", call_id, mode, picture_mode, pictures);
    return 0;
}

uint32_t on_conference_password_wanted(uint32_t call_id) {
    LOG_DEBUG("callid: %#x", call_id);
    return 0;
}

uint32_t on_remote_address(uint32_t call_id, const void*, uint32_t port, uint32_t bandwidth) {
    LOG_DEBUG("callid: %#x, ulRemPort=%u, ulBandWidth=%u", call_id, port, bandwidth);
    return 0;
}

uint32_t on_prepaid_account(uint32_t call_id, uint16_t time_left, uint16_t money_left) {
    LOG_DEBUG("callid: %#x, usLeaveTime=%u, usLeaveMoney=%u", call_id, time_left, money_left);
    return 0;
}

uint32_t on_follow_refresh(uint32_t call_id, uint32_t on) {
    LOG_DEBUG("callid: %#x, bEnFollowRefresh=%u", call_id, on);
    return 0;
}

uint32_t on_follow_refresh_request(uint32_t call_id, uint32_t channel) {
    LOG_DEBUG("callid: %#x, eChanType=%u", call_id, channel);
    return 0;
}

uint32_t on_backup_time(uint32_t call_id, uint16_t backup_time) {
    LOG_DEBUG("callid: %#x, uwBackupTime=%u", call_id, backup_time);
    return 0;
}

uint32_t on_master_slave_status(uint32_t call_id, uint32_t value) {
    LOG_DEBUG("callid: %#x, ulRemMSDEStatusValue=%u", call_id, value);
    return 0;
}

}  // namespace zan
