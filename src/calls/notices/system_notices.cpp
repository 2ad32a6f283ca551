#include "calls/notices/system_notices.h"

#include "calls/call_record.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/accounts.h"
#include "events/calls.h"
#include "events/telephone_services.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan::services {

void on_head_image(uint32_t id, const char* text) { tell(events::head_image_updated, id, text); }

void on_busy_by_183(uint32_t call_id, uint32_t value) {
    if (call_id != 0) tell(events::call_183_busy, call_id, value);
}

void on_server_link(uint32_t value) { tell(events::server_link_ok, static_cast<uint8_t>(value)); }

void on_turned_call(uint32_t account, const char* number, bool indicate) {
    if (number) tell(events::turn_call, indicate, account, number);
}

void on_call_back_request(uint32_t account, const char* number) {
    if (!number || !config::sip_account(account)) return;
    CALL_S_ACB_CALL_INFO info{account, {}};
    copy_text(info.acRemoteNum, number);
    tell(events::call_back_request, account, info);
}

void on_call_back_timeout(uint32_t account, const char* number) {
    if (!number || !config::sip_account(account)) return;
    call_s_ipt_data data{};
    copy_text(data.data.callback.number, number);
    tell(events::call_back_timeout, account, 1, data);
}

void on_parked(Call& call) {
    if (config::telephone_system(call.account).parking_ends_with_transfer) tell(events::call_park_success, call.id);
}

void on_park_refused(uint32_t id) { tell(events::call_park_invalid, id); }

void on_record_info(uint32_t account, uint32_t id, const RecordInfo* record) {
    if (!record || account >= account_count) {
        LOG_ERROR("Invalid param, pstRecordInfo:%p, sipAccountID:%u", static_cast<const void*>(record), account);
        return;
    }
    call_s_service_info right{};
    if (config::get_service_right(account, ServiceRight::recording, &right)) return;
    CALL_S_RECORD_INFO info{record->status, record->right};
    if (config::telephone_system(account).recording_needs_right && right.right == 0) info.ulRecordRight = 0;
    tell(events::record_info, id, info);
}

}  // namespace zan::services
