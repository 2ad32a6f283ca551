// Conferences on a server: creating and joining them, and steering them as their chairman.

#include "api/argument_checks.h"
#include "api/request_frame.h"
#include "common/log.h"
#include "common/text.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"

using namespace zan;
using namespace std::chrono_literals;

// The server takes its time.
constexpr auto server_time = 10000ms;

uint32_t zan_call_serverconf_create(uint32_t* confid, uint32_t* callid, const char* group_uri) {
    if (const uint32_t result = zan_call_serverconf_create_confid(confid, callid)) return result;
    return zan_call_serverconf_create_by_confid(*confid, group_uri);
}

uint32_t zan_call_serverconf_create_confid(uint32_t* confid, uint32_t* callid) {
    return zan_call_serverconf_create_confid_ex(0, 0, confid, callid);
}

uint32_t zan_call_serverconf_create_confid_ex(uint32_t accountid, uint32_t in_callid, uint32_t* confid,
                                              uint32_t* out_callid) {
    if (!confid || !out_callid) {
        LOG_ERROR("Invalid param, confid:%p, outcallid:%p", static_cast<void*>(confid), static_cast<void*>(out_callid));
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_SERVERCONF_CREATECONFID, {accountid, in_callid});
    *confid = answer.came() ? answer.message.p1() : CALL_D_INVALID_ID;
    *out_callid = answer.came() ? answer.message.p2() : CALL_D_INVALID_ID;
    return answer.call_result();
}

uint32_t zan_call_serverconf_create_by_confid(uint32_t confid, const char* group_uri) {
    return request(CALL_E_MSG_SERVERCONF_CREATE, {confid}, text_if_any(group_uri), server_time).call_result();
}

uint32_t zan_call_serverconf_create_videoconf(uint32_t* confid, const CALL_S_VIDEOCONF_PARAM* param) {
    if (const uint32_t result = zan_call_serverconf_create_confid_brosk(confid, param)) return result;
    return ask(CALL_E_MSG_SERVERCONF_CREATE_VIDEOCONF, {}, param);
}

uint32_t zan_call_serverconf_create_confid_brosk(uint32_t* confid, const CALL_S_VIDEOCONF_PARAM* param) {
    if (!confid || !param) {
        LOG_ERROR("Invalid param, confid:%p", static_cast<void*>(confid));
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_SERVERCONF_CREATECONFID_BROSK, {}, param);
    *confid = answer.came() ? answer.message.p1() : CALL_D_INVALID_ID;
    return answer.call_result();
}

