/*
 * Picks out what a far end's message or description says beside the call itself and passes it to
 * `call_control`. The three functions don't depend on each other. Recording and portrait count
 * only in calls that go through the server; both are kept in the call, and an event goes out only
 * when the new value differs from the kept one.
 */
#include "platform/sip/calls/remarks.h"

#include <algorithm>
#include <utility>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

void tell_busy(const Call& call, const Message& ringing) {
    constexpr uint32_t in_progress = 183;
    // Q.850;cause=17;text="User busy"
    const auto says_busy = [](std::string_view reason) {
        // Read before `cut`, which takes the protocol off the front of `reason`.
        const std::string cause = parameter(reason, "cause");
        const std::string_view protocol = trimmed(cut(reason, ';'));
        return (same(protocol, "Q.850") && cause == "17") || (same(protocol, "SIP") && cause == "486");
    };
    if (ringing.status == in_progress && std::ranges::any_of(ringing.all("Reason"), says_busy))
        call_control.busy_there(call.app());
}

void tell_recording(Call& call) {
    const auto& theirs = call.media.agreed.peer;
    if (call.is_over() || !theirs || !call.dialog->is_through_server()) return;
    const auto is = [&](std::string_view state) {
        return std::ranges::any_of(theirs->media,
                                   [=](const MediaLine& line) { return line.port && line.recording == state; });
    };
    // One open line that says "on" outweighs others that say "paused"; with neither it is `off`,
    // so a remark that disappears ends the recording, too.
    const CallRecording now = is("on") ? CallRecording::on : is("paused") ? CallRecording::paused : CallRecording::off;
    if (std::exchange(call.recording, now) != now) call_control.recorded(call.app(), now);
}

void tell_portrait(Call& call, const Message& message) {
    // A client looks there: a stranger would learn that somebody is at home, and where.
    if (call.is_over() || !call.dialog->is_through_server()) return;
    for (const std::string_view entry : message.all("Call-Info")) {
        const NameAddress portrait = NameAddress::parse(entry);
        const bool is_web_address = same(portrait.uri.scheme, "http") || same(portrait.uri.scheme, "https");
        if (!is_web_address || !same(parameter(portrait.params, "purpose"), "icon")) continue;
        const std::string address = printable(portrait.uri_text);
        if (std::exchange(call.portrait, address) != address) call_control.portrait(call.app(), address.c_str());
        // The first icon with a web address decides, even if it is the known one; later entries
        // aren't looked at.
        return;
    }
}

}  // namespace zan::sip
