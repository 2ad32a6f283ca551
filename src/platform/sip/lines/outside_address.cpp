#include "platform/sip/lines/outside_address.h"

#include <algorithm>

#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

// The server reaches us where we listen. Over TLS that takes a certificate: without one there is only the connection
// that we have opened.
static bool takes_connections(const Target& hop) {
    return hop.transport == sip_tcp || !settings.tls.certificate.empty();
}

// Behind a translator of addresses the server sees another one than we do: others must be told that.
bool learned_new_contact(Line& line, const Message& answer, const Target& hop, const std::string& contact) {
    const std::string_view via = answer.header("Via");
    const std::string_view parameters = via.substr(std::min(via.find(';'), via.size()));
    const std::string received = parameter(parameters, "received");
    const auto port = number<uint16_t>(parameter(parameters, "rport"));
    // What is too long for a datagram goes by a connection, whose port is no place for datagrams.
    if ((received.empty() && !port) || answer.source.transport != hop.transport) return false;
    const Uri ours = Uri::parse(contact);
    // Also who is seen at the same outside address as before may have another port there.
    const std::string own = own_address_for(hop);
    const bool is_translated = !received.empty() && (received != own || ours.host != own);
    if (hop.transport != sip_udp && !is_translated && takes_connections(hop)) return false;
    const Target seen{received.empty() ? ours.host : received, port ? port : ours.port, hop.transport, ""};
    if (seen.address == ours.host && seen.port == ours.port) return false;
    line.outside[hop.address] = seen;
    return true;
}

}  // namespace zan::sip
