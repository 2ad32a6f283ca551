#include "platform/sip/messages/requests.h"

#include "common/log.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/messages/conference_text.h"
#include "platform/sip/messages/notices.h"
#include "platform/sip/messages/partner.h"
#include "platform/sip/methods.h"
#include "platform/sip/sender_check.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/exchange.h"

namespace zan::sip {

namespace {

// 2xx to an INVITE that comes once more: our ACK was lost, or another telephone has answered too.
void on_stray_answer(const MessagePtr& answer) {
    for (const CallPtr& call : all_calls()) {
        const DialogPtr dialog = call->dialog;
        if (!dialog || !call->invite || dialog->call_id != answer->call_id || dialog->local_tag != answer->from_tag)
            continue;
        if (dialog->remote_tag == answer->to_tag && !call->is_over()) return dialog->acknowledge_again();
        const auto other = std::make_shared<Dialog>(*dialog);
        other->learn_from_answer(*answer);
        other->acknowledge(*call->invite);
        other->send("BYE");
        return;
    }
}

void on_request(uint64_t id, const MessagePtr& message) {
    if (const CallPtr call = find_call(*message)) return on_request_in_call(*call, id, message);
    if (id == 0) return;  // an ACK that nobody needs
    if (message->method == "NOTIFY" && on_notify(id, *message)) return;
    if (!message->to_tag.empty()) return answer_request(id, 481, "Call/Transaction Does Not Exist");
    if (message->method == "INVITE") return on_invite(id, message);

    Line* line = line_for(*message);
    if (!line) return answer_request(id, 404, "Not Found");
    if (!is_known_sender(*line, message->source)) return answer_request(id, 403, "Forbidden");
    if (message->method == "MESSAGE") {
        answer_request(id, 200, "OK");
        return tell_message(*line, *message);
    }
    if (message->method == "NOTIFY") {
        const bool understood = tell_notice(*line, message->header("Event"), *message, nullptr);
        return answer_request(id, understood ? 200 : 489, understood ? "OK" : "Bad Event");
    }
    if (message->method == "INFO")
        return same(message->body.type, partner_lines) ? on_partner_message(*line, id, *message)
                                                       : on_conference_text(*line, id, *message);
    if (message->method == "SUBSCRIBE") return answer_request(id, 489, "Bad Event");
    answer_request(id, 405, "Method Not Allowed", {{"Allow", allowed_methods}});
}

}  // namespace

void listen_for_requests() { listen_to_requests({on_request, on_invite_cancelled, on_stray_answer}); }

}  // namespace zan::sip
