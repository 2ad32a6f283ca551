/* Ids of the settings that zan_call_set_cfg() and zan_call_get_cfg() take.
 * An id reads group << 24 | type << 16 | item << 8 | account. */
#ifndef ZAN_CALL_CONFIG_IDS_H
#define ZAN_CALL_CONFIG_IDS_H

#define ZAN_CONFIG_NUMBER(name, id, lowest, highest) name = id,
#define ZAN_CONFIG_SWITCH(name, id, highest) name = id,
#define ZAN_CONFIG_TEXT(name, id, longest) name = id,
#define ZAN_CONFIG_RECORD(name, id, size) name = id,
#define ZAN_CONFIG_POINTER(name, id) name = id,

enum CALL_E_CFG_ID {
#include "detail/config_items.def"
};

#undef ZAN_CONFIG_NUMBER
#undef ZAN_CONFIG_SWITCH
#undef ZAN_CONFIG_TEXT
#undef ZAN_CONFIG_RECORD
#undef ZAN_CONFIG_POINTER

/* One id for each service right of each account. */
#define CALL_D_CFG_SERVRIGHT_TYPE(right) (CALL_D_CFG_SERVRIGHT_FIRST | ((right) << 8))

/* The same setting for another account. */
#define CALL_D_CFG_OF_ACCOUNT(id, account) ((id) | (account))

#endif
