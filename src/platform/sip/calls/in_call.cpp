// What the far end says during a call.

#include "platform/sip/calls/call.h"
#include "platform/sip/calls/info.h"
#include "platform/sip/calls/modification.h"
#include "platform/sip/calls/transfer.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

void on_bye(Call& call, uint64_t id) {
    answer_request(id, 200, "OK");
    drop_questions(call);
    if (call.state == CallState::offered) refuse(call, 487, "Request Terminated");
    target_leaves(call);
    if (!leaves_in_transfer(call)) report_end(call, 0);
}

// The far end has heard that we ring, or has accepted our offer there.
void on_prack(Call& call, uint64_t id, const Message& message) {
    const std::string_view confirmed = message.header("RAck");
    if (!call.our_reliable || number(confirmed.substr(0, confirmed.find(' '))) != call.our_reliable)
        return answer_request(id, 481, "Call/Transaction Does Not Exist");
    // It may cross our answer to the call, which is repeated until it is confirmed itself.
    if (call.state == CallState::offered) call.repeat.stop();
    answer_request(id, 200, "OK");
}

bool is_about_transfer(const Message& message) {
    return message.method == "NOTIFY" && same(message.header("Event").substr(0, 5), "refer");
}

}  // namespace

void on_request_in_call(Call& call, uint64_t id, const MessagePtr& message) {
    const std::string& method = message->method;
    if (id == 0) {  // ACK
        call.peer_change ? on_peer_change_confirmed(call, *message) : on_confirmed(call, *message);
        return;
    }
    const DialogPtr dialog = dialog_of(call, *message);
    const bool was_overtaken = dialog->remote_cseq && message->cseq <= dialog->remote_cseq && !settings.lenient_numbers;
    // Whoever was transferred may hang up before his last word on that is here.
    if (was_overtaken && !is_about_transfer(*message)) return answer_request(id, 500, "Server Internal Error");
    if (!was_overtaken) dialog->remote_cseq = message->cseq;
    if (call.is_over())
        return answer_request(id, method == "BYE" ? 200 : 481,
                              method == "BYE" ? "OK" : "Call/Transaction Does Not Exist");

    if (method == "BYE") return on_bye(call, id);
    if (method == "INVITE" || method == "UPDATE") return on_peer_change(call, id, message);
    if (method == "PRACK") return on_prack(call, id, *message);
    if (method == "REFER" && call.line->signalling.allows_refer) return on_refer(call, id, message);
    if (method == "INFO") return on_info(call, id, *message);
    if (is_about_transfer(*message)) {
        answer_request(id, 200, "OK");
        return on_refer_progress(call, *message);
    }
    if (method == "OPTIONS") return answer_request(id, 200, "OK", abilities(call));
    answer_request(id, 405, "Method Not Allowed", {{"Allow", call.line->allowed_methods()}});
}

}  // namespace zan::sip
