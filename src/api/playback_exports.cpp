// Playing and recording files, and the tones of a telephone.

#include "api/argument_checks.h"
#include "api/device_requests.h"
#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/media.h"

using namespace zan;

// Answered for a start that takes longer than the client waits: it may still succeed.
constexpr uint32_t handle_of_a_slow_start = 5;

static uint32_t start_play(uint32_t id, Parameters parameters, const char* file, uint32_t* play_handle,
                           const char* function = __builtin_FUNCTION()) {
    if (!file || !play_handle) {
        LOG_ERROR("%s: Invalid param, pcPlayFile or plPlayHandle NULL !", function);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(id, parameters, file, usual_time, function);
    if (answer.result == static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT)) {
        *play_handle = handle_of_a_slow_start;
        return 0;
    }
    if (const uint32_t failed = checked_result(answer)) return failed;
    *play_handle = answer.message.p1();
    return 0;
}

uint32_t zan_call_media_startplay(uint32_t loops, const char* play_file, uint32_t* play_handle) {
    return start_play(CALL_E_MSG_MPROC_START_PLAY, {loops, 0}, play_file, play_handle);
}

uint32_t zan_call_media_startLocalplay(uint32_t loops, const char* play_file, uint32_t* play_handle) {
    return start_play(CALL_E_MSG_MPROC_START_PLAY, {loops, 1}, play_file, play_handle);
}

uint32_t zan_call_media_startplay_ex(const CALL_S_PLAY_PARAM* param, uint32_t* play_handle) {
    if (!param) return CALL_E_ERR_PARAM_ERROR;
    return start_play(CALL_E_MSG_MPROC_START_PLAY, {param->loops, 0, param->media_type}, param->play_file, play_handle);
}

uint32_t zan_call_media_startplay_ex_for_account_id(const CALL_S_PLAY_PARAM* param, uint32_t* play_handle) {
    if (!param) return CALL_E_ERR_PARAM_ERROR;
    return start_play(CALL_E_MSG_MPROC_START_PLAY_ACCOUNT_ID, {param->loops, param->account_id, param->media_type},
                      param->play_file, play_handle);
}

uint32_t zan_call_media_startTcplay(uint32_t tc_file_value, uint32_t* play_handle) {
    if (!play_handle) {
        LOG_ERROR("Invalid param, plPlayHandle NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_MPROC_START_TC_PLAY, {tc_file_value});
    const bool is_slow = answer.result == static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT);
    if (is_slow || answer.came()) *play_handle = is_slow ? handle_of_a_slow_start : answer.message.p1();
    return is_slow ? 0 : answer.call_result();
}

uint32_t zan_call_media_stopplay(uint32_t play_handle) {
    return checked_result(request(CALL_E_MSG_MPROC_STOP_PLAY, {play_handle}));
}

uint32_t zan_call_media_startrecord(uint32_t callid, const char* file_name, uint32_t is_video) {
    if (!file_name) {
        LOG_ERROR("Invalid param, pcFileName NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!check_zan_call_media_startrecord(file_name, is_video)) return 1;
    return ask(CALL_E_MSG_MPROC_START_RECORD, {callid, is_video}, file_name);
}

uint32_t zan_call_media_stoprecord(uint32_t callid) { return ask(CALL_E_MSG_MPROC_STOP_RECORD, {callid}); }

uint32_t zan_call_media_play_signal_tone(uint32_t toneid, uint32_t is_cycle, uint32_t handle) {
    return ask(CALL_E_MSG_MPROC_PLAY_SIGNAL_TONE, {toneid, is_cycle, handle});
}

uint32_t zan_call_media_stop_signal_tone(uint32_t handle) { return ask(CALL_E_MSG_MPROC_STOP_SIGNAL_TONE, {handle}); }

uint32_t zan_call_media_play_signal_tone_to_conf(uint32_t toneid, uint32_t is_cycle, uint32_t handle) {
    return ask(CALL_E_MSG_MPROC_PLAY_SIGNAL_TO_CONF, {toneid, is_cycle, handle});
}

uint32_t zan_call_media_stop_signal_tone_to_conf(uint32_t handle) {
    return ask(CALL_E_MSG_MPROC_STOP_SIGNAL_TO_CONF, {handle});
}

uint32_t zan_call_media_play_ring_tone(const char* ring_file, uint32_t handle) {
    return ask(CALL_E_MSG_MPROC_PLAY_RING_TONE, {handle}, ring_file);
}

uint32_t zan_call_media_stop_ring_tone(uint32_t handle) { return ask(CALL_E_MSG_MPROC_STOP_RING_TONE, {handle}); }
