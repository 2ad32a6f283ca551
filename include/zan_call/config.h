/* Settings, log files and diagnosis. */
#ifndef ZAN_CALL_CONFIG_H
#define ZAN_CALL_CONFIG_H

#include <stddef.h>
#include <stdint.h>

#include "config_ids.h"
#include "config_records.h"
#include "export.h"

/* zan_call_debug_command() */
typedef struct CALL_S_DEBUG_COMMAND {
    uint32_t connect_id;
    uint32_t mode;
    int32_t argc;
    char argv[8][32];
} CALL_S_DEBUG_COMMAND;

#ifdef __cplusplus
static_assert(sizeof(CALL_S_DEBUG_COMMAND) == 268);
#endif

#endif
