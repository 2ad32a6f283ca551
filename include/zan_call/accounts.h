/* Accounts: registration, their servers, and the telephone services of a line. */
#ifndef ZAN_CALL_ACCOUNTS_H
#define ZAN_CALL_ACCOUNTS_H

#include <stddef.h>
#include <stdint.h>

#include "config_records.h"
#include "export.h"
#include "telephone_services.h"

enum CALL_E_REG_STATE {
    CALL_E_REG_STATE_UNREGISTER = 0,
    CALL_E_REG_STATE_REGISTERING = 1,
    CALL_E_REG_STATE_DEREGISTERING = 2,
    CALL_E_REG_STATE_REGISTERED = 3,
    CALL_E_REG_STATE_BUTT = 4
};

/* Whether an account is registered, and why not. */
typedef struct CALL_S_SIPACCOUNT_INFO {
    uint32_t ulSipAccountID;
    uint32_t enRegState; /* CALL_E_REG_STATE */
    uint32_t ulReasonCode;
    uint32_t ulNonStdReason;
    char acUserNum[256];
    char acTelNum[256];
    char acServer[256];
    uint8_t ucSrvIndex;
} CALL_S_SIPACCOUNT_INFO;

typedef struct CALL_S_REGISTER_MODE {
    uint32_t protocol;      /* 0 SIP, 1 H.323 */
    uint32_t register_type; /* H.323 only */
} CALL_S_REGISTER_MODE;

typedef struct CALL_S_SERVER_ADDR {
    char address[64];
    uint32_t port;
} CALL_S_SERVER_ADDR;

typedef struct CALL_S_REGSERVER_ADDR {
    uint32_t family; /* 0 IPv4, otherwise IPv6 */
    uint8_t address[16];
} CALL_S_REGSERVER_ADDR;

typedef struct CALL_S_REGISTERED_SERVER {
    char address[256];
    uint32_t port;
} CALL_S_REGISTERED_SERVER;

typedef struct call_s_current_sipserver {
    char currentregaddress[256];
    uint32_t currentregport;
    char currentproxyaddress[256];
    uint32_t currentproxyport;
} call_s_current_sipserver;

typedef struct call_s_account_user_name {
    uint32_t account_id;
    char user_name[128];
} call_s_account_user_name;

/* What a telephony service of the exchange is asked for; the service type says which member counts. */
typedef union CALL_U_IPT_SERVICE_DATA {
    struct {
        char number[256];
        uint32_t length;
    } callback;
    struct {
        char number[256];
        uint32_t length;
    } forward;
    struct {
        char password[256];
        uint32_t length;
        uint32_t limit_type; /* 0 to 3 */
    } barring;
    struct {
        uint32_t switch_type;
        uint32_t need_start_local;
        uint32_t set_enable_local;
        uint32_t local_type;
        char receiver[12];
    } dnd;
    struct {
        char number[12];
    } huntgroup;
} CALL_U_IPT_SERVICE_DATA;

typedef struct call_s_ipt_data {
    char acRecvNotifyApp[12];  /* the client that hears of the result; filled by the functions */
    uint32_t enIPTServiceType; /* CALL_E_IPT_SERVICE */
    CALL_U_IPT_SERVICE_DATA data;
    uint32_t cancel_next_if_failed;
} call_s_ipt_data;

typedef struct call_s_forward_info {
    uint32_t account_id;
    uint32_t forward_type;     /* CALL_E_FORWARD_TYPE */
    uint32_t is_off;           /* CALL_E_FORWARD_SWITCH: 0 switches it on */
    uint32_t destination_type; /* CALL_E_FORWARD_DESTINATION */
    char number[256];
    uint32_t result; /* not read */
} call_s_forward_info;

typedef struct call_s_contact_status {
    uint32_t account_id;
    char number[33];
    uint32_t status; /* CALL_E_CONTACT_STATE */
} call_s_contact_status;

typedef struct CALL_S_HUNTGROUP_STATUS {
    uint32_t account_id;
    char number[36];
    int32_t status;
} CALL_S_HUNTGROUP_STATUS;

typedef struct CALL_S_BLF_ENTRY {
    uint32_t account_id;
    char number[256];
    uint32_t type;
} CALL_S_BLF_ENTRY;

/* The voice mailbox */
typedef struct call_s_vvm_query_msg {
    uint32_t account_id;
    uint32_t page_limit;
    uint32_t order_type;
    char previous_message_id[64];
} call_s_vvm_query_msg;

typedef struct call_s_vvm_del_msg {
    uint32_t account_id;
    uint32_t delete_all;
    char message_id[64];
} call_s_vvm_del_msg;

typedef struct call_s_vvm_fwd_msg {
    uint32_t account_id;
    char message_id[64];
    char number[256];
} call_s_vvm_fwd_msg;

