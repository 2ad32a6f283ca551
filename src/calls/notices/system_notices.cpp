#include "calls/notices/system_notices.h"

#include "calls/call_record.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/accounts.h"
#include "events/calls.h"
#include "events/telephone_services.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/service_rights.h"

namespace zan::services {

namespace {

constexpr uint32_t refused_argument = 1;

}  // namespace

uint32_t on_head_image(uint32_t id, const char* text) { return tell(events::head_image_updated, id, text); }

uint32_t on_busy_by_183(uint32_t call_id, uint32_t value) {
    return call_id == 0 ? 0 : tell(events::call_183_busy, call_id, value);
}

uint32_t on_server_link(uint32_t value) { return tell(events::server_link_ok, static_cast<uint8_t>(value)); }

uint32_t on_turned_call(uint32_t account, const char* number, uint32_t indicate) {
    return number ? tell(events::turn_call, indicate, account, number) : refused_argument;
}

uint32_t on_call_back_request(uint32_t account, const char* number) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (!config::sip_account(account)) return CALL_E_ERR_SIPID_NOEXIST;
    CALL_S_ACB_CALL_INFO info{account, {}};
    copy_text(info.acRemoteNum, number);
    return tell(events::call_back_request, account, info);
}

uint32_t on_call_back_timeout(uint32_t account, const char* number) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (!config::sip_account(account)) return CALL_E_ERR_SIPID_NOEXIST;
    call_s_ipt_data data{};
    copy_text(data.data.callback.number, number);
    return tell(events::call_back_timeout, account, 1, data);
}

Result on_parked(Call& call) {
    if (!config::telephone_system(call.account).parking_ends_with_transfer) return CALL_E_ERR_ERROR;
    return tell(events::call_park_success, call.id);
}

uint32_t on_park_refused(uint32_t id) { return tell(events::call_park_invalid, id); }

uint32_t on_record_info(uint32_t account, uint32_t id, const RecordInfo* record) {
    if (!record || account >= account_count) {
        LOG_ERROR("Invalid param, pstRecordInfo:%p, sipAccountID:%u", static_cast<const void*>(record), account);
        return CALL_E_ERR_ERROR;
    }
    call_s_service_info right{};
    if (config::get_service_right(account, CALL_E_SERVICE_RIGHT_TYPE_RECORDING, &right))
        return CALL_E_ERR_GET_SERVICE_RIGHT_FAILED;
    CALL_S_RECORD_INFO info{record->status, record->right};
    if (config::telephone_system(account).recording_needs_right && right.right == 0) info.ulRecordRight = 0;
    return tell(events::record_info, id, info);
}

}  // namespace zan::services
