// A registration is refreshed, or not any more; and the main account's servers are tried one by one.

#include "accounts/account_settings.h"
#include "accounts/line_record.h"
#include "accounts/registration.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

// Stopping and starting share the preconditions and differ in the call and the flag. Whatever
// error the call gives, the caller gets CALL_E_ERR_DEREGISTER_FAILED.
static Result change_refresh(uint32_t account, bool stop, Result (*change)(uint32_t)) {
    RegistrationState state = unregistered;
    if (const uint32_t result = get_registration_state(account, Protocol::sip, &state); result != 0) return result;
    if (state != registered) return CALL_E_ERR_UNREGISTERED;
    if (change(account)) return CALL_E_ERR_DEREGISTER_FAILED;
    // The flag is set only after the stack has agreed, so it keeps its old value on failure. A new
    // login clears it too.
    line_record(account, Protocol::sip).refreshing_stopped = stop;
    return 0;
}

Result stop_refreshing_registration(uint32_t account) {
    return change_refresh(account, true, sip::stop_refreshing_registration);
}

Result start_refreshing_registration(uint32_t account) {
    return change_refresh(account, false, sip::start_refreshing_registration);
}

// The result is 0 when the test registration was accepted for sending and 1 when it wasn't; other
// values name what kept it from being tried.
Result server_link_state(uint32_t server_index) {
    // This must come first, as the index later reads the server array unchecked.
    if (server_index >= sip_server_count) {
        LOG_ERROR("Invalid param, CheckingServerIndex(%u) >= PA_D_SERVER_CNT(%u)", server_index, sip_server_count);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!network_is_connected()) return CALL_E_ERR_NETWORK_ACCESS_ERROR;
    SipAccount servers;
    if (const uint32_t result = get_sip_account(0, &servers); result != 0) return result;
    if (!servers.servers[server_index].address[0]) return CALL_E_ERR_SIP_SERVER_ERROR;
    return sip::register_to_test_server_link(server_index) ? 1 : 0;
}

}  // namespace zan
