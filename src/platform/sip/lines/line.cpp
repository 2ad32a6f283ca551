/*
 * Turns a line's account and what was learned about its servers into what SIP messages need, and
 * finds the line that a request is for. Registrars and proxies stand in pairs under one index:
 * servers picks the usable indexes, registrar and way_for_calls say who is meant, and find_ways
 * looks up the targets. These are kept in ways and checked against the account when found_way
 * reads them, since settings may change meanwhile. contact says where we can be reached, as the
 * server sees us if that is known, and marked_contact adds whose telephone it is.
 */
#include "platform/sip/lines/line.h"

#include <algorithm>

#include "common/text.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"
#include "platform/sip/wire/uri.h"

namespace zan::sip {

std::array<Line, sip_line_count> lines;

bool is_same(const SipServer& one, const SipServer& other) {
    return text_of(one.address) == text_of(other.address) && one.port == other.port;
}

// People give their whole address as the number: "sip:1001@example.org:5060".
static std::string_view without_scheme(std::string_view name) {
    return is_uri(name) ? name.substr(name.find(':') + 1) : name;
}

std::string Line::number() const {
    const std::string_view name = without_scheme(text_of(account.number));
    return std::string(name.substr(0, name.find('@')));
}

std::string Line::authentication_name() const {
    const std::string_view name = without_scheme(text_of(account.user_name));
    return name.empty() ? number() : std::string(name);
}

std::string Line::domain_at(uint32_t server) const {
    const std::string_view name = text_of(account.number);
    if (const size_t at = name.find('@'); at != name.npos) {
        const std::string domain(name.substr(at + 1));
        return is_ipv6(domain) ? domain : Uri::parse("sip:" + domain).host;
    }
    return std::string(text_of(registrar(server).address));
}

static bool is_set(const SipServer& server) { return !text_of(server.address).empty(); }
static bool is_machine(const SipServer& server) { return is_numeric(std::string(text_of(server.address))); }

// True if a proxy stands before this domain at any index, including one that has borrowed its
// registrar from another.
static bool has_proxies(const Line& line, std::string_view domain) {
    for (uint32_t server = 0; server < sip_server_count; ++server)
        if (is_set(line.account.proxies[server]) && same(text_of(line.registrar(server).address), domain)) return true;
    return false;
}

std::vector<uint32_t> Line::servers() const {
    std::vector<uint32_t> all;
    for (uint32_t server = 0; server < sip_server_count; ++server) {
        const SipServer& own = registrar(server);
        const bool is_domain = !is_machine(own) && has_proxies(*this, text_of(own.address));
        // A domain may be no machine: only its proxies are asked.
        if (is_set(own) && (!is_domain || is_set(account.proxies[server]))) all.push_back(server);
    }
    return all;
}

// A proxy without a registrar of its own stands before the first one.
const SipServer& Line::registrar(uint32_t server) const {
    const SipServer& own = account.servers[server];
    const auto* const first = std::ranges::find_if(account.servers, is_set);
    // The result may be an entry that isn't set, when neither this index nor the account has
    // anything better. Callers such as servers check that themselves.
    return is_set(own) || !is_set(account.proxies[server]) || first == std::end(account.servers) ? own : *first;
}

// A name may be that of the company, and no machine's.
const SipServer& Line::way_to_registrar(uint32_t server) const {
    // A registrar given as a number is reached directly, even if it has a proxy; a name goes the
    // way that calls go.
    return is_machine(registrar(server)) ? registrar(server) : way_for_calls(server);
}

const SipServer& Line::way_for_calls(uint32_t server) const {
    return is_set(account.proxies[server]) ? account.proxies[server] : registrar(server);
}

// What was found counts on while no name server answers.
void Line::find_ways() {
    for (const uint32_t server : servers()) {
        const SipServer& way = way_for_calls(server);
        resolve(std::string(text_of(way.address)), way.port, transport(),
                [this, server](const std::vector<Target>& found) {
                    // An empty result leaves the former targets in place. The answer may also come
                    // after the account has changed, which is why found_way checks before it hands
                    // them out.
                    if (!found.empty()) ways[server] = found;
                });
    }
}

// Empty if nothing was found yet or if the targets belong to former settings.
std::vector<Target> Line::found_way(uint32_t server) const {
    return still_leads_to(server, ways[server]) ? ways[server] : std::vector<Target>();
}

bool Line::still_leads_to(uint32_t server, const std::vector<Target>& found) const {
    const SipServer& way = way_for_calls(server);
    // The first target speaks for all of them, as one look-up brought them together. A port of 0
    // in the settings fits any port found; a set one, say 5070, must be the same.
    return !found.empty() && found.front().server_name == text_of(way.address) &&
           found.front().transport == transport() && (!way.port || found.front().port == way.port);
}

std::string Line::scheme() const { return transport() == sip_tls && !service.tls_with_sip_uri ? "sips" : "sip"; }

std::string Line::appearance(uint32_t index) const {
    return '<' + Uri{.host = domain()}.text() + ">;appearance-index=" + std::to_string(index);
}

std::string Line::server_uri(uint32_t server) const {
    return Uri{.scheme = scheme(), .host = domain_at(server)}.text();
}

std::string Line::uri_at(uint32_t server) const {
    Uri uri{.scheme = scheme(), .user = number(), .host = domain_at(server)};
    // Without an account the line goes by the telephone's own address.
    if (uri.host.empty()) uri.host = listening.local_address;
    return uri.text();
}

std::string Line::address() const {
    const std::string_view name = text_of(account.display_name);
    return (name.empty() ? "" : quoted(name) + ' ') + '<' + uri() + '>';
}

uint32_t Line::transport() const {
    const uint32_t wanted = service.transport;
    return wanted == sip_tcp || wanted == sip_tls ? wanted : sip_udp;
}

bool Line::has_server(const std::string& address) const {
    return address == server.address || std::ranges::count(known_senders, address) != 0;
}

bool Line::is_servers_name(const std::string& host) const {
    const auto is_it = [&](const SipServer& server) { return same(text_of(server.address), host); };
    // Entries that aren't set have an empty address, which an empty host would match; so it is
    // refused first.
    return !host.empty() && (has_server(usual_form(host)) || std::ranges::any_of(account.servers, is_it) ||
                             std::ranges::any_of(account.proxies, is_it));
}

// To each server its own connection leads. Those who haven't said how they see us do it as the registrar does.
Target Line::outside_for(const Target& target) const {
    if (!has_server(target.address)) return {};
    auto seen = outside.find(target.address);
    // Only the registration's hop stands in for a server that has told us nothing, and only while
    // there is a registration dialog.
    if (seen == outside.end() && registration.dialog) seen = outside.find(registration.dialog->hop.address);
    // A port seen over UDP says nothing about a TCP connection, so with another transport the
    // result is empty and contact falls back on our own address.
    return seen != outside.end() && seen->second.transport == target.transport ? seen->second : Target();
}

std::string Line::contact(const Target& target, bool is_secure) const {
    Uri uri;
    uri.user = number();
    if (const Target seen = outside_for(target)) {
        uri.host = seen.address;
        uri.port = seen.port;
    } else {
        uri.host = own_address_for(target);
        uri.port = target.transport == sip_tls   ? listening.tls_port
                   : target.transport == sip_tcp ? listening.tcp_port
                                                 : listening.port;
    }
    // A caller that talks to a "sips" target asks for the same in the Contact; otherwise the
    // line's own scheme decides. Without TLS the scheme is left as Uri sets it.
    if (target.transport == sip_tls) uri.scheme = is_secure ? "sips" : scheme();
    // "sips" says by itself that TLS is wanted, "sip" needs the parameter.
    if (target.transport == sip_tls && uri.scheme == "sip") uri.params = ";transport=tls";
    if (target.transport == sip_tcp) uri.params = ";transport=tcp";
    return uri.text();
}

// Whose it is. A server may call another number there, but leaves what stands behind the address.
constexpr char owner_mark[] = "line-of";

std::string Line::marked_contact(const Target& target) const {
    // The number is escaped so that its characters can't be taken for the URI's own;
    // is_for_lost_telephone undoes this before it compares.
    return contact(target) + ';' + owner_mark + '=' + escaped(number(), "-_.!~*'()");
}

bool is_for_lost_telephone(const Message& request) {
    const std::string owner = unescaped(parameter(Uri::parse(request.uri).params, owner_mark));
    // A request without the mark is never taken for lost. If a line was 1001 when it gave its
    // Contact and no line has that number now, a request marked 1001 is.
    return !owner.empty() && std::ranges::none_of(lines, [&](const Line& line) { return same(line.number(), owner); });
}

std::string Line::allowed_methods() const {
    std::string methods = "INVITE, ACK, BYE, CANCEL, OPTIONS";
    if (signalling.allows_prack) methods += ", PRACK";
    if (signalling.allows_update) methods += ", UPDATE";
    if (signalling.allows_subscribe) methods += ", SUBSCRIBE";
    if (signalling.allows_notify) methods += ", NOTIFY";
    if (signalling.allows_info) methods += ", INFO";
    if (signalling.allows_refer) methods += ", REFER";
    if (signalling.allows_message) methods += ", MESSAGE";
    return methods;
}

DialogPtr Line::dialog_with_itself() const {
    // Both ends are the line's own address, while hop and route lead to its server. They are
    // copies: a later change of server or service_route doesn't reach this dialog.
    const auto dialog = std::make_shared<Dialog>(id);
    dialog->hop = server;
    dialog->route = service_route;
    dialog->target = uri();
    dialog->local = address();
    dialog->remote = '<' + uri() + '>';
    return dialog;
}

Line& line_for(const Message& request) {
    const std::string wanted = Uri::parse(request.uri).user;
    Line* found = nullptr;
    for (Line& line : lines) {
        const bool sent_by_its_server = std::ranges::count(line.known_senders, request.source.address) != 0;
        // Lines that know the sender as their server are taken only for their own number. If none
        // of them has it, the choice is among the lines that don't know the sender.
        if (line.number().empty() || (sent_by_its_server && line.number() != wanted)) continue;
        // Two lines may have the number 1001 at different servers. If the second one's server
        // calls, the first line is found to begin with, then the second replaces it and is
        // returned at once.
        const bool better = !found || (sent_by_its_server && line.number() == wanted) ||
                            (line.number() == wanted && found->number() != wanted);
        if (better) found = &line;
        if (sent_by_its_server) return line;
    }
    // A telephone without an account is still called by its address.
    return found ? *found : lines.front();
}

}  // namespace zan::sip
