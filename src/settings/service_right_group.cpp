// What the server lets an account do, and the numbers that belong to it.

#include "accounts/account_settings.h"
#include "common/service_right.h"
#include "platform/crypto/crypto.h"
#include "service_rights/service_rights.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

// The lowest byte of the id is the account and the next one the right: an id ending in 0x0302
// means right 3 of account 2. Null stands for an account or a right that doesn't exist. Otherwise
// the pointer leads into the stored settings, and writing through it changes them.
call_s_service_info* right_of(uint32_t id) {
    SipAccountSettings* own = config::sip_account(id & 0xFF);
    const uint32_t right = id >> 8 & 0xFF;
    return own && is_service_right(right) ? &entry_of(ServiceRight{right}, own->rights) : nullptr;
}

Result set_right(uint32_t id, const void* value) {
    const uint32_t account = id & 0xFF, type = id >> 8 & 0xFF;
    call_s_service_info* right = right_of(id);
    if (!right) {
        LOG_ERROR("Invalid param, ulAccountID:%u, enSrvRightType:%u", account, type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    call_s_service_info now;
    put(now, value);
    // This comes before the record is overwritten, so on_right_changed runs while the old right is
    // still stored.
    if (right->right != now.right) logged(on_right_changed(account, ServiceRight{type}));

    // Worked out ahead of the assignment, after which both sides would be equal.
    const bool changed = right->right != now.right || right->registered != now.registered;
    *right = now;
    // While the account reads all its rights, the client hears of them once, at the end.
    if (changed && is_logged_in() && !rights_are_being_written(account)) tell_service_rights(account);
    return 0;
}

Result get_right(uint32_t id, Buffer out) {
    const call_s_service_info* right = right_of(id);
    // sizeof doesn't evaluate its operand, so a null right does no harm here. A short buffer gives
    // 1 even when the id names no right.
    if (out.size < sizeof(*right)) return 1;
    return right ? take(*right, out) : Result{CALL_E_ERR_PARAM_ERROR};
}

// Many read the whole record, change a number in it and write it back: the PIN in it is then the enciphered one, and
// stays as it is.
bool keeps_pin(const SipAccountSettings& own, const call_s_service_param& now) {
    // With a key length of 0 there is no cipher to keep, so even equal bytes are then treated as a
    // new PIN.
    return own.voicemail_pin_key.length > 0 &&
           std::memcmp(own.rights.param.voicemailspin, now.voicemailspin, sizeof(now.voicemailspin)) == 0;
}

// Writing the same PIN in clear, say 1234 over 1234, stores a new cipher but tells the client
// nothing if the rest is the same: the deciphered old PIN equals the new one, and the second
// comparison leaves the PIN out. The account must exist, which service_parameter_group tests
// first.
Result set_parameters(uint32_t account, const void* value) {
    SipAccountSettings& own = *config::sip_account(account);
    call_s_service_param& stored = own.rights.param;
    call_s_service_param now;
    put(now, value);

    uint32_t result = 0;
    bool changed = false;
    if (!keeps_pin(own, now)) {
        // A client may have filled the whole field. The last byte is given up so that the PIN can
        // be read as a C string below.
        now.voicemailspin[sizeof(now.voicemailspin) - 1] = 0;
        // The old PIN is deciphered before protect is handed the same key record, since its cipher
        // belongs to the key as it is now.
        std::string old_pin = reveal(stored.voicemailspin, own.voicemail_pin_key);
        changed = old_pin != now.voicemailspin;
        crypto::wipe(old_pin);
        result = protect(now.voicemailspin, own.voicemail_pin_key);
        if (result != 0) LOG_ERROR("Encrypt auth info failed!");
    }
    if (!changed) {
        // Two ciphers of the same PIN differ: compare all the rest.
        call_s_service_param before = stored;
        // With the new cipher copied into before, the PIN bytes are equal, and only another field
        // can make the records differ.
        std::memcpy(before.voicemailspin, now.voicemailspin, sizeof(before.voicemailspin));
        changed = std::memcmp(&before, &now, sizeof(now)) != 0;
    }
    stored = now;
    if (changed && is_logged_in()) tell_service_rights(account);
    return result;
}

Result get_parameters(uint32_t account, Buffer out) {
    if (out.size < sizeof(call_s_service_param)) return CALL_E_ERR_PARAM_ERROR;
    const SipAccountSettings& own = *config::sip_account(account);
    auto* copy = static_cast<call_s_service_param*>(out.data);
    std::memcpy(copy, &own.rights.param, sizeof(*copy));
    std::string pin = reveal(own.rights.param.voicemailspin, own.voicemail_pin_key);
    // The copy still holds the cipher here. Without clearing it, bytes of it could remain behind a
    // shorter PIN.
    std::memset(copy->voicemailspin, 0, sizeof(copy->voicemailspin));
    copy_text(copy->voicemailspin, pin);
    crypto::wipe(pin);
    return 0;
}

constexpr SettingRow parameter_rows[] = {{CALL_D_CFG_SERVPARAM, set_parameters, get_parameters}};
constexpr SettingGroup by_row = group_of_rows<5, parameter_rows, CALL_E_ERR_PARAM_ERROR>();

}  // namespace

constinit const SettingGroup service_right_group = {
    .number = 4, .set = set_right, .get = get_right, .is_of_account = of_each_account};

// Both functions test the account first, because set_parameters and get_parameters dereference its
// settings without a test.
constinit const SettingGroup service_parameter_group = {
    .number = by_row.number,
    .set = [](uint32_t id, const void* value) -> Result {
        return config::sip_account(id & 0xFF) ? by_row.set(id, value) : Result{CALL_E_ERR_PARAM_ERROR};
    },
    .get = [](uint32_t id, Buffer out) -> Result {
        return config::sip_account(id & 0xFF) ? by_row.get(id, out) : Result{CALL_E_ERR_PARAM_ERROR};
    },
    .is_of_account = of_each_account};

}  // namespace zan
