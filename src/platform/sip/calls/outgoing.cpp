// Calls that this telephone places.

#include <algorithm>
#include <functional>
#include <map>
#include <utility>

#include "common/log.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/forwarding.h"
#include "platform/sip/calls/invitation.h"
#include "platform/sip/calls/sending_on.h"
#include "platform/sip/calls/server_news.h"
#include "platform/sip/calls/session_timer.h"
#include "platform/sip/calls/transfer.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr uint32_t most_redirects = 5;
constexpr uint32_t most_calls = 100;

void begin(Call& call, const Target& hop);
void send_invite(Call& call);
void wait_for_first_answer(Call& call);
void set_out(Call& call, const Destination& destination);

// A far end could invent any number of telephones, and say that each is at the address of somebody else, who would get
// what is meant for them.
bool is_heeded(Call& call, const Message& answer) {
    constexpr size_t most = 32;
    if (call.telephones.size() == most) return call.telephones.contains(answer.to_tag);
    call.telephones.insert(answer.to_tag);
    return true;
}

Fork* find_fork(Call& call, const std::string& tag) {
    const auto found =
        std::ranges::find_if(call.forks, [&](const Fork& fork) { return fork.dialog->remote_tag == tag; });
    return found == call.forks.end() ? nullptr : &*found;
}

Fork& fork_of(Call& call, const Message& answer) {
    if (Fork* known = find_fork(call, answer.to_tag)) return *known;
    Fork& fork = call.forks.emplace_back();
    fork.dialog = std::make_shared<Dialog>(*call.dialog);
    fork.dialog->learn_from_answer(answer);
    return fork;
}

// False: it isn't the turn of this answer, and it will come again.
bool confirm(Call& call, Fork& fork, uint32_t reliable, const Message& answer) {
    constexpr uint32_t most_open = 2;  // who takes none of them may never have rung
    if ((fork.last_reliable && reliable != fork.last_reliable + 1) || fork.open_confirmations == most_open)
        return false;
    fork.last_reliable = reliable;
    ++fork.open_confirmations;
    const std::string confirmed = std::to_string(reliable) + ' ' + std::to_string(answer.cseq) + ' ' + answer.method;
    fork.dialog->send("PRACK", {{"RAck", confirmed}}, {},
                      [weak = call.weak_from_this(), tag = answer.to_tag](const Answer& taken) {
                          const CallPtr call = weak.lock();
                          Fork* const fork = call && taken.accepted() ? find_fork(*call, tag) : nullptr;
                          if (fork && fork->open_confirmations) --fork->open_confirmations;
                      });
    return true;
}

// What this telephone has agreed on with us: an answer to our offer, or what it has changed since.
bool put_in_force(Call& call, const Fork& fork) {
    if (!fork.change) return fork.description && take_answer(call.media, *fork.description) == done;
    call.media.agreed = *fork.change;
    return true;
}

uint32_t kind_of_ringing(uint32_t status) {
    if (status == 182) return 1;  // queued
    if (status == 183) return 2;
    return status == 181 ? 3 : 0;  // forwarded
}

void on_ringing(Call& call, const Message& answer) {
    if (!is_heeded(call, answer)) return;
    Fork& fork = fork_of(call, answer);
    const uint32_t reliable = answer.lists("Require", "100rel") ? number(answer.header("RSeq")) : 0;
    if (reliable && !confirm(call, fork, reliable, answer)) return;
    learn_product(call, answer);

    const auto description = description_in(answer);
    RingbackInfo ring;
    ring.ringing_with_sdp = description.has_value();
    ring.ringback_kind = kind_of_ringing(answer.status);
    ring.status_code = answer.status;
    report_to_referrer(call, answer.status, answer.reason, false);
    if (description) {
        fork.description = description;
        fork.was_confirmed |= reliable != 0;
    }
    const bool hears_far_end = description && settings.opens_channels_early && put_in_force(call, fork);
    if (call.is_over()) return;

    const std::string text(answer.header("Subject"));
    call_control.ringing(call.app(), ring, text.empty() ? nullptr : text.c_str());
    if (!call.is_over()) tell_forwarding(call, answer);
    if (hears_far_end && !call.is_over()) call_control.may_open_channels(call.app());
}

