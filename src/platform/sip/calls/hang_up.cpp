// This side has had enough of a call.

#include <algorithm>
#include <iterator>

#include "platform/sip/calls/call.h"

namespace zan::sip {

namespace {

struct Phrase {
    uint32_t status;
    const char* reason;
};
constexpr Phrase phrases[] = {{403, "Forbidden"}, {404, "Not Found"},           {480, "Temporarily Unavailable"},
                              {486, "Busy Here"}, {488, "Not Acceptable Here"}, {603, "Decline"}};

void refuse(Call& call, const Refusal& refusal) {
    const auto* known = std::ranges::find(phrases, refusal.status, &Phrase::status);
    Headers headers;
    if (refusal.cause)
        headers.add("Reason",
                    "SIP;cause=" + std::to_string(refusal.status) + ";detail=" + std::to_string(refusal.cause));
    refuse(call, refusal.status, known == std::end(phrases) ? "Refused" : known->reason, headers);
}

void say_goodbye(Call& call) {
    if (call.own_change) call.own_change->abandon();
    call.own_change.reset();
    if (call.peer_change && !call.peer_change->was_accepted)
        answer_request(call.peer_change->request, 487, "Request Terminated");
    call.peer_change.reset();
    call.dialog->send("BYE");
}

}  // namespace

void hang_up(Call& call, const Refusal& refusal) {
    switch (call.state) {
        case CallState::prepared:
        case CallState::over:
            return;
        case CallState::calling:
            if (call.invite) call.invite->cancel();
            return;
        case CallState::offered:
            return refuse(call, refusal);
        case CallState::accepted:
            // The caller may have a BYE only after his ACK, or when that never comes.
            call.owes_bye = true;
            return;
        case CallState::talking:
            return say_goodbye(call);
    }
}

void send_owed_bye(Call& call) {
    if (!call.owes_bye) return;
    call.owes_bye = false;
    release_request(call.request);
    say_goodbye(call);
    let_go(call);
}

Result hang_up(uint32_t connection, const Refusal& refusal) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    hang_up(*call, refusal);
    call->state == CallState::prepared ? forget(*call) : let_go(*call);
    return done;
}

}  // namespace zan::sip
