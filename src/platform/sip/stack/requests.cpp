/*
 * Sorts the requests that the network delivers and hands each to the part that deals with it. A
 * request is first tried on the calls there are, then on the subscriptions; what is left goes to a
 * line, as a new call or as a message, notice or INFO. On the way the sender is judged and written
 * into the message, and what he may send depends on that. Answers to an INVITE that come once more
 * take a path of their own.
 */
#include "platform/sip/stack/requests.h"

#include "common/log.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/sender.h"
#include "platform/sip/messages/conference_text.h"
#include "platform/sip/messages/notices.h"
#include "platform/sip/messages/partner.h"
#include "platform/sip/registrations/deregistration.h"
#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// 2xx to an INVITE that comes once more: our ACK was lost, or another telephone has answered too.
void on_stray_answer(const MessagePtr& answer) {
    // We sent the INVITE, so the From tag of its answer is ours, and the To tag tells who
    // answered. If two telephones pick up, both answers match the same call, but the one with
    // another To tag is turned down.
    for (const CallPtr& call : all_calls()) {
        const DialogPtr dialog = call->dialog;
        if (!dialog || dialog->call_id != answer->call_id || dialog->local_tag != answer->from_tag) continue;
        if (dialog->remote_tag == answer->to_tag) return dialog->acknowledge_again(*answer);
        return turn_down(*call, *answer);
    }
}

// Anybody may write to the user, and the server passes that on. The telephone itself listens to fewer.
bool may_send(Sender sender, std::string_view method) {
    // A NOTIFY steers the telephone, so a sender whose message was merely passed on gets no
    // further with it, though his MESSAGE is let through.
    if (method == "NOTIFY") return sender == Sender::server;
    if (method == "INFO") return sender == Sender::server || sender == Sender::far_end;
    return sender != Sender::stranger;
}

void refuse(const Line& line, uint64_t id, const Message& message) {
    if (message.sender == Sender::passed_on)
        LOG_WARNING("a %s from %s is refused: only the server of line %u itself may steer this telephone",
                    message.method.c_str(), printable(message.from.uri.host).c_str(), line.id);
    if (message.sender == Sender::stranger) gate::name_stranger(message.source.address);
    answer_request(id, 403, "Forbidden");
}

// Its sender isn't to believe that the user has read what nobody has shown him.
void answer_text(Line& line, uint64_t id, const Message& message) {
    const uint32_t status = tell_message(line, message);
    if (status == 200) return answer_request(id, 200, "OK");
    if (status == 403) return refuse(line, id, message);
    answer_request(id, status, "Unsupported Media Type", {{"Accept", "message/cpim"}});
}

void on_request_to_line(Line& line, uint64_t id, const Message& message) {
    const std::string& method = message.method;
    if (!may_send(message.sender, method)) return refuse(line, id, message);
    const bool is_text = method == "MESSAGE" && line.signalling.allows_message;
    // What comes in a subscription has been asked for, whatever the setting says.
    const bool is_notice = method == "NOTIFY" && line.signalling.allows_notify;
    // A MESSAGE or NOTIFY that the line's settings don't allow isn't caught here and falls through
    // to the 405 at the end.
    if (is_text) return answer_text(line, id, message);
    if (is_notice) {
        const bool understood = tell_notice(line, message.header("Event"), message, nullptr);
        return answer_request(id, understood ? 200 : 489, understood ? "OK" : "Bad Event");
    }
    if (method == "INFO")
        return same(message.body.type, partner_lines) ? on_partner_message(line, id, message)
                                                      : on_conference_text(line, id, message);
    if (method == "SUBSCRIBE") return answer_request(id, 489, "Bad Event");
    answer_request(id, 405, "Method Not Allowed", {{"Allow", line.allowed_methods()}});
}

void on_request(uint64_t id, const std::shared_ptr<Message>& message) {
    if (const CallPtr call = find_call(*message); call && comes_the_way_of(*dialog_of(*call, *message), *message)) {
        const bool is_server = sender_of(*call->line, *message) == Sender::server;
        message->sender = is_server ? Sender::server : Sender::far_end;
        return on_request_in_call(*call, id, message);
    }
    // It has to stand before the first answer_request: there is nothing to answer under this
    // number. An ACK that belongs to a call was handled above.
    if (id == 0) return;  // an ACK that nobody needs
    // Asked before the test of the To tag, because a NOTIFY within a subscription carries one and
    // would get the 481.
    if (message->method == "NOTIFY" && on_notify(id, *message)) return;
    if (!message->to_tag.empty()) return answer_request(id, 481, "Call/Transaction Does Not Exist");

    Line& line = line_for(*message);
    const std::string callee = Uri::parse(message->uri).user;
    if ((callee != line.number() && has_left(callee)) || is_for_lost_telephone(*message))
        return answer_request(id, 480, "Temporarily Unavailable");
    // may_send and refuse read the sender from the message, so it must be set before the request
    // is handed on.
    message->sender = sender_of(line, *message);
    message->method == "INVITE" ? on_invite(line, id, message) : on_request_to_line(line, id, *message);
}

}  // namespace

void listen_for_requests() { listen_to_requests({on_request, on_invite_cancelled, on_stray_answer}); }

}  // namespace zan::sip