void on_answered(Call& call, const Message& answer) {
    Fork fork = fork_of(call, answer);
    if (const auto description = description_in(answer)) fork.description = description;  // or it came while it rang
    call.dialog = fork.dialog;
    call.dialog->learn_from_answer(answer);
    call.dialog->acknowledge(*call.invite);
    call.forks.clear();
    call.state = CallState::talking;
    learn_product(call, answer);

    const bool fits = put_in_force(call, fork);
    if (call.is_over()) return;
    call.media.offered.reset();
    if (!fits) {
        LOG_WARNING("the far end answered with nothing that this side can do");
        hang_up(call);
        return report_end(call, 488);
    }
    report_to_referrer(call, 200, "OK", true);
    start_session_timer(call, answer);
    const ConnectionInfo info = connection_info(call, answer);
    call_control.may_open_channels(call.app());
    if (!call.is_over()) call_control.connected(call.app(), info);
    const NameAddress party = NameAddress::parse(answer.header("P-Asserted-Identity"));
    if (call.start.aim == CallAim::pickup && party.uri.valid() && !hides_party(answer) && !call.is_over())
        call_control.picked_up_from(call.app(), party.uri.user.c_str(), party.name.c_str());
}

uint32_t detail_in(const Message& refusal) {
    constexpr uint32_t last_known = 12;
    for (const std::string_view reason : refusal.all("Reason"))
        if (const uint32_t detail = number(parameter(reason, "detail")); detail && detail <= last_known) return detail;
    return 0;
}

void on_refused(Call& call, const Answer& answer) {
    report_to_referrer(call, answer.status, answer.message ? answer.message->reason : "No Answer", true);
    report_end(call, answer.status, answer.message ? detail_in(*answer.message) : 0);
}

