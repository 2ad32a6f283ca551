// Who takes part in which stage of a call, in their order.
#include "accounts/accounts.h"
#include "calls/basic_calls.h"
#include "calls/call_media.h"
#include "calls/call_services.h"
#include "calls/call_windows.h"
#include "conference/conference.h"
#include "linkage/linkage.h"

namespace zan {
namespace {

// The service has room for every call.
uint32_t CallMainRequireCallSrv(uint32_t) { return 0; }
// Stands in the undo column beside CallMainRequireCallSrv, for outgoing and incoming calls alike.
// That one takes nothing, so there is nothing to give back.
void CallMainReleaseCallSrv(uint32_t) {}

// A null pointer in the second column, where other rows name a test such as
// CallLinkageIsJointCall. The row then applies to its stage without a condition.
constexpr auto always = nullptr;
// The same null pointer for the fourth column: the row has no undo function. Two names keep the
// columns apart to the reader, but the compiler wouldn't notice if they were swapped.
constexpr auto nothing = nullptr;
// What follows a row. Here it marks steps that stand beside others, such as the reports to the
// linkage: the rows below them in the same stage still have their turn.
constexpr auto next = AfterRow::next;
// For steps whose failure matters to the call. Such a row needn't have an undo function itself:
// CallServiceCheckIncomingCall has none, but the media session created two rows above it has
// CallBasicDeleteMediaSession.
constexpr auto undo_on_error = AfterRow::undo_on_error;
// Ends the stage, so rows with a test and stop have to stand above the general row they replace.
// Below it they would never be reached.
constexpr auto stop = AfterRow::stop;

// The columns are stage, test, action, undo and what follows; within a stage the order of the rows
// counts. Take CALL_E_CALL_STAGE_START: a joint call is started by CallLinkageJointStartCall and
// ends there. A call that passes neither that test nor CallBasicJudgeCtdCall gets its media
// session first and is then started by CallBasicStartNormalCall. In CALL_E_CALL_STAGE_CONNECTED
// the report to the linkage comes before the conference row, whose stop keeps a server conference
// from the two service rows below.
constexpr CALL_S_STAGE_PROC rows[] = {
    {CALL_E_CALL_STAGE_CREATE, always, in_stage<CallWndSaveCallRenders>, CallWndRestoreCallRenders, next},

    {CALL_E_CALL_STAGE_BEFORE_START, always, in_stage<CallMainRequireCallSrv>, CallMainReleaseCallSrv, undo_on_error},
    {CALL_E_CALL_STAGE_BEFORE_START, always, in_stage<CallBasicPauseLineseize>, nothing, next},

    {CALL_E_CALL_STAGE_START, in_stage<CallLinkageIsJointCall>, in_stage<CallLinkageJointStartCall>, nothing, stop},
    {CALL_E_CALL_STAGE_START, in_stage<CallBasicJudgeCtdCall>, in_stage<CallLinkageCtdCall>, nothing, stop},
    {CALL_E_CALL_STAGE_START, always, in_stage<CallBasicCreateMediaSession>, CallBasicDeleteMediaSession,
     undo_on_error},
    {CALL_E_CALL_STAGE_START, always, in_stage<CallBasicStartNormalCall>, nothing, stop},

    {CALL_E_CALL_STAGE_AFTER_START, in_stage<CallBasicJudgeNeedOpenChn>, in_stage<CallServiceOnOutgoingCall>, nothing,
     next},
    {CALL_E_CALL_STAGE_AFTER_START, in_stage<CallBasicJudgeNeedOpenChn>, in_stage<CallLinkageReportReplaceCallOut>,
     nothing, next},
    {CALL_E_CALL_STAGE_AFTER_START, in_stage<CallBasicJudgeNeedOpenChn>, in_stage<CallLinkageReportOutgoingCall>,
     nothing, next},

    {CALL_E_CALL_STAGE_LOCAL_ENDED, always, in_stage<CallLinkageOnLocalCallEnded>, nothing, stop},

    {CALL_E_CALL_STAGE_END, in_stage<CallBasicJudgeCtdCall>, in_stage<CallLinkageEndCtdCall>, nothing, stop},
    {CALL_E_CALL_STAGE_END, in_stage<CallLinkageIsJointCall>, in_stage<CallLinkageEndJointCall>, nothing, stop},
    {CALL_E_CALL_STAGE_END, always, in_stage<CallBasicEndNormalCall>, nothing, undo_on_error},

    {CALL_E_CALL_STAGE_ENDED, always, in_stage<CallServiceOnEndCall>, nothing, undo_on_error},
    {CALL_E_CALL_STAGE_ENDED, in_stage<CallBasicIsServerConfCall>, in_stage<CallConfOnEndConfCall>, nothing, next},
    {CALL_E_CALL_STAGE_ENDED, always, in_stage<CallServiceHandleTerminalStateOnEndCall>, nothing, next},
    {CALL_E_CALL_STAGE_ENDED, always, in_stage<CallAccountOnEndCall>, nothing, next},

    {CALL_E_CALL_STAGE_ACCEPT, in_stage<CallLinkageNeedAcceptOnPhone>, in_stage<CallLinkageAcceptJointCall>, nothing,
     stop},
    {CALL_E_CALL_STAGE_ACCEPT, always, in_stage<CallBasicAcceptNormalCall>, nothing, stop},

    {CALL_E_CALL_STAGE_CONNECTED, always, in_stage<CallLinkageReportEstablishCall>, nothing, next},
    {CALL_E_CALL_STAGE_CONNECTED, in_stage<CallBasicIsServerConfCall>, in_stage<CallConfOnConnectedCall>, nothing,
     stop},
    {CALL_E_CALL_STAGE_CONNECTED, always, in_stage<CallServiceOnConnectedCall>, nothing, next},
    {CALL_E_CALL_STAGE_CONNECTED, always, in_stage<CallServiceHandleTerminalStateOnConnectedCall>, nothing, next},

    {CALL_E_CALL_STAGE_HOLD, in_stage<CallLinkageIsJointCall>, in_stage<CallLinkageHoldJointCall>, nothing, stop},
    {CALL_E_CALL_STAGE_HOLD, always, in_stage<CallBasicHoldNormalCall>, nothing, stop},
    {CALL_E_CALL_STAGE_HOLD_RESULT, always, in_stage<CallBasicOnHoldResult>, nothing, next},
    {CALL_E_CALL_STAGE_HOLD_RESULT, always, in_stage<CallServiceOnHoldCallResult>, nothing, next},
    {CALL_E_CALL_STAGE_HOLD_RESULT, always, in_stage<CallLinkageReportHoldCall>, nothing, next},

    {CALL_E_CALL_STAGE_UNHOLD, in_stage<CallLinkageIsJointCall>, in_stage<CallLinkageUnHoldJointCall>, nothing, stop},
    {CALL_E_CALL_STAGE_UNHOLD, always, in_stage<CallBasicUnHoldNormalCall>, nothing, stop},
    {CALL_E_CALL_STAGE_UNHOLD_RESULT, always, in_stage<CallBasicOnUnHoldResult>, nothing, next},
    {CALL_E_CALL_STAGE_UNHOLD_RESULT, always, in_stage<CallServiceOnUnholdCallResult>, nothing, next},
    {CALL_E_CALL_STAGE_UNHOLD_RESULT, always, in_stage<CallLinkageReportUnHoldCall>, nothing, next},

    {CALL_E_CALL_STAGE_BE_HOLD, always, in_stage<CallLinkageReportBeHold>, nothing, next},
    {CALL_E_CALL_STAGE_BE_UNHOLD, always, in_stage<CallLinkageReportCancelBeHold>, nothing, next},

    {CALL_E_CALL_STAGE_BLD_TRANSFER, in_stage<CallLinkageIsJointCall>, in_stage<CallLinkageBldTransferJointCall>,
     nothing, stop},
    {CALL_E_CALL_STAGE_BLD_TRANSFER, always, in_stage<CallBasicBldTransferInviteCall>, nothing, stop},
    {CALL_E_CALL_STAGE_ATD_TRANSFER, always, in_stage<CallLinkageReportTransfer>, nothing, next},

    {CALL_E_CALL_STAGE_BEFORE_INCOMING, always, in_stage<CallBasicCreateMediaSession>, CallBasicDeleteMediaSession,
     undo_on_error},
    {CALL_E_CALL_STAGE_BEFORE_INCOMING, always, in_stage<CallMainRequireCallSrv>, CallMainReleaseCallSrv,
     undo_on_error},
    {CALL_E_CALL_STAGE_BEFORE_INCOMING, always, in_stage<CallServiceCheckIncomingCall>, nothing, undo_on_error},

    {CALL_E_CALL_STAGE_INCOMING, always, in_stage<CallLinkageReportRinging>, nothing, next},
    {CALL_E_CALL_STAGE_INCOMING, always, in_stage<CallLinkageReportReplaceCallIn>, nothing, next},
    {CALL_E_CALL_STAGE_INCOMING, in_stage<CallConfIsIncomingConf>, in_stage<CallConfOnIncommingCall>, nothing, stop},
    {CALL_E_CALL_STAGE_INCOMING, always, in_stage<CallServiceOnIncommingCall>, nothing, undo_on_error},

    {CALL_E_CALL_STAGE_DESTROY, always, in_stage<CallLinkageReportEndCall>, nothing, next},
    {CALL_E_CALL_STAGE_DESTROY, always, in_stage<CallServiceOnDestroyCall>, nothing, next},

    {CALL_E_CALL_STAGE_DIVERT, in_stage<CallBasicIsVirtualIn>, in_stage<CallLinkageDivertJointCall>, nothing, stop},
    {CALL_E_CALL_STAGE_DIVERT, always, in_stage<CallBasicDivertInviteCall>, nothing, stop},

    {CALL_E_CALL_STAGE_DTMF, in_stage<CallLinkageIsJointCall>, in_stage<CallLinkageSendDtmf>, nothing, stop},
    {CALL_E_CALL_STAGE_DTMF, always, in_stage<CallBasicSendDtmfOnCall>, nothing, stop},

    {CALL_E_CALL_STAGE_REMOTE_INFO, always, in_stage<CallLinkageReportRmtNum>, nothing, next},

    {CALL_E_CALL_STAGE_OPEN_CHANNEL, always, in_stage<CallWndCoverOnOpenChannel>, nothing, undo_on_error},
};
// Catches a row lost or doubled while editing. Whoever adds one makes it 55 and has to change the
// number here as well, or the build fails.
static_assert(std::size(rows) == 54);

}  // namespace

// Refers to the rows and doesn't copy them. They have static storage, so the span holds for the
// whole run.
const std::span<const CALL_S_STAGE_PROC> CallStageProcTable(rows);

// Registers the same rows for one call, by its number, and hands back the result unchanged. The
// length goes along because the array is passed as a pointer, which doesn't carry it.
uint32_t CallMainRegCallStageTable(uint32_t call_id) {
    return CallBasicRegStageProcessTable(call_id, rows, std::size(rows));
}

}  // namespace zan
