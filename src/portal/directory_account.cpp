// The SIP account behind an account of the company's directory.

#include <cstring>

#include "common/protocol.h"
#include "common/text.h"
#include "events/accounts.h"
#include "platform/call_thread/call_thread.h"
#include "portal/attempt_settings.h"
#include "portal/portal.h"
#include "portal/worker.h"
#include "zan_call/errors.h"

namespace zan::portal {

Result ask_for_directory_account(const char* name, const char* password) {
    if (const uint32_t result = check_network(main_account)) return result;
    const auto attempt = std::make_shared<Attempt>();
    attempt->number = text_or_empty(name);
    attempt->password = text_or_empty(password);
    if (attempt->number.empty()) return CALL_E_ERR_PARAM_ERROR;
    if (!read_settings(*attempt)) return CALL_E_ERR_AA_NO_SERVER;
    const bool posted = post_to_worker([attempt](const std::stop_token& stop) {
        CALL_S_AD_AUTH_RESULT found{};
        found.ulResult = ask_directory(*attempt, found, stop);
        call_thread::post([found, stop] {
            if (!stop.stop_requested()) tell(events::directory_account, found.ulResult, found);
        });
        explicit_bzero(&found, sizeof(found));
    });
    return posted ? 0 : uint32_t{CALL_E_ERR_MESSAGE_ERROR};
}

}  // namespace zan::portal