// Only a redirection names others: who refuses says where he is himself. Whom it prefers is called first.
void learn_targets(Call& call, const Message& redirection) {
    std::multimap<double, std::string, std::greater<>> targets;
    for (const std::string_view contact : redirection.all("Contact")) {
        const NameAddress other = NameAddress::parse(contact);
        const std::string target = printable(other.uri_text);
        if (other.uri.valid() && sending_on(call, target) == SendingOn::allowed)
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

// Each server may have a domain of its own.
void name_parties(Call& call, uint32_t server) {
    const auto at_server = [&](const std::string& party) {
        NameAddress address = NameAddress::parse(party);
        address.uri_text = uri_at(*call.line, server, address.uri_text);
        return address.plain();
    };
    Dialog& dialog = *call.dialog;
    dialog.target = uri_at(*call.line, server, dialog.target);
    dialog.remote = at_server(dialog.remote);
    dialog.local = at_server(dialog.local);
}

void go_by(Call& call, uint32_t server, const Target& hop) {
    name_parties(call, server);
    call.dialog->realm.reset();
    call.way.server = server;
    begin(call, hop);
}

// One that no name server has found yet has its turn later.
bool call_by_another_server(Call& call) {
    const auto has_way = [&](uint32_t server) { return !call.line->found_way(server).empty(); };
    const auto next = std::ranges::find_if(call.way.other_servers, has_way);
    if (next == call.way.other_servers.end()) return false;
    const uint32_t server = *next;
    call.way.other_servers.erase(next);
    if (!call.invite) call.way.other_servers.push_back(call.way.server);
    const std::vector<Target> found = call.line->found_way(server);
    call.way.other_hops.assign(found.begin() + 1, found.end());
    go_by(call, server, found.front());
    return true;
}

// The server is down or has too much to do, and it has others at its side (RFC 3263, 4.3). Who rings already rings on.
bool call_elsewhere(Call& call) {
    if (!call.forks.empty()) return false;
    if (call.way.other_hops.empty()) return call_by_another_server(call);
    const Target hop = call.way.other_hops.front();
    call.way.other_hops.erase(call.way.other_hops.begin());
    // With the same number, whoever gets both INVITEs knows them for one.
    call.dialog->cseq = call.invite->cseq - 1;
    begin(call, hop);
    return true;
}

void leave_silent_hop(Call& call) {
    if (call.dialog->hop == call.line->server) server_news.address_is_silent(*call.line);
    if (call.way.other_hops.empty() && !call.way.other_servers.empty())
        server_news.server_is_silent(*call.line, call.way.server);
}

// The server lives, it was only slow. That is better than one that says nothing at all.
void return_to_slow_server(Call& call, uint32_t server, const Target& hop) {
    if (call.is_over() || call.way.was_heard || call.way.has_returned) return;
    call.way.has_returned = true;
    call.way.no_answer.stop();
    call.invite->cancel();
    go_by(call, server, hop);
}

// Another one needn't know the line, while its own may only have been slow.
bool waits_for_slow_server(Call& call, const Answer& refusal) {
    constexpr seconds patience{5};
    constexpr uint32_t of_strangers[] = {401, 403, 407};
    const bool may_be_let_in = call.start.is_for_help || std::ranges::count(of_strangers, refusal.status) != 0;
    const bool is_last = call.redirects.empty() && !call.way.has_returned;
    if (!std::exchange(call.way.has_left_silence, false) || !is_last || !may_be_let_in) return false;
    call.way.was_heard = false;
    call.way.no_answer.start(patience, [&call, refusal] {
        if (!call.is_over()) on_refused(call, refusal);
    });
    return true;
}

void on_answer(Call& call, const Answer& answer) {
    call.way.no_answer.stop();
    call.way.was_heard |= answer.message != nullptr;
    call.may_ring = !answer.is_final();
    if (call.is_over()) {
        if (answer.accepted()) turn_down(call, *answer.message);
        return;
    }
    if (answer.status == 100) return;
    if (!answer.is_final()) return on_ringing(call, *answer.message);
    if (answer.accepted()) return on_answered(call, *answer.message);
    if (answer.status >= 300 && answer.status < 400) learn_targets(call, *answer.message);
    if (answer.status == 422 && wants_longer_session(call, *answer.message)) return send_invite(call);
    // Telephones that insist on encryption refuse descriptions that leave it open.
    if (answer.status == 488 && demand_keys(call.media)) return send_invite(call);
    if (!answer.message) leave_silent_hop(call);
    // Who calls for help is sent away only when no server lets him through.
    const bool is_for_help = call.start.is_for_help && call.redirects.empty();
    if ((!answer.message || answer.status == 503 || is_for_help) && call_elsewhere(call)) return;
    if (waits_for_slow_server(call, answer)) return;
    answer.status < 600 ? call_next_target(call, answer) : on_refused(call, answer);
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
                                  if (mine == call->invites) return on_answer(*call, answer);
                                  if (answer.accepted()) return turn_down(*call, *answer.message);
                                  if (answer.message && answer.status != 503) return_to_slow_server(*call, by, hop);
                              });
    wait_for_first_answer(call);
}

bool has_other_way(const Call& call) { return !call.way.other_hops.empty() || !call.way.other_servers.empty(); }

void leave_silence(Call& call) {
    // Who gave up may have logged in elsewhere meanwhile.
    if (call.is_over() && !leads_to_server(*call.line, call.dialog->hop)) return;
    const SentPtr silent = call.invite;
    const Target hop = call.dialog->hop;
    const bool is_last = !has_other_way(call);
    leave_silent_hop(call);
    if (!call.is_over()) {
        const bool goes_on = call_elsewhere(call);
        // It may still arrive: nobody must ring there later.
        if (silent && (goes_on || is_last)) silent->cancel();
        call.way.has_left_silence |= silent && goes_on;
        if (!goes_on) return is_last ? report_end(call, 408) : wait_for_first_answer(call);
    }
    // Whoever gave up has called again meanwhile, and needn't wait as long once more.
    for (const CallPtr& next : std::vector(all_calls()))
        if (!is_last && next->way.no_answer.runs() && next->dialog->hop == hop && has_other_way(*next)) {
            next->way.no_answer.stop();
            leave_silence(*next);
        }
}