#ifdef __cplusplus
static_assert(sizeof(CALL_S_SIPACCOUNT_INFO) == 788 && offsetof(CALL_S_SIPACCOUNT_INFO, ucSrvIndex) == 784, "");
static_assert(sizeof(CALL_S_SERVER_ADDR) == 68 && sizeof(CALL_S_REGSERVER_ADDR) == 20, "");
static_assert(sizeof(call_s_current_sipserver) == 520 && sizeof(call_s_account_user_name) == 132, "");
static_assert(sizeof(call_s_ipt_data) == 284 && sizeof(call_s_forward_info) == 276, "");
static_assert(offsetof(call_s_ipt_data, data.barring.limit_type) == 276, "");
static_assert(sizeof(call_s_contact_status) == 44 && sizeof(CALL_S_HUNTGROUP_STATUS) == 44, "");
static_assert(sizeof(CALL_S_BLF_ENTRY) == 264 && sizeof(call_s_vvm_query_msg) == 76, "");
static_assert(sizeof(call_s_vvm_del_msg) == 72 && sizeof(call_s_vvm_fwd_msg) == 324, "");
#endif

/* ---- Registration. The outcome arrives as CALL_E_EVT_SIPACCOUNT_INFO. `name` is whose password it is, mostly the
 * number again; others see CALL_D_CFG_ACCOUNT_LABEL_NAME. ---- */

ZAN_CALL_API uint32_t zan_call_register(const char* number, const char* name, const char* password);
ZAN_CALL_API uint32_t zan_call_register_with_protocol(const char* number, const char* name, const char* password,
                                                      const CALL_S_REGISTER_MODE* mode);
