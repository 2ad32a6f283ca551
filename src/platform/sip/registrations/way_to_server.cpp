#include "platform/sip/registrations/way_to_server.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/resolver.h"

namespace zan::sip {

namespace {

void use_address(Line& line, const Target& server, std::vector<Target> all) {
    std::erase(all, server);
    line.server = server;
    line.stand_ins = std::move(all);
}

}  // namespace

// While the proxy's name is looked up, calls go on the way that they had.
void use_server(Line& line, const Target& hop, bool is_another) {
    const SipServer& proxy = line.way_for_calls(line.registration.server);
    const bool has_proxy = !is_same(proxy, line.way_to_registrar(line.registration.server));
    if (!has_proxy || is_another || !line.server) use_address(line, hop, line.registration.addresses);
    if (!has_proxy) return;
    resolve(std::string(text_of(proxy.address)), proxy.port, line.transport(),
            [&line, server = line.registration.server](const std::vector<Target>& found) {
                know_senders(line, found);
                const bool is_in_use = line.is_registered() && server == line.registration.registered_server;
                if (!is_in_use || !line.still_leads_to(server, found)) return;
                // The one before it may have been left for its silence.
                const bool is_known = std::ranges::count(found, line.server) != 0;
                use_address(line, is_known ? Target(line.server) : found.front(), found);
            });
}

void forget_way_to_server(Line& line) {
    line.server = {};
    line.stand_ins.clear();
    line.service_route.clear();
}

// Firewalls and translators of addresses let calls in by a way that was used within the last half minute. Connections
// they don't forget so soon.
void keep_way_in_open(Line& line) {
    constexpr seconds pause{20};
    line.registration.way_in.start(pause, [&line] {
        if (!line.is_registered()) return;
        const Target& registrar = line.registration.dialog->hop;
        if (registrar.transport == sip_udp) keep_way_open(registrar);
        if (line.server.transport == sip_udp && line.server != registrar) keep_way_open(line.server);
        keep_way_in_open(line);
    });
}

}  // namespace zan::sip
