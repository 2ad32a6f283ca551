// A client subscribes to what an account's servers know, and asks for it.

#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void subscribe(Request& request) {
    // The zan:: is needed: a plain subscribe would find this handler in the unnamed namespace
    // first.
    request.reply(zan::subscribe(request.p1(), request.p2(), signalling::by_subscribe));
}

void unsubscribe(Request& request) { request.reply(zan::unsubscribe(request.p1(), request.p2(), 0)); }

// Sends the three numbers and the body back unchanged with result 0; no status is looked up.
void echo(Request& request) { request.reply(0, request.p1(), request.p2(), request.p3(), request.body()); }

constexpr RequestRow rows[] = {
    {CALL_E_MSG_SUBSCRIBE_ONLINE, subscribe},
    {CALL_E_MSG_UNSUBSCRIBE_ONLINE, unsubscribe},
    {CALL_E_MSG_GET_CONTACT_STATUS, echo},
    {CALL_E_MSG_SUBSCRIBE_CONTACT, answer<watch_contact>},
    {CALL_E_MSG_UNSUBSCRIBE_CONTACT, answer<forget_contact>},
    {CALL_E_MSG_CONTACT_REMOVED_IND, answer<forget_contact>},
    {CALL_E_MSG_SUBSCRIBE_CALLBACK, answer<wait_for_callee>},
    {CALL_E_MSG_UNSUBSCRIBE_CALLBACK, answer<give_callee_up>},
    {CALL_E_MSG_SHARELINE_UNSUB, answer<unsubscribe_from_shared_lines>},
};

}  // namespace

// constinit has the span ready before any dynamic initialization, so the table in
// request_table.cpp can read it whichever file is initialized first.
constinit const std::span<const RequestRow> account_requests(rows);

}  // namespace zan
