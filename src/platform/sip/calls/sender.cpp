/*
 * Decides how far the words of a request on a line can be believed. `sender_of` goes from the
 * outside in: first the address and transport it came from, then the certificate, then the Via
 * entries and the From that show who stands behind the server. `is_at_home` checks the domain in
 * the From against the line's servers, and both `sender_of` and `is_of_own_domain` build on it.
 * `learn_conference_server` stores an address that later requests are compared with, so what it
 * learns changes the result of `sender_of`.
 */
#include "platform/sip/calls/sender.h"

#include <algorithm>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/conference_focus.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// Anybody can send a datagram with the server's address.
bool came_through_server(const Line& line, const Message& request) {
    const std::string& source = request.source.address;
    const bool is_trusted = std::ranges::count(settings.trusted, source) != 0;
    // On a line with TLS a request by another transport isn't the server's, whatever its address,
    // and that holds for the `trusted` addresses as well.
    return (line.has_server(source) || is_trusted) &&
           (line.transport() != sip_tls || request.source.transport == sip_tls);
}

// Whoever is on the way can use its address for a connection, too. Some servers call by one of their own and show no
// certificate there: their calls are still to ring.
bool is_proven(const Line& line, const Message& request) {
    const bool is_trusted = std::ranges::count(settings.trusted, request.source.address) != 0;
    const auto is_shown = [&](const SipServer& server) {
        return is_issued_to(request.certificate, std::string(text_of(server.address)));
    };
    // Without TLS there is no certificate to ask for, so the request passes. With it, a
    // certificate for any one of the account's servers or proxies is enough.
    return line.transport() != sip_tls || is_trusted || settings.tls.anonymous ||
           std::ranges::any_of(line.account.servers, is_shown) || std::ranges::any_of(line.account.proxies, is_shown);
}

bool is_said_by_account(const Line& line, const Message& request) {
    const Uri& from = request.from.uri;
    // A From without a user speaks for the server itself; else only the line's own number or the
    // one for conferences will do.
    return is_at_home(line, request) && from.user_params.empty() &&
           (from.user.empty() || from.user == line.number() || from.user == call_control.conference_number(line.id));
}

}  // namespace

bool is_at_home(const Line& line, const Message& request) {
    const Uri& from = request.from.uri;
    if (!from.is_plain) return false;  // the server may have read another address, or none
    // Looks for "tls" anywhere in the parameters, in capitals or not, so `transport=TLS` counts as
    // well as the scheme "sips".
    const bool is_by_tls = from.scheme == "sips" || lower(from.params).find("tls") != std::string::npos;
    if (is_by_tls && line.transport() != sip_tls) return false;
    const auto has_sent_it = [&](uint32_t server) {
        return std::ranges::count(line.found_way(server), request.source.address, &Target::address) != 0;
    };
    const auto is_its_domain = [&](uint32_t server) {
        // To a server that doesn't listen there the same name is another domain, and it asks nobody for a password.
        const bool is_its_port = from.port == 0 || from.port == line.registrar(server).port;
        return is_its_port && same(from.host, line.domain_at(server));
    };
    // The name of the server where the line is registered is enough by itself. Any other server's
    // name counts only if the request came from an address found for that same server.
    return is_its_domain(line.registration.server) || std::ranges::any_of(line.servers(), [&](uint32_t server) {
               return has_sent_it(server) && is_its_domain(server);
           });
}

bool comes_the_way_of(const Dialog& dialog, const Message& request) {
    // A call that goes directly, or a line without TLS, promises nothing about the way, so there
    // any transport will do.
    const bool is_secured = lines[dialog.line].transport() == sip_tls && dialog.is_through_server();
    return !is_secured || request.source.transport == sip_tls;
}

Sender sender_of(const Line& line, const Message& request) {
    // The order matters: the Via entries are read only after the sender's address and certificate
    // have passed, since anyone can write them.
    if (!came_through_server(line, request)) return Sender::stranger;
    if (!is_proven(line, request)) return Sender::passed_on;
    // Each station puts its own Via on top. One entry means that the server began the request
    // itself, two or more that it passed it on.
    const bool is_passed_on = request.all("Via").size() > 1;
    // In a dialog servers ask nobody who he is.
    const bool is_account = request.to_tag.empty() && is_said_by_account(line, request);
    if (!is_passed_on || is_account || stands_behind_server(request, line.conference_server)) return Sender::server;
    return stands_behind_server(request, conference_server_of(line)) ? Sender::far_end : Sender::passed_on;
}

bool is_of_own_domain(const Line& line, const Message& request) {
    const bool is_trusted = std::ranges::count(settings.trusted, request.source.address) != 0;
    // Reads `request.sender`, so `sender_of` must have been asked and its result stored before.
    return is_at_home(line, request) ||
           (request.sender == Sender::server && (is_trusted || line.is_servers_name(request.from.uri.host)));
}

bool stands_behind_server(const Message& request, const std::string& address) {
    const auto stations = request.all("Via");
    // Exactly two: the server's own entry on top and beneath it that of the machine that began.
    // With three, somebody else stood in between.
    if (stations.size() != 2 || address.empty()) return false;
    if (stations[1].find_first_of("\"<") != std::string_view::npos) return false;  // may hide what the server has added
    std::string_view parameters = stations[1];  // SIP/2.0/UDP 10.0.0.7:5060;branch=...;received=10.0.0.7
    const std::string_view sender = trimmed(cut(parameters, ';'));
    // Takes what follows the first space, in the example the host and port, and reads it as an
    // address. Without a space `std::min` keeps `substr` within the text, and the host stays
    // empty.
    const Uri named =
        Uri::parse("sip:" + std::string(trimmed(sender.substr(std::min(sender.find(' '), sender.size())))));
    bool was_seen = is_numeric(named.host) && usual_form(named.host) == address;
    // A numeric host that differs settles it. A name proves nothing either way and needs a
    // matching `received` below.
    if (is_numeric(named.host) && !was_seen) return false;
    while (!parameters.empty()) {
        std::string_view value = cut(parameters, ';');
        if (!same(trimmed(cut(value, '=')), "received")) continue;
        // Every `received` has to match: a right one doesn't make up for a wrong one beside it.
        if (usual_form(std::string(trimmed(value))) != address) return false;
        was_seen = true;
    }
    return was_seen;
}

void learn_conference_server(Line& line, std::string_view number, const Message& answer) {
    // Answers from other numbers mustn't change it, or whoever is called could speak for the
    // server.
    if (number != call_control.conference_number(line.id)) return;
    line.conference_server = usual_form(NameAddress::parse(answer.header("Contact")).uri.host);
}

}  // namespace zan::sip
