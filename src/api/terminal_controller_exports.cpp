// The terminal controller of a room system.

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/video.h"

using namespace zan;

uint32_t zan_call_connect_tc() { return ask(CALL_E_MSG_TC_CONNECT); }
uint32_t zan_call_disconnect_tc() { return ask(CALL_E_MSG_TC_DISCONNECT); }
uint32_t zan_call_get_tc_log() { return ask(CALL_E_MSG_MPROC_GET_TC_LOG); }

uint32_t zan_call_get_tc_ipaddr(CALL_S_TC_ADDRESS* address) {
    constexpr uint8_t no_address[4] = {0xFF, 0xFF, 0xFF, 0xFF};
    if (!address) {
        LOG_ERROR("Invalid param, pInetAddr NULL !");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_MPROC_GET_TC_IPADDR);
    if (!answer.came()) return answer.call_result();
    answer.copy_to(address);
    const bool is_unknown = address->ip_type == 0 && std::ranges::equal(no_address, std::span(address->address, 4));
    return is_unknown ? uint32_t{CALL_E_ERR_NET_ENVIRONMENT_ERROR} : answer.result;
}
