// What a client asks the terminal controller of a room system.

#include "adapters/media/media_adapter.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void get_address(Request& request) {
    engine::TerminalIpAddress address;
    const uint32_t result = engine::get_terminal_address(&address);
    request.reply_record(result, address);
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_MPROC_GET_TC_IPADDR, get_address},
    {CALL_E_MSG_MPROC_GET_TC_LOG, answer<engine::get_terminal_log>},
};

}  // namespace

constinit const std::span<const RequestRow> device_requests(rows);

}  // namespace zan
