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
static_assert(sizeof(CALL_S_DEBUG_COMMAND) == 268, "");
#endif

/* ---- Settings (config_ids.h). They can be made as soon as zan_call_init() has returned. ---- */

/* value: a uint32_t for numbers and switches, the text itself for texts, the record for records, the address of the
 * function pointer for functions. */
ZAN_CALL_API uint32_t zan_call_set_cfg(uint32_t cfgid, const void* value);
ZAN_CALL_API uint32_t zan_call_set_cfg_asyn(uint32_t cfgid, const void* value);
ZAN_CALL_API uint32_t zan_call_set_cfg_ex(uint32_t cfgid, const void* value, uint32_t is_asyn);
ZAN_CALL_API uint32_t zan_call_get_cfg(uint32_t cfgid, void* value, uint32_t size);

/* ---- Log files ---- */

/* Writes zan_call.log and zan_callapi.log. level: 0 errors, 1 warnings, 2 information, 3 all. A full file is kept
 * log_count times. */
ZAN_CALL_API void zan_call_log_start(uint32_t level, int32_t max_size_kb, uint32_t log_count, const char* log_path);
ZAN_CALL_API void zan_call_log_stop(void);

/* Signalling in a file of its own. type: 0 SIP, 1 H.323 */
ZAN_CALL_API uint32_t zan_call_start_signal_diag(uint32_t type, int32_t max_size_kb, uint32_t log_count,
                                                 const char* file_path);
ZAN_CALL_API void zan_call_stop_signal_diag(uint32_t type);

/* For clients of old: the media engine writes into the same log. */
ZAN_CALL_API void zan_call_kro_log_info(uint32_t audio_level, int32_t audio_max_mb, uint32_t video_level,
                                        int32_t video_max_mb);

/* Kept for old clients: does nothing. */
ZAN_CALL_API void zan_call_register_logfun(void* function);

/* The text of a result code; 1 has none, and the log says why. */
ZAN_CALL_API const char* zan_call_get_err_description(uint32_t code);

/* ---- Diagnosis ---- */

/* Asks how things are. The answer is a text for people, in CALL_E_EVT_DEBUG_SEND_TO_CLIENT beside connect_id and mode.
 * command: 0x10000 SIP, 0x20000 all calls, 0x20001 one call (argv[0]: its place, 0 to 23), 0x20002 settings (argv[0]:
 * page 0 or 1), 0x30000 the media engine. */
ZAN_CALL_API uint32_t zan_call_debug_command(uint32_t command, const CALL_S_DEBUG_COMMAND* param);
ZAN_CALL_API_REFUSED uint32_t zan_call_enable_test_callback(uint32_t enable);

/* Called for the picture of the screen that a presentation sends. */
typedef uint32_t (*CALL_FN_CAPTURE_SCREEN)(const void* buffer, const uint32_t* width, const uint32_t* height);
ZAN_CALL_API uint32_t zan_call_register_capture_screen_func(CALL_FN_CAPTURE_SCREEN function);

#endif
