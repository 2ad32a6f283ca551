/*
 * Picks the function for a word from the paired telephone and gives its answer back. There are two
 * tables, one for a desk phone and one for a PC, and the account's own role decides which is
 * searched. The sender is checked against the pairing before the function runs, except for the two
 * words that may come from anybody. Some of the phone's rows only pass the wish on to its client
 * as an event, with small templates supplying the event's number.
 */
#include "linkage/conversation.h"

#include <algorithm>
#include <span>

#include "common/log.h"
#include "conferences/conferences.h"
#include "config/config_readers.h"
#include "linkage/calls_for_help.h"
#include "linkage/client_notices.h"
#include "linkage/linked_conference.h"
#include "linkage/pairing.h"
#include "linkage/phone_calls.h"
#include "linkage/phone_requests.h"
#include "linkage/voice.h"

namespace zan::linkage {

namespace {

struct Row {
    PartnerWord word;
    PartnerAnswer (*act)(uint32_t account, const PartnerMessage& message);
};

// Binds the event at compile time. The lambda captures nothing, so it converts to the plain
// function pointer that a Row holds.
template <auto act, uint32_t event>
constexpr auto with_event =
    [](uint32_t account, const PartnerMessage& message) { return act(event, account, message); };

template <uint32_t event>
constexpr auto by_client = with_event<pass_to_client, event>;

// Hands both ways to steer_conference: the step for a conference and the event for the client.
template <auto step, uint32_t event>
constexpr auto by_client_or_conference =
    [](uint32_t account, const PartnerMessage& message) { return steer_conference(step, event, account, message); };

PartnerAnswer on_abilities(uint32_t account, const PartnerMessage& message) {
    tell_client(CALL_E_EVT_TO_UI_JOINT_PEER_CAPS_REPORT, {.account = account, .abilities = message.conference_media});
    return PartnerAnswer::done;
}

PartnerAnswer on_service_changed(uint32_t account, const PartnerMessage& message) {
    const auto is_told = [&](const char* text) { return message.service.find(text) != std::string::npos; };
    // Looks for the text anywhere in the message. Set gives 1, cancel 2 and anything else 0, which
    // the client is told as well; with both in one message set wins.
    const uint32_t change = is_told("<dnd>set</dnd>") ? 1 : is_told("<dnd>cancel</dnd>") ? 2 : 0;
    tell_client(CALL_E_EVT_TO_UI_JOINT_SYNCIPTSERVICE, {.account = account, .service = change});
    return PartnerAnswer::done;
}

// The answer itself is the news: whoever asked learns that this telephone is awake.
PartnerAnswer here(uint32_t, const PartnerMessage&) { return PartnerAnswer::done; }

// The words conference_result, are_you_there, end_pairing and service_changed stand in both
// tables. A word that is only in the other table is treated as unknown.
constexpr Row heard_by_pc[] = {
    {PartnerWord::is_there, on_phone_there},
    {PartnerWord::abilities, on_abilities},
    {PartnerWord::lifted, on_lifted},
    {PartnerWord::calls, on_calls},
    {PartnerWord::rings, on_rings},
    {PartnerWord::talks, on_talks},
    {PartnerWord::holds, on_holds},
    {PartnerWord::resumes, on_resumes},
    {PartnerWord::is_held, on_is_held},
    {PartnerWord::is_resumed, on_is_resumed},
    {PartnerWord::is_replaced, on_is_replaced},
    {PartnerWord::video_changed, on_video_changed},
    {PartnerWord::is_somebody_else, on_is_somebody_else},
    {PartnerWord::hung_up, on_hung_up},
    {PartnerWord::moved_in, on_moved_in},
    {PartnerWord::in_conference, on_phone_in_conference},
    {PartnerWord::has_data, on_has_data},
    {PartnerWord::wants_conference, on_phone_wants_conference},
    {PartnerWord::conference_result, on_outcome},
    {PartnerWord::are_you_there, here},
    {PartnerWord::end_pairing, on_end_pairing},
    {PartnerWord::service_changed, on_service_changed},
};

constexpr Row heard_by_phone[] = {
    {PartnerWord::pair, on_pair},
    {PartnerWord::call, with_event<on_call_wanted, CALL_E_EVT_TO_UI_JOINT_STARTCALL>},
    {PartnerWord::call_with_video, with_event<on_call_wanted, CALL_E_EVT_TO_UI_JOINT_STARTVIDEOCALL>},
    {PartnerWord::call_for_help, on_help_wanted},
    {PartnerWord::answer, by_client<CALL_E_EVT_TO_UI_JOINT_ACCEPTCALL>},
    {PartnerWord::hang_up, by_client_or_conference<conferences::leave, CALL_E_EVT_TO_UI_JOINT_HUNGUP>},
    {PartnerWord::hold, by_client_or_conference<conferences::hold, CALL_E_EVT_TO_UI_JOINT_HOLD>},
    {PartnerWord::resume, by_client_or_conference<conferences::resume, CALL_E_EVT_TO_UI_JOINT_UNHOLD>},
    {PartnerWord::transfer, by_client<CALL_E_EVT_TO_UI_JOINT_BLDTRANSFER>},
    {PartnerWord::divert, by_client<CALL_E_EVT_TO_UI_JOINT_DIVERT>},
    {PartnerWord::press_key, on_key_wanted},
    {PartnerWord::add_video, on_video_wanted},
    {PartnerWord::remove_video, on_no_video_wanted},
    {PartnerWord::move_voice, on_move_voice},
    {PartnerWord::to_conference, by_client<CALL_E_EVT_TO_UP_JOINT_TO_CONF>},
    {PartnerWord::into_conference, on_call_moves_in},
    {PartnerWord::expect_conference, on_conference_expected},
    {PartnerWord::add_data, on_data_wanted},
    {PartnerWord::conference_result, on_outcome},
    {PartnerWord::are_you_there, here},
    {PartnerWord::end_pairing, on_end_pairing},
    {PartnerWord::service_changed, on_service_changed},
};

}  // namespace

PartnerAnswer on_partner_says(uint32_t account, const PartnerMessage& message) {
    if (!config::sip_account(account)) return PartnerAnswer::not_for_this_telephone;
    const std::span<const Row> rows =
        config::is_desk_phone(account) ? std::span<const Row>(heard_by_phone) : heard_by_pc;
    const auto row = std::ranges::find(rows, message.word, &Row::word);
    // An unknown word gets a different answer when the message names an addressee.
    if (row == rows.end()) return message.to.empty() ? PartnerAnswer::not_for_this_telephone : PartnerAnswer::not_found;

    const bool from_anybody = message.word == PartnerWord::pair || message.word == PartnerWord::is_there;
    // Comes before the check below, so that a change it makes to the pairing already counts there.
    if (!from_anybody && !message.to.empty()) take_awaited_phone(account, message.from);
    // Both must hold: the account is paired, and the sender is its partner. Otherwise the row's
    // function isn't called.
    if (!from_anybody && (!config::is_paired(account) || !is_partner(account, message.from))) {
        LOG_WARNING("somebody who isn't paired with account %u wants something", account);
        return PartnerAnswer::not_paired;
    }
    return row->act(account, message);
}

}  // namespace zan::linkage
