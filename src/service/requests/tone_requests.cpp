// A client plays tones, ring and sound files, and records.

#include "adapters/media/media_adapter.h"
#include "calls/call_record.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "config/config_readers.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

template <uint32_t into_conference>
void play_tone(Request& request) {
    request.reply(MprocPlaySignalTone(request.p1(), request.p2(), request.p3(), into_conference));
}

void start_record(Request& request) {
    const CALL_S_BASIC_CALL* call = find_call(request.p1());
    const MediaSettings* settings = CallConfigGetMediaCfg(call ? call->account : 0);
    request.reply(settings ? CallBasicStartRecord(request.p1(), request.text(), &settings->record_file, request.p2())
                           : 1);
}

void play_file(Request& request, uint32_t account, uint32_t option) {
    const MediaSettings* settings = CallConfigGetMediaCfg(account);
    const uint32_t file_kind = settings ? settings->play_file.file_format : 1;
    uint32_t handle = 0;
    const uint32_t result = MprocStartPlay(request.p1(), request.text(), file_kind, option, request.p3(), &handle);
    request.reply(result, handle);
}

void play_built_in_sound(Request& request) {
    uint32_t handle = 0;
    const uint32_t result = MprocStartTcPlay(request.p1(), &handle);
    request.reply(result, handle);
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_MPROC_PLAY_SIGNAL_TONE, play_tone<0>},
    {CALL_E_MSG_MPROC_PLAY_SIGNAL_TO_CONF, play_tone<1>},
    {CALL_E_MSG_MPROC_STOP_SIGNAL_TONE, answer<MprocStopSignalTone>},
    {CALL_E_MSG_MPROC_STOP_SIGNAL_TO_CONF, answer<MprocStopSignalToConf>},
    {CALL_E_MSG_MPROC_PLAY_RING_TONE, answer<MprocPlayRing>},
    {CALL_E_MSG_MPROC_STOP_RING_TONE, answer<MprocStopRing>},
    {CALL_E_MSG_MPROC_START_RECORD, start_record},
    {CALL_E_MSG_MPROC_STOP_RECORD, answer<CallBasicStopRecord>},
    {CALL_E_MSG_MPROC_START_PLAY, [](Request& r) { play_file(r, 0, r.p2()); }},
    {CALL_E_MSG_MPROC_START_PLAY_ACCOUNT_ID, [](Request& r) { play_file(r, r.p2(), 0); }},
    {CALL_E_MSG_MPROC_STOP_PLAY, answer<MprocStopPlay>},
    {CALL_E_MSG_MPROC_START_TC_PLAY, play_built_in_sound},
};

}  // namespace

constinit const std::span<const RequestRow> tone_requests(rows);

}  // namespace zan
