// A conference of voices becomes one with pictures; and what it sees of this user.

#include <utility>

#include "calls/changes/modify_call.h"
#include "calls/find_call.h"
#include "calls/media/mutes.h"
#include "calls/stage_rows.h"
#include "conferences/conference.h"
#include "conferences/conferences.h"
#include "conferences/stage_tables.h"
#include "events/conferences.h"

namespace zan::conferences {

namespace {

bool is_in_conference(const Call& call) { return call.conference.id != 0; }

Result tell_whether_visible(Call& call, uint32_t refusal) {
    Conference* conference = find_by_call(call.id);
    // The flag is taken back as it is read, so one successful add_pictures leads to one event.
    // Video results of other calls, or ones that nobody asked for here, pass in silence.
    if (!conference || !std::exchange(conference->becomes_visible, false)) return 0;
    if (refusal == 0) conference->media |= picture;
    tell(refusal ? events::conference_stays_invisible : events::conference_is_visible, conference->id);
    // A refusal isn't an error of this stage: the client has heard of it through the event.
    return 0;
}

using namespace stage_rows;

constexpr StageRow rows[] = {
    {CallStage::video_result, is_in_conference, in_stage<tell_whether_visible>, next},
};

}  // namespace

constinit const StageTable picture_stages = rows;

Result add_pictures(uint32_t id) {
    return with(id, [](Conference& conference) -> Result {
        const Result refused = for_call<add_video>(conference.call);
        // Set only when the request was accepted; tell_whether_visible needs it to answer the
        // client once the call comes to its video result.
        if (refused == 0) conference.becomes_visible = true;
        return refused;
    });
}

Result cover_camera(uint32_t id, bool on) {
    return with(id, [on](const Conference& conference) -> Result {
        Call* call = find_call(conference.call);
        if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
        // Without a connection the call isn't held by this client, so there is no camera here to
        // cover.
        const bool is_on_other_telephone = call->connection == no_id;
        if (is_on_other_telephone) return CALL_E_ERR_OPERATION_ERROR;
        mute_video(on, *call);
        return 0;
    });
}

}  // namespace zan::conferences
