#include "config/store.h"

#include <memory>

#include "common/log.h"
#include "config/account_names.h"
#include "config/config_readers.h"
#include "config/install_tables.h"

namespace zan {

namespace {

struct Store {
    UserSettings shared;
    LogSettings log;
    ConferenceSettings conference;
    std::array<SipAccountSettings, account_count> sip;
    std::array<H323AccountSettings, account_count> h323;
    PagingSettings paging;
};

std::unique_ptr<Store> store;

// There are copies exactly while several users share the service.
std::unique_ptr<std::array<UserSettings, account_count>> copies;

uint32_t operating_account = 0;  // whose setting is being changed

bool* enable_switch(uint32_t account, Protocol protocol) {
    if (!store || account >= account_count || protocol > Protocol::h323) {
        LOG_ERROR("CallConfigIsAccountEnable [%u] failed", account);
        return nullptr;
    }
    return protocol == Protocol::sip ? &store->sip[account].account.enabled : &store->h323[account].account.enabled;
}

}  // namespace

Result start_settings() {
    store = std::make_unique<Store>();
    store->sip[0].account.enabled = true;
    store->h323[0].account.enabled = true;
    operating_account = 0;
    for (uint32_t account = 0; account < account_count; ++account) install_default_tables(account);
    return 0;
}

void stop_settings() {
    copies.reset();
    store.reset();
    forget_tables();
    forget_account_names();
}

UserSettings* user_settings(uint32_t account) {
    if (!copies) return shared_settings();
    return account < account_count ? &(*copies)[account] : nullptr;
}

UserSettings* shared_settings() { return store ? &store->shared : nullptr; }
LogSettings* log_settings() { return store ? &store->log : nullptr; }
ConferenceSettings* conference_settings() { return store ? &store->conference : nullptr; }
PagingSettings* paging_settings() { return store ? &store->paging : nullptr; }

SipAccountSettings* config::sip_account(uint32_t account) {
    return store && account < account_count ? &store->sip[account] : nullptr;
}

H323AccountSettings* config::h323_account(uint32_t account) {
    return store && account < account_count ? &store->h323[account] : nullptr;
}

bool config::has_several_users() { return copies != nullptr; }

Result config::set_several_users(bool on) {
    if (!on) {
        copies.reset();
        return 0;
    }
    if (!store) return 1;
    if (copies) return 0;

    // From now on an account is taken by whoever asks for a free one.
    store->sip[0].account.enabled = false;
    store->h323[0].account.enabled = false;
    copies = std::make_unique<std::array<UserSettings, account_count>>();
    copies->fill(store->shared);
    for (uint32_t account = 0; account < account_count; ++account) install_default_resolutions(account);
    return 0;
}

Result config::release_account(uint32_t account, Protocol protocol) {
    if (!enable_switch(account, protocol) || !copies) return 1;

    if (protocol == Protocol::sip) {
        store->sip[account] = {};
    } else {
        store->h323[account] = {};
    }
    // The next user of this account starts like everybody else.
    (*copies)[account] = store->shared;
    install_default_tables(account);
    install_default_resolutions(account);

    for (uint32_t other = 0; other < account_count; ++other)
        if (store->sip[other].account.enabled || store->h323[other].account.enabled) return 0;
    return set_several_users(false);
}

uint32_t config::unused_account(Protocol protocol) {
    if (!store || protocol > Protocol::h323) {
        LOG_ERROR("not ulProtocol [H.323] or  ulProtocol [SIP]");
        return 0xFFFFFFFF;
    }
    for (uint32_t account = 0; account < account_count; ++account) {
        bool& enabled = *enable_switch(account, protocol);
        if (enabled) continue;
        // An H.323 account counts as taken only when it gets its credentials.
        if (protocol == Protocol::sip) enabled = true;
        return account;
    }
    LOG_WARNING("get ulProtocol [%u] no use account id failed", as_number(protocol));
    return 0xFFFFFFFF;
}

bool config::is_account_enabled(uint32_t account, Protocol protocol) {
    const bool* enabled = enable_switch(account, protocol);
    return enabled && *enabled;
}

void config::set_operating_account(uint32_t account) { operating_account = account; }

}  // namespace zan
