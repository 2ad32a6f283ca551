/*
 * Collects the addresses of each line's servers and passes them on to the gate.
 * learn_known_senders starts a line afresh: addresses given as numbers count at once, while names
 * are looked up and arrive through know_senders. After either step tell_gate_who_is_known puts the
 * lists together again from all lines, as the gate is handed whole lists and no changes.
 */
#include "platform/sip/lines/known_senders.h"

#include <algorithm>

#include "common/text.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/certificate_check.h"
#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

void learn_known_senders(Line& line) {
    line.find_ways();
    // To be emptied before the look-ups, whose answers are added to it.
    line.known_senders.clear();
    line.realms.clear();
    line.conference_server.clear();
    line.partners_conference_server.clear();
    const auto look_up = [&line](const SipServer& server) {
        const std::string name(text_of(server.address));
        if (name.empty()) return;
        if (is_numeric(name)) {
            // In the usual form, because is_servers_name brings a host into that form before it
            // compares.
            line.known_senders.push_back(usual_form(name));
            return;
        }
        // The answer may come later and writes to the line, which must still exist then.
        resolve(name, server.port, line.transport(),
                [&line](const std::vector<Target>& found) { know_senders(line, found); });
    };
    for (const SipServer& server : line.account.servers) look_up(server);
    for (const SipServer& server : line.account.proxies) look_up(server);
    tell_gate_who_is_known();
}

void know_senders(Line& line, const std::vector<Target>& servers) {
    const size_t before = line.known_senders.size();
    // The name of a former user's server may be found only now.
    for (const Target& server : servers)
        if (line.is_servers_name(server.server_name) && std::ranges::count(line.known_senders, server.address) == 0)
            line.known_senders.push_back(server.address);
    if (line.known_senders.size() > before) tell_gate_who_is_known();
}

void tell_gate_who_is_known() {
    std::vector<std::string> in_clear = settings.trusted, over_tls;
    std::vector<std::vector<std::string>> names;
    for (const Line& line : lines) {
        // The servers of a TLS line count only over TLS; the trusted addresses from the settings
        // only in clear.
        std::vector<std::string>& known = line.transport() == sip_tls ? over_tls : in_clear;
        known.insert(known.end(), line.known_senders.begin(), line.known_senders.end());
        if (line.transport() != sip_tls) continue;
        // The reference holds for this pass only: the next emplace_back may move the lists.
        std::vector<std::string>& own = names.emplace_back();
        for (const SipServer& server : line.account.servers) own.emplace_back(text_of(server.address));
        for (const SipServer& server : line.account.proxies) own.emplace_back(text_of(server.address));
        std::erase(own, "");
    }
    set_own_servers(std::move(names));
    gate::set_known_senders(std::move(in_clear), std::move(over_tls));
}

bool leads_to_server(const Line& line, const Target& hop) {
    // For a TLS line a UDP hop to its own server gives false; for other lines the hop's transport
    // doesn't matter.
    return line.has_server(hop.address) && (line.transport() != sip_tls || hop.transport == sip_tls);
}

}  // namespace zan::sip
