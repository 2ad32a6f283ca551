#include "config/store.h"

#include <algorithm>
#include <cstring>
#include <memory>

#include "common/log.h"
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
bool first_has_copy = false;

uint32_t operating_account = 0;  // whose setting is being changed

bool* enable_switch(uint32_t account, Protocol protocol) {
    if (!store || account >= account_count || protocol > Protocol::h323) {
        LOG_ERROR("CallConfigIsAccountEnable [%u] failed", account);
        return nullptr;
    }
    return protocol == Protocol::sip ? &store->sip[account].account.enabled : &store->h323[account].account.enabled;
}

bool is_taken(uint32_t account) { return store->sip[account].account.enabled || store->h323[account].account.enabled; }

// What is set for all has the first account's number. While nobody has that account, it is for whoever comes. Who has
// it keeps his own until he gives it back, also while it is switched off.
UserSettings& settings_of_first() {
    if (!first_has_copy && is_taken(main_account)) {
        (*copies)[main_account] = store->shared;
        first_has_copy = true;
    }
    return first_has_copy ? (*copies)[main_account] : store->shared;
}

void forget_portal_login(ConferenceSettings& own) {
    explicit_bzero(own.previous_account, sizeof own.previous_account);
    explicit_bzero(own.previous_password, sizeof own.previous_password);
    explicit_bzero(&own.previous_password_key, sizeof own.previous_password_key);
}

// Who asks for encryption while somebody has the first account means the telephone, too.
void keep_encryption() {
    constexpr uint32_t modes = 3;  // never, where the other side can, always; what clients set beyond is never
    uint32_t& shared = store->shared.media.srtp_mode;
    shared = std::max(shared % modes, settings_of_first().media.srtp_mode % modes);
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
    config::forget_user_names();
}

UserSettings* user_settings(uint32_t account) {
    if (!copies) return shared_settings();
    if (account == main_account) return &settings_of_first();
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
        if (copies) keep_encryption();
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
    first_has_copy = false;
    for (uint32_t account = 0; account < account_count; ++account) install_default_resolutions(account);
    return 0;
}

Result config::release_account(uint32_t account, Protocol protocol) {
    if (!enable_switch(account, protocol) || !copies) return 1;

    keep_encryption();
    // The user goes with all that is his. How the telephone speaks stays.
    if (protocol == Protocol::sip) {
        store->sip[account] = {.account = {}, .sip = store->sip[account].sip};
        if (account == main_account) forget_portal_login(store->conference);
    } else {
        H323AccountSettings& own = store->h323[account];
        own.account = {};
        own.gatekeeper = {};
        explicit_bzero(own.id, sizeof own.id);
    }
    // The next user of this account starts like everybody else.
    (*copies)[account] = store->shared;
    if (account == main_account) first_has_copy = is_taken(main_account);
    install_default_tables(account);
    install_default_resolutions(account);
    return 0;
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
        if (protocol == Protocol::h323) return account;
        if (copies && !is_taken(account)) {
            keep_encryption();
            (*copies)[account] = store->shared;
        }
        enabled = true;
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
