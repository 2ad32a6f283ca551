/*
 * Turns the message summaries of an account's server into the client's record and tells them as
 * one event. on_messages_waiting rejects an unknown account or an empty list and limits the count;
 * shown converts one entry.
 */
#include "voicemail/waiting_messages.h"

#include <algorithm>
#include <iterator>

#include "common/log.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

CALL_S_MSG_SUMMARY shown(const MessageSummary& summary) {
    constexpr uint32_t last_known_kind = 6, unknown_kind = 7;
    CALL_S_MSG_SUMMARY entry{};
    // Kinds up to 6 pass unchanged, and a higher one such as 9 is shown as 7.
    entry.enType = static_cast<int32_t>(summary.kind <= last_known_kind ? summary.kind : unknown_kind);
    entry.ulNewMsg = summary.new_messages;
    entry.ulOldMsg = summary.old_messages;
    entry.ulNewUrgentMsg = summary.urgent_new_messages;
    entry.ulOldUrgentMsg = summary.urgent_old_messages;
    logged(sip::account_of_uri(summary.mailbox_uri, entry.acAccount, sizeof(entry.acAccount)));
    logged(sip::account_of_uri(summary.subscriber_uri, entry.acText, sizeof(entry.acText)));
    return entry;
}

}  // namespace

void on_messages_waiting(uint32_t account, uint32_t count, const MessageSummary* summaries) {
    if (!config::sip_account(account) || count == 0 || !summaries) {
        LOG_ERROR("message summary of account %u has %u entries", account, count);
        return;
    }
    CALL_S_MSG_WAIT_INFO info{};
    // The record has a fixed number of places. Summaries beyond them are dropped, and ulCount says
    // how many were copied, not how many came.
    info.ulCount = std::min<uint32_t>(count, std::size(info.astSummary));
    std::transform(summaries, summaries + info.ulCount, info.astSummary, shown);
    tell(events::messages_waiting, account, info);
}

}  // namespace zan
