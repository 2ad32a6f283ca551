#include "calls/conference/conference_control_mode.h"

#include "calls/call_record.h"

namespace zan {

namespace {

bool running = false;
uint32_t call_moved_into_conference = no_id;
uint32_t call_to_the_conference = no_id;

}  // namespace

void CallServiceSetConfCtrlFlag(uint32_t on) { running = on != 0; }
uint32_t CallServiceGetConfCtrlFlag() { return running; }

void CallServiceSetTransToConfCallID(uint32_t call_id) { call_moved_into_conference = call_id; }
void CallServiceClearTransToConfCallID() { call_moved_into_conference = no_id; }
uint32_t CallServiceIsTransToConfCall(uint32_t call_id) {
    return call_id != no_id && call_moved_into_conference == call_id;
}

void CallServiceClearAccessConfCallID() { call_to_the_conference = no_id; }
uint32_t CallServiceIsAccessConfCall(uint32_t call_id) { return call_id != no_id && call_to_the_conference == call_id; }

}  // namespace zan
