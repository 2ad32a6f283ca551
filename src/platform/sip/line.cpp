/*
 * Turns the settings of a telephone line into the texts that SIP messages need: user, domain,
 * URIs, Contact and allowed methods. Nothing is cached: the number, domain and scheme are read
 * from the settings at each call and the URIs are put together from them, so a changed account
 * shows at once. Requests go the other way: line_for compares their user and source address with
 * the shared array of lines and picks one. What was learned while running, such as known_senders,
 * server and outside, is only read here.
 */
#include "platform/sip/line.h"

#include <algorithm>

#include "common/text.h"
#include "platform/sip/settings.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/resolver.h"

namespace zan::sip {

std::array<Line, sip_line_count> lines;

std::string Line::number() const {
    const std::string_view name = text_of(account.number);
    return std::string(name.substr(0, name.find('@')));
}

std::string Line::authentication_name() const {
    const std::string_view name = text_of(account.user_name);
    return name.empty() ? number() : std::string(name);
}

// A domain in the number counts for every server. Only without one is the index used, and it must
// then lie within the account's servers.
std::string Line::domain_at(uint32_t server) const {
    const std::string_view name = text_of(account.number);
    if (const size_t at = name.find('@'); at != name.npos) return std::string(name.substr(at + 1));
    return std::string(text_of(account.servers[server].address));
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
    if (uri.host.empty()) uri.host = listening.local_address;
    return uri.text();
}

std::string Line::address() const {
    const std::string_view name = text_of(account.display_name);
    return (name.empty() ? "" : quoted(name) + ' ') + '<' + uri() + '>';
}

// Whatever else is set counts as UDP, so that callers need to tell only three values apart.
uint32_t Line::transport() const {
    const uint32_t wanted = service.transport;
    return wanted == sip_tcp || wanted == sip_tls ? wanted : sip_udp;
}

bool Line::has_server(const std::string& address) const {
    return address == server.address || std::ranges::count(known_senders, address) != 0;
}

bool Line::is_servers_name(const std::string& host) const {
    const auto is_it = [&](const SipServer& server) { return same(text_of(server.address), host); };
    // The empty host is sorted out first: it would equal the address of each server entry that
    // isn't set.
    return !host.empty() && (has_server(usual_form(host)) || std::ranges::any_of(account.servers, is_it) ||
                             std::ranges::any_of(account.proxies, is_it));
}

std::string own_address_for(const Target& target) {
    const std::string& usual = listening.local_address;
    // The usual address serves only a target of the same IP family: an IPv4 address in a Contact
    // is of no use to who is reached by IPv6.
    if (!usual.empty() && is_ipv6(usual) == is_ipv6(target.address)) return usual;
    return own_address_towards(target ? target.address : "192.0.2.1");  // the way out
}

std::string Line::contact(const Target& target, bool is_secure) const {
    Uri uri;
    uri.user = number();
    // The address seen from outside belongs to one transport and to the server's side. If it was
    // learned over UDP, a TCP target gets our own address and tcp_port instead.
    if (outside && target.transport == outside.transport && has_server(target.address)) {
        uri.host = outside.address;
        uri.port = outside.port;
    } else {
        uri.host = own_address_for(target);
        uri.port = target.transport == sip_tls   ? listening.tls_port
                   : target.transport == sip_tcp ? listening.tcp_port
                                                 : listening.port;
    }
    if (target.transport == sip_tls) uri.scheme = is_secure ? "sips" : scheme();
    // "sips" implies TLS already; a plain "sip" has to say it, or the far end would call back over
    // another transport.
    if (target.transport == sip_tls && uri.scheme == "sip") uri.params = ";transport=tls";
    if (target.transport == sip_tcp) uri.params = ";transport=tcp";
    return uri.text();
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
        // A server's request is only for a line with the wanted number; its other lines are passed
        // over, even as a makeshift.
        if (line.number().empty() || (sent_by_its_server && line.number() != wanted)) continue;
        const bool better = !found || (sent_by_its_server && line.number() == wanted) ||
                            (line.number() == wanted && found->number() != wanted);
        if (better) found = &line;
        if (sent_by_its_server) return line;
    }
    // A telephone without an account is still called by its address.
    return found ? *found : lines.front();
}

}  // namespace zan::sip
