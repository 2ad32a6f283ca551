// Contacts are watched: a telephone shows whether they talk; and who is busy now can be called back as soon as he is
// free.

#include <array>
#include <map>
#include <string>

#include "accounts/line_record.h"
#include "accounts/subscriptions.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/text.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Any refusal by the stack becomes CALL_E_ERR_SUBSCRIBE_FAILED; a bad account keeps the code of
// check_account.
Result watch(uint32_t account, SubscribedEvent event, const char* number) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    return sip::subscribe(account, event, number) ? CALL_E_ERR_SUBSCRIBE_FAILED : 0;
}

Result stop_watching(uint32_t account, SubscribedEvent event, const char* number) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    constexpr uint32_t politely = 0;
    return sip::unsubscribe(account, event, politely, number) ? CALL_E_ERR_UNSUBSCRIBE_FAILED : 0;
}

// The numbers of each account, as "2001,2002".
DuringRun<std::array<std::string, account_count>> colleagues;

// What servers have told of them last. No telephone watches more people than this.
constexpr size_t most_contacts = 4096;
// Keyed by account and number, since two accounts may watch the same number and be told different
// things.
DuringRun<std::map<std::pair<uint32_t, std::string>, uint32_t>> states;

}  // namespace

void remember_state(uint32_t account, std::string_view number, uint32_t state) {
    const std::pair contact(account, std::string(number));
    // When the map is full, contacts it knows are still updated and new ones are dropped. With
    // 4096 entries, a known 2001 gets its new state, but an unknown 2002 isn't recorded.
    if (states->size() < most_contacts || states->contains(contact)) (*states)[contact] = state;
}

void forget_state(uint32_t account, std::string_view number) { states->erase({account, std::string(number)}); }

// Part of logging out: what the server told during the old registration doesn't outlive it.
void forget_states(uint32_t account) {
    std::erase_if(*states, [account](const auto& known) { return known.first.first == account; });
}

// Fills in every state that is known, even if others are missing. A contact without one keeps the
// status it came with and turns the result into a failure.
Result get_contact_states(std::span<call_s_contact_status> contacts) {
    Result result = 0;
    for (call_s_contact_status& contact : contacts) {
        const auto known = states->find({contact.account_id, std::string(text_of(contact.number))});
        if (known != states->end())
            contact.status = known->second;
        else
            result = CALL_E_ERR_SUBSCRIBE_FAILED;
    }
    if (result) LOG_WARNING("nobody has told the state of one of the contacts: watch it first");
    return result;
}

Result set_contacts(std::span<const CALL_S_BLF_ENTRY> entries) {
    // Built aside, so that one bad entry leaves the lists in force untouched.
    std::array<std::string, account_count> lists;
    for (const CALL_S_BLF_ENTRY& entry : entries) {
        const std::string_view number = text_of(entry.number);
        // A comma would split one number into two, because it separates the numbers in the list.
        if (entry.account_id >= lists.size() || number.find(',') != number.npos) return CALL_E_ERR_PARAM_ERROR;
        std::string& list = lists[entry.account_id];
        // Empty numbers leave no gap: 2001, an empty one and 2002 give "2001,2002". Duplicates
        // stay in.
        if (!number.empty()) list.append(list.empty() ? "" : ",").append(number);
    }
    *colleagues = std::move(lists);
    // Replaces the lists of all accounts; one without entries ends up with an empty list. The
    // server hears of it with the next watch_contacts.
    return 0;
}

// Where the server can't even be asked, the client hears the same as when it refuses.

Result watch_contacts(uint32_t account) {
    // Comes before the account is used as an index below. A bad account gets just the result, no
    // call of on_contacts_subscribed.
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    const Result failed = watch(account, event_contacts, (*colleagues)[account].c_str());
    if (failed) on_contacts_subscribed(account, failed);
    return failed;
}

// No number is given, since this subscription is for the account's list as a whole.
Result forget_contacts(uint32_t account) { return stop_watching(account, event_contacts, nullptr); }

Result publish_activity(uint32_t account, uint32_t activity) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    return sip::publish_activity(account, activity);
}

// The second parameter is ignored. A failure is both returned and reported through
// on_contact_subscribed, also when check_account was what refused.
Result watch_contact(uint32_t account, uint32_t, const char* number) {
    const Result failed = watch(account, event_contact, number);
    if (failed) on_contact_subscribed(account, number, failed);
    return failed;
}
Result forget_contact(uint32_t account, const char* number) {
    // Forgotten first and whatever becomes of the unsubscribing, so get_contact_states no longer
    // gives out a state that nobody updates.
    forget_state(account, text_or_empty(number));
    return stop_watching(account, event_contact, number);
}

Result wait_for_callee(uint32_t account, uint32_t, const char* number) {
    // Takes the same path as watch_contact, with its own event and its own report of a failure.
    const Result failed = watch(account, event_call_completion, number);
    if (failed) on_call_completion_subscribed(account, number, failed);
    return failed;
}
Result give_callee_up(uint32_t account, const char* number) {
    return stop_watching(account, event_call_completion, number);
}

}  // namespace zan
