// The far end has news before the call is answered: somebody else rings now, or it plays something else meanwhile.

#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/modification.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

namespace {

// The telephone that said so may change its answer to our offer when it is certain that the answer has arrived.
Fork* settled_fork(Call& call, const Message& request) {
    for (Fork& fork : call.forks)
        if (fork.dialog->remote_tag == request.from_tag && fork.was_confirmed) return &fork;
    return nullptr;
}

void on_early_offer(Call& call, uint64_t id, const Message& request, const Description& offer, const Headers& headers) {
    Fork* fork = settled_fork(call, request);
    if (!fork && call.media.offered) return answer_request(id, 491, "Request Pending");
    if (!fork) return ask_again_later(id);  // its own offer has no answer yet

    Agreement answer;
    const uint32_t error = make_answer(call.media, offer, answer);
    if (call.is_over()) return answer_request(id, 481, "Call/Transaction Does Not Exist");
    if (error) return answer_request(id, 488, "Not Acceptable Here");
    answer_request(id, 200, "OK", headers, sdp_body(answer.own));
    fork->change = answer;
    if (!settings.opens_channels_early) return;
    call.media.agreed = std::move(answer);
    call_control.may_open_channels(call.app());
}

}  // namespace

void on_early_update(Call& call, uint64_t id, const Message& request, const std::optional<Description>& offer) {
    const DialogPtr dialog = dialog_of(call, request);
    dialog->learn_target(request);
    tell_new_party(call, request);
    if (call.is_over()) return answer_request(id, 481, "Call/Transaction Does Not Exist");
    Headers headers = abilities(call);
    headers.add("Contact", '<' + call.line->contact(dialog->hop) + '>');
    if (offer) return on_early_offer(call, id, request, *offer, headers);
    answer_request(id, 200, "OK", headers);
}

}  // namespace zan::sip
