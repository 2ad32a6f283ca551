/*
 * Has the server dial for a PC's user and turns what the server reports into events for the
 * client. A call's start stage sends the request and its end stage takes it back; in between
 * on_dialling_notice moves the call's state along. The call being dialled and the server's id for
 * it are kept in the first pairing, so there is one at a time. Calls dropped before the server has
 * named them wait in given_up, against which a notice is matched before it counts for the current
 * call.
 */
#include "linkage/click_to_dial.h"

#include <algorithm>

#include "calls/call_timers.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/stage_rows.h"
#include "common/during_run.h"
#include "common/text.h"
#include "conferences/conferences.h"
#include "config/config_readers.h"
#include "events/paired_phone.h"
#include "linkage/phone_calls.h"
#include "linkage/stage_tables.h"
#include "platform/sip/sip_api.h"

namespace zan::linkage {

namespace {

using conferences::ControlLines;
using conferences::ControlRequest;

enum class Notice : uint32_t {
    own_numbers = 105,
    begun = 109,
    connected = 112,
    refused = 113,
    over = 114,
    failed = 115,
};

Pairing& dialling() { return config::pairings()[0]; }

Result ask_server(uint32_t account, const ControlRequest& request, sip::OnConferenceAnswer on_answer) {
    const auto text = request.text();
    if (!text) return CALL_E_ERR_PARAM_ERROR;
    return sip::ask_conference_server(account, conferences::server_number(account), *text, std::move(on_answer));
}

void ignore_answer(uint32_t refusal, const std::string&) {
    if (refusal) LOG_WARNING("the server refuses to dial for its user: %u", refusal);
}

// Calls that the user doesn't want any more. The server rings telephones for them until it is told, and it can be told
// only what it calls them.
struct GivenUp {
    uint32_t account = 0;
    uint32_t call = 0;
    std::string callee;
    uint32_t far_call = 0;  // the server's id; 0: it hasn't said any yet
};
// Oldest first, as give_up appends: find_given_up relies on that order when it has no id to go by.
DuringRun<std::vector<GivenUp>> given_up;

// The server rings nobody for it, or no more.
void forget(uint32_t call_id) {
    std::erase_if(*given_up, [=](const GivenUp& one) { return one.call == call_id; });
    if (dialling().dialled_call == call_id) dialling().dialled_call = 0;
}

void hang_up_at_server(const GivenUp& call) {
    logged(ask_server(call.account, ControlRequest().add("request", "hang-up").add("call-id", call.far_call),
                      ignore_answer));
}

// Frees the pairing for the next call. With an id, say 7, the server is told at once to hang up 7;
// with 0 that waits until find_given_up learns the id from a notice. After thirty seconds the
// entry goes either way.
void give_up(const Call& call) {
    constexpr std::chrono::seconds until_server_has_told{30};
    const uint32_t far_call = std::exchange(dialling().servers_call, 0);
    dialling().dialled_call = 0;
    if (call.state == CallState::ended) return;  // as the server itself has said
    given_up->push_back({call.account, call.id, call.remote.number, far_call});
    if (far_call) hang_up_at_server(given_up->back());
    call_thread::after(until_server_has_told, [call_id = call.id] { forget(call_id); });
}

bool is_dialled_by_server(const Call& call) {
    return call.aim == CallAim::click_to_dial && call.feature == Feature::none &&
           !config::is_desk_phone(call.account) && !is_phones(call);
}

Result dial(Call& call, const StageArgument&) {
    // One at a time.
    if (const Call* last = find_call(dialling().dialled_call)) {
        // Has to come before the new id is stored, because give_up sets dialled_call to 0. The
        // last call's end stage then doesn't give it up again, since hang_up compares ids.
        give_up(*last);
        hang_up_later(last->id);
    }
    dialling().dialled_call = call.id;
    dialling().servers_call = 0;
    const auto request = ControlRequest()
                             .add("request", "dial")
                             .add("caller-number", text_of(dialling().own_telephone))
                             .add("callee-number", call.remote.number);
    // Only a refusal ends the call here; otherwise the server's notices tell how it goes on. The
    // id is captured because the call may be over by then.
    const auto on_answer = [call_id = call.id](uint32_t refusal, const std::string& text) {
        ignore_answer(refusal, text);
        if (refusal == 0) return;
        forget(call_id);
        on_ended_by_stack(call_id, {refusal, 0, 0});
    };
    const Result refused = ask_server(call.account, request, on_answer);
    if (refused) forget(call.id);
    return refused;
}

Result hang_up(Call& call, const StageArgument&) {
    if (dialling().dialled_call == call.id) give_up(call);
    return 0;
}

using namespace stage_rows;

constexpr StageRow rows[] = {
    {CallStage::start, is_dialled_by_server, dial, stop},
    {CallStage::end, is_dialled_by_server, hang_up, stop},
};

// "x;2001|2002|": a bar ends each number. Without any bar there is one.
std::vector<std::string_view> own_numbers_in(std::string_view list) {
    // Without a semicolon find gives npos, and npos + 1 wraps round to 0, so nothing is removed.
    // From "x;2001|2002|" two characters go, and the loop takes 2001 and then 2002. It stops at an
    // empty number, and text behind the last bar counts only when no number came before it. The
    // views point into the caller's text.
    list.remove_prefix(list.find(';') + 1);
    std::vector<std::string_view> numbers;
    for (size_t end = list.find('|'); end != list.npos && end != 0; end = list.find('|')) {
        numbers.push_back(list.substr(0, end));
        list.remove_prefix(end + 1);
    }
    if (numbers.empty() && !list.empty()) numbers.push_back(list);
    return numbers;
}

CALL_S_CTD_BINDNO_LIST record_of(const ControlLines& notice) {
    CALL_S_CTD_BINDNO_LIST record{};
    record.ulServiceType = notice.number("service-type");
    record.ulCommandType = notice.number("cmd-type");
    record.ulCtdCallID = notice.number("call-id");
    copy_text(record.acCallerNum, notice["caller-number"]);
    copy_text(record.acCalleeNum, notice["callee-number"]);
    for (const std::string_view number : own_numbers_in(notice["ta-regnumber"])) {
        if (record.ulBindNoCount == std::size(record.acBindNo)) break;
        copy_text(record.acBindNo[record.ulBindNoCount++], number);
    }
    return record;
}

// When the server speaks of a call that was given up: that one. It names them in the order in which they were dialled.
std::optional<GivenUp> find_given_up(Notice notice, const CALL_S_CTD_BINDNO_LIST& told) {
    const std::string_view callee = text_of(told.acCalleeNum);
    if (notice == Notice::own_numbers || (told.ulCtdCallID && told.ulCtdCallID == dialling().servers_call)) return {};
    const auto found = std::ranges::find_if(*given_up, [&](const GivenUp& one) {
        // An entry whose id is known matches by that id alone. One without is matched by the
        // callee, or by a notice that names none: of two such entries for 2005 the older is taken.
        return one.far_call ? one.far_call == told.ulCtdCallID : callee.empty() || callee == one.callee;
    });
    if (found == given_up->end()) return {};
    GivenUp call = *found;
    // After these two the call still lives at the server, so the entry stays, and the hang-up is
    // sent as soon as the id is learnt. With the other notices it is over, and the entry goes.
    if (notice != Notice::begun && notice != Notice::connected) {
        given_up->erase(found);
    } else if (found->far_call == 0) {
        found->far_call = told.ulCtdCallID;
        hang_up_at_server(*found);
    }
    return call;
}

void follow(Call& call, Notice notice) {
    const bool has_begun = call.state == CallState::incoming || call.state == CallState::outgoing;
    switch (notice) {
        case Notice::connected:
            // A late or repeated notice mustn't revive a call that has ended.
            if (!has_begun) return;
            clear_deadline(call);
            call.state = CallState::live;
            break;
        case Notice::refused:
        case Notice::over:
        case Notice::failed:
            clear_deadline(call);
            // give_up sees this state at the end stage and doesn't ask the server to hang up.
            call.state = CallState::ended;
            break;
        default:
            break;
    }
}

}  // namespace

constinit const StageTable click_to_dial_stages = rows;

void ask_for_own_numbers() { logged(ask_server(0, ControlRequest().add("request", "own-numbers"), ignore_answer)); }

bool on_dialling_notice(const ControlLines& lines) {
    constexpr Notice known[] = {Notice::own_numbers, Notice::begun, Notice::connected,
                                Notice::refused,     Notice::over,  Notice::failed};
    const auto notice = static_cast<Notice>(lines.number("cmd-type"));
    if (std::ranges::find(known, notice) == std::end(known)) return false;

    CALL_S_CTD_BINDNO_LIST record = record_of(lines);
    uint32_t call_id = dialling().dialled_call;
    if (const auto unwanted = find_given_up(notice, record)) {
        call_id = unwanted->call;
        record.ulSipAccountID = unwanted->account;
    } else {
        // Learnt only from a notice that matched no given-up call. give_up needs it to hang up,
        // and find_given_up to tell the current call's notices apart.
        if (notice == Notice::begun) dialling().servers_call = record.ulCtdCallID;
        if (notice == Notice::over) dialling().servers_call = 0;
        if (Call* call = find_call(call_id)) {
            record.ulSipAccountID = call->account;
            follow(*call, notice);
        }
    }
    if (!config::is_desk_phone(record.ulSipAccountID))
        tell(events::click_to_dial, call_id, record.ulServiceType, record);
    return true;
}

}  // namespace zan::linkage
