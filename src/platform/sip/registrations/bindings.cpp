/*
 * Keeps a line's list of the contacts sent to its servers: a request enters its contact before the
 * answer is known, and the answer then confirms it and clears the others, or drops it.
 */
#include "platform/sip/registrations/bindings.h"

#include <algorithm>

namespace zan::sip {

void note_binding(Line& line, const Target& hop, const std::string& contact) {
    std::vector<Binding>& bindings = line.registration.bindings;
    const uint32_t server = line.registration.server;
    const auto is_same = [&](const Binding& old) { return old.server == server && old.contact == contact; };
    const auto known = std::ranges::find_if(bindings, is_same);
    // A repeat only renews the hop and keeps the confirmation.
    if (known == bindings.end())
        bindings.push_back({server, hop, contact, false, line.registration.attempt.sent->user});
    else
        known->hop = hop;
}

void settle_bindings(Line& line, const std::string& contact, bool is_accepted) {
    std::erase_if(line.registration.bindings, [&](Binding& binding) {
        if (binding.server != line.registration.server) return false;
        const bool is_it = binding.contact == contact;
        if (is_accepted && is_it) {
            binding.is_confirmed = true;
            binding.user = line.registration.attempt.sent->user;
        }
        // Accepted, the server's other contacts go; refused, only this one goes, unless an earlier
        // answer had confirmed it.
        return is_accepted ? !is_it : is_it && !binding.is_confirmed;
    });
}

}  // namespace zan::sip
