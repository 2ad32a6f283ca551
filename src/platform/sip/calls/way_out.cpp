#include "platform/sip/calls/way_out.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/outgoing.h"
#include "platform/sip/calls/server_news.h"
#include "platform/sip/calls/way_to_help.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/resolver.h"

namespace zan::sip {

namespace {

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
    if (call.start.is_for_help) on_help_called(call);
    send_invite(call);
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

bool has_other_way(const Call& call) { return !call.way.other_hops.empty() || !call.way.other_servers.empty(); }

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
    if (!call.way.other_hops.empty() || call.way.other_servers.empty()) return;
    call.way.silent_server = call.way.server;
    server_news.server_is_silent(*call.line, call.way.server);
}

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

// Another one needn't know the line or its colleagues, while its own may only have been slow.
bool waits_for_slow_server(Call& call, const Answer& refusal) {
    constexpr seconds patience{5};
    constexpr uint32_t who_knows_nobody[] = {401, 403, 404, 407, 480};
    const bool may_be_let_in = call.start.is_for_help || std::ranges::count(who_knows_nobody, refusal.status) != 0;
    const bool is_last = call.redirects.empty() && !call.way.has_returned;
    if (!std::exchange(call.way.has_left_silence, false) || !is_last || !may_be_let_in) return false;
    call.way.was_heard = false;
    call.way.no_answer.start(patience, [&call, refusal] {
        if (!call.is_over()) on_refused(call, refusal);
    });
    return true;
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

bool may_help_answer(const Line& line, uint32_t server) {
    const std::vector<Target> found = line.found_way(server);
    return !found.empty() && !rings_nowhere(line, found.front());
}

// False: it goes as usual.
bool call_for_help_elsewhere(Call& call, const Target& usual) {
    const Line& line = *call.line;
    WayOut& way = call.way;
    if (!rings_nowhere(line, usual)) return false;
    const auto next =
        std::ranges::find_if(way.other_hops, [&](const Target& hop) { return !rings_nowhere(line, hop); });
    if (next != way.other_hops.end()) {
        begin(call, std::exchange(*next, usual));
        return true;
    }
    const auto others = std::ranges::stable_partition(way.other_servers,
                                                      [&](uint32_t server) { return may_help_answer(line, server); });
    return others.begin() != way.other_servers.begin() && call_by_another_server(call);
}

}  // namespace

bool may_reach_help(uint32_t account) {
    if (account >= sip_line_count || lines[account].calls_for_help.empty()) return true;
    const Line& line = lines[account];
    const auto may_ring = [&](const Target& hop) { return !rings_nowhere(line, hop); };
    return (line.server && may_ring(line.server)) || std::ranges::any_of(line.stand_ins, may_ring) ||
           std::ranges::any_of(line.servers(), [&](uint32_t server) { return may_help_answer(line, server); });
}

void set_out(Call& call, const Destination& destination) {
    const Line& line = *call.line;
    const bool by_server = destination.hop == line.server && (destination.hop || destination.host.empty());
    call.way.server = line.server ? line.registration.registered_server : line.registration.server;
    call.way.other_servers = by_server ? servers_beside(line, call.way.server) : std::vector<uint32_t>();
    call.way.other_hops = destination.hop && by_server ? line.stand_ins : std::vector<Target>();
    const bool tries_another = line.registration.server != call.way.server;
    if (by_server && tries_another) name_parties(call, call.way.server);
    if (by_server && call.start.is_for_help && !call.invite) {
        if (!may_reach_help(line.id)) forget_calls_for_help();  // each line and server has had its turn
        if (call_for_help_elsewhere(call, destination.hop)) return;
    }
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

bool has_another_way(Call& call, const Answer& refusal) {
    if (!refusal.message) leave_silent_hop(call);
    // Who calls for help is sent away only when no server lets him through.
    const bool is_for_help = call.start.is_for_help && call.redirects.empty();
    if ((!refusal.message || refusal.status == 503 || is_for_help) && call_elsewhere(call)) return true;
    return waits_for_slow_server(call, refusal);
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

void on_sign_of_life(Call& call, uint32_t server) {
    if (call.way.silent_server != server) return;
    call.way.silent_server.reset();
    server_news.server_answers(*call.line, server);
}

// The server lives, it was only slow. That is better than one that says nothing at all.
void return_to_slow_server(Call& call, uint32_t server, const Target& hop) {
    if (call.is_over() || call.way.was_heard || call.way.has_returned) return;
    call.way.has_returned = true;
    call.way.no_answer.stop();
    call.invite->cancel();
    call.way.other_servers.push_back(call.way.server);  // should the slow one refuse now
    call.way.other_hops.clear();
    go_by(call, server, hop);
}

}  // namespace zan::sip
