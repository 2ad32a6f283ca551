// What a registration depends on never changes under it: the new value is parked, the account logs out, takes it over
// and logs in again.

#include <algorithm>
#include <utility>

#include "accounts/account_runtime.h"
#include "accounts/account_settings.h"
#include "accounts/login_state.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The bytes of a value, without what happens to lie behind the ends of its texts.
template <typename T>
crypto::Bytes clean_copy(const void* value) {
    const auto* from = static_cast<const T*>(value);
    // Starts out zeroed, so two equal values give the same bytes whatever stood behind the ends of
    // their texts. park compares byte by byte and would otherwise see a change where there is
    // none.
    T to{};
    // For servers and logins just the members named here are taken over; anything else in the
    // structure stays zero.
    if constexpr (std::is_same_v<T, CALL_S_CFG_SERVER>) {
        copy_text(to.address, text_of(from->address));
        to.port = from->port;
    } else if constexpr (std::is_same_v<T, CALL_S_CFG_ACCOUNT_AUTH>) {
        copy_text(to.number, text_of(from->number));
        copy_text(to.username, text_of(from->username));
        copy_text(to.password, text_of(from->password));
    } else {
        to = *from;
    }
    // The copy spans the whole structure, because config::save later gets nothing but a pointer to
    // these bytes.
    const auto* bytes = reinterpret_cast<const uint8_t*>(&to);
    return {bytes, bytes + sizeof(to)};
}

// Gives a plain text setting a type of its own, so that it gets its own clean_copy and a fixed
// size of 257 bytes.
struct Name {
    char text[257];
};

template <>
crypto::Bytes clean_copy<Name>(const void* value) {
    Name to{};
    // A bare pointer doesn't tell how long its text may be, so the size goes along as the limit.
    copy_text(to.text, text_of(static_cast<const char*>(value), sizeof(to.text)));
    return {to.text, std::end(to.text)};
}

// One setting whose change is held back. The low byte of the id is zero: the account number is
// added to it for the store and masked off again in on_setting_changed.
struct HookedSetting {
    Protocol protocol;
    uint32_t id;
    crypto::Bytes (*copy)(const void* value);
    // What config::get is asked for. It must not exceed sizeof(CALL_S_CFG_ACCOUNT_AUTH), the room
    // that stored_value has.
    size_t size;
};

// Takes copy function and size from the same type, so the two can't disagree.
template <typename T>
constexpr HookedSetting hooked(Protocol protocol, uint32_t id) {
    return {protocol, id, clean_copy<T>, sizeof(T)};
}

// In the order in which they are stored.
constexpr HookedSetting hooked_settings[] = {
    hooked<CALL_S_CFG_ACCOUNT_AUTH>(Protocol::sip, CALL_D_CFG_ACCOUNT_AUTH_SIP),
    hooked<uint32_t>(Protocol::sip, CALL_D_CFG_ACCOUNT_ENABLE_SIP),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_REG_PRIMARY),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_REG_BACKUP1),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_REG_BACKUP2),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_REG_BACKUP3),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_REG_LOCAL),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_PROXY_PRIMARY),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_PROXY_BACKUP1),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_PROXY_BACKUP2),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_PROXY_BACKUP3),
    hooked<CALL_S_CFG_SERVER>(Protocol::sip, CALL_D_CFG_SERVER_PROXY_LOCAL),
    hooked<uint32_t>(Protocol::sip, CALL_D_CFG_SIP_PORT),
    hooked<uint32_t>(Protocol::sip, CALL_D_CFG_SIP_TRANS_MODE),
    hooked<uint32_t>(Protocol::sip, CALL_D_CFG_SIP_REGIST_TIMEOUT),

    hooked<CALL_S_CFG_ACCOUNT_AUTH>(Protocol::h323, CALL_D_CFG_ACCOUNT_AUTH_H323),
    hooked<uint32_t>(Protocol::h323, CALL_D_CFG_ACCOUNT_ENABLE_H323),
    hooked<CALL_S_CFG_SERVER>(Protocol::h323, CALL_D_CFG_SERVER_H323_PRIMARY),
    hooked<CALL_S_CFG_H323_PORT>(Protocol::h323, CALL_D_CFG_H323_PORT),
    hooked<uint32_t>(Protocol::h323, CALL_D_CFG_H323_H235_POLICY),
    hooked<uint32_t>(Protocol::h323, CALL_D_CFG_H323_REGISTE_YTPE),
    hooked<uint32_t>(Protocol::h323, CALL_D_CFG_H323_H460_ENABLE),
    hooked<Name>(Protocol::h323, CALL_D_CFG_H323_ID),
};

// The value in the store, in the same cleaned form as a new one. Empty means that it couldn't be
// read: a real value has at least the bytes of its type.
crypto::Bytes stored_value(const HookedSetting& setting, uint32_t account) {
    // Aligned for 8 bytes because the copy function reads the buffer as the setting's structure.
    alignas(8) uint8_t value[sizeof(CALL_S_CFG_ACCOUNT_AUTH)] = {};
    if (config::get(setting.id + account, value, static_cast<uint32_t>(setting.size)) != 0) return {};
    crypto::Bytes copy = setting.copy(value);
    // The buffer may have held a password.
    crypto::wipe(value);
    return copy;
}

// 0 and nothing parked when the value is the one that holds already.
Result park(const HookedSetting& setting, uint32_t account, const void* value, bool& changed) {
    auto& parked = account_runtime(account, setting.protocol).parked;
    const auto earlier = parked.find(setting.id);
    crypto::Bytes now = setting.copy(value);
    // A value that is parked already counts as the current one. With port 5060 stored and 5070
    // parked, another 5070 changes nothing, while 5060 does and replaces the parked value, so that
    // the store ends up with 5060.
    crypto::Bytes before = earlier == parked.end() ? stored_value(setting, account) : earlier->second.bytes;
    if (before.empty()) return 1;
    changed = before != now;
    crypto::wipe(before);
    if (!changed) {
        crypto::wipe(now);
        return 0;
    }
    // try_emplace would leave an existing entry as it is, so the earlier one goes first; its
    // destructor wipes the bytes.
    parked.erase(setting.id);
    parked.try_emplace(setting.id, std::move(now));
    return 0;
}

