#include "platform/h323/conversions.h"

#include <algorithm>
#include <string>

#include "common/log.h"
#include "common/text.h"
#include "platform/sip/wire/addresses.h"

namespace zan::h323 {

namespace {

// By the stack's reason; 0 has none.
constexpr uint16_t failures[] = {0,   809, 404, 486, 403, 822, 829, 814, 488, 816, 813, 824,
                                 815, 810, 811, 812, 819, 825, 826, 827, 828, 823, 817};
constexpr uint16_t registration_failures[] = {0,   408, 811, 403, 403, 403, 403, 833, 819, 819, 830, 831,
                                              820, 403, 403, 821, 803, 804, 805, 806, 819, 807, 808};

constexpr uint32_t unknown = 819, non_standard = 818;
constexpr uint32_t first_non_standard = 100;

template <size_t size>
CallEndInfo look_up(const uint16_t (&reasons)[size], uint32_t reason, uint32_t last_non_standard) {
    if (reason) LOG_DEBUG("Original reason=%u", reason);
    if (reason < size) return {reasons[reason], 0, 0};
    if (reason >= first_non_standard && reason <= last_non_standard) return {non_standard, reason, 0};
    return {unknown, 0, 0};
}

}  // namespace

StackAddress to_stack(const IpAddress& address) {
    StackAddress converted{.version = address.family == 0 ? 4u : 6u};
    std::ranges::copy(address.address, converted.bytes);
    if (address.family == 0) std::reverse(converted.bytes, converted.bytes + 4);
    return converted;
}

uint32_t family_of(uint32_t version) {
    constexpr uint32_t ipv4 = 0, ipv6 = 1, other = 2;
    return version == 4 ? ipv4 : version == 6 ? ipv6 : other;
}

IpAddress from_stack(const StackAddress& address) {
    IpAddress converted{.family = family_of(address.version)};
    std::ranges::copy(address.bytes, converted.address);
    if (address.version == 4) std::reverse(converted.address, converted.address + 4);
    return converted;
}

std::optional<IpAddress> address_in(std::string_view text) {
    const std::string address(text);
    if (!sip::is_numeric(address)) return std::nullopt;
    return sip::record_of(address);
}

Gatekeeper gatekeeper_at(std::string_view address, uint16_t port) {
    Gatekeeper gatekeeper;
    gatekeeper.port = port;
    if (const auto number = address_in(address)) {
        gatekeeper.address = to_stack(*number);
    } else {
        gatekeeper.has_name = 1;
        copy_text(gatekeeper.name, address);
    }
    return gatekeeper;
}

CallEndInfo why_call_failed(uint32_t reason) { return look_up(failures, reason, UINT32_MAX); }

CallEndInfo why_call_ended(uint32_t reason) {
    constexpr uint16_t endings[] = {0, 819, 832};
    return look_up(endings, reason, 529);
}

CallEndInfo why_not_registered(uint32_t reason) { return look_up(registration_failures, reason, 126); }

}  // namespace zan::h323
