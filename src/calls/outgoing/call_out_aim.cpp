#include "calls/outgoing/call_setup.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

constexpr uint32_t aim_over_controller = 9;

// By ServiceAim.
constexpr uint32_t aims[] = {aim_normal,
                             aim_emergency,
                             6,
                             aim_over_controller,
                             aim_normal,
                             aim_anonymous,
                             aim_normal,
                             aim_one_key_conference,
                             aim_click_to_dial,
                             12,
                             13,
                             aim_pickup};

bool is_controller_call(const Call& call) {
    return config::telephone_system(call.account).calls_over_controller && config::joint_is_on(call.account);
}

// Codes for the telephone system work only for somebody it knows, and those who send help must be able to call back.
bool hides_number(const Call& call, ServiceAim asked) {
    return asked == ServiceAim::anonymous ||
           (call.is_conversation() && !call.emergency && config::anonymous_calls_enabled(call.account));
}

uint32_t analyse(const Call& call, const char* number, ServiceAim asked) {
    if (const uint32_t address = aim_of_text(number); address != aim_normal) return address;
    const uint32_t aim = aims[static_cast<uint32_t>(asked)];
    return aim == aim_normal && is_controller_call(call) ? aim_over_controller : aim;
}

}  // namespace

uint32_t aim_of_text(const char* dialled) {
    if (std::string_view(dialled).find('@') != std::string_view::npos) return aim_uri;
    HostPort address;
    if (sip::parse_host_port(dialled, &address) != 0) return aim_normal;
    if (address.host_type == 1 || address.host_type == 2) return aim_ip_address;
    // A word without a dot is a user on the own server, not a host.
    const bool is_host = address.host_type == 3 && std::string_view(address.host).find('.') != std::string_view::npos;
    return is_host ? aim_uri : aim_normal;
}

uint32_t aim_of_call(const Call& call, const char* number, ServiceAim asked) {
    const uint32_t aim = analyse(call, number, asked);
    const bool is_for_a_person = aim == aim_normal || std::string_view(number).find('@') != std::string_view::npos;
    return is_for_a_person && hides_number(call, asked) ? uint32_t{aim_anonymous} : aim;
}

}  // namespace zan