void wait_for_first_answer(Call& call) {
    constexpr seconds longest_patience{5}, patience_for_help{2};
    seconds patience(call.line->service.next_server_after);
    if (has_other_way(call)) {
        patience = patience.count() ? std::min(patience, longest_patience) : longest_patience;
        if (call.start.is_for_help) patience = patience_for_help;
    }
    if (patience.count() && !call.way.has_returned)
        call.way.no_answer.start(patience, [&call] { leave_silence(call); });
}

void begin(Call& call, const Target& hop) {
    const bool by_its_server =
        leads_to_server(*call.line, hop) && call.way.server == call.line->registration.registered_server;
    call.dialog->hop = hop;
    call.dialog->route = by_its_server ? call.line->service_route : std::vector<std::string>();
    // Keys that may go over TLS may not go everywhere, and somebody may only be reached by IPv6.
    const bool over_tls = hop.transport == sip_tls;
    const std::string address = own_address_for(hop);
    const bool is_as_offered = call.media.offered && call.media.over_tls == over_tls && call.media.address == address;
    call.media.over_tls = over_tls;
    call.media.address = address;
    if (!is_as_offered && !make_offer(call.media)) return report_end(call, 488);
    send_invite(call);
}

// Those that aren't the same machine under another name.
std::vector<uint32_t> servers_beside(const Line& line, uint32_t current) {
    std::vector<uint32_t> servers{current};
    for (const uint32_t server : line.servers()) {
        const auto is_it = [&](uint32_t other) {
            return is_same(line.way_for_calls(other), line.way_for_calls(server));
        };
        if (std::ranges::none_of(servers, is_it)) servers.push_back(server);
    }
    servers.erase(servers.begin());
    return servers;
}

void set_out(Call& call, const Destination& destination) {
    const Line& line = *call.line;
    const bool by_server = destination.hop == line.server && (destination.hop || destination.host.empty());
    call.way.server = line.server ? line.registration.registered_server : line.registration.server;
    call.way.other_servers = by_server ? servers_beside(line, call.way.server) : std::vector<uint32_t>();
    call.way.other_hops = destination.hop && by_server ? line.stand_ins : std::vector<Target>();
    const bool tries_another = line.registration.server != call.way.server;
    if (by_server && tries_another) name_parties(call, call.way.server);
    if (destination.hop) return begin(call, destination.hop);

    const SipServer& server = line.way_for_calls(call.way.server);
    const std::string host = by_server ? std::string(text_of(server.address)) : destination.host;
    resolve(host, by_server ? server.port : destination.port, destination.transport,
            [weak = call.weak_from_this(), before = call.invites](const std::vector<Target>& found) {
                const CallPtr call = weak.lock();
                if (!call || call->is_over() || call->invites != before) return;
                if (found.empty()) return on_answer(*call, {503, nullptr});
                call->way.other_hops.assign(found.begin() + 1, found.end());
                begin(*call, found.front());
            });
    // The name server may have died with the server.
    if (!call.way.other_servers.empty()) wait_for_first_answer(call);
}

}  // namespace

void turn_down(Call& call, const Message& answer) {
    for (const DialogPtr& dialog : call.turned_down)
        if (dialog->remote_tag == answer.to_tag) return dialog->acknowledge_again(answer);
    if (!call.invite || !is_heeded(call, answer)) return;
    const DialogPtr& dialog = call.turned_down.emplace_back(std::make_shared<Dialog>(*call.dialog));
    dialog->learn_from_answer(answer);
    answer.cseq == call.invite->cseq ? dialog->acknowledge(*call.invite) : dialog->acknowledge_again(answer);
    dialog->send("BYE");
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

    std::string dialled(text_of(start->number));
    if (start->aim == CallAim::emergency && dialled.empty()) dialled = text_of(start->emergency_number);
    auto destination = destination_of(line, dialled, start->aim);
    if (!destination) return bad_text;
    if (start->aim == CallAim::blind_transfer || start->aim == CallAim::attended_transfer)
        follow_referral(*call, dialled);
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
