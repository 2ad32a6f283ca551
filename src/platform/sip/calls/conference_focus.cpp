/*
 * Reads from a message's Contact and conference headers whether the far end is a conference, and
 * keeps its id in the call. The next id is compared with the kept one, so call control hears of a
 * conference when the id changes and not with each message that repeats it. A talking call that
 * has such an id also tells at which host the line's conferences are held.
 */
#include "platform/sip/calls/conference_focus.h"

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

ConferenceFocus focus_of(const Call& call, const Message& message) {
    const NameAddress contact = NameAddress::parse(message.header("Contact"));
    ConferenceFocus focus;
    focus.is_focus = has_parameter(contact.params, "isfocus");
    // Who names a conference brings this side into it: it has to come by the line's servers.
    if (!focus.is_focus || !call.dialog->is_through_server()) return focus;
    ConferenceFocus named = focus;
    // The chain stops at the first text that can't be copied whole. `named` is then half filled,
    // so `focus` goes back, with nothing but is_focus set.
    const bool is_whole = copy_text(named.conference_id, contact.uri.user) &&
                          copy_text(named.conference_type, message.header("Conference-Type")) &&
                          copy_text(named.information, message.header("Conference-Info"));
    return is_whole ? named : focus;  // a part of a name would be another conference's
}

bool moves_call(const Call& call, const ConferenceFocus& conference) {
    // An empty id never moves a call: a message that names no conference leaves the old name
    // standing.
    return *conference.conference_id && call.conference != conference.conference_id;
}

void tell_new_conference(Call& call, const Message& change) {
    const ConferenceFocus conference = focus_of(call, change);
    if (!moves_call(call, conference)) return;
    call.conference = conference.conference_id;
    call_control.moved_to_conference(call.app(), conference);
}

bool may_be_conference(const Call& call) {
    const Sender caller = call.dialog->entrance;
    return caller == Sender::passed_on ? conference_server_of(*call.line).empty() : caller != Sender::stranger;
}

std::string conference_server_of(const Line& line) {
    if (!line.conference_server.empty()) return line.conference_server;
    // A configured server goes first. Of the calls, the first one found on this line counts.
    for (const CallPtr& call : all_calls())
        if (call->line == &line && call->state == CallState::talking && !call->conference.empty())
            return usual_form(Uri::parse(call->dialog->target).host);
    return line.partners_conference_server;
}

}  // namespace zan::sip
