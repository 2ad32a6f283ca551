// Conferences on a server: creating and joining them, and steering them as their chairman.

#include "accounts/subscriptions.h"
#include "api/argument_checks.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/ims_conference.h"
#include "calls/find_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/special_calls.h"
#include "calls/transfer/transfer_call.h"
#include "common/log.h"
#include "common/text.h"
#include "conferences/conferences.h"
#include "linkage/linked_conference.h"
#include "platform/sip/sip_api.h"
#include "portal/conference_lists.h"
#include "service/client_work.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"

using namespace zan;

namespace {

constexpr int server_time = 10000;  // ms: it takes its time

uint32_t reserve(uint32_t account, uint32_t* conference, uint32_t* call) {
    *call = no_id;
    return conferences::reserve(account, conference, call);
}

// The server learns from the INVITE where the caller wants to go.
Result enter_with_password(Call& call, CallType type, const CALL_S_CONF_PARAM& entrance) {
    const std::string number(text_of(entrance.access_number));
    if (const uint32_t result = set_conference_parameters(call, &entrance)) return result;
    return services::start_call_for_client(call.id, type, number.c_str(), CallAim::normal);
}

uint32_t answer(uint32_t conference, uint32_t line) {
    constexpr uint32_t with_video = 1;
    return conferences::answer(conference, line, with_video);
}

Result ask_for_information(const Call& call) {
    return sip::request_conference_information(call.connection) ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

Result create_linked(uint32_t id, uint32_t count, uint32_t size, std::span<const char> numbers) {
    std::vector<std::string> members;
    for (uint32_t i = 0; i < count; ++i) members.emplace_back(text_of(&numbers[size_t{i} * size], size));
    return conferences::with(id, [&](conferences::Conference& conference) {
        return linkage::create_linked(conference, std::move(members));
    });
}

uint32_t add_members(uint32_t conference, uint32_t count, uint32_t size, std::span<const char> numbers) {
    return conferences::add_members(conference, {numbers.data(), count, size});
}

struct PassCode {
    char text[64];
};

Result get_pass_code(uint32_t conference, PassCode* code) {
    const char* known = conferences::pass_code(conference);
    return known && copy_text(code->text, known) ? 0 : uint32_t{CALL_E_ERR_NO_SERVICE_RIGHT};
}

// Servers join and part conferences by themselves and tell of it; clients that ask have always been told yes.
uint32_t leave_to_server(uint32_t, const char*) { return 0; }

template <SubscribedEvent event>
uint32_t ask_once(uint32_t account) {
    return subscribe(account, event, by_info);
}

const char* or_empty(const char* text) { return text ? text : ""; }

}  // namespace

// ---- Coming in

uint32_t zan_call_serverconf_create(uint32_t* confid, uint32_t* callid, const char* group_uri) {
    return with_call_codes(run<conferences::convene, server_time>(main_account, or_empty(group_uri), confid, callid));
}

uint32_t zan_call_serverconf_create_confid(uint32_t* confid, uint32_t* callid) {
    return zan_call_serverconf_create_confid_ex(0, 0, confid, callid);
}

uint32_t zan_call_serverconf_create_confid_ex(uint32_t accountid, uint32_t /*in_callid*/, uint32_t* confid,
                                              uint32_t* out_callid) {
    if (confid && out_callid) *confid = *out_callid = CALL_D_INVALID_ID;
    return with_call_codes(run<reserve>(accountid, confid, out_callid));
}

uint32_t zan_call_serverconf_create_by_confid(uint32_t confid, const char* group_uri) {
    return with_call_codes(run<conferences::create, server_time>(confid, or_empty(group_uri)));
}

uint32_t zan_call_serverconf_set_imsconf(uint32_t callid, const CALL_S_IMS_CONF_PARAM* param) {
    constexpr uint32_t refused = 1;
    if (!param || (param->ulMemberNum && !param->pstMembers)) return refused;
    static constexpr CALL_S_IMS_CONF_MEMBER nobody{};
    const InvitedMembers members{param->ulMemberNum ? param->pstMembers : &nobody, param->ulMemberNum};
    return run<for_call<ask_for_ims_conference>>(callid, param, members);
}

uint32_t zan_call_serverconf_access_reservedconf(uint32_t* callid, const char* access_code) {
    if (!callid || !is_text(access_code)) {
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
    if (!is_text(access_code)) return CALL_E_ERR_MESSAGE_ERROR;
    return run<for_call<services::enter_conference_by_one_key>>(callid, access_code);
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
    constexpr uint32_t refused = 1;
    return param ? run_later<for_call<enter_with_password>>(callid, call_type_of(call_type), param) : refused;
}

uint32_t zan_call_serverconf_accept(uint32_t confid) { return zan_call_serverconf_accept_with_lineid(confid, 0); }
uint32_t zan_call_serverconf_accept_with_lineid(uint32_t confid, uint32_t lineid) {
    return run<answer>(confid, lineid);
}

uint32_t zan_call_serverconf_transferto_conf(uint32_t confid, uint32_t callid) {
    return run<conferences::move_call>(confid, callid);
}

uint32_t zan_call_serverconf_transferto_conf_ex(uint32_t callid, uint32_t conf_callid) {
    return run<for_call<transfer_call_to_conference>>(callid, conf_callid);
}

uint32_t zan_call_serverconf_transferto_conf_non_refer(uint32_t callid, uint32_t* confid, const char* group_uri) {
    return run<conferences::create_from_call>(callid, or_empty(group_uri), confid);
}

// ---- Going out

uint32_t zan_call_serverconf_leave(uint32_t confid) { return run<conferences::leave>(confid); }
uint32_t zan_call_serverconf_end(uint32_t confid) { return run<conferences::end>(confid); }
uint32_t zan_call_leave_all_server_conf() { return run<conferences::leave_all>(); }
uint32_t zan_call_end_all_server_conf() { return run<conferences::end_all>(); }

// ---- Members

constexpr uint32_t longest_number = 256;

uint32_t zan_call_serverconf_add_attendee(uint32_t confid, uint32_t count, const char* numbers, uint32_t entry_size) {
    if (count == 0 || entry_size == 0 || entry_size > longest_number || !numbers) {
        LOG_ERROR("Invalid param, attendeecount:%u, persieze:%u", count, entry_size);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return run<add_members>(confid, count, entry_size, std::span(numbers, size_t{count} * entry_size));
}

uint32_t zan_call_serverconf_add_extra_num(uint32_t confid, const char* number) {
    return run<conferences::add_other_number>(confid, number);
}

uint32_t zan_call_serverconf_modify_right(uint32_t confid, const char* attendee_number, uint32_t has_right) {
    if (!is_text(attendee_number)) return CALL_E_ERR_PARAM_ERROR;
    return run<conferences::let_speak>(confid, has_right, attendee_number);
}

uint32_t zan_call_serverconf_kick_attendee(uint32_t confid, const char* attendee_number) {
    return run<conferences::remove_member>(confid, attendee_number);
}

// ---- While it runs

uint32_t zan_call_serverconf_hold(uint32_t confid) { return run<conferences::hold>(confid); }
uint32_t zan_call_serverconf_unhold(uint32_t confid) { return run<conferences::resume>(confid); }
uint32_t zan_call_serverconf_send_DTMF(uint32_t confid, uint32_t key) {
    return run<conferences::send_key>(confid, key);
}
uint32_t zan_call_serverconf_mute(uint32_t confid, uint32_t is_mute) { return run<conferences::mute>(confid, is_mute); }
uint32_t zan_call_serverconf_lock(uint32_t confid, uint32_t is_locked) {
    return run<conferences::lock>(confid, is_locked);
}

uint32_t zan_call_serverconf_set_confsubject(uint32_t confid, const char* subject) {
    return with_call_codes(run<conferences::set_subject, server_time>(confid, subject));
}

uint32_t zan_call_serverconf_set_type(uint32_t confid, uint32_t type) {
    return run<conferences::set_media>(confid, type);
}

uint32_t zan_call_serverconf_get_securitynum(uint32_t confid, char* security_number, uint32_t size) {
    if (!security_number || size == 0) {
        LOG_ERROR("Invalid param, securitynum NULL, numsize:%u", size);
        return CALL_E_ERR_PARAM_ERROR;
    }
    PassCode code{};
    if (run<get_pass_code>(confid, &code)) return CALL_E_ERR_MESSAGE_ERROR;
    const std::string_view text = text_of(code.text);
    if (text.size() >= size) return CALL_E_ERR_SYSTEM_ERROR;
    copy_text(security_number, size, text);
    return 0;
}

uint32_t zan_call_serverconf_merger(uint32_t confid, const char* security_number) {
    return run<leave_to_server>(confid, security_number);
}

uint32_t zan_call_serverconf_split(uint32_t confid, const char* security_number) {
    return run<leave_to_server>(confid, security_number);
}

uint32_t zan_call_request_ims_confinfo(uint32_t callid) { return run<for_call<ask_for_information>>(callid); }

// ---- Documents beside the voices

uint32_t zan_call_serverconf_transferto_dataconf(uint32_t confid) { return run<conferences::add_data>(confid); }

uint32_t zan_call_serverconf_p2p_transferto_dataconf(uint32_t* confid, uint32_t* callid, uint32_t p2p_callid,
                                                     const char* group_uri) {
    if (!confid || !callid || !group_uri) {
        LOG_ERROR("Invalid param, confid, callid or groupuri NULL !");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    return run<conferences::add_data_to_call>(p2p_callid, group_uri, confid, callid);
}

uint32_t zan_call_serverconf_add_p2p_to_dataconf(uint32_t confid, const char* p2p_number) {
    return run<conferences::add_peer_to_data>(confid, p2p_number);
}

uint32_t zan_call_serverconf_reject_p2pdataconf(uint32_t confid) { return run<conferences::refuse_data>(confid); }

// ---- Lists of conferences

uint32_t zan_call_get_conf_list_for_account(uint32_t accountid, uint32_t subject, uint32_t page) {
    return run_later<portal::fetch_conferences>(accountid, subject, page);
}

uint32_t zan_call_get_all_conf_list() { return run_later<portal::fetch_all_conferences>(); }
uint32_t zan_call_get_conf_list(uint32_t) { return not_built(); }
uint32_t zan_call_get_vmr(uint32_t accountid) { return run<ask_once<event_meeting_room>>(accountid); }

// ---- With a paired phone

uint32_t zan_call_create_linkage_conf(uint32_t confid, uint32_t count, const char* numbers, uint32_t entry_size) {
    if (!numbers || entry_size > longest_number || (count && !entry_size)) return CALL_E_ERR_PARAM_ERROR;
    return run<create_linked>(confid, count, entry_size, std::span(numbers, size_t{count} * entry_size));
}

uint32_t zan_call_serverconf_set_linked(uint32_t callid, uint32_t is_linked) {
    return run<for_call<linkage::link>>(callid, is_linked);
}

// ---- Made by a portal

uint32_t zan_call_serverconf_create_videoconf(uint32_t* confid, const CALL_S_VIDEOCONF_PARAM* param) {
    return run<conferences::enter_made_with_data>(param, confid);
}

uint32_t zan_call_serverconf_create_confid_brosk(uint32_t* confid, const CALL_S_VIDEOCONF_PARAM* param) {
    return run<conferences::enter_made>(param, confid);
}
