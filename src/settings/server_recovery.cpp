/*
 * Overwrites an account's proxies with DNS answers, the first answer going to the primary one.
 * Priority and weight aren't looked at, so the caller's order decides.
 */
#include "settings/server_recovery.h"

#include <arpa/inet.h>

#include "common/log.h"

namespace zan {

void set_recovery_servers(SipAccountSettings& account, std::span<const SrvAnswer> answers) {
    CALL_S_CFG_SERVER* const proxies[] = {&account.proxy, &account.proxy_backup1, &account.proxy_backup2,
                                          &account.proxy_backup3};
    if (answers.size() > std::size(proxies)) {
        LOG_WARNING("support only 4 server!");
        answers = answers.first(std::size(proxies));
    }
    for (size_t i = 0; i < answers.size(); ++i) {
        if (answers[i].address_kind != 0) continue;
        // inet_ntop reads the address in network byte order, so ipv4 must arrive that way.
        inet_ntop(AF_INET, &answers[i].ipv4, proxies[i]->address, sizeof(proxies[i]->address));
        proxies[i]->port = answers[i].port;
    }
}

}  // namespace zan
