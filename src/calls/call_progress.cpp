/*
 * Moves a call on when the far end rings or answers, and sends the modifications that had to wait.
 * on_connected makes the call live, runs the connected stage and then follows up with open wishes
 * and further notices. Since the client and the operations may end the call meanwhile, it is
 * looked up again by its id between these steps. A modification goes out only while the call is
 * live and no other change is pending.
 */
#include "calls/call_progress.h"

#include <algorithm>

#include "calls/call_life.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/changes/change_notices.h"
#include "calls/changes/modify_call.h"
#include "calls/far_end.h"
#include "calls/feature_codes/code_reactions.h"
#include "calls/feature_codes/codes.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/session.h"
#include "calls/stages.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/call_media.h"
#include "events/calls.h"
#include "platform/sip/sip_api.h"
#include "zan_call/config_ids.h"

namespace zan {
namespace {

// The smaller of what both sides allow; 0 says nothing.
uint32_t common_bandwidth(uint32_t theirs, uint32_t ours) {
    // 768 and 512 give 512. If one side is 0 the larger value is the one that was stated, so 0 and
    // 512 give 512 as well.
    return theirs && ours ? std::min(theirs, ours) : std::max(theirs, ours);
}

// The channels may not be open yet: then this opens them.
void send_first_modification(Call& call) {
    const std::chrono::milliseconds pause(config::telephone_system(call.account).loses_early_changes ? 500 : 0);
    // Adds to a wish that is already there and never clears it.
    call.modification_wanted |= !call.media.channels_open && config::opens_channels_early(call.account);
    send_waiting_modification(call, pause);
}

}  // namespace

void on_ringback(Call& call, const RingbackInfo& info, const char* message) {
    // A server that has accepted a service's code says so with a 183 and then hangs up.
    const FeatureCode* feature = info.status_code == 183 ? find_feature_code(call.feature) : nullptr;
    // The call is not marked as ringing and the client gets no ringback.
    if (feature) return feature_accepted(call.id, *feature);

    call.have_sdp = info.ringing_with_sdp;
    // The SDP flag above is stored even when the state is wrong; the ringing flags and the notice
    // are not.
    if (refuse_unless(call.state == CallState::outgoing, call)) return;
    call.auto_re_call = false;
    call.rings_there = true;
    tell_ringback(call, info.ringback_kind, message);
}

void on_connected(Call& call, const ConnectionInfo& info) {
    const uint32_t call_id = call.id;
    call.paging = info.is_paging;
    call.bandwidth = common_bandwidth(info.bandwidth, call.media.local_bandwidth);
    if (refuse_unless(call.state == CallState::incoming || call.state == CallState::outgoing, call)) return;
    clear_deadline(call);
    watch_for_silence(call);
    call.remote.product = text_of(info.remote_product);
    call.remote.version = text_of(info.remote_version);
    // Has to precede send_first_modification, which sends nothing for a call that is not live.
    call.state = CallState::live;
    call.type = call_type(info.is_video);
    call.auto_re_call = false;
    const bool has_dialled_conference = !call.is_incoming && info.focus.is_focus;
    if (has_dialled_conference) call.conference.focus = true;
    send_first_modification(call);

    logged(run_stage(call, CallStage::connected, &info));
    // Telling of the connection may have ended the call, and so may the next wish; after either
    // the reference must not be used unless the call is still found.
    if (!find_call(call_id)) return;
    if (call.pending == Pending::none) follow_next_wish(call, 0);
    if (!find_call(call_id)) return;
    tell(events::data_ready, call_id, call.media.can_present());
    if (has_dialled_conference) tell(events::conference_answers, call_id);
    judge_sound_later(call);
    tell_conference_ability(call);
    if (!call.is_video()) close_preview_in_session(call);
}

void send_waiting_modification(Call& call, std::chrono::milliseconds pause) {
    tell_put_aside(call);
    // Comes before the test, so that wanted pictures can still count for this modification.
    add_wanted_pictures(call);
    if (!call.modification_wanted || call.state != CallState::live || call.pending != Pending::none) return;
    // Cleared when the modification is scheduled, so another call during the pause does not
    // schedule a second one.
    call.modification_wanted = false;
    // Captures the id, not the reference, as the call may be gone when the pause is over.
    call_thread::after(pause, [call_id = call.id] {
        Call* call = find_call(call_id);
        if (!call) return;
        // The user may have been faster: this one follows when his wish is fulfilled.
        if (call->pending != Pending::none)
            call->modification_wanted = true;
        else
            modify_or_tell(*call);
    });
}

void tell_conference_ability(Call& call) {
    // An unknown topology returns without setting the flag, so a later attempt can still report
    // it.
    if (call.conference.ability_told || call.conference.topology == unknown_topology ||
        config::setting_number(CALL_D_CFG_CONF_ENABLE_SHARED_COLLABORATIVE_CONF) != 1)
        return;
    // Set before the report goes out: a failed report is logged and not repeated.
    call.conference.ability_told = true;
    logged(sip::report_conference_ability(call.connection, 1));
}

}  // namespace zan
