// Registration and login of accounts, and what servers tell them about other people, mailboxes and address books.
#pragma once

#include "events/event.h"

namespace zan::events {

// Registration and login

inline constexpr Event<CALL_S_SIPACCOUNT_INFO> sip_account_info{CALL_E_EVT_SIPACCOUNT_INFO};
inline constexpr Event<CALL_S_SIPACCOUNT_INFO> h323_account_info{CALL_E_EVT_H323ACCOUNT_INFO};
inline constexpr Event<Result> authorize_success{CALL_E_EVT_CALL_AUTHORIZE_SUCCESS};
inline constexpr Event<Result> authorize_failed{CALL_E_EVT_CALL_AUTHORIZE_FAILED};
inline constexpr Event<> rights_loaded{CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT};
inline constexpr Event<Result, CALL_S_AD_AUTH_RESULT> directory_account{CALL_E_EVT_AD_AUTH_RESULT};
inline constexpr Event<> logout{CALL_E_EVT_CALL_LOGOUT_NOTIFY};
inline constexpr Event<> relogin_request{CALL_E_EVT_MESSAGE_RELOGIN_REQUEST};
inline constexpr Event<AccountId, CALL_S_FORCE_UNREG_INFO> forced_logout{CALL_E_EVT_FORCEUNREG_INFO};
inline constexpr Event<AccountId, Kind> sip_auth_type{CALL_E_EVT_SIP_AUTH_TYPE};
inline constexpr Event<AccountId, call_s_serviceright_cfg> new_service_right{CALL_E_EVT_NEW_SERVICE_RIGHT};
inline constexpr Event<AccountId, Flag> convene_unsupported{CALL_E_EVT_REG_UNSUPORTED_CONEVNE};
inline constexpr Event<Value> server_link_ok{CALL_E_EVT_SERVER_LINK_OK};  // which server
inline constexpr Event<CALL_S_GK_ADDR> gatekeeper_found{CALL_E_EVT_AUTO_GK_INFO};
inline constexpr Event<Count, std::span<const CALL_S_GK_ADDR>> alternate_gatekeepers{CALL_E_EVT_ALT_GK_INFO};

// Other people

inline constexpr Event<AccountId, Result> online_state_subscribed{CALL_E_EVT_SUB_ONLINESTATE_RESULT_INFO};
// The first entries of a CALL_S_ONLINE_STATE_CHUNK
inline constexpr Event<AccountId, Count, std::span<const std::byte>> online_state{CALL_E_EVT_ONLINESTATE_NOTIFY_INFO};
inline constexpr Event<AccountId, Result, const char*> blf_subscribed{CALL_E_EVT_SUB_BLF_RESULT_NOTIFY};
inline constexpr Event<AccountId, Result> rls_subscribed{CALL_E_EVT_SUB_RLS_RESULT_NOTIFY};

// Mailboxes, address books and rooms

inline constexpr Event<AccountId> voicemail_subscribed{CALL_E_EVT_CALL_VoiceMail_SUB_SUCCESS};
inline constexpr Event<AccountId> voicemail_subscription_failed{CALL_E_EVT_CALL_VoiceMail_SUB_FAILED};
inline constexpr Event<AccountId, CALL_S_MSG_WAIT_INFO> messages_waiting{CALL_E_EVT_SIPACCOUNT_WMI};
// What became of a request to the mailbox's server, and the message that it named
using MailboxResult = Event<AccountId, Value, const char*>;
inline constexpr MailboxResult voicemail_listed{CALL_E_EVT_VVM_DOWNLOAD_SUCCESS_NOTIFY};
inline constexpr MailboxResult voicemail_list_failed{CALL_E_EVT_VVM_DOWNLOAD_FAIL_NOTIFY};
inline constexpr MailboxResult voicemail_forwarded{CALL_E_EVT_VVM_FORWARD_SUCCESS_NOTIFY};
inline constexpr MailboxResult voicemail_forward_failed{CALL_E_EVT_VVM_FORWARD_FAIL_NOTIFY};
inline constexpr MailboxResult voicemail_deleted{CALL_E_EVT_VVM_DELETE_SUCCESS_NOTIFY};
inline constexpr MailboxResult voicemail_delete_failed{CALL_E_EVT_VVM_DELETE_FAIL_NOTIFY};
inline constexpr MailboxResult voicemail_emptied{CALL_E_EVT_VVM_DELETEALL_SUCCESS_NOTIFY};
inline constexpr MailboxResult voicemail_emptying_failed{CALL_E_EVT_VVM_DELETEALL_FAIL_NOTIFY};
inline constexpr Event<AccountId, CALL_S_UM_MSG> unified_message{CALL_E_EVT_UM_MSG_NOTIFY};
inline constexpr Event<AccountId, CALL_S_MEETING_MSG> meeting_message{CALL_E_EVT_MEETING_MSG_NOTIFY};
inline constexpr Event<AccountId, Count, std::span<const CALL_S_NET_ADDRESS>> address_books{
    CALL_E_EVT_NETADDR_NOTIFY_INFO};
inline constexpr Event<AccountId, CALL_S_ACCESS_NUM> access_numbers{CALL_E_EVT_ACCESSNUM_NOTIFY_INFO};
inline constexpr Event<AccountId, CALL_S_VMR_INFO> virtual_meeting_room{CALL_E_EVT_VMR_NOTIFY_INFO};
// How many booked conferences stand in the files that the text names
inline constexpr Event<Result, AccountId, Count, const char*> booked_conferences{
    CALL_E_EVT_GET_MEETING_CONF_XML_RESULT};
inline constexpr Event<Result, AccountId> booked_conferences_failed{CALL_E_EVT_GET_MEETING_CONF_XML_RESULT};

}  // namespace zan::events
