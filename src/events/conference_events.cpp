// Conferences on a server and on this machine, and the pairing of a PC with a desk phone.

#include <cstring>

#include "common/text.h"
#include "events/events.h"
#include "events/post_event.h"

namespace zan {

uint32_t CALL_NotifyLocalConfStateChange(uint32_t event, uint32_t call_id, const call_s_confer_local_info* info) {
    return post_event(event, {call_id}, info);
}

uint32_t CALL_NotifyLocalConfreeStateChange(uint32_t event, const call_a_conferee_info* conferee) {
    return post_event(event, {}, conferee);
}

uint32_t CALL_NotifyServerConfOperateResult(uint32_t event, uint32_t conference, uint32_t result, const void* data,
                                            uint32_t length) {
    return post_event(event, {conference, result}, bytes_at(data, length));
}

uint32_t CALL_NotifyOneKeyToConfResult(uint32_t call_id, uint32_t result, uint32_t media_type, uint32_t topology) {
    return post_event(CALL_E_EVT_SERVERCONF_CONNECT_ONEKEY_TO_CONF_RESULT, {call_id, result},
                      CALL_S_ONEKEY_CONF_RESULT{call_id, result, media_type, topology});
}

uint32_t CALL_NotifyServerConfRefreshList(uint32_t conference, uint32_t count, uint32_t p3,
                                          const CALL_S_CONF_MEMBER* members) {
    return post_event(CALL_E_EVT_SERVERCONF_REFRESHLIST, {conference, count, p3},
                      rows(count ? members : nullptr, count));
}

uint32_t CALL_NotifyTransferToConfResult(uint32_t conference, uint32_t call_id, uint32_t result) {
    return post_event(
        result == 0 ? CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS : CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED,
        {conference, call_id}, CALL_S_TRANSFER_TO_CONF_RESULT{conference, call_id, result});
}

uint32_t CALL_NotifyJointCmdEx(uint32_t account, uint32_t event, uint32_t p2, const CALL_S_JOINT_CMD_INFO* command) {
    return post_event(event, {account, p2}, command);
}

}  // namespace zan
