// Playing and recording files, and the tones of a telephone.

#include "adapters/media/media_adapter.h"
#include "api/argument_checks.h"
#include "api/device_requests.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "zan_call/media.h"

using namespace zan;

namespace {

uint32_t play_file(uint32_t account, uint32_t loops, const char* file, uint32_t* handle) {
    const MediaSettings* settings = config::media_settings_of(account);
    const uint32_t file_kind = settings ? settings->play_file.file_format : 1;
    return engine::play_file(loops, file, file_kind, handle);
}

uint32_t start_record(uint32_t call_id, const char* file, uint32_t with_video) {
    const Call* call = find_call(call_id);
    const MediaSettings* settings = config::media_settings_of(call ? call->account : 0);
    return settings ? start_recording(call_id, file, &settings->record_file, with_video) : 1;
}

// It may still succeed when it takes longer than the client waits.
uint32_t started(uint32_t result, uint32_t handle, uint32_t* play_handle) {
    constexpr uint32_t handle_of_a_slow_start = 5;
    const bool is_slow = result == static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT);
    if (is_slow || result == 0) *play_handle = is_slow ? handle_of_a_slow_start : handle;
    return is_slow ? 0 : result;
}

uint32_t start_play(uint32_t account, uint32_t loops, const char* file, uint32_t* play_handle,
                    const char* function = __builtin_FUNCTION()) {
    if (!file || !play_handle) return refuse_missing_argument(function);
    uint32_t handle = 0;
    const uint32_t result = run<play_file>(account, loops, file, &handle, function);
    return without_reason(started(result, handle, play_handle));
}

}  // namespace

uint32_t zan_call_media_startplay(uint32_t loops, const char* play_file, uint32_t* play_handle) {
    return start_play(0, loops, play_file, play_handle);
}

uint32_t zan_call_media_startLocalplay(uint32_t loops, const char* play_file, uint32_t* play_handle) {
    return start_play(0, loops, play_file, play_handle);
}

uint32_t zan_call_media_startplay_ex(const CALL_S_PLAY_PARAM* param, uint32_t* play_handle) {
    if (!param) return CALL_E_ERR_PARAM_ERROR;
    return start_play(0, param->loops, param->play_file, play_handle);
}

uint32_t zan_call_media_startplay_ex_for_account_id(const CALL_S_PLAY_PARAM* param, uint32_t* play_handle) {
    if (!param) return CALL_E_ERR_PARAM_ERROR;
    return start_play(param->account_id, param->loops, param->play_file, play_handle);
}

uint32_t zan_call_media_stopplay(uint32_t play_handle) { return without_reason(run<media::stop_file>(play_handle)); }

uint32_t zan_call_media_startrecord(uint32_t callid, const char* file_name, uint32_t is_video) {
    if (!file_name) {
        LOG_ERROR("Invalid param, pcFileName NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!check_zan_call_media_startrecord(file_name, is_video)) return 1;
    return run<start_record>(callid, file_name, is_video);
}

uint32_t zan_call_media_stoprecord(uint32_t callid) { return run<stop_recording>(callid); }

uint32_t zan_call_media_play_signal_tone(uint32_t toneid, uint32_t is_cycle, uint32_t handle) {
    return run<engine::play_tone>(toneid, is_cycle, handle, false);
}

uint32_t zan_call_media_stop_signal_tone(uint32_t handle) { return run<engine::stop_tone>(handle); }

uint32_t zan_call_media_play_signal_tone_to_conf(uint32_t toneid, uint32_t is_cycle, uint32_t handle) {
    return run<engine::play_tone>(toneid, is_cycle, handle, true);
}

uint32_t zan_call_media_stop_signal_tone_to_conf(uint32_t) { return run<engine::stop_tone_in_conference>(); }

uint32_t zan_call_media_play_ring_tone(const char* ring_file, uint32_t handle) {
    return run<engine::play_ring>(ring_file, handle);
}

uint32_t zan_call_media_stop_ring_tone(uint32_t handle) { return run<engine::stop_ring>(handle); }
