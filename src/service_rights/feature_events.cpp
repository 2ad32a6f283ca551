/*
 * Takes the features that a server reports into the stored rights of an account and passes them on
 * to the client. A report is parsed first. Before the login it is put aside; afterwards each event
 * is applied through change_rights, or saved as paging groups. While this goes on the account is
 * marked as being written; once the mark is gone and at least one event was taken, the client is
 * told to read everything again.
 */
#include "service_rights/feature_events.h"

#include <algorithm>
#include <iterator>

#include "common/log.h"
#include "common/protocol.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/service.h"
#include "service_rights/right_lists.h"
#include "service_rights/right_store.h"
#include "service_rights/server_notices.h"
#include "service_rights/service_rights.h"
#include "service_rights/waiting_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Rights = call_s_serviceright_cfg;
using Record = CALL_S_FEATURE_EVT_ATTR;

// Who may switch a feature on has the right to it; switched off it is still allowed.
void switch_right(call_s_service_info& right, bool on) {
    right.registered = on;
    if (on) right.right = 1;
}

constexpr struct {
    uint32_t type;
    ServiceRight right;
    char (call_s_service_param::*number)[256];  // null: the mailbox
} forwardings[] = {
    {CALL_E_FEATURE_EVT_FORWARD_UNCONDITIONAL, ServiceRight::forward_always,
     &call_s_service_param::callforwardunconditionnum},
    {CALL_E_FEATURE_EVT_FORWARD_ONBUSY, ServiceRight::forward_on_busy, &call_s_service_param::callforwardonbusynum},
    {CALL_E_FEATURE_EVT_FORWARD_NOREPLY, ServiceRight::forward_no_reply, &call_s_service_param::callforwardnoreplynum},
    {CALL_E_FEATURE_EVT_FORWARD_OFFLINE, ServiceRight::forward_offline, &call_s_service_param::callforwardofflinenum},
    {CALL_E_FEATURE_EVT_VOICEMAIL_UNCONDITIONAL, ServiceRight::voicemail_always, nullptr},
    {CALL_E_FEATURE_EVT_VOICEMAIL_ONBUSY, ServiceRight::voicemail_on_busy, nullptr},
    {CALL_E_FEATURE_EVT_VOICEMAIL_NOREPLY, ServiceRight::voicemail_no_reply, nullptr},
    {CALL_E_FEATURE_EVT_VOICEMAIL_OFFLINE, ServiceRight::voicemail_offline, nullptr},
};

// Types without a row, such as those of lines or recordings, end up here, too, and change nothing.
// An empty number keeps the old target. For example, on busy is switched on with 4711, then off
// without a number: registered goes from 1 to 0, while right stays 1 and 4711 stays.
void switch_forwarding(const Record& record, Rights& rights) {
    const auto* const row = std::ranges::find(forwardings, record.enType, [](const auto& row) { return row.type; });
    if (row == std::end(forwardings)) return;
    switch_right(entry_of(row->right, rights), record.data.stForward.bOn != 0);
    const std::string_view number = text_of(record.data.stForward.acNumber);
    if (row->number && !number.empty()) copy_text(rights.param.*row->number, number);
}

void apply(const Record& record, uint32_t account, Rights& rights) {
    switch (record.enType) {
        case CALL_E_FEATURE_EVT_DND:
            return switch_right(entry_of(ServiceRight::do_not_disturb, rights), record.data.ulValue != 0);
        case CALL_E_FEATURE_EVT_CALL_WAIT:
            return switch_right(entry_of(ServiceRight::call_waiting, rights), record.data.ulValue != 0);
        case CALL_E_FEATURE_EVT_VOICEMAIL_NUMBER:
            if (record.data.acText[0]) copy_text(rights.param.voicemailgetnum, text_of(record.data.acText));
            return;
        case CALL_E_FEATURE_EVT_TURN_NUMBER:
            // Copied even when empty, unlike the mailbox number above, which an empty text doesn't
            // replace.
            copy_text(rights.param.turnphonenum, text_of(record.data.acText));
            return;
        case CALL_E_FEATURE_EVT_RIGHTS:
            return grant_by_list(text_of(record.data.acText), account, rights);
        case CALL_E_FEATURE_EVT_VOICEMAIL_RIGHT:
            entry_of(ServiceRight::voicemail, rights).right = record.data.stVoicemail.bRight;
            return;
        default:
            return switch_forwarding(record, rights);
    }
}

Result take(uint32_t account, const FeatureEvent& event) {
    LOG_DEBUG("as feature event notify acc[%u], type[%u]", account, event.record.enType);
    if (event.record.enType == CALL_E_FEATURE_EVT_PAGING) return config::save_paging_groups(account, &event.paging);
    const uint32_t result = change_rights(account, [&](Rights& rights) { apply(event.record, account, rights); });
    // save_rights sets this switch only when call waiting goes from off to on. Here it follows in
    // both directions, but only after the right itself was stored.
    if (result == 0 && event.record.enType == CALL_E_FEATURE_EVT_CALL_WAIT)
        return config::set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, &event.record.data.ulValue);
    return result;
}

}  // namespace

Result take_feature_events(uint32_t account, std::span<const FeatureEvent> events) {
    // Starts as a failure and turns to 0 with the first event that is taken; later failures are
    // logged and don't turn it back. A batch record is only told, so a batch in which no part is
    // known stays a failure.
    uint32_t result = CALL_E_ERR_ERROR;
    {
        // Has to end before tell_new_rights is called: until its destructor runs,
        // rights_are_being_written says yes for this account.
        const WritingRights quiet(account);
        for (const FeatureEvent& event : events) {
            const bool is_batch = event.record.enType == CALL_E_FEATURE_EVT_BATCH;
            if (const uint32_t error = is_batch ? 0 : take(account, event))
                LOG_ERROR("feature event %u of account %u fail: %#x", event.record.enType, account, error);
            else if (!is_batch)
                result = 0;
            // The paging groups are told by slot when they are saved.
            if (event.record.enType != CALL_E_FEATURE_EVT_PAGING) tell_feature_event(account, event.record);
        }
    }
    if (result == 0) tell_new_rights(account);
    return result;
}

void tell_feature_event(uint32_t account, const CALL_S_FEATURE_EVT_ATTR& record) {
    constexpr uint32_t feature = 2;
    tell(events::new_config, account, feature, std::as_bytes(std::span(&record, 1)));
}

// The first notice goes to the main account, whichever account has changed; the rights that follow
// are those of the account itself.
void tell_new_rights(uint32_t account) {
    constexpr uint32_t all_is_new = 5;
    tell(events::new_config, main_account, all_is_new, {});
    tell_service_rights(account);
}

void on_feature_event(uint32_t account, const char* xml) {
    // The range is checked before anything else, as WritingRights uses the account as an index
    // into a bitset.
    if (account >= account_count || !xml) return;
    std::vector<FeatureEvent> events = read_feature_events(xml);
    if (events.empty()) {
        LOG_ERROR("account %u is told of no feature that is known here", account);
        return;
    }
    if (is_logged_in())
        logged(take_feature_events(account, events));
    else
        keep_until_login(account, events);
}

void on_feature_events_subscribed(uint32_t account, uint32_t result) {
    if (account >= account_count) return;
    LOG_DEBUG("sub as-feature-event result[%u]", result);
    // The result doesn't matter here, it only goes to the log above.
    if (is_logged_in() && config::is_desk_phone(main_account)) tell_service_rights(account);
}

}  // namespace zan
