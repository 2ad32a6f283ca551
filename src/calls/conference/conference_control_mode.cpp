#include "calls/conference/conference_control_mode.h"

#include "calls/call_record.h"
#include "events/conference_control.h"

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

// The labels in use stand first; `places` is the length of the list they come from.
static SvcLabels svc_labels(const CALL_S_BASIC_CALL& call) {
    SvcLabels svc{};
    if (!call.media.uses_svc) return svc;
    svc.places = static_cast<uint32_t>(std::size(call.media.svc_labels));
    for (const uint32_t label : call.media.svc_labels)
        if (label != CALL_D_INVALID_ID) svc.labels[svc.count++] = label;
    return svc;
}

uint32_t tell_conference_control_connected(const CALL_S_BASIC_CALL& call, bool is_video) {
    constexpr uint32_t data = 4;
    const bool has_data_conference = (call.service.conference_media & data) != 0;
    const ConnectedCall connected{is_video, has_data_conference, svc_labels(call)};
    return conference_control::tell(conference_control::Notice::connected, call.ulCallID, 0,
                                    std::as_bytes(std::span(&connected, 1)));
}

}  // namespace zan
