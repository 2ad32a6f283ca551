/*
 * Sorts what comes in from outside a running exchange: to the call it belongs to, else to a
 * subscription, else by method and sender. on_request() goes from the most particular owner to the
 * most general, and the order of its tests decides who gets a request. listen_for_requests() hands
 * it to the wire together with the handlers for cancelled INVITEs and stray answers.
 */
#include "platform/sip/messages/requests.h"

#include "common/log.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/messages/conference_text.h"
#include "platform/sip/messages/notices.h"
#include "platform/sip/messages/partner.h"
#include "platform/sip/sender.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/exchange.h"

namespace zan::sip {

namespace {

// 2xx to an INVITE that comes once more: our ACK was lost, or another telephone has answered too.
void on_stray_answer(const MessagePtr& answer) {
    for (const CallPtr& call : all_calls()) {
        const DialogPtr dialog = call->dialog;
        if (!dialog || dialog->call_id != answer->call_id || dialog->local_tag != answer->from_tag) continue;
        // The same remote tag means the telephone we talk to, so the ACK is repeated. Another tag
        // means a second telephone that has answered.
        if (dialog->remote_tag == answer->to_tag) return dialog->acknowledge_again();
        if (!call->invite) return;
        // A copy takes on the second telephone's tag, so the ACK and BYE go to it and the call's
        // own dialog stays as it is.
        const auto other = std::make_shared<Dialog>(*dialog);
        other->learn_from_answer(*answer);
        other->acknowledge(*call->invite);
        other->send("BYE");
        return;
    }
}

void on_request(uint64_t id, const std::shared_ptr<Message>& message) {
    message->sender = Sender::far_end;
    if (const CallPtr call = find_call(*message); call && comes_the_way_of(*dialog_of(*call, *message), *message))
        return on_request_in_call(*call, id, message);
    // Id 0 marks a request that can't be answered, so this comes before all the answers below.
    if (id == 0) return;  // an ACK that nobody needs
    if (message->method == "NOTIFY" && on_notify(id, *message)) return;
    // A tag claims a dialog, and neither a call nor a subscription knew it. NOTIFYs in a
    // subscription carry one too, so on_notify() has to come first.
    if (!message->to_tag.empty()) return answer_request(id, 481, "Call/Transaction Does Not Exist");

    Line& line = line_for(*message);
    const Sender sender = message->sender = sender_of(line, *message);
    const auto refuse = [id] { answer_request(id, 403, "Forbidden"); };
    // INVITEs go on before strangers are refused, so on_invite() gets theirs too.
    if (message->method == "INVITE") return on_invite(line, id, message);
    if (sender == Sender::stranger) return refuse();
    // What comes in a subscription has been asked for, whatever the setting says.
    const bool is_switched_off = (message->method == "MESSAGE" && !line.signalling.allows_message) ||
                                 (message->method == "NOTIFY" && !line.signalling.allows_notify);
    const auto say_what_is_allowed = [&] {
        answer_request(id, 405, "Method Not Allowed", {{"Allow", line.allowed_methods()}});
    };
    if (is_switched_off) return say_what_is_allowed();
    if (message->method == "MESSAGE") return tell_message(line, *message) ? answer_request(id, 200, "OK") : refuse();
    if (message->method == "NOTIFY") {
        if (sender != Sender::server) return refuse();
        // No subscription goes with this notice, hence the nullptr.
        const bool understood = tell_notice(line, message->header("Event"), *message, nullptr);
        return answer_request(id, understood ? 200 : 489, understood ? "OK" : "Bad Event");
    }
    if (message->method == "INFO") {
        if (sender == Sender::passed_on) return refuse();
        return same(message->body.type, partner_lines) ? on_partner_message(line, id, *message)
                                                       : on_conference_text(line, id, *message);
    }
    if (message->method == "SUBSCRIBE") return answer_request(id, 489, "Bad Event");
    say_what_is_allowed();
}

}  // namespace

void listen_for_requests() { listen_to_requests({on_request, on_invite_cancelled, on_stray_answer}); }

}  // namespace zan::sip
