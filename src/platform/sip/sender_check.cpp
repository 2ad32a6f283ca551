/*
 * Keeps track of which addresses belong to the lines' servers and judges by the source of a
 * message what it may do. learn_known_senders rebuilds a line's addresses from its account and
 * hands the gate the list for all lines; is_known_sender and may_ask_for_password then answer for
 * single messages.
 */
#include "platform/sip/sender_check.h"

#include <algorithm>

#include "common/text.h"
#include "platform/sip/settings.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/resolver.h"

namespace zan::sip {

void learn_known_senders(Line& line) {
    line.known_senders.clear();
    // Realms named by the former servers mustn't count for the new ones.
    line.realms.clear();
    const auto look_up = [&line](const SipServer& server) {
        const std::string name(text_of(server.address));
        if (name.empty()) return;
        if (is_numeric(name)) {
            line.known_senders.push_back(usual_form(name));
            return;
        }
        // The answer writes into the line by reference, so the line must still be in place then.
        // The gate is told again because the call at the end may precede the answer.
        resolve(name, server.port, line.transport(), [&line](const std::vector<Target>& found) {
            for (const Target& address : found) line.known_senders.push_back(address.address);
            tell_gate_who_is_known();
        });
    };
    for (const SipServer& server : line.account.servers) look_up(server);
    for (const SipServer& server : line.account.proxies) look_up(server);
    tell_gate_who_is_known();
}

void tell_gate_who_is_known() {
    std::vector<std::string> all = settings.trusted;
    for (const Line& line : lines) all.insert(all.end(), line.known_senders.begin(), line.known_senders.end());
    gate::set_known_senders(std::move(all));
}

bool is_known_sender(const Line& line, const Target& source) {
    return line.has_server(source.address) || std::ranges::count(settings.trusted, source.address) != 0;
}

// An address that the user trusts isn't enough here, unlike in is_known_sender.
bool may_ask_for_password(Line& line, const Target& source, const std::string& realm, bool in_call) {
    constexpr size_t most_realms = 8;
    if (!line.has_server(source.address)) return false;
    if (std::ranges::count(line.realms, realm) != 0) return true;
    if (in_call && !line.realms.empty()) return false;
    // The oldest stands first, so a ninth realm pushes it out.
    if (line.realms.size() == most_realms) line.realms.erase(line.realms.begin());
    line.realms.push_back(realm);
    return true;
}

}  // namespace zan::sip
