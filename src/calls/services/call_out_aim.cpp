// What an outgoing call is for, as the signalling wants to know it.

#include "calls/call_record.h"
#include "calls/services/call_setup.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

enum CallAim : uint32_t { ip_call = 1, uri_call = 2 };

constexpr uint32_t aim_of_service[] = {0, 3, 6, 9, 0, 8, 0, 10, 11, 12, 13, 14};

// The paired conference controller carries the call.
bool is_controller_call(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call && CallConfigGetNetworkEnvironment(call->account) == 5 && CallConfigCheckIfJointOn(call->account);
}

// Codes for the telephone system work only for somebody it knows, and those who send help must be able to call back.
bool hides_number(uint32_t call_id, uint32_t aim_asked) {
    if (aim_asked == service_aim::anonymous) return true;
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call && call->is_conversation() && !call->emergency && CallConfigGetAnonymousEnable(call->account);
}

uint32_t analyse(uint32_t call_id, const char* number, uint32_t service_aim) {
    if (std::string_view(number).find('@') != std::string_view::npos) return uri_call;
    SIP_S_HOST_PORT address;
    if (SIP_ParseHostPort(number, &address) == 0) {
        if (address.enHostType == 1 || address.enHostType == 2) return ip_call;
        // A word without a dot is a user on the own server, not a host.
        if (address.enHostType == 3 && std::string_view(address.acHost).find('.') != std::string_view::npos)
            return uri_call;
    }
    const uint32_t aim = service_aim < std::size(aim_of_service) ? aim_of_service[service_aim] : 0;
    return aim == 0 && is_controller_call(call_id) ? 9 : aim;
}

}  // namespace

uint32_t CallServiceAnalyseCalloutAim(uint32_t call_id, const char* number, uint32_t aim_asked) {
    const uint32_t aim = analyse(call_id, number, aim_asked);
    const bool is_for_a_person = aim == aim_normal || std::string_view(number).find('@') != std::string_view::npos;
    return is_for_a_person && hides_number(call_id, aim_asked) ? uint32_t{aim_anonymous} : aim;
}

}  // namespace zan
