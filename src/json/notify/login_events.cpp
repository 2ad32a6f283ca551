// How a login went.

#include "events/accounts.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

constexpr CallEventEntry texts[] = {
    as_text(events::authorize_success, {.parameters = {param1("result")}}),
    as_text(events::authorize_failed, {.parameters = {param1("result")}}),
    as_text(events::relogin_request, {.key = nullptr}),
    as_text(events::rights_loaded, {.key = nullptr}),
};

}  // namespace

constinit const std::span<const CallEventEntry> login_event_rows = texts;

}  // namespace zan
