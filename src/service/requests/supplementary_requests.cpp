// A client asks what the telephone system does for it.

#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void echo(Request& request) { request.reply(0, request.p1(), request.p2(), request.p3(), request.body()); }

constexpr RequestRow rows[] = {
    {CALL_E_MSG_HUNTGROUP_GETSTATUS, echo},
};

}  // namespace

constinit const std::span<const RequestRow> supplementary_requests(rows);

}  // namespace zan
