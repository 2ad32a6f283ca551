// Conferences that a portal has set up. A conference control beside this client knows of them, and brings the call.

#include "calls/conference/conference_control_mode.h"
#include "calls/find_call.h"
#include "common/text.h"
#include "conferences/conferences.h"
#include "conferences/notices.h"
#include "zan_call/conferences.h"

namespace zan::conferences {

// The portal has done the creating, so the conference goes straight to running, with no request,
// no operation and no timer. Role 1 makes it this client's own, which decides later whether ending
// it ends it for everybody or only leaves it.
Result enter_made(const CALL_S_VIDEOCONF_PARAM* made, uint32_t* id) {
    if (!conference_control_is_on()) {
        LOG_ERROR("no conference control has brought a conference of a portal");
        return CALL_E_ERR_SERVICE_FULL;
    }
    const FoundCall call = look_up(made->ulCallID);
    if (!call) return call.error;
    // The call has to belong to the account named beside it, because the description is later
    // handed on under that account.
    if (call->account != made->ulAccountID) return CALL_E_ERR_PARAM_ERROR;
    const Opened opened = open(call->account, call->id);
    if (!opened.conference) return opened.error;
    Conference& conference = *opened.conference;
    attach(conference, *call);
    // Stored in its usual form, the form in which moved calls look for a conference by name.
    give_name(conference, usual_name(text_of(made->acConfID)));
    conference.is_ours = made->ulRole == 1;
    conference.chairman = text_of(made->acChairman);
    conference.subject = text_of(made->acSubject);
    conference.was_created = true;
    conference.state = State::running;
    *id = conference.id;
    return 0;
}

// Writes the parameters as a server's message and reads them back, so that on_description()
// handles both sources alike. The text is made before the conference is entered: if it can't be
// built, no conference has been opened.
Result enter_made_with_data(const CALL_S_VIDEOCONF_PARAM* made, uint32_t* id) {
    // As its server would tell of it.
    const auto text = ControlRequest()
                          .add("call-id", text_of(made->acConfID))
                          .add("authkey", text_of(made->acAuthKey))
                          .add("chairman", text_of(made->acChairman))
                          .add("sbj", text_of(made->acSubject))
                          .add("cm-address", text_of(made->acCmAddress))
                          .text();
    if (!text) return CALL_E_ERR_PARAM_ERROR;
    if (const Result refused = enter_made(made, id)) return refused;
    const ControlNotice notice{*ControlLines::read(*text), Service::data, Command::information, {}};
    on_description(made->ulAccountID, server_number(made->ulAccountID).c_str(), notice);
    return 0;
}

}  // namespace zan::conferences
