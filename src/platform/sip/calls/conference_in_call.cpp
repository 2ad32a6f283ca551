/*
 * Exchanges lines of the form "name=value" with a conference's server, inside the call. What
 * arrives as a data conference notice goes to call control, while questions and reports leave
 * through send_info. Only the question for the conference's information takes an answer, and its
 * callback turns that into a result or an error for call control.
 */
#include "platform/sip/calls/conference_in_call.h"

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/info.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// The line feed takes the place of the semicolon that separates parameters in a header, so the
// same search serves for a body.
std::string line(const std::string& lines, std::string_view name) { return parameter(lines, name, '\n'); }

ConferenceInformation information_in(const Answer& answer) {
    ConferenceInformation information;
    if (!answer.accepted()) {
        information.result = answer.status;
        // There may be a final result without any message, and then there is no reason phrase to
        // copy.
        copy_text(information.error, answer.message ? answer.message->reason : "No Answer");
        return information;
    }
    const std::string& lines = answer.message->body.text;
    copy_text(information.address, line(lines, "address"));
    copy_text(information.conference_id, line(lines, "conference"));
    copy_text(information.terminal_id, line(lines, "terminal"));
    copy_text(information.password, line(lines, "password"));
    return information;
}

}  // namespace

bool on_conference_lines(Call& call, const std::string& lines) {
    if (line(lines, "event") != "data") return false;
    DataConferenceNotice notice;
    // Only "0" denies it: any other value counts as data being there.
    notice.has_data = line(lines, "data") != "0";
    copy_text(notice.conference_id, line(lines, "conference"));
    copy_text(notice.pass_code, line(lines, "passcode"));
    call_control.data_conference(call.app(), notice);
    return true;
}

Result tell_conference_server(uint32_t connection, const std::string& text) {
    return send_info(connection, {}, {conference_lines, text});
}

Result request_conference_information(uint32_t connection) {
    return send_info(connection, {}, {conference_lines, "request=information\r\n"}, [connection](const Answer& answer) {
        const CallPtr call = find_call(connection);
        // The callback holds the connection's number and not the call, which may have been let go
        // meanwhile. Provisional answers are passed over, but a refusal is reported too.
        if (!call || !answer.is_final()) return;
        const ConferenceInformation information = information_in(answer);
        call_control.conference_information(call->app(), information);
    });
}

Result report_conference_ability(uint32_t connection, uint32_t value) {
    return tell_conference_server(connection, "event=ability\r\nshared=" + std::to_string(value) + "\r\n");
}

}  // namespace zan::sip