uint32_t zan_call_serverconf_access_reservedconf(uint32_t* callid, const char* access_code) {
    if (!callid || !access_code || !*access_code) {
        LOG_ERROR("Invalid param, accesscode or callid NULL !");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    uint32_t created = 0;
    if (const uint32_t result = zan_call_create_callid(0, 0, 0, &created)) return result;
    const uint32_t result = zan_call_serverconf_access_reserved_conf_directly(created, access_code);
    if (result == 0) *callid = created;
    return result;
}

uint32_t zan_call_serverconf_access_reserved_conf_directly(uint32_t callid, const char* access_code) {
    const char* code = access_code && *access_code ? access_code : nullptr;
    return ask(CALL_E_MSG_ATTENDCONF_BY_ONEKEY, {callid}, {code, CALL_E_ERR_MESSAGE_ERROR});
}

uint32_t zan_call_serverconf_access_reservedconf_ex(uint32_t* callid, uint32_t call_type,
                                                    const CALL_S_CONF_PARAM* param) {
    if (!callid || !param || text_of(param->confid).empty() || text_of(param->access_number).empty() ||
        call_type >= CALL_E_CALL_TYPE_BUTT) {
        LOG_ERROR("Invalid param, callid:%p, pstconfparam:%p, call_type:%u", static_cast<void*>(callid),
                  static_cast<const void*>(param), call_type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (const uint32_t result = zan_call_create_callid(0, 0, 0, callid)) return result;
    return zan_call_serverconf_access_reserved_conf_directly_ex(*callid, call_type, param);
}

uint32_t zan_call_serverconf_access_reserved_conf_directly_ex(uint32_t callid, uint32_t call_type,
                                                              const CALL_S_CONF_PARAM* param) {
    return post(CALL_E_MSG_ATTENDCONF_BY_ONEKEY_EX, {callid, call_type}, {param, 1});
}

uint32_t zan_call_serverconf_accept(uint32_t confid) { return zan_call_serverconf_accept_with_lineid(confid, 0); }

uint32_t zan_call_serverconf_accept_with_lineid(uint32_t confid, uint32_t lineid) {
    return ask(CALL_E_MSG_SERVERCONF_ACCEPT, {confid, lineid});
}

uint32_t zan_call_serverconf_transferto_conf(uint32_t confid, uint32_t callid) {
    return ask(CALL_E_MSG_SERVERCONF_TRANSFERTOCONF, {confid, callid});
}

uint32_t zan_call_serverconf_transferto_conf_ex(uint32_t callid, uint32_t conf_callid) {
    return ask(CALL_E_MSG_SERVERCONF_TRANSFERTOCONF_EX, {callid, conf_callid});
}

uint32_t zan_call_serverconf_transferto_conf_non_refer(uint32_t callid, uint32_t* confid, const char* group_uri) {
    if (!confid) {
        LOG_ERROR("Invalid param, confid NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_SERVERCONF_TRANSFERTOCONF_NOREFER, {callid}, text_if_any(group_uri));
    if (answer.result == 0) *confid = answer.message.p1();
    return answer.result;
}

uint32_t zan_call_serverconf_leave(uint32_t confid) { return ask(CALL_E_MSG_SERVERCONF_LEAVE, {confid}); }
uint32_t zan_call_serverconf_end(uint32_t confid) { return ask(CALL_E_MSG_SERVERCONF_END, {confid}); }
uint32_t zan_call_leave_all_server_conf() { return ask(CALL_E_MSG_LEAVE_ALL_SERVER_CONF); }
uint32_t zan_call_end_all_server_conf() { return ask(CALL_E_MSG_END_ALL_SERVER_CONF); }

constexpr uint32_t longest_number = 256;

uint32_t zan_call_serverconf_add_attendee(uint32_t confid, uint32_t count, const char* numbers, uint32_t entry_size) {
    if (count == 0 || entry_size > longest_number || !numbers) {
        LOG_ERROR("Invalid param, attendeecount:%u, persieze:%u", count, entry_size);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return ask(CALL_E_MSG_SERVERCONF_ADDATTENDEE, {confid, count, entry_size},
               rows(numbers, size_t{count} * entry_size));
}

uint32_t zan_call_create_linkage_conf(uint32_t confid, uint32_t count, const char* numbers, uint32_t entry_size) {
    if (entry_size > longest_number) return CALL_E_ERR_PARAM_ERROR;
    return ask(CALL_E_MSG_SERVERCONF_CREATELINKAGE, {confid, count, entry_size},
               rows(numbers, size_t{count} * entry_size));
}

uint32_t zan_call_serverconf_modify_right(uint32_t confid, const char* attendee_number, uint32_t has_right) {
    return ask(CALL_E_MSG_SERVERCONF_MODIFYATTENDEE, {confid, has_right}, given_text(attendee_number));
}

uint32_t zan_call_serverconf_kick_attendee(uint32_t confid, const char* attendee_number) {
    return ask(CALL_E_MSG_SERVERCONF_KICKATTENDEE, {confid}, attendee_number);
}

uint32_t zan_call_serverconf_hold(uint32_t confid) { return ask(CALL_E_MSG_SERVERCONF_HOLD, {confid}); }
uint32_t zan_call_serverconf_unhold(uint32_t confid) { return ask(CALL_E_MSG_SERVERCONF_UNHOLD, {confid}); }

uint32_t zan_call_serverconf_send_DTMF(uint32_t confid, uint32_t key) {
    return ask(CALL_E_MSG_SERVERCONF_SEND_DTMF, {confid, key});
}

uint32_t zan_call_serverconf_mute(uint32_t confid, uint32_t is_mute) {
    return ask(CALL_E_MSG_SERVERCONF_MUTE, {confid, is_mute});
}

uint32_t zan_call_serverconf_lock(uint32_t confid, uint32_t is_locked) {
    return ask(CALL_E_MSG_SERVERCONF_LOCK, {confid, is_locked});
}

uint32_t zan_call_serverconf_set_confsubject(uint32_t confid, const char* subject) {
    if (!subject) {
        LOG_ERROR("Invalid param, subject NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return request(CALL_E_MSG_SERVERCONF_SETSUBJECT, {confid}, subject, server_time).call_result();
}

uint32_t zan_call_serverconf_set_type(uint32_t confid, uint32_t type) {
    return ask(CALL_E_MSG_SERVERCONF_SETMODE, {confid, type});
}

uint32_t zan_call_serverconf_set_imsconf(uint32_t callid, const CALL_S_IMS_CONF_PARAM* param) {
    constexpr uint32_t refused = 1;
    if (!param || (param->ulMemberNum && !param->pstMembers)) return refused;
    constexpr size_t most_members = (longest_body - sizeof(*param)) / sizeof(CALL_S_IMS_CONF_MEMBER);
    if (param->ulMemberNum > most_members) return CALL_E_ERR_PARAM_ERROR;
    // The members travel along: a caller who has waited long enough may take them away.
    const auto record = bytes_of(*param), members = std::as_bytes(std::span(param->pstMembers, param->ulMemberNum));
    std::vector<std::byte> body(record.begin(), record.end());
    body.insert(body.end(), members.begin(), members.end());
    return ask(CALL_E_MSG_SERVERCONF_SET_IMSCONF, {callid}, std::span<const std::byte>(body));
}

uint32_t zan_call_serverconf_add_extra_num(uint32_t confid, const char* number) {
    return ask(CALL_E_MSG_SERVERCONF_ADD_EXTRA_NUM, {confid}, number);
}

uint32_t zan_call_serverconf_get_securitynum(uint32_t confid, char* security_number, uint32_t size) {
    if (!security_number || size == 0) {
        LOG_ERROR("Invalid param, securitynum NULL, numsize:%u", size);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_SERVERCONF_GET_SECURITYCONFNUM, {confid});
    if (answer.result != 0) return CALL_E_ERR_MESSAGE_ERROR;
    const std::span<const std::byte> number = answer.data();
    if (number.size() > size) return CALL_E_ERR_SYSTEM_ERROR;
    copy_text(security_number, size, text_of(reinterpret_cast<const char*>(number.data()), number.size()));
    return 0;
}

uint32_t zan_call_serverconf_merger(uint32_t confid, const char* security_number) {
    return ask(CALL_E_MSG_SERVERCONF_MERGER, {confid}, security_number);
}

uint32_t zan_call_serverconf_split(uint32_t confid, const char* security_number) {
    return ask(CALL_E_MSG_SERVERCONF_SPLIT, {confid}, security_number);
}

uint32_t zan_call_serverconf_set_linked(uint32_t callid, uint32_t is_linked) {
    return ask(CALL_E_MSG_SERVERCONF_SET_LINKAGE_STATE, {callid, is_linked});
}

uint32_t zan_call_request_ims_confinfo(uint32_t callid) { return ask(CALL_E_MSG_REQUEST_IMS_CONFINFO, {callid}); }

uint32_t zan_call_serverconf_transferto_dataconf(uint32_t confid) {
    return ask(CALL_E_MSG_SERVERCONF_TRANSFERTODATACONF, {confid});
}

uint32_t zan_call_serverconf_p2p_transferto_dataconf(uint32_t* confid, uint32_t* callid, uint32_t p2p_callid,
                                                     const char* group_uri) {
    if (!confid || !callid || !group_uri) {
        LOG_ERROR("Invalid param, confid, callid or groupuri NULL !");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    if (const uint32_t result = zan_call_serverconf_create_confid(confid, callid)) return result;
    return ask(CALL_E_MSG_SERVERCONF_P2PTRANSTODATACONF, {*confid, p2p_callid}, group_uri);
}

uint32_t zan_call_serverconf_add_p2p_to_dataconf(uint32_t confid, const char* p2p_number) {
    return ask(CALL_E_MSG_SERVERCONF_ADD_P2P_TO_DATACONF, {confid}, p2p_number);
}

uint32_t zan_call_serverconf_reject_p2pdataconf(uint32_t confid) {
    return ask(CALL_E_MSG_SERVERCONF_REJECT_P2PDATACONF, {confid});
}

uint32_t zan_call_get_conf_list_for_account(uint32_t accountid, uint32_t subject, uint32_t page) {
    return post(CALL_E_MSG_GET_CALL_QUERY_CONF_LIST, {accountid, subject, page});
}

uint32_t zan_call_get_all_conf_list() { return post(CALL_E_MSG_GET_CALL_QUERY_CONF_LIST_ALL); }
uint32_t zan_call_get_conf_list(uint32_t accountid) { return post(CALL_E_MSG_GET_CONF_LIST, {accountid}); }
uint32_t zan_call_get_vmr(uint32_t accountid) { return post(CALL_E_MSG_GETVMR, {accountid}); }
