// What clients hear of the desk phone on the same account.

#include "events/paired_phone.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

constexpr Member command_members[] = {
    MEMBER("sip_account_id", CALL_S_JOINT_CMD_INFO, ulSipAccountID),
    MEMBER("call_id", CALL_S_JOINT_CMD_INFO, ulCallID),
    MEMBER("conf_id", CALL_S_JOINT_CMD_INFO, ulConfID),
    MEMBER("line_id", CALL_S_JOINT_CMD_INFO, ulLineID),
    SIGNED_MEMBER("joint_cmd_msg", CALL_S_JOINT_CMD_INFO, enCommand),
    MEMBER("call_num", CALL_S_JOINT_CMD_INFO, acCallNum),
    MEMBER("call_num_length", CALL_S_JOINT_CMD_INFO, ulCallNumLen),
    MEMBER("transfer_origin_id", CALL_S_JOINT_CMD_INFO, ulTransferSourceID),
    MEMBER("result", CALL_S_JOINT_CMD_INFO, ulResult),
};
constexpr MembersOf<CALL_S_JOINT_CMD_INFO> command{command_members};

constexpr CallEventEntry of_phone(CALL_E_EVT event, CallEventEntry shown = {}) {
    return as_text(events::PairedPhone{event}, command, shown);
}

constexpr Member conference_members[] = {
    MEMBER("call_id", CALL_S_JOINT_MSCONF_INFO, ulCallID),
    MEMBER("sip_account_id", CALL_S_JOINT_MSCONF_INFO, ulSipAccountID),
    MEMBER("conf_id", CALL_S_JOINT_MSCONF_INFO, ulConfID),
    MEMBER("media_type", CALL_S_JOINT_MSCONF_INFO, ulMediaType),
    MEMBER("conf_topology", CALL_S_JOINT_MSCONF_INFO, enTopology),
    MEMBER("access_conf_id", CALL_S_JOINT_MSCONF_INFO, acAccessConfID),
};

constexpr Member list_members[] = {
    MEMBER("service_type", CALL_S_CTD_BINDNO_LIST, ulServiceType),
    MEMBER("ctd_call_id", CALL_S_CTD_BINDNO_LIST, ulCtdCallID),
    MEMBER("attendee_eid", CALL_S_CTD_BINDNO_LIST, acBindNo[0]),
    MEMBER("attendeen_num", CALL_S_CTD_BINDNO_LIST, ulBindNoCount),
    MEMBER("ctd_caller_num", CALL_S_CTD_BINDNO_LIST, acCallerNum),
    MEMBER("ctd_callee_num", CALL_S_CTD_BINDNO_LIST, acCalleeNum),
};

// What pictures and data the conference has, the size of the text behind that, and the text.
void add_conference(Json::Value& param, const CallEvent& event) {
    uint32_t media_type = 0;
    constexpr size_t text_at = 2 * sizeof(uint32_t);
    if (event.data.size() < text_at) return;
    std::memcpy(&media_type, event.data.data(), sizeof media_type);
    param["conf_media_type"] = media_type;
    param["conf_text"] = text_in(event.data.subspan(text_at));
}
constexpr Parameter conference_added[] = {{"conf_media_type"}, {"conf_text", As::text}};

constexpr CallEventEntry texts[] = {
    of_phone(CALL_E_EVT_TO_UI_JOINT_START),
    of_phone(CALL_E_EVT_TO_UI_JOINT_CLOSE),
    of_phone(CALL_E_EVT_TO_UI_JOINT_ACCEPTCALL),
    of_phone(CALL_E_EVT_TO_UI_JOINT_STARTCALL),
    of_phone(CALL_E_EVT_TO_UI_JOINT_HUNGUP),
    of_phone(CALL_E_EVT_TO_UI_JOINT_HOLD),
    of_phone(CALL_E_EVT_TO_UI_JOINT_UNHOLD),
    of_phone(CALL_E_EVT_TO_UI_JOINT_BEHOLD),
    of_phone(CALL_E_EVT_TO_UI_JOINT_CANCELBEHOLDED),
    of_phone(CALL_E_EVT_TO_UI_JOINT_DIVERT),
    of_phone(CALL_E_EVT_TO_UI_JOINT_BLDTRANSFER),
    of_phone(CALL_E_EVT_TO_UP_JOINT_TO_CONF),
    as_text(CALL_E_EVT_TO_UI_JOINT_DTMF, command),
    of_phone(CALL_E_EVT_TO_UI_JOINT_CONFCREATE),
    of_phone(CALL_E_EVT_TO_UI_JOINT_ONLINE),
    of_phone(CALL_E_EVT_TO_UI_JOINT_OFFLINE),
    of_phone(CALL_E_EVT_TO_UI_JOINT_ONHOOK),
    of_phone(CALL_E_EVT_TO_UI_JOINT_OFFHOOK),
    of_phone(CALL_E_EVT_TO_UI_JOINT_OUTGOING),
    of_phone(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED),
    of_phone(CALL_E_EVT_TO_UI_JOINT_RINGING, {.description = "CALL_E_EVT_TO_UI_JOINT_RINGRING"}),
    of_phone(CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PHONE),
    of_phone(CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PC),
    of_phone(CALL_E_EVT_TO_UI_JOINT_STARTVIDEOCALL),
    of_phone(CALL_E_EVT_TO_UI_JOINT_CONF_RESULT),
    of_phone(CALL_E_EVT_TO_UI_JOINT_REPLACECALL),
    of_phone(CALL_E_EVT_TO_UI_JOINT_PEER_CAPS_REPORT),
    as_text(events::phone_wants_conference, {.add = add_conference, .added = conference_added}),
    as_text(events::phones_call_became_conference, {.parameters = {param1("conf_id")}}),
    as_text(events::phone_joined_conference, MembersOf<CALL_S_JOINT_MSCONF_INFO>{conference_members}),
    as_text(events::click_to_dial, MembersOf<CALL_S_CTD_BINDNO_LIST>{list_members},
            {.parameters = {param1("call_id")}}),
};

}  // namespace

constinit const std::span<const CallEventEntry> linkage_event_rows = texts;

}  // namespace zan