// Decides when a value just parked takes effect: at once, with the deregistration that runs, after
// the login, or by a deregistration begun here. The value stays parked until one of these stores
// it, also when the state can't be read.
Result apply_change(uint32_t account, Protocol protocol, uint32_t id) {
    AccountRuntime& runtime = account_runtime(account, protocol);
    RegistrationState state = unregistered;
    if (get_registration_state(account, protocol, &state) != 0) return 1;
    // The deregistration that runs takes it over.
    if (state == deregistering || runtime.deregistering) return 0;
    const bool has_a_line = state == registering || state == registered;
    const SipAccountSettings* main = config::sip_account(0);
    // Account 0 decides this for every account. Switching an account on or off is left out: with a
    // line, that goes through a deregistration even where other changes don't.
    const bool keeps_it = main && main->sip.no_auto_deregister && id != CALL_D_CFG_ACCOUNT_ENABLE_SIP;
    if (has_a_line && keeps_it) logged(sip::suspend_subscriptions(account));
    // Without a line there is nothing to leave, and a line that may stay takes the values over as
    // it is. For example, a new SIP port on a registered account with no_auto_deregister suspends
    // the subscriptions and comes straight here.
    if (!has_a_line || keeps_it) {
        take_over_settings_and_log_in(account, protocol);
        return 0;
    }
    if (!is_logged_in() && config::is_desk_phone(0)) {
        // Before the login a desk phone keeps its line; the flag records that a deregistration is
        // still owed for the parked values.
        runtime.deregister_after_login = true;
        return 0;
    }
    return deregister_later(account, protocol, true);
}

// The store calls this for the ids that park_settings has hooked. 0 means that the value is parked
// or was no change; otherwise nothing was parked or the state was unreadable.
Result on_setting_changed(uint32_t id, const void* value, Protocol protocol) {
    // The low byte is the account: an id that ends in 0x03 belongs to account 3, and the rest
    // finds the setting in the table.
    const uint32_t account = id & 0xFF;
    if (account >= account_count || !value) {
        LOG_ERROR("invalid param, cfgID:%#x<%s>, param:%p, protocol:%u", id, setting_name(id), value,
                  as_number(protocol));
        return 1;
    }
    const auto setting = std::ranges::find(hooked_settings, id & ~0xFFu, &HookedSetting::id);
    if (setting == std::end(hooked_settings)) {
        LOG_ERROR("UNHANDLE cfgID: %#x", id);
        return 1;
    }
    bool changed = false;
    // An unchanged value ends here with 0, so saving the same settings again doesn't log the
    // account out.
    if (const uint32_t result = park(*setting, account, value, changed); result != 0 || !changed) return result;
    // Passes the id without the account, since apply_change compares it with
    // CALL_D_CFG_ACCOUNT_ENABLE_SIP.
    return apply_change(account, protocol, setting->id);
}

template <typename Work>
Result for_each_hook(uint32_t account, Protocol protocol, Work work) {
    if (protocol > Protocol::h323 || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    for (const HookedSetting& setting : hooked_settings)
        if (setting.protocol == protocol) work(setting.id + account);
    // Also 0 when a single hook failed: the callers' work merely logs that.
    return 0;
}

void store_parked(uint32_t account, Protocol protocol) {
    // Storing may look at what else is parked.
    auto parked = std::exchange(account_runtime(account, protocol).parked, {});
    // Walks the table and not the map, which is sorted by id, to keep the order of storing.
    for (const HookedSetting& setting : hooked_settings) {
        const auto value = parked.find(setting.id);
        if (setting.protocol != protocol || value == parked.end()) continue;
        // A failure doesn't hold up the other settings. The value that failed is gone afterwards,
        // as the local map is destroyed and wiped on return.
        if (const uint32_t result = config::save(setting.id + account, value->second.bytes.data()); result != 0)
            LOG_ERROR("store %s fail: %#x", setting_name(setting.id), result);
    }
}

}  // namespace

Result park_settings(uint32_t account, Protocol protocol) {
    return for_each_hook(account, protocol,
                         [protocol](uint32_t id) { logged(config::add_hook(protocol, id, on_setting_changed)); });
}

Result stop_parking_settings(uint32_t account, Protocol protocol) {
    return for_each_hook(account, protocol, [](uint32_t id) { logged(config::remove_hook(id)); });
}

void take_over_settings_and_log_in(uint32_t account, Protocol protocol) {
    AccountRuntime& runtime = account_runtime(account, protocol);
    // Has to be read before store_parked empties the map; it tells register_later whether to
    // reconfigure.
    const bool changed = !runtime.parked.empty();
    store_parked(account, protocol);
    // The values are stored by now, so they hold even for an account that stays logged out.
    if (!runtime.wants_login) return;
    if (protocol == Protocol::h323) {
        // The wish is used up here: without a new one, the next change of settings doesn't
        // register the account again.
        if (std::exchange(runtime.register_afterwards, false)) register_later(account, protocol, true);
        return;
    }
    // Skips one return and clears the mark, so a later call may log in again.
    if (std::exchange(runtime.forced_out, false)) return;
    if (!is_account_enabled(account, protocol) || !has_number(account, protocol)) return;
    logged(sip::suspend_subscriptions(account));
    register_later(account, protocol, changed);
}

}  // namespace zan
