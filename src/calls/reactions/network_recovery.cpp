/*
 * Restores the call info subscriptions of shared lines after a network loss, and passes local
 * addresses on to the H.323 side. For the first, it walks through all accounts and renews the
 * subscription of those that are registered and have a shared line. The other functions work only
 * on their arguments and keep no state.
 */
#include "calls/reactions/network_recovery.h"

#include <arpa/inet.h>

#include <cstring>

#include "accounts/accounts.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/service_rights.h"

namespace zan {

namespace {

bool has_shared_line(uint32_t account) {
    for (const uint32_t right :
         {CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSTATIONSERVICE}) {
        call_s_service_info info{};
        // One of the two rights is enough, but it must be both granted and registered; a failed
        // lookup counts as not having it.
        if (CallConfigGetServiceRightInfo(account, right, &info) == 0 && info.right && info.registered) return true;
    }
    return false;
}

bool is_registered(uint32_t account) {
    uint32_t state = unregistered;
    return CallAccountGetRegisterState(account, protocol_sip, &state) == 0 && state == registered;
}

}  // namespace

uint32_t CallServiceSCAProcessNetConnected() {
    // The flag is only read here, not cleared.
    if (!CallMainGetLinkDownFlag()) return 0;
    constexpr uint32_t being_ended = 2;
    // Ends up as the result of the last subscription tried, or 0 if there was none.
    uint32_t result = 0;
    for (uint32_t account = 0; account < account_count; ++account) {
        if (!is_registered(account) || !has_shared_line(account)) continue;
        uint32_t state = 0;
        // An account whose subscription state can't be read, or whose subscription is being ended,
        // is left alone.
        if (CallAccountGetSubState(account, PA_E_EVENT_TYPE_CALLINFO, &state) == 0 && state != being_ended)
            result = SIP_Subscribe(account, PA_E_EVENT_TYPE_CALLINFO, nullptr);
    }
    return result;
}

uint32_t CallServiceUpdateLocalIP2H323(const CALL_S_IF_INFO* interface) {
    if (!interface) return 1;
    if (interface->family == 0) {
        uint32_t address = 0;
        // Copies the first four bytes in the order they are stored, without assuming that the
        // buffer is aligned for an integer.
        std::memcpy(&address, interface->address, sizeof(address));
        const PA_S_H323_IPV4 entry{address, interface->mask, interface->gateway};
        return PA_SetH323LocalAddr(1, &entry, 0, nullptr);
    }
    PA_S_H323_IPV6 entry{{}, interface->prefix_length};
    std::memcpy(entry.address, interface->address, sizeof(entry.address));
    return PA_SetH323LocalAddr(0, nullptr, 1, &entry);
}

void CallServerAddrToStr(uint32_t address, char* text, uint32_t size) {
    if (!text) return;
    // Starts empty, so a failed conversion yields empty text. inet_ntop expects the address in
    // network byte order.
    char dotted[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &address, dotted, sizeof(dotted));
    copy_text(text, size, dotted);
}

}  // namespace zan
