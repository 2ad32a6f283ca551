#include "platform/sip/calls/conference_focus.h"

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sender_check.h"
#include "platform/sip/text.h"

namespace zan::sip {

ConferenceFocus focus_of(const Line& line, const Message& message) {
    const NameAddress contact = NameAddress::parse(message.header("Contact"));
    ConferenceFocus focus;
    focus.is_focus = has_parameter(contact.params, "isfocus");
    // Who names a conference brings this side into it: only the line's servers may.
    if (!focus.is_focus || !is_known_sender(line, message.source)) return focus;
    copy_text(focus.conference_id, contact.uri.user);
    copy_text(focus.conference_type, message.header("Conference-Type"));
    copy_text(focus.information, message.header("Conference-Info"));
    return focus;
}

bool moves_call(const Call& call, const ConferenceFocus& conference) {
    return *conference.conference_id && call.conference != conference.conference_id;
}

void tell_new_conference(Call& call, const Message& change) {
    const ConferenceFocus conference = focus_of(*call.line, change);
    if (!moves_call(call, conference)) return;
    call.conference = conference.conference_id;
    call_control.moved_to_conference(call.app(), &conference);
}

}  // namespace zan::sip
