/* Accounts: registration, their servers, and the telephone services of a line. */
#ifndef ZAN_CALL_ACCOUNTS_H
#define ZAN_CALL_ACCOUNTS_H

#include <stddef.h>
#include <stdint.h>

#include "config_records.h"
#include "export.h"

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
    char acRecvNotifyApp[12]; /* the client that hears of the result; filled by the functions */
    uint32_t enIPTServiceType;
    CALL_U_IPT_SERVICE_DATA data;
    uint32_t cancel_next_if_failed;
} call_s_ipt_data;

typedef struct call_s_forward_info {
    uint32_t account_id;
    uint32_t forward_type;
    uint32_t on;
    uint32_t destination_type;
    char number[256];
    uint32_t result;
} call_s_forward_info;

typedef struct call_s_contact_status {
    uint32_t account_id;
    char number[33];
    uint32_t status;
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
static_assert(sizeof(CALL_S_SIPACCOUNT_INFO) == 788 && offsetof(CALL_S_SIPACCOUNT_INFO, ucSrvIndex) == 784);
static_assert(sizeof(CALL_S_SERVER_ADDR) == 68 && sizeof(CALL_S_REGSERVER_ADDR) == 20);
static_assert(sizeof(call_s_current_sipserver) == 520 && sizeof(call_s_account_user_name) == 132);
static_assert(sizeof(call_s_ipt_data) == 284 && sizeof(call_s_forward_info) == 276);
static_assert(offsetof(call_s_ipt_data, data.barring.limit_type) == 276);
static_assert(sizeof(call_s_contact_status) == 44 && sizeof(CALL_S_HUNTGROUP_STATUS) == 44);
static_assert(sizeof(CALL_S_BLF_ENTRY) == 264 && sizeof(call_s_vvm_query_msg) == 76);
static_assert(sizeof(call_s_vvm_del_msg) == 72 && sizeof(call_s_vvm_fwd_msg) == 324);
#endif

#endif
