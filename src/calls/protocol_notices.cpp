// The smaller things that the far end, or a server, says about a call.
#include <strings.h>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/conference/conference_speakers.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "zan_call/errors.h"

namespace zan {

void on_answered_elsewhere(Call& call) { call.end.completed_elsewhere = true; }

Result on_dialog_info(Call& call, const ContentType* type, const char* body) {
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
    return try_to_tell(events::dialog_info, call.id, call.account, info);
}

void on_check_sync(uint32_t account, bool need_reboot) {
    LOG_INFO("CALL_NotifyCheckSync accountid[%u], bNeedReboot[%u]", account, need_reboot);
}

void on_conference_label(Call& call, uint8_t m, uint8_t t) {
    call.media.presentation.own_label = {m, t};
    call.service.focus = true;
    on_multipoint_reported(call);
}

void on_site_call(uint32_t call_id) { tell(events::paying_site_indicated, call_id); }
void on_empty_capabilities(uint32_t call_id) { tell(events::null_capabilities_received, call_id); }

void on_dtmf(uint32_t call_id, uint8_t) { LOG_DEBUG("callid: %#x", call_id); }

void on_h263_multi_picture(uint32_t call_id, uint32_t mode, uint32_t picture_mode, uint32_t pictures) {
    LOG_DEBUG("callid: %#x, EnMode: %u, PicMode: %u, PicNum: %u", call_id, mode, picture_mode, pictures);
}

void on_conference_password_wanted(uint32_t call_id) { LOG_DEBUG("callid: %#x", call_id); }

void on_remote_address(uint32_t call_id, const void*, uint32_t port, uint32_t bandwidth) {
    LOG_DEBUG("callid: %#x, ulRemPort=%u, ulBandWidth=%u", call_id, port, bandwidth);
}

void on_prepaid_account(uint32_t call_id, uint16_t time_left, uint16_t money_left) {
    LOG_DEBUG("callid: %#x, usLeaveTime=%u, usLeaveMoney=%u", call_id, time_left, money_left);
}

void on_follow_refresh(uint32_t call_id, bool on) { LOG_DEBUG("callid: %#x, bEnFollowRefresh=%u", call_id, on); }

void on_follow_refresh_request(uint32_t call_id, uint32_t channel) {
    LOG_DEBUG("callid: %#x, eChanType=%u", call_id, channel);
}

void on_backup_time(uint32_t call_id, uint16_t backup_time) {
    LOG_DEBUG("callid: %#x, uwBackupTime=%u", call_id, backup_time);
}

void on_master_slave_status(uint32_t call_id, uint32_t value) {
    LOG_DEBUG("callid: %#x, ulRemMSDEStatusValue=%u", call_id, value);
}

}  // namespace zan
