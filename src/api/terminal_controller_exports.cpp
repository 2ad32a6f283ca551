// The terminal controller of a room system.

#include <algorithm>
#include <bit>
#include <span>

#include "adapters/media/media_adapter.h"
#include "common/log.h"
#include "service/client_work.h"
#include "zan_call/video.h"

using namespace zan;

uint32_t zan_call_connect_tc() { return not_built(); }
uint32_t zan_call_disconnect_tc() { return not_built(); }
uint32_t zan_call_get_tc_log() { return run<engine::get_terminal_log>(); }

uint32_t zan_call_get_tc_ipaddr(CALL_S_TC_ADDRESS* address) {
    constexpr uint8_t no_address[4] = {0xFF, 0xFF, 0xFF, 0xFF};
    if (!address) {
        LOG_ERROR("Invalid param, pInetAddr NULL !");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    engine::TerminalIpAddress found;
    const uint32_t result = run<engine::get_terminal_address>(&found);
    if (with_call_codes(result) != result) return with_call_codes(result);
    *address = std::bit_cast<CALL_S_TC_ADDRESS>(found);
    const bool is_unknown = address->ip_type == 0 && std::ranges::equal(no_address, std::span(address->address, 4));
    return is_unknown ? uint32_t{CALL_E_ERR_NET_ENVIRONMENT_ERROR} : result;
}
