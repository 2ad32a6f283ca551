// What an account may do has changed: the client gets all of it.

#include "common/log.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "service_rights/service_rights.h"

namespace zan {

// Reads the rights afresh, so the client gets what is stored at this moment. If they can't be
// read, it is told nothing.
void tell_service_rights(uint32_t account, std::source_location finder) {
    const std::string caller = log::plain_name(finder.function_name());
    call_s_serviceright_cfg rights{};
    if (config::get_service_rights(account, &rights) != 0) {
        LOG_ERROR("%s(%u): no service rights of account %u", caller.c_str(), finder.line(), account);
        return;
    }
    // One digit for each right in the order of the array, so a digit's position in the log is the
    // index of its right.
    std::string granted, registered;
    for (const call_s_service_info& right : rights.rights) {
        granted += right.right ? '1' : '0';
        registered += right.registered ? '1' : '0';
    }
    LOG_INFO("%s(%u): Right: %s, Register: %s", caller.c_str(), finder.line(), granted.c_str(), registered.c_str());
    tell(events::new_service_right, account, rights);
}

}  // namespace zan
