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

uint32_t CALL_NotifyServerConfIncommingCall(const CALL_S_SERVERCONF_INCOMING_CALL* call) {
    return post_event(CALL_E_EVT_SERVERCONF_INCOMING, call ? Parameters{call->ulConfID, call->ulCallID} : Parameters{},
                      call);
}

uint32_t CALL_NotifyServerConfOperateResult(uint32_t event, uint32_t conference, uint32_t result, const void* data,
                                            uint32_t length) {
    return post_event(event, {conference, result}, bytes_at(data, length));
}

uint32_t CALL_NotifyEvtWithString(uint32_t event, uint32_t id, const char* text) {
    return post_event(event, {id}, text_if_any(text));
}

uint32_t CALL_NotifyConnectServerConfResult(uint32_t conference, uint32_t call_id, uint32_t result, uint32_t media_type,
                                            uint32_t topology) {
    CALL_S_SERVERCONF_CONNECT_RESULT connected{conference, call_id, result, media_type, topology};
    if (result != 0) connected.ulMediaType = connected.enTopology = 0;
    return post_event(CALL_E_EVT_SERVERCONF_CONNECT_RESULT, {conference, result}, connected);
}

uint32_t CALL_NotifyOneKeyToConfResult(uint32_t call_id, uint32_t result, uint32_t media_type, uint32_t topology) {
    return post_event(CALL_E_EVT_SERVERCONF_CONNECT_ONEKEY_TO_CONF_RESULT, {call_id, result},
                      CALL_S_ONEKEY_CONF_RESULT{call_id, result, media_type, topology});
}

uint32_t CALL_NotifyAddServerConfAtteendeeResult(uint32_t conference, uint32_t result, const char* numbers,
                                                 uint32_t count, uint32_t entry_size) {
    return post_event(CALL_E_EVT_SERVERCONF_ADDATTENDEE_RESULT, {conference, result, count},
                      rows(count ? numbers : nullptr, size_t{count} * entry_size));
}

uint32_t CALL_NotifyServerConfRefreshList(uint32_t conference, uint32_t count, uint32_t p3,
                                          const CALL_S_CONF_MEMBER* members) {
    return post_event(CALL_E_EVT_SERVERCONF_REFRESHLIST, {conference, count, p3},
                      rows(count ? members : nullptr, count));
}

uint32_t CALL_NotifyServerConfSubject(uint32_t conference, const char* subject) {
    if (!subject) return post_event(CALL_E_EVT_SERVERCONF_SUBJECT, {}, subject);
    CALL_S_SERVERCONF_SUBJECT record{conference, {}};
    copy_text(record.acSubject, subject);
    return post_event(CALL_E_EVT_SERVERCONF_SUBJECT, {conference}, record);
}

uint32_t CALL_NotifyServerChairmanNum(uint32_t conference, const char* number) {
    return post_event(CALL_E_EVT_SERVERCONF_CHAIRMAN_NUM, {conference}, number);
}

uint32_t CALL_NotifyDataConfParam(uint32_t conference, const CALL_S_DATACONF_PARAM* parameters) {
    return post_event(CALL_E_EVT_SERVERCONF_DATACONF_PARAM, {conference}, parameters);
}

uint32_t CALL_NotifySrvConfreeMuteResult(uint32_t conference, uint32_t p2, uint32_t p3, const void* data,
                                         uint32_t length) {
    return post_event(CALL_E_EVT_SERVERCONF_MODIFYATTENDEE_RESULT, {conference, p2, p3},
                      rows(static_cast<const char*>(data), length));
}

uint32_t CALL_NotifyServerConfCurSpeakMem(uint32_t conference, const CALL_S_CONF_SPEAKER* speaker) {
    return post_event(CALL_E_EVT_SERVERCONF_ADDRESSOR, {conference}, speaker);
}

uint32_t CALL_NotifyConfSpeaker(uint32_t call_id, const CALL_S_CONF_SPEAKER* speaker) {
    return post_event(CALL_E_EVT_CONF_SPEAKER_IND, {call_id}, speaker);
}

uint32_t CALL_NotifyBeTransferToServerConf(const CALL_S_BETRANSFER_TO_CONF* transfer) {
    return post_event(CALL_E_EVT_SERVERCONF_BETRANSFERTOCONF,
                      transfer ? Parameters{transfer->ulConfID, transfer->ulCallID} : Parameters{}, {transfer, 1});
}

uint32_t CALL_NotifyTransferToConfResult(uint32_t conference, uint32_t call_id, uint32_t result) {
    return post_event(
        result == 0 ? CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS : CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED,
        {conference, call_id}, CALL_S_TRANSFER_TO_CONF_RESULT{conference, call_id, result});
}

uint32_t CALL_NotifyServerConfMuteStatus(uint32_t conference, uint32_t is_mute) {
    return post_event(CALL_E_EVT_SERVERCONF_MUTE_STATUS_CHANGE, {conference, is_mute});
}

uint32_t CALL_NotifyServerConfLockStatus(uint32_t conference, uint32_t is_locked) {
    return post_event(CALL_E_EVT_SERVERCONF_LOCK_STATUS_CHANGE, {conference, is_locked});
}

uint32_t CALL_NotifyVoiceToVideoConfResult(uint32_t conference, uint32_t event) {
    return post_event(event, {conference});
}

uint32_t CALL_NotifyGetConfListResult(uint32_t p2, uint32_t p1, const CALL_S_CONF_LIST_PAGE* page) {
    return post_event(CALL_E_EVT_GET_MEETING_CONF_RESULT, {p1, p2}, {page, 1});
}

uint32_t CALL_NotifyGetMeetingConfXmlResult(uint32_t account, uint32_t result, uint32_t word, const char* text) {
    return post_event(CALL_E_EVT_GET_MEETING_CONF_XML_RESULT, {result, account, word}, text_if_any(text));
}

uint32_t CALL_NotifyJointCmdEx(uint32_t account, uint32_t event, uint32_t p2, const CALL_S_JOINT_CMD_INFO* command) {
    return post_event(event, {account, p2}, command);
}

uint32_t CALL_NotifyJointCreateConference(uint32_t p1, uint32_t p2, const void* data, uint32_t length) {
    return post_event(CALL_E_EVT_TO_UI_JOINT_CREATE_CONFERENCE, {p1, p2}, bytes_at(data, length));
}

uint32_t CALL_NotifyJointJoinMSConf(const CALL_S_JOINT_MSCONF_INFO* info) {
    return post_event(CALL_E_EVT_TO_UI_JOINT_JOINMSCONF, {}, info);
}

}  // namespace zan
