// This side has had enough of a call.

#include <algorithm>
#include <iterator>

#include "platform/sip/calls/call.h"
#include "platform/sip/calls/transfer.h"
#include "platform/sip/calls/way_to_help.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

namespace {

struct Phrase {
    uint32_t status;
    const char* reason;
};
constexpr Phrase phrases[] = {{403, "Forbidden"}, {404, "Not Found"},           {480, "Temporarily Unavailable"},
                              {486, "Busy Here"}, {488, "Not Acceptable Here"}, {603, "Decline"}};

// The server may have just started again, and the far end have no connection to it yet: who doesn't hear that the call
// is over stays behind with an open microphone.
void say_goodbye(const DialogPtr& dialog, uint32_t more_tries = 10) {
    const SentPtr bye = dialog->send("BYE", {}, {}, [dialog, more_tries](const Answer& answer) {
        constexpr seconds pause{3};
        const bool is_silent = answer.status == 408 && !answer.message;
        if (more_tries == 0 || !answer.reached_nobody() || is_silent) return;
        call_thread::after(pause, [dialog, more_tries] {
            if (is_running()) say_goodbye(dialog, more_tries - 1);
        });
    });
    dialog->user = bye->user;
}

void refuse(Call& call, const Refusal& refusal) {
    const auto* known = std::ranges::find(phrases, refusal.status, &Phrase::status);
    Headers headers;
    if (refusal.cause)
        headers.add("Reason",
                    "SIP;cause=" + std::to_string(refusal.status) + ";detail=" + std::to_string(refusal.cause));
    refuse(call, refusal.status, known == std::end(phrases) ? "Refused" : known->reason, headers);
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
            say_goodbye(call.dialog);
            return;
    }
}

void send_owed_bye(Call& call) {
    if (!call.owes_bye) return;
    call.owes_bye = false;
    release_request(call.request);
    say_goodbye(call.dialog);
    let_go(call);
}

Result hang_up(uint32_t connection, const Refusal& refusal) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    hang_up(*call, refusal);
    if (call->start.is_for_help && call->dialog) on_help_given_up(*call);
    report_end_to_referrer(*call, refusal.status);
    call->state == CallState::prepared ? forget(*call) : let_go(*call);
    return done;
}

}  // namespace zan::sip
