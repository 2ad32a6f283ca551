// What a call itself does in its stages.
#include "calls/call_media.h"
#include "calls/dtmf_and_record.h"
#include "calls/ending/end_call.h"
#include "calls/hold/hold_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/incoming/divert_call.h"
#include "calls/outgoing/start_call.h"
#include "calls/stage_rows.h"
#include "calls/transfer/transfer_call.h"

namespace zan {
namespace {

using namespace stage_rows;

// Stands beside both rows that create a media session, as their counterpart. It needs only the id
// and drops the result of the deletion.
void close_session(CALL_S_BASIC_CALL& call) { CallBasicDeleteMediaSession(call.ulCallID); }

// Rows of one stage belong in this order: at the start, the media session is created before the
// call goes out. An incoming call gets its session in before_incoming, so the accept row creates
// none. Requests such as hold and unhold close with stop, while the rows for their results close
// with next.
constexpr StageRow rows[] = {
    {CallStage::before_start, always, in_stage<CallBasicPauseLineseize>, nothing, next},
    {CallStage::start, always, in_stage<CallBasicCreateMediaSession>, close_session, undo_on_error},
    {CallStage::start, always, in_stage<CallBasicStartNormalCall>, nothing, stop},

    {CallStage::before_incoming, always, in_stage<CallBasicCreateMediaSession>, close_session, undo_on_error},
    {CallStage::accept, always, in_stage<CallBasicAcceptNormalCall>, nothing, stop},

    {CallStage::hold, always, in_stage<CallBasicHoldNormalCall>, nothing, stop},
    {CallStage::hold_result, always, in_stage<CallBasicOnHoldResult>, nothing, next},
    {CallStage::unhold, always, in_stage<CallBasicUnHoldNormalCall>, nothing, stop},
    {CallStage::unhold_result, always, in_stage<CallBasicOnUnHoldResult>, nothing, next},

    {CallStage::blind_transfer, always, in_stage<CallBasicBldTransferInviteCall>, nothing, stop},
    {CallStage::divert, always, in_stage<CallBasicDivertInviteCall>, nothing, stop},
    {CallStage::dtmf, always, in_stage<CallBasicSendDtmfOnCall>, nothing, stop},

    {CallStage::end, always, in_stage<CallBasicEndNormalCall>, nothing, undo_on_error},
};

}  // namespace

// Set at compile time, so code that runs during start-up already finds the rows. The span owns
// nothing; it points at the static array above.
constinit const std::span<const StageRow> call_stages(rows);

}  // namespace zan
