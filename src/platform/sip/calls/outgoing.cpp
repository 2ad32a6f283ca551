#include "platform/sip/calls/outgoing.h"

#include <functional>
#include <map>

#include "common/text.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/invitation.h"
#include "platform/sip/calls/ringing.h"
#include "platform/sip/calls/sending_on.h"
#include "platform/sip/calls/session_timer.h"
#include "platform/sip/calls/transfer.h"
#include "platform/sip/calls/way_out.h"
#include "platform/sip/calls/way_to_help.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr uint32_t most_redirects = 5;
constexpr uint32_t most_calls = 100;

uint32_t detail_in(const Message& refusal) {
    constexpr uint32_t last_known = 12;
    for (const std::string_view reason : refusal.all("Reason"))
        if (const uint32_t detail = number(parameter(reason, "detail")); detail && detail <= last_known) return detail;
    return 0;
}

// Only a redirection names others: who refuses says where he is himself. Whom it prefers is called first.
void learn_targets(Call& call, const Message& redirection) {
    std::multimap<double, std::string, std::greater<>> targets;
    for (const std::string_view contact : redirection.all("Contact")) {
        const NameAddress other = NameAddress::parse(contact);
        const std::string target = printable(other.uri_text);
        if (other.uri.valid() && sending_on(call, target) >= SendingOn::past_server)
            targets.emplace(number(parameter(other.params, "q"), 1.0), target);
    }
    for (const auto& [preference, target] : targets) call.redirects.push_back(target);
}

void call_next_target(Call& call, const Answer& refusal) {
    while (!call.redirects.empty() && call.redirected++ < most_redirects) {
        const auto destination = destination_of(*call.line, call.redirects.front(), CallAim::uri);
        call.redirects.erase(call.redirects.begin());
        if (!destination) continue;
        call.dialog->target = destination->uri;
        // Where the last one read the keys of the sound, others may have done so.
        call.media.renew_keys();
        call.media.offered.reset();
        return set_out(call, *destination);
    }
    on_refused(call, refusal);
}

}  // namespace

void on_answer(Call& call, const Answer& answer) {
    call.way.no_answer.stop();
    call.way.was_heard |= answer.message != nullptr;
    call.may_ring = !answer.is_final();
    if (call.is_over()) {
        if (answer.accepted()) turn_down(call, *answer.message);
        return;
    }
    if (answer.status == 100) return;
    if (answer.status < 400 && call.start.is_for_help) on_help_rings(call);
    if (!answer.is_final()) return on_ringing(call, *answer.message);
    if (answer.accepted()) return on_answered(call, *answer.message);
    if (answer.status >= 300 && answer.status < 400) learn_targets(call, *answer.message);
    if (answer.status == 422 && wants_longer_session(call, *answer.message)) return send_invite(call);
    // Telephones that insist on encryption refuse descriptions that leave it open.
    if (answer.status == 488 && demand_keys(call.media)) return send_invite(call);
    // Behind a server that has both somebody may have IPv6 alone, or IPv4.
    const bool may_be_elsewhere = answer.status == 488 && call.dialog->is_through_server();
    if (may_be_elsewhere && offer_elsewhere(call.media)) return send_invite(call);
    if (has_another_way(call, answer)) return;
    answer.status < 600 ? call_next_target(call, answer) : on_refused(call, answer);
}

void on_refused(Call& call, const Answer& answer) {
    report_to_referrer(call, answer.status, answer.message ? answer.message->reason : "No Answer", true);
    report_end(call, answer.status, answer.message ? detail_in(*answer.message) : 0);
}

void send_invite(Call& call) {
    Dialog& dialog = *call.dialog;
    call.forks.clear();
    dialog.remote_tag.clear();
    call.called = dialog.target;
    call.way.was_heard = false;
    call.may_ring = true;

    call.invite = dialog.send("INVITE", headers_of_invite(call), body_of_invite(call),
                              [weak = call.weak_from_this(), mine = ++call.invites, by = call.way.server,
                               hop = dialog.hop](const Answer& answer) {
                                  const CallPtr call = weak.lock();
                                  if (!call) return;
                                  const bool lives = answer.message && answer.status != 503;
                                  if (lives) on_sign_of_life(*call, by);
                                  if (mine == call->invites) return on_answer(*call, answer);
                                  if (answer.accepted()) return turn_down(*call, *answer.message);
                                  if (lives) return_to_slow_server(*call, by, hop);
                              });
    wait_for_first_answer(call);
}

// Into somebody's call it goes by way of the server, also when its address is that of a telephone (RFC 5589, 7.3): that
// needn't listen for anybody else. A secure address is never called in clear.
static void go_by_server(const Line& line, Destination& destination) {
    const bool is_secure = destination.uri.starts_with("sips:");
    if (!line.server || (is_secure && line.transport() != sip_tls)) return;
    destination.hop = line.server;
    destination.transport = line.transport();
}

Result create_connection(uint32_t call_id, uint32_t account, uint32_t* connection) {
    if (!connection) return no_record;
    if (account >= sip_line_count) return no_line;
    if (!is_running()) return not_running;
    if (live_calls() >= most_calls) return too_many;
    const CallPtr call = new_call(lines[account]);
    call->media.call = call_id;
    *connection = call->id;
    return done;
}

Result set_extra_body(uint32_t connection, const SipExtraBody* body) {
    const CallPtr call = find_call(connection);
    if (!body) return no_record;
    if (!call) return no_connection;
    call->extra = {printable(text_or_empty(body->type)) + '/' + printable(text_or_empty(body->subtype)),
                   std::string(text_or_empty(body->body))};
    call->extra_disposition = printable(text_or_empty(body->disposition));
    return done;
}

Result start_connection(uint32_t connection, const CallDestination* start) {
    const CallPtr call = find_call(connection);
    if (!start) return no_record;
    if (!call) return no_connection;
    if (call->state != CallState::prepared) return wrong_state;
    if (listening.addresses.empty()) return no_address;
    Line& line = *call->line;
    call->start = *start;
    if (start->shared_line.on_shared_line) call->place = start->shared_line.shared_line_id;

    std::string dialled(text_of(start->number));
    if (start->aim == CallAim::emergency && dialled.empty()) dialled = text_of(start->emergency_number);
    auto destination = destination_of(line, dialled, start->aim);
    if (!destination) return bad_text;
    if (start->aim == CallAim::blind_transfer || start->aim == CallAim::attended_transfer)
        follow_referral(*call, dialled);
    if (call->transfer.by_server) go_by_server(line, *destination);
    // Who asked for it may be gone, and his call with him: the target would be rung up anew.
    if (start->aim == CallAim::attended_transfer && call->transfer.replaces.empty()) return no_connection;

    const SipServer& server = line.way_for_calls(line.registration.server);
    if (!destination->hop && destination->host.empty() && text_of(server.address).empty()) return no_server;
    call->dialog = std::make_shared<Dialog>(line.id);
    call->dialog->target = destination->uri;
    call->dialog->remote = '<' + destination->uri + '>';
    call->dialog->local = start->aim == CallAim::anonymous ? hidden_caller(line, *start) : line.address();

    call->media.address = own_address_for(destination->hop);
    call->media.over_tls = destination->transport == sip_tls;
    if (!make_offer(call->media)) {
        call->dialog = nullptr;
        return no_common_media;
    }

    call->state = CallState::calling;
    set_out(*call, *destination);
    return done;
}

}  // namespace zan::sip
