// The client and the waiting services hear of the stages of a call.
#include "calls/call_life.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/request_results.h"
#include "calls/stage_rows.h"

namespace zan {
namespace {

using namespace stage_rows;

bool conversations(const CALL_S_BASIC_CALL& call) { return call.is_conversation(); }

constexpr StageRow rows[] = {
    {CallStage::started, conversations, in_stage<CallServiceOnOutgoingCall>, nothing, next},
    {CallStage::before_incoming, always, in_stage<CallServiceCheckIncomingCall>, nothing, undo_on_error},
    {CallStage::incoming, always, in_stage<CallServiceOnIncommingCall>, nothing, undo_on_error},
    {CallStage::connected, always, in_stage<CallServiceOnConnectedCall>, nothing, next},
    {CallStage::connected, always, in_stage<CallServiceHandleTerminalStateOnConnectedCall>, nothing, next},
    {CallStage::hold_result, always, in_stage<CallServiceOnHoldCallResult>, nothing, next},
    {CallStage::unhold_result, always, in_stage<CallServiceOnUnholdCallResult>, nothing, next},
    {CallStage::ended, always, in_stage<CallServiceOnEndCall>, nothing, undo_on_error},
    {CallStage::ended, always, in_stage<CallServiceHandleTerminalStateOnEndCall>, nothing, next},
    {CallStage::destroyed, always, in_stage<CallServiceOnDestroyCall>, nothing, next},
};

}  // namespace

constinit const std::span<const StageRow> service_stages(rows);

}  // namespace zan
