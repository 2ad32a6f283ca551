/*
 * Keeps one pairing record for each SIP account and answers from it whether a phone and a PC
 * client are paired and by which number the PC goes. Per-account requests pass through pairing_of,
 * which asks the settings for the account first, so without a store they fail although the records
 * are still there.
 */
#include "config/pairings.h"

#include <array>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan::config {

namespace {

// Pairings outlive a restart of the service within one process.
std::array<Pairing, account_count> all;

Pairing* pairing_of(uint32_t account) {
    if (sip_account(account)) return &all[account];
    LOG_ERROR("Get sip account config fail, accountID:%u", account);
    return nullptr;
}

}  // namespace

Pairing* pairings() { return all.data(); }

bool is_paired(uint32_t account) {
    const Pairing* pairing = pairing_of(account);
    return pairing && pairing->is_on;
}

bool is_paired_with_pc(uint32_t account) { return is_desk_phone(account) && is_paired(account); }

// Looks at the first record directly, so the answer doesn't depend on the settings.
bool is_paired_with_phone() { return all[0].is_pc && all[0].is_on; }

// With neither number known, a login number of 1234 gives 1234pc.
std::string number_of_pc(uint32_t account) {
    const SipAccountSettings* settings = sip_account(account);
    if (!settings) return {};
    const std::string_view set = text_of(settings->account.joint_number), told = text_of(all[account].pc_number);
    // On a PC the portal has the first word, on a phone its client.
    for (const std::string_view number : is_desk_phone(account) ? std::array{set, told} : std::array{told, set})
        if (!number.empty()) return std::string(number);
    return std::string(text_of(settings->account.auth.number)) + "pc";
}

// On a desk phone, unpairing also clears the PC's number; elsewhere pc_number is ignored.
Result set_pairing(uint32_t account, bool on, const char* pc_number) {
    Pairing* pairing = pairing_of(account);
    if (!pairing) return CALL_E_ERR_SIPID_NOEXIST;
    if (is_desk_phone(account)) {
        if (on && !pc_number) {
            LOG_ERROR("pstJointCmd NULL");
            return CALL_E_ERR_PARAM_ERROR;
        }
        copy_text(pairing->pc_number, on ? pc_number : "");
    }
    pairing->is_on = on;
    return 0;
}

}  // namespace zan::config
