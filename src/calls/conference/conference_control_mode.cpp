#include "calls/conference/conference_control_mode.h"
#include "common/during_run.h"

#include "calls/call_record.h"

namespace zan {

namespace {

struct Mode {
    bool running = false;
    uint32_t moved_call = no_id;   // into its conference
    uint32_t access_call = no_id;  // to the conference
};
DuringRun<Mode> mode;

}  // namespace

void CallServiceSetConfCtrlFlag(uint32_t on) { mode->running = on != 0; }
uint32_t CallServiceGetConfCtrlFlag() { return mode->running; }

void CallServiceSetTransToConfCallID(uint32_t call_id) { mode->moved_call = call_id; }
void CallServiceClearTransToConfCallID() { mode->moved_call = no_id; }
uint32_t CallServiceIsTransToConfCall(uint32_t call_id) { return call_id != no_id && mode->moved_call == call_id; }

void CallServiceClearAccessConfCallID() { mode->access_call = no_id; }
uint32_t CallServiceIsAccessConfCall(uint32_t call_id) { return call_id != no_id && mode->access_call == call_id; }

}  // namespace zan
