/*
 * Carries out what concerns the local conference as a whole: joining, asking for another codec,
 * holding, resuming, and putting other calls aside. The steps over its members walk a copy of
 * their ids and look each call up again, since a call may end on the way. Ids of calls that were
 * asked for something are gathered in the caller's list. Renegotiating and holding outsiders stop
 * at the first error, while holding and resuming members go on and return the last one.
 */
#include "calls/conference/conference_members.h"

#include <algorithm>

#include "calls/call_info.h"
#include "calls/call_tone.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/mutes.h"
#include "calls/steps/tell_operations.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr uint32_t highest_opus_rate = 16000;

// Codecs are compared by address, so this has to refer to the very entry that the formats point
// to.
constexpr const Codec& opus = codec_named("OPUS");

// A call with video never fits. One whose received sound isn't known yet, or isn't Opus, does.
// With Opus it depends on the formats offered: 16000 fits, but a single Opus format at 48000 makes
// the call one to renegotiate.
bool fits_mixer(const Call& call) {
    if (call.is_video()) return false;
    const auto& sound = call.media.last_parameters[media::audio][media::receive];
    return !sound || sound->audio_parameters.codec != &opus ||
           std::ranges::none_of(call.media.capabilities.sound.formats, [](const Format& format) {
               return format.codec == &opus && format.sample_rate > highest_opus_rate;
           });
}

// Lowers the rates in the call's own capabilities, and they stay lowered for later offers: 48000
// becomes 16000, while 8000 is left alone.
void offer_what_fits(Call& call) {
    for (Format& format : call.media.capabilities.sound.formats)
        if (format.codec == &opus) format.sample_rate = std::min(format.sample_rate, highest_opus_rate);
}

// Whoever covers it in one call doesn't want to be seen by the others whom he talks with at the same time.
void cover_camera_for_members() {
    if (Call* covered =
            first_call([](const Call& call) { return is_in_local_conference(call) && call.media.mutes.camera; }))
        mute_video(true, *covered);
}

void tell_joined(Call& call) {
    const uint32_t call_id = call.id;
    // A member that was being fetched may have hung up: the client knows, and would keep it in the conference.
    if (call.state != CallState::ended) tell(events::call_joined_conference, call_id, info_of(call));
    // This is told even for a call that has ended, unlike the notice above, so that an operation
    // waiting for this member hears of it.
    tell_operations(CALL_E_EVT_CALL_JOIN_CONF, call_id);
}

}  // namespace

Result renegotiate_members(uint32_t joining_call, CallIdList& asked) {
    // The joining call is asked first and only once, whether it is listed yet or not: with members
    // 5 and 7, joining 7 gives 7, 5, and joining 9 gives 9, 5, 7.
    std::vector<uint32_t> calls = local_conference().call_ids();
    std::erase(calls, joining_call);
    calls.insert(calls.begin(), joining_call);
    for (const uint32_t call_id : calls) {
        Call* call = find_call(call_id);
        if (!call || call->state != CallState::live || waits(*call) || fits_mixer(*call)) continue;
        offer_what_fits(*call);
        // An error ends the round, but calls asked before it stay in the list, as their answers
        // are still to come.
        if (const uint32_t result = renegotiate(*call)) return result;
        add_call(asked, call_id);
    }
    return 0;
}

Result add_to_local_conference(Call& call) {
    const uint32_t call_id = call.id;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    constexpr uint32_t ringback = 1;
    if (call.tone_playing) logged(start_call_tone(call, ringback));
    // Read before the flag is set below. Adding a call again refreshes its mixing and its entry
    // without a second notice of joining.
    const bool is_new = !call.in_local_conference;
    call.in_local_conference = true;
    call.media.is_mixed = config::local_conference_mixes_audio(call.account);
    // Has to follow the setting of the flag: only then does the search for a covered camera
    // include the call that joins.
    cover_camera_for_members();
    logged(local_conference().add(call_id));
    if (is_new) tell_joined(call);
    return 0;
}

Result hold_members(CallIdList& held) {
    const LocalConference& conference = local_conference();
    // In this state nobody has joined yet, so there are no members to hold.
    if (conference.state == CALL_E_LOCAL_CONF_STATE_CREATED) {
        LOG_ERROR("localconf state erro state:%d", conference.state);
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    uint32_t result = 0;
    for (const uint32_t call_id : conference.call_ids()) {
        Call* call = find_call(call_id);
        if (!call) continue;
        if (call->state == CallState::outgoing) {  // he waits as soon as he answers
            call->hold.next = Pending::hold;
            call->hold.next_type = HoldType::hold_privately;
        }
        // One failure doesn't keep the others from being held; the last error is what the caller
        // gets.
        if (const uint32_t failed = hold_live_call(*call, held, HoldType::hold_privately)) result = failed;
    }
    return result;
}

Result resume_members(CallIdList& held) {
    if (const uint32_t refused = refuse_without_conference()) return refused;
    uint32_t result = 0;
    for (const uint32_t call_id : local_conference().call_ids()) {
        Call* call = find_call(call_id);
        if (!call) continue;
        // Takes back the hold that hold_members noted for a call not yet answered.
        if (call->state == CallState::outgoing) call->hold.next = Pending::none;  // he talks as soon as he answers
        if (!call->connected() || !waits(*call)) continue;
        // Resuming negotiates the media anyway, so the rates are lowered first and no separate
        // round is needed for the codec.
        offer_what_fits(*call);
        if (const uint32_t failed = resume_call(*call, HoldType::resume))
            result = failed;
        else
            add_call(held, call_id);
    }
    return result;
}

const Call* member_in(CallState state) {
    return first_call([=](const Call& call) { return is_in_local_conference(call) && call.state == state; });
}

static bool belongs_to_conference(const Call& call) {
    // The call that it was made for is only listed while nobody has joined yet.
    return is_in_local_conference(call) || call.joins_local_conference || local_conference().find(call.id);
}

// Passes over the operation's main call and whatever belongs to the conference. Other calls still
// being placed are ended, except emergency calls, which like the rest are held only if has_to_wait
// says so.
Result hold_outsiders(Operation& operation) {
    for (Call& call : all_calls()) {
        if (call.id == operation.main_call || belongs_to_conference(call)) continue;
        if (call.state == CallState::outgoing && !call.emergency)
            logged(end_call(call));
        else if (has_to_wait(call, no_id))
            if (const uint32_t result = hold_live_call(call, operation.holding, HoldType::hold)) return result;
    }
    return 0;
}

}  // namespace zan