ZAN_CALL_API uint32_t zan_call_register_for_account(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_deregister(const char* number);
ZAN_CALL_API uint32_t zan_call_deregister_for_account(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_deregister_advance(uint32_t accountid, uint32_t protocol);
ZAN_CALL_API uint32_t zan_call_deregister_with_protocol(uint32_t protocol);
ZAN_CALL_API uint32_t zan_call_start_refreshregister(const char* number);
ZAN_CALL_API uint32_t zan_call_stop_refreshregister(const char* number);
ZAN_CALL_API uint32_t zan_call_start_refreshregister_for_account(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_stop_refreshregister_for_account(uint32_t accountid);

/* Logs in to the portal server, which knows the rest. */
ZAN_CALL_API uint32_t zan_call_authorize_account(const char* number, const char* name, const char* password);
ZAN_CALL_API uint32_t zan_call_authorize_ad_account(const char* account, const char* password);
ZAN_CALL_API uint32_t zan_call_cancel_login(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_keplo_refresh_token(void);

/* ---- Accounts and their servers. A count says how much room there is, and afterwards how many came. ---- */

ZAN_CALL_API uint32_t zan_call_get_account_info(CALL_S_SIPACCOUNT_INFO* accountinfo, uint32_t* count);
/* All or none: too little room is an error. There are 24 calls at most. */
ZAN_CALL_API uint32_t zan_call_get_account_callids(uint32_t accountid, uint32_t* callids, uint32_t* count);
ZAN_CALL_API uint32_t zan_call_get_account_index(uint32_t callid, uint32_t* accountid);
ZAN_CALL_API uint32_t zan_call_get_sipserver_addrlist(uint32_t accountid, uint32_t* count, CALL_S_SERVER_ADDR* servers);
ZAN_CALL_API uint32_t zan_call_get_regserver_addrlist(uint32_t first, uint32_t second, uint32_t* count,
                                                      CALL_S_REGSERVER_ADDR* servers);
ZAN_CALL_API uint32_t zan_call_get_registered_server(uint32_t accountid, CALL_S_REGISTERED_SERVER* server);
ZAN_CALL_API uint32_t zan_call_get_sipserver_info(uint32_t callid, call_s_current_sipserver* server);
ZAN_CALL_API uint32_t zan_call_get_sipserver_link_status(uint8_t server); /* answers the state */
/* Answers the id, or all ones; before the start an error. */
ZAN_CALL_API uint32_t zan_call_get_no_use_account_id(uint32_t protocol);
ZAN_CALL_API uint32_t zan_call_release_account_by_id(uint32_t accountid, uint32_t protocol);
/* Users take turns at one telephone: with 1 the whole service has one call at a time. */
ZAN_CALL_API uint32_t zan_call_set_enable_muti_used(uint32_t enable);
ZAN_CALL_API uint32_t zan_call_is_support_muti_use(void); /* answers 1 or 0; before the start an error */
ZAN_CALL_API uint32_t zan_call_stop_local_server(void);
ZAN_CALL_API uint32_t zan_call_set_user_name(const call_s_account_user_name* names, uint32_t count);
ZAN_CALL_API uint32_t zan_call_enable_ipaddr_call(void);
ZAN_CALL_API uint32_t zan_call_disable_ipaddr_call(void);
ZAN_CALL_API uint32_t zan_call_start_H323_stack(void);

/* ---- Telephone services of a line ---- */

ZAN_CALL_API uint32_t zan_call_set_DND_for_account(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_cancel_DND_for_account(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_set_all_account_DND_on(void);
ZAN_CALL_API uint32_t zan_call_set_all_account_DND_off(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_switch_DND_type(uint32_t dnd_type, uint32_t local_dnd_type);
ZAN_CALL_API uint32_t zan_call_set_absent_for_account(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_cancel_absent_for_account(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_set_all_account_absent_on(void);
ZAN_CALL_API uint32_t zan_call_set_all_account_absent_off(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_set_alertsilence_on(uint32_t accountid);
ZAN_CALL_API_REFUSED uint32_t zan_call_set_alertsilence_off(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_set_privacy_on(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_set_privacy_off(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_set_MCID(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_set_DICF_switct(uint32_t accountid, uint32_t is_on);
ZAN_CALL_API uint32_t zan_call_set_IPTservice(uint32_t service_type, const char* data);
ZAN_CALL_API uint32_t zan_call_set_IPTservice_for_accout(uint32_t accountid, const call_s_ipt_data* data);
ZAN_CALL_API uint32_t zan_call_set_IPTservice_batch(const call_s_ipt_data* data);
ZAN_CALL_API uint32_t zan_call_set_callbarring_for_account(uint32_t accountid, const call_s_ipt_data* data);
ZAN_CALL_API uint32_t zan_call_cancel_callbarring_for_account(uint32_t accountid, const call_s_ipt_data* data);
ZAN_CALL_API uint32_t zan_call_forward_config(const call_s_forward_info* settings, uint32_t count);
ZAN_CALL_API uint32_t zan_call_get_service_code(uint32_t accountid, const call_s_ipt_data* data, char* code,
                                                uint32_t size);
ZAN_CALL_API uint32_t zan_call_paging_accept(uint32_t groupid);
ZAN_CALL_API uint32_t zan_call_paging_end(uint32_t groupid);
ZAN_CALL_API uint32_t zan_call_huntgroup_signin(uint32_t callid, const char* group_number);
ZAN_CALL_API uint32_t zan_call_huntgroup_signout(uint32_t callid, const char* group_number);
ZAN_CALL_API_REFUSED uint32_t zan_call_huntgroup_getstatus(uint32_t accountid, CALL_S_HUNTGROUP_STATUS* status);

/* ---- Service rights ---- */

ZAN_CALL_API uint32_t zan_call_get_serviceright(uint32_t accountid, struct call_s_serviceright_cfg* rights);
ZAN_CALL_API uint32_t zan_call_update_serviceright(uint32_t accountid, const struct call_s_serviceright_cfg* rights);
ZAN_CALL_API uint32_t zan_call_reload_serviceright(void);
ZAN_CALL_API uint32_t zan_call_set_service_register(uint32_t accountid, uint32_t service_type, uint32_t is_register,
                                                    const char* text);
ZAN_CALL_API uint32_t zan_call_sync_service_right(void); /* kept for old clients: does nothing */

/* ---- Contacts and busy lamps ---- */

ZAN_CALL_API uint32_t zan_call_get_contact_status(uint32_t count, call_s_contact_status* contacts);
ZAN_CALL_API uint32_t zan_call_subscribe_contact(uint32_t accountid, uint32_t contact_type, const char* contact_number);
ZAN_CALL_API uint32_t zan_call_unsubscribe_contact(uint32_t accountid, const char* contact_number);
ZAN_CALL_API uint32_t zan_call_contact_removed_indicate(uint32_t accountid, const char* contact_number);
ZAN_CALL_API uint32_t zan_call_subscriber_RLS(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_unsubscriber_RLS(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_subcribe_acbcall(uint32_t first, uint32_t second, const char* number);
ZAN_CALL_API uint32_t zan_call_unsubcribe_acbcall(uint32_t first, const char* number);
ZAN_CALL_API uint32_t zan_call_set_blflist(uint32_t count, const CALL_S_BLF_ENTRY* entries);
ZAN_CALL_API_REFUSED uint32_t zan_call_progkey_modify_ind(uint32_t boardid, const uint32_t* keys, int32_t count);
ZAN_CALL_API uint32_t zan_call_publish_setting_status(uint32_t accountid, uint32_t status_type);

/* ---- Visual voicemail ---- */

ZAN_CALL_API uint32_t zan_call_VVM_query(const call_s_vvm_query_msg* query);
ZAN_CALL_API uint32_t zan_call_VVM_delete(const call_s_vvm_del_msg* del);
ZAN_CALL_API uint32_t zan_call_VVM_forward(const call_s_vvm_fwd_msg* fwd);
ZAN_CALL_API uint32_t zan_call_VVM_listen(uint32_t callid, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_VVM_pausal(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_VVM_fast_forward(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_VVM_rewind(uint32_t callid);

/* ---- A PC and a desk phone on one account ---- */

ZAN_CALL_API uint32_t zan_call_joint_setting(uint32_t accountid, uint32_t has_right, const char* linkage_number);
ZAN_CALL_API uint32_t zan_call_joint_start(void);
ZAN_CALL_API uint32_t zan_call_joint_stop(void);
ZAN_CALL_API uint32_t zan_call_joint_switch(void);
ZAN_CALL_API uint32_t zan_call_joint_uptoconference(void);
ZAN_CALL_API uint32_t zan_call_joint_conf_result(uint32_t result);
ZAN_CALL_API uint32_t zan_call_joint_sync_ipt_service(uint32_t first, uint32_t second);
ZAN_CALL_API uint32_t zan_call_ctd_get_list(void);

#endif
