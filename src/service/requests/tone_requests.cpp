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

// The engine's call takes a fourth argument that the request doesn't carry. As a template
// parameter it gives two plain functions that fit a row: play_tone<0> and play_tone<1>.
template <uint32_t into_conference>
void play_tone(Request& request) {
    request.reply(engine::play_tone(request.p1(), request.p2(), request.p3(), into_conference));
}

void start_record(Request& request) {
    // An unknown call isn't refused here: it gets the settings of account 0. Without settings the
    // answer is 1 and no recording is started.
    const Call* call = find_call(request.p1());
    const MediaSettings* settings = config::media_settings_of(call ? call->account : 0);
    request.reply(settings ? start_recording(request.p1(), request.text(), &settings->record_file, request.p2()) : 1);
}

// The account decides the file kind, which is 1 when it has no settings. The handle starts at 0
// and goes back with the result, also after a failure.
void play_file(Request& request, uint32_t account, uint32_t option) {
    const MediaSettings* settings = config::media_settings_of(account);
    const uint32_t file_kind = settings ? settings->play_file.file_format : 1;
    uint32_t handle = 0;
    const uint32_t result = engine::play_file(request.p1(), request.text(), file_kind, option, request.p3(), &handle);
    request.reply(result, handle);
}

void play_built_in_sound(Request& request) {
    uint32_t handle = 0;
    const uint32_t result = engine::play_on_terminal(request.p1(), &handle);
    request.reply(result, handle);
}

// Both play requests read p2, but differently: with p2 = 5, CALL_E_MSG_MPROC_START_PLAY means
// option 5 with account 0, CALL_E_MSG_MPROC_START_PLAY_ACCOUNT_ID means account 5 with option 0.
constexpr RequestRow rows[] = {
    {CALL_E_MSG_MPROC_PLAY_SIGNAL_TONE, play_tone<0>},
    {CALL_E_MSG_MPROC_PLAY_SIGNAL_TO_CONF, play_tone<1>},
    {CALL_E_MSG_MPROC_STOP_SIGNAL_TONE, answer<engine::stop_tone>},
    {CALL_E_MSG_MPROC_STOP_SIGNAL_TO_CONF, answer<engine::stop_tone_in_conference>},
    {CALL_E_MSG_MPROC_PLAY_RING_TONE, answer<engine::play_ring>},
    {CALL_E_MSG_MPROC_STOP_RING_TONE, answer<engine::stop_ring>},
    {CALL_E_MSG_MPROC_START_RECORD, start_record},
    {CALL_E_MSG_MPROC_STOP_RECORD, answer<stop_recording>},
    {CALL_E_MSG_MPROC_START_PLAY, [](Request& r) { play_file(r, 0, r.p2()); }},
    {CALL_E_MSG_MPROC_START_PLAY_ACCOUNT_ID, [](Request& r) { play_file(r, r.p2(), 0); }},
    {CALL_E_MSG_MPROC_STOP_PLAY, answer<engine::stop_file>},
    {CALL_E_MSG_MPROC_START_TC_PLAY, play_built_in_sound},
};

}  // namespace

// constinit makes the compiler refuse an initialiser that would have to run at start, so other
// static objects may read the span while they are built.
constinit const std::span<const RequestRow> tone_requests(rows);

}  // namespace zan
