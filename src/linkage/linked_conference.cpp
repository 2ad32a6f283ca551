/*
 * Lets a PC and its desk phone share one conference, with the phone carrying the call. A PC keeps
 * its conference reserved, asks the phone to expect it, and creates it once the phone has named
 * its call; a phone that wants one puts its own in creation and asks the PC. The phone then enters
 * through enter_awaited, and members named at the start are added when on_phone_talks runs. A
 * deadline or a refusal ends the waiting. Further messages carry moves of calls, shared data and
 * outcomes between the two.
 */
#include "linkage/linked_conference.h"

#include <algorithm>
#include <utility>

#include "calls/conference/call_conference_data.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/steps/tell_operations.h"
#include "common/protocol.h"
#include "common/text.h"
#include "conferences/server.h"
#include "config/config_readers.h"
#include "events/conferences.h"
#include "events/paired_phone.h"
#include "linkage/click_to_dial.h"
#include "linkage/client_notices.h"
#include "linkage/partner.h"
#include "linkage/phone_calls.h"
#include "zan_call/conferences.h"
#include "zan_call/event_ids.h"

namespace zan::linkage {

using namespace conferences;

namespace {

constexpr uint32_t failed = 1;
constexpr std::chrono::seconds until_phone_expects_it{10}, until_server_calls{20};

// Of a linked conference that has begun here, and waits for the other telephone.
Conference* waiting_in(State state, uint32_t account) {
    // The PC waits in reserved and the phone in creating, so the state tells which side's wait is
    // meant.
    return first([=](const Conference& conference) {
        return conference.is_linked && conference.state == state && conference.account == account;
    });
}

void give_up_waiting(uint32_t id) {
    // Looked up by id, as a timer or an answer may come after the conference is gone.
    if (Conference* conference = find(id)) on_not_created(*conference, failed);
}

// ---- Numbers on their way to the PC: "1002#1003"

std::string joined(const std::vector<std::string>& numbers) {
    std::string text;
    for (const std::string& number : numbers) text += (text.empty() ? "" : "#") + number;
    return text;
}

// What pictures and data the conference is to have, the size of the text behind that, and the text.
std::string wish_of(const PartnerMessage& message) {
    // The size counts the closing zero: "1002#1003" has nine characters, so 10 is written, and the
    // whole takes two numbers of four bytes and ten characters, 18 bytes.
    const uint32_t head[] = {message.conference_media, static_cast<uint32_t>(message.number.size()) + 1};
    return std::string(reinterpret_cast<const char*>(head), sizeof head) + message.number + '\0';
}

// ---- Creation

Result ask_pc(Conference& conference, const std::vector<std::string>& first_members) {
    if (!config::is_paired_with_pc(conference.account)) return CALL_E_ERR_OPERATION_ERROR;
    conference.is_linked = true;
    // Set before the PC is asked: on_conference_expected looks for this state and takes up this
    // conference instead of reserving another.
    conference.state = State::creating;
    wait(conference, until_server_calls);
    tell_partner(conference.account,
                 {.word = PartnerWord::wants_conference,
                  .call = conference.call,
                  .number = joined(first_members),
                  .conference_media = conference.media},
                 [id = conference.id](PartnerAnswer answer, const std::string&) {
                     if (answer != PartnerAnswer::done) give_up_waiting(id);
                 });
    return 0;
}

// Only the main account can do this. The state stays reserved, which is how on_phone_in_conference
// finds the conference when the phone names its call. The members are kept for on_phone_talks.
Result ask_phone(Conference& conference, std::vector<std::string> first_members) {
    if (!config::is_paired_with_phone() || conference.account != main_account) return CALL_E_ERR_OPERATION_ERROR;
    conference.is_linked = true;
    conference.first_members = std::move(first_members);
    const uint32_t id = conference.id;
    const uint32_t own_call = std::exchange(conference.call, no_id);
    if (Call* call = find_call(own_call)) {
        // Unhooked first, so that the call no longer points to the conference when it is
        // destroyed; the conference goes on with the phone's call.
        call->conference.id = 0;
        destroy_call(*call);
    }
    conference.timer.start(until_phone_expects_it, [id] { give_up_waiting(id); });
    tell_partner(main_account, {.word = PartnerWord::expect_conference},
                 [id](PartnerAnswer answer, const std::string&) {
                     if (answer != PartnerAnswer::done) give_up_waiting(id);
                 });
    return 0;
}

void create_for(Conference& conference, Call& phones) {
    // The phone has named its call in time, so the deadline set in ask_phone must not fire any
    // more.
    conference.timer.stop();
    attach(conference, phones);
    const uint32_t id = conference.id;
    if (logged(create(id, nullptr))) give_up_waiting(id);
}

}  // namespace

Result create_linked(Conference& conference, std::vector<std::string> first_members) {
    // A second request for the same conference finds is_linked set and is refused.
    if (conference.state != State::reserved || conference.is_linked) return CALL_E_ERR_CONF_STATE_ERROR;
    return config::is_desk_phone(conference.account) ? ask_pc(conference, first_members)
                                                     : ask_phone(conference, std::move(first_members));
}

PartnerAnswer on_phone_wants_conference(uint32_t account, const PartnerMessage& message) {
    if (any_is_active()) {
        LOG_WARNING("the phone wants a conference, and there is one already");
        return PartnerAnswer::busy;
    }
    const Call* call = call_of(account, {.call = message.call});
    if (!call) return PartnerAnswer::not_found;
    const std::string wish = wish_of(message);
    LOG_INFO("the phone of account %u wants a conference", account);
    // Done means only that the client has heard of the wish. The event carries both the phone's id
    // of the call and this side's.
    return try_to_tell(events::phone_wants_conference, message.call, call->id, std::span(wish)) ? PartnerAnswer::busy
                                                                                                : PartnerAnswer::done;
}

PartnerAnswer on_conference_expected(uint32_t account, const PartnerMessage&) {
    Conference* conference = waiting_in(State::creating, account);  // this phone has asked for it
    if (!conference) {
        uint32_t id = 0, call = 0;
        // The PC began this one, so nothing waits here yet. A conference is reserved and then put
        // in the state that enter_awaited demands.
        if (any_is_active() || logged(reserve(account, &id, &call))) return PartnerAnswer::busy;
        conference = find(id);
        conference->is_linked = true;
        conference->state = State::creating;
        tell_client(CALL_E_EVT_TO_UI_JOINT_CONFCREATE, {.account = account, .call = call, .conference = id});
    }
    wait(*conference, until_server_calls);
    // The PC's reserved conference waits for this message, and the PC attaches the phone's call to
    // it.
    tell_partner(account, {.word = PartnerWord::in_conference, .call = conference->call});
    return PartnerAnswer::done;
}

// False leaves the call to the caller. True means that it belonged to an awaited conference, even
// if starting it then failed, in which case the conference is given up.
bool enter_awaited(const PartnerMessage& message, bool with_video) {
    Conference* conference = find_by_call(message.call);
    Call* call = find_call(message.call);
    if (!call || !conference || conference->state != State::creating) return false;
    const uint32_t id = conference->id;
    conference->timer.stop();
    end_creation(*conference);
    conference->state = State::ringing;
    conference->name = message.conference_id;
    conference->was_booked = true;
    if (!message.pass_code.empty()) {
        CALL_S_CONF_PARAM entrance{};
        copy_text(entrance.confid, message.conference_id);
        copy_text(entrance.confpwd, message.pass_code);
        logged(set_conference_parameters(*call, &entrance));
    }
    if (logged(services::start_call(*call, call_type(with_video), message.number.c_str()))) give_up_waiting(id);
    return true;
}

// ---- The phone's call and its conference

static void tell_pc(Conference& conference) {
    const Call* call = find_call(conference.call);
    if (!call || !config::is_paired_with_pc(conference.account)) return;
    conference.is_linked = true;
    tell_partner(conference.account, {.word = PartnerWord::in_conference,
                                      .call = call->id,
                                      .conference_id = conference.name,
                                      .conference_media = conference.media,
                                      .conference_topology = conference.topology});
}

Result link(const Call& call, bool is_linked) {
    Conference* conference = find_by_call(call.id);
    if (!conference) return CALL_E_ERR_CONFID_NOEXIST;
    if (!config::is_paired_with_pc(call.account)) return CALL_E_ERR_OPERATION_ERROR;
    if (conference->is_linked == is_linked) return 0;
    // Linking sends the conference's name and media. Unlinking sends the same word with the call
    // alone, which the PC takes as the end of its conference.
    if (is_linked)
        tell_pc(*conference);
    else
        tell_partner(call.account, {.word = PartnerWord::in_conference, .call = call.id});
    conference->is_linked = is_linked;
    return 0;
}

// One word serves several turns of the phone's call, and the order of the tests tells them apart:
// a conference waiting for a call, the end of a known one, a name that comes later, and a call
// that has become a conference.
PartnerAnswer on_phone_in_conference(uint32_t account, const PartnerMessage& message) {
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    Conference* known = find_by_call(call->id);
    if (Conference* waiting = waiting_in(State::reserved, account); waiting && !known) {
        create_for(*waiting, *call);
        return PartnerAnswer::done;
    }
    // A known conference without media is over on this side. The id is copied and the call
    // unhooked before forget, so that the event can still name the conference and the call itself
    // stays.
    if (known && message.conference_media == 0) {
        const uint32_t id = known->id;
        call->conference.id = 0;
        forget(*known);
        tell(events::server_conference_ended, id);
        return PartnerAnswer::done;
    }
    if (known && known->name.empty()) known->name = message.conference_id;
    if (known || message.conference_id.empty()) return PartnerAnswer::done;

    call->conference.topology = message.conference_topology;
    ConferenceFocus focus{.is_focus = true};
    copy_text(focus.conference_id, message.conference_id);
    // Read before on_transferred, which may change the call; it decides which event the client
    // gets below.
    const bool has_talked = call->connected();
    on_transferred(*call, focus);
    Conference* conference = find_by_call(call->id);
    if (!conference) return PartnerAnswer::busy;
    conference->media = message.conference_media;
    if (has_talked) {
        tell(events::phones_call_became_conference, conference->id, 0);
        return PartnerAnswer::done;
    }
    CALL_S_JOINT_MSCONF_INFO joined{
        account, call->id, conference->id, conference->media, static_cast<int32_t>(conference->topology), {}};
    copy_text(joined.acAccessConfID, message.conference_id);
    tell(events::phone_joined_conference, joined);
    return PartnerAnswer::done;
}

void on_phone_talks(const Call& call) {
    Conference* conference = find_by_call(call.id);
    // The phone may report talking more than once; a running conference has had its start.
    if (!conference || conference->state == State::running) return;
    const uint32_t id = conference->id;
    end_creation(*conference);
    tell_connected(*conference);
    const std::vector<std::string> members = std::exchange(conference->first_members, {});
    size_t size = 0;
    // Each field is as wide as the longest number and its closing zero: 1002 and 10035 give 6.
    // KeptNumbers and add_members must get the same width.
    for (const std::string& number : members) size = std::max(size, number.size() + 1);
    KeptNumbers numbers(static_cast<uint32_t>(size));
    for (const std::string& number : members) numbers.add(number);
    // add_members gets a bare pointer, so the text has to live until it returns.
    const std::string fields = numbers.fields();
    if (!members.empty())
        logged(add_members(id, {fields.data(), static_cast<uint32_t>(members.size()), static_cast<uint32_t>(size)}));
}

// False means that the phone has no part in it: the conference is ours, or its call is missing or
// not on the phone.
static bool add_data_on_phone(const Conference& conference) {
    const Call* call = find_call(conference.call);
    if (conference.is_ours || !call || !is_on_phone(*call)) return false;
    tell_partner(call->account, {.word = PartnerWord::add_data, .call = call->on_phone.id});
    return true;
}

// ---- One more of the phone's calls moves into the conference

static bool move_in_on_phone(const Call& call) {
    // True only says that the phone was asked. A refusal is told to the client here; otherwise
    // on_moved_in brings the outcome.
    if (!is_on_phone(call)) return false;
    tell_partner(call.account, {.word = PartnerWord::into_conference, .call = call.on_phone.id},
                 [id = call.id](PartnerAnswer answer, const std::string&) {
                     if (answer != PartnerAnswer::done)
                         tell_operations(CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED, id);
                 });
    return true;
}

PartnerAnswer on_call_moves_in(uint32_t account, const PartnerMessage& message) {
    const Conference* conference = first([=](const Conference& conference) {
        return conference.account == account && conference.state == State::running;
    });
    if (!conference) return PartnerAnswer::not_found;
    // The call's id is the phone's own, as move_in_on_phone sent it.
    return logged(move_call(conference->id, message.call)) ? PartnerAnswer::busy : PartnerAnswer::done;
}

static void tell_pc_of_move(const Call& call, uint32_t failure) {
    // The outcome travels as text in the number; on_moved_in takes anything but "done" as a
    // failure.
    if (config::is_paired_with_pc(call.account))
        tell_partner(call.account,
                     {.word = PartnerWord::moved_in, .call = call.id, .number = failure ? "failed" : "done"});
}

PartnerAnswer on_moved_in(uint32_t account, const PartnerMessage& message) {
    const Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    tell_operations(message.number == "done" ? CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS
                                             : CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED,
                    call->id);
    return PartnerAnswer::done;
}

// ---- A conference of the other telephone's call

void tell_outcome(uint32_t failure) {
    for (uint32_t account = 0; account < account_count; ++account)
        if (config::is_paired(account))
            tell_partner(account, {.word = PartnerWord::conference_result, .number = failure ? "failed" : "done"});
}

PartnerAnswer on_outcome(uint32_t account, const PartnerMessage& message) {
    const bool succeeded = message.number == "done";
    const Conference* waiting = waiting_in(State::creating, account);
    // On a desk phone a failure ends the wait at once instead of at the deadline. A PC only passes
    // the outcome on to its client.
    if (!succeeded && waiting && config::is_desk_phone(account)) give_up_waiting(waiting->id);
    tell_client(CALL_E_EVT_TO_UI_JOINT_CONF_RESULT,
                {.account = account, .result = succeeded ? PartnerAnswer::done : PartnerAnswer::not_found});
    return PartnerAnswer::done;
}

// The hooks for reaching the other telephone and for taking the server's dialling notices. Because
// of constinit they are filled in at compile time, before any dynamic initialisation runs.
constinit const OtherTelephone paired_telephone{
    .hears_of = tell_pc,
    .hears_of_move = tell_pc_of_move,
    .moves_call_in = move_in_on_phone,
    .adds_data = add_data_on_phone,
    .takes_notice = on_dialling_notice,
};

}  // namespace zan::linkage
