/*
 * Turns changes of a running call into events for the client. Changes by the far end are told
 * either as a re-invitation or as a modified session, depending on the account's configuration.
 * Both carry figures taken from info_of at that moment, so the call's record has to be up to date
 * before these functions are called.
 */
#include "calls/changes/change_notices.h"

#include <algorithm>

#include "calls/call_info.h"
#include "calls/changes/modify_call.h"
#include "calls/incoming/intercom.h"
#include "calls/steps/tell_operations.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

void tell_session(uint32_t call_id, const CALL_S_CALL_INFO& call, uint32_t hold_type) {
    CALL_S_SESSION_MODIFIED session{};
    session.ulCallID = call_id;
    session.bIsFocus = call.bIsFocus;
    // Conference type and id are filled in for a focus alone, and the labels below for an SVC call
    // alone; otherwise they keep the zeros of the initialisation.
    if (call.bIsFocus == 1) {
        copy_text(session.acServerConfType, text_of(call.acServerConfType));
        copy_text(session.acServerConfID, text_of(call.acServerConfID));
    }
    session.ulOrientType = call.ulOrientType;
    copy_text(session.acLocalAddr, text_of(call.acLocalAddr));
    copy_text(session.acRemoteAddr, text_of(call.acRemoteAddr));
    session.enHoldType = hold_type;
    session.enAudioSendMode = call.enAudioSendMode;
    session.enVideoSendMode = call.enVideoSendMode;
    session.enDataSendMode = call.enDataSendMode;
    session.bIsLowBWSwitchToAudio = call.bIsLowBWSwitchToAudio;
    session.ulConfMediaType = call.ulConfMediaType;
    session.enConfTopology = call.enConfTopology;
    session.bIsSvcCall = call.bIsSvcCall;
    session.ucSvcLableCount = call.ucSvcLableCount;
    if (call.bIsSvcCall) std::ranges::copy(call.aulSvcLable, session.aulSvcLable);
    tell(events::session_modified, call_id, call.stCallStateInfo.ulSipAccountID, session);
}

}  // namespace

void modify_or_tell(Call& call) {
    // A change that merely has to wait also gives 0 and is not told here. Whatever the error was,
    // the client gets 1.
    if (const uint32_t result = modify_call(call)) {
        LOG_ERROR("ModifyCall failed!! lRet = %d", result);
        tell_changed_call_type(call, 1);
    }
}

void tell_modified(Call& call, uint32_t result) {
    on_intercom_modified(call, result);
    tell_operations(result ? CALL_E_EVT_CALL_MODIFY_FAILED : CALL_E_EVT_CALL_MODIFY_SUCCESS, call.id);
}

void on_session_modified(Call& call, uint32_t parameter) {
    CALL_S_CALL_INFO info = info_of(call);
    tell_session(call.id, info, parameter);
}

void tell_changed_by_peer(Call& call, CallChange change) {
    // As clients know it.
    const uint32_t hold_type = change == CallChange::held_by_peer ? 1 : change == CallChange::resumed_by_peer ? 2 : 0;
    // With this setting each change is told, even one with hold type 0. Without it a change that
    // neither holds nor resumes passes in silence.
    if (config::tells_remote_control(call.account))
        tell(events::call_reinvited, call.id, hold_type, info_of(call));
    else if (hold_type)
        on_session_modified(call, hold_type);
}

}  // namespace zan
