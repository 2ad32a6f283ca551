// What was dialled: a number, an address, or a way to call that the settings ask for.

#include "calls/outgoing/call_setup.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

bool is_controller_call(const Call& call) {
    return config::telephone_system(call.account).calls_over_controller && config::is_paired(call.account);
}

// Codes for the telephone system work only for somebody it knows, and those who send help must be able to call back.
bool hides_number(const Call& call, CallAim asked) {
    return asked == CallAim::anonymous ||
           (call.is_conversation() && !call.emergency && config::anonymous_calls_enabled(call.account));
}

CallAim analyse(const Call& call, const char* number, CallAim asked) {
    if (const CallAim address = aim_of_text(number); address != CallAim::normal) return address;
    return asked == CallAim::normal && is_controller_call(call) ? CallAim::over_controller : asked;
}

}  // namespace

CallAim aim_of_text(const char* dialled) {
    if (std::string_view(dialled).find('@') != std::string_view::npos) return CallAim::uri;
    HostPort address;
    if (sip::parse_host_port(dialled, &address) != 0) return CallAim::normal;
    if (address.type == HostPort::ipv4 || address.type == HostPort::ipv6) return CallAim::ip_address;
    // A word without a dot is a user on the own server, not a host.
    const bool is_host =
        address.type == HostPort::name && std::string_view(address.host).find('.') != std::string_view::npos;
    return is_host ? CallAim::uri : CallAim::normal;
}

CallAim aim_of_call(const Call& call, const char* number, CallAim asked) {
    const CallAim aim = analyse(call, number, asked);
    const bool is_for_a_person = aim == CallAim::normal || std::string_view(number).find('@') != std::string_view::npos;
    return is_for_a_person && hides_number(call, asked) ? CallAim::anonymous : aim;
}

}  // namespace zan
