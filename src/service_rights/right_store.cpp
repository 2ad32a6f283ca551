/*
 * Changes the stored rights of an account and can undo what came with a user. A change reads the
 * rights, alters a copy and saves only what differs. RightsComeWithUser brackets the changes that
 * belong to a user and notes old and new values in a shared map, from which forget_rights_of_user
 * later puts the old ones back. update_rights makes no such note, so its changes aren't undone
 * that way.
 */
#include "service_rights/right_store.h"

#include <bitset>
#include <cstring>
#include <map>
#include <optional>

#include "common/during_run.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "events/service.h"
#include "service_rights/service_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// One mark for each account, not a count: if two WritingRights of the same account overlap, the
// first to end clears it for both.
std::bitset<account_count> being_written;

// Compares every byte, those after the end of a text included, so records that read the same may
// still count as different.
template <typename T>
bool differs(const T& one, const T& other) {
    return std::memcmp(&one, &other, sizeof(T)) != 0;
}

// What has come with a user, and what was there before him.
template <typename T>
struct Brought {
    T before, now;
};
struct Parameters {
    call_s_service_param values;
    SecretKey pin_key;
};
struct RightsOfUser {
    std::map<uint32_t, Brought<call_s_service_info>> rights;
    std::optional<Brought<Parameters>> parameters;
};
DuringRun<std::map<uint32_t, RightsOfUser>> users;

}  // namespace

RightsComeWithUser::RightsComeWithUser(uint32_t account) : account_(account) {
    if (const SipAccountSettings* own = config::sip_account(account)) before_ = {own->rights, own->voicemail_pin_key};
}

RightsComeWithUser::~RightsComeWithUser() {
    const SipAccountSettings* own = config::sip_account(account_);
    if (!own) return;
    RightsOfUser& user = (*users)[account_];
    for (uint32_t right = 0; right < std::size(own->rights.rights); ++right) {
        const call_s_service_info &before = before_.first.rights[right], &now = own->rights.rights[right];
        // try_emplace leaves an existing entry alone, so before stays what it was ahead of the
        // first change, while now follows the last. A flag that goes from 0 to 1 and later back
        // ends with before 0 and now 0.
        if (differs(before, now)) user.rights.try_emplace(right, before, now).first->second.now = now;
    }
    if (!differs(before_.first.param, own->rights.param)) return;
    const Parameters now{own->rights.param, own->voicemail_pin_key};
    // The key goes with the parameters of the same moment, so that both are put back together.
    if (!user.parameters) user.parameters = {{before_.first.param, before_.second}, now};
    user.parameters->now = now;
}

void forget_rights_of_user(uint32_t account) {
    // extract takes the note out of the map, so a second call finds nothing and changes nothing.
    const auto user = users->extract(account);
    SipAccountSettings* own = config::sip_account(account);
    if (!user || !own) return;
    // What the client has set since is its own.
    for (const auto& [right, brought] : user.mapped().rights)
        if (!differs(own->rights.rights[right], brought.now)) own->rights.rights[right] = brought.before;
    const auto& parameters = user.mapped().parameters;
    // The parameters go back all together or not at all: a single one that has changed since keeps
    // them all.
    if (!parameters || differs(own->rights.param, parameters->now.values)) return;
    own->rights.param = parameters->before.values;
    own->voicemail_pin_key = parameters->before.pin_key;
}

Result save_rights(uint32_t account, const call_s_serviceright_cfg& rights) {
    call_s_serviceright_cfg stored{};
    if (const uint32_t result = config::get_service_rights(account, &stored)) return result;

    uint32_t first_failure = 0;
    const auto write = [&](uint32_t id, const void* value) {
        const uint32_t result = config::set(id | account, value);
        if (result == 0) return;
        LOG_ERROR("%s of account %u can't be saved: %#x", setting_name(id), account, result);
        // A failed write doesn't stop the others; the caller gets the first error.
        if (first_failure == 0) first_failure = result;
    };
    for (uint32_t right = 0; right < std::size(rights.rights); ++right)
        if (differs(rights.rights[right], stored.rights[right]))
            write(CALL_D_CFG_SERVRIGHT_TYPE(right), &rights.rights[right]);
    const call_s_service_info& waiting = entry_of(ServiceRight::call_waiting, rights);
    // Only the step from off to on sets the general switch. Saving again with call waiting already
    // on leaves it alone, and a failure here is only logged.
    if (waiting.registered && !entry_of(ServiceRight::call_waiting, stored).registered) {
        constexpr uint32_t on = 1;
        logged(config::set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, &on));
    }
    if (differs(rights.param, stored.param)) write(CALL_D_CFG_SERVPARAM, &rights.param);
    return first_failure;
}

static Result change_stored(uint32_t account, const std::function<void(call_s_serviceright_cfg&)>& change) {
    call_s_serviceright_cfg rights{};
    if (const uint32_t result = config::get_service_rights(account, &rights)) return result;
    change(rights);
    const uint32_t result = save_rights(account, rights);
    explicit_bzero(rights.param.voicemailspin, sizeof(rights.param.voicemailspin));  // may be a new one, in the clear
    return result;
}

Result change_rights(uint32_t account, const std::function<void(call_s_serviceright_cfg&)>& change) {
    // Its destructor runs after the call below has returned, and so it sees the settings as they
    // were saved.
    const RightsComeWithUser note(account);
    return change_stored(account, change);
}

void tell_stored_rights(uint32_t account) {
    constexpr uint32_t all_rights = 3;
    call_s_serviceright_cfg rights{};
    if (config::get_service_rights(account, &rights)) return;
    tell(events::new_config, account, all_rights, std::as_bytes(std::span(&rights, 1)));
}

Result update_rights(uint32_t account, const call_s_serviceright_cfg* rights) {
    if (!rights || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    LOG_DEBUG("Web updata new serviceright!");
    const uint32_t result = change_stored(account, [rights](call_s_serviceright_cfg& stored) {
        for (uint32_t right = 0; right < std::size(stored.rights); ++right) {
            const call_s_service_info& from = rights->rights[right];
            call_s_service_info& to = stored.rights[right];
            // registered isn't copied: what is switched on stays as stored, whatever the caller
            // has put there.
            to.right = from.right;
            copy_text(to.activeaccesscode, text_of(from.activeaccesscode));
            copy_text(to.deactiveaccesscode, text_of(from.deactiveaccesscode));
        }
        stored.param = rights->param;
    });
    if (result != 0) return result;
    tell_stored_rights(account);
    tell_service_rights(account);
    return 0;
}

WritingRights::WritingRights(uint32_t account) : account_(account) { being_written.set(account); }
WritingRights::~WritingRights() { being_written.reset(account_); }

bool rights_are_being_written(uint32_t account) { return being_written.test(account); }

}  // namespace zan
