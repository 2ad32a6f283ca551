// What the stack knows of its lines, calls and subscriptions, as text.

#include "common/text_page.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/messages/subscription.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

namespace {

// Indexed by the number of the registration's state, so the texts must keep the order of that
// enum. A new state needs its text here, or print_lines reads past the end.
constexpr const char* line_states[] = {"idle", "registering", "deregistering", "registered"};
constexpr const char* call_states[] = {"prepared", "calling", "offered", "accepted", "talking", "over"};

void print_lines(TextPage& page) {
    for (const Line& line : lines) {
        if (!line.account.number[0]) continue;
        // masked_number writes into this buffer and returns it, so it has to live until print is
        // done.
        char number[256] = "";
        page.print("\r\nLine=%u, Number=%s, State=%s, Server=%s:%u, Transport=%u, Failure=%u", line.id,
                   masked_number(line.account.number, number, sizeof(number)),
                   line_states[as_number(line.registration.state)], line.server.address.c_str(), line.server.port,
                   line.transport(), line.registration.failure);
    }
}

// The state's number picks the text from call_states, under the same rule of order as for the
// lines. A call that has no dialog yet is listed with an empty one.
void print_calls(TextPage& page) {
    for (const CallPtr& call : all_calls())
        page.print("\r\nConnection=%u, CallId=%#x, Line=%u, State=%s, isIn=%u, Dialog=%s", call->id, call->app(),
                   call->line->id, call_states[static_cast<size_t>(call->state)], uint32_t{call->incoming},
                   call->dialog ? call->dialog->call_id.c_str() : "");
}

}  // namespace

// A stopped stack leaves the page untouched. Otherwise the three headings are printed even when
// nothing stands below them.
Result print_state(TextPage& page) {
    if (!is_running()) return not_running;
    page.print("\r\n==============[SipLines]==============");
    print_lines(page);
    page.print("\r\n==============[SipCalls]==============");
    print_calls(page);
    page.print("\r\n==============[SipSubscriptions]==============");
    print_subscriptions(page);
    return done;
}

}  // namespace zan::sip
