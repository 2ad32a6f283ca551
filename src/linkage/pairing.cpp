/*
 * Makes, watches and ends the pairing of a PC client with a desk phone. The PC sends its request
 * from start_pairing and the phone decides on it in on_pair; back on the PC, take_awaited_phone
 * names the partner, stores the pairing and starts the watch. The end may come from the client,
 * from the partner's word or from its silence, and passes through turn_off, which clears the
 * phone's calls and the stored pairing. What was agreed lies in the config, while phone_is_awaited
 * covers the time until the phone answers.
 */
#include "linkage/pairing.h"

#include <utility>

#include "calls/call_conference_state.h"
#include "calls/find_call.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "linkage/client_notices.h"
#include "linkage/phone_calls.h"
#include "platform/call_thread/call_thread.h"
#include "platform/media/media_api.h"
#include "zan_call/config_records.h"

namespace zan::linkage {

namespace {

// True from the request until the phone accepts or refuses, or the client stops. The answer and an
// early word of the phone both lead to take_awaited_phone, and this flag lets just the first of
// them count.
DuringRun<bool> phone_is_awaited;
DuringRun<call_thread::TimerId> watch;

// A phone gives up a PC that sleeps. Whoever dials here afterwards must know that it won't do it.
void watch_pairing() {
    constexpr std::chrono::minutes now_and_then{1};
    // A new pairing comes through here again, so the timer of the last one goes first; otherwise
    // two would ask.
    call_thread::stop(*watch);
    *watch = call_thread::every(now_and_then, [] {
        // The timer stops itself at the first minute without a pairing, so turn_off can leave it
        // alone.
        if (config::is_paired_with_phone())
            ask_whether_paired(main_account);
        else
            call_thread::stop(*watch);
    });
}

// The user's profile on the server may name the phone, too.
void take_phone_of_profile(Pairing& own) {
    call_s_serviceright_cfg rights{};
    if (config::get_service_rights(main_account, &rights) || !rights.param.linkageflag) return;
    const std::string_view phone = text_of(rights.param.linkagebindnum);
    if (phone.empty()) return;
    own.may_begin = true;
    copy_text(own.phone_number, phone);
}

// As clients count the media of conferences. Of a phone without pictures the PC hears nothing.
void tell_abilities(uint32_t account) {
    media::VideoAbilities pictures;
    if (logged(media::get_video_capabilities(&pictures)) || pictures.codecs.empty()) return;
    tell_partner(account, {.word = PartnerWord::abilities, .conference_media = conference_sound | conference_picture});
}

void turn_off(uint32_t account) {
    // The calls must go first: is_on_phone recognises them by the stored pairing and would find
    // none once that is cleared.
    forget_phone_calls(account);
    logged(config::set_pairing(account, false, nullptr));
}

void ask_for_phone() {
    turn_off(main_account);
    forget_partner(main_account);
    *phone_is_awaited = true;
    // The flag is up before the request leaves, as take_awaited_phone ignores a phone that isn't
    // awaited. forget_partner has emptied the queue, so this goes out at once and not behind old
    // errands.
    tell_partner(main_account, {.word = PartnerWord::pair, .own_number = config::number_of_pc(main_account)},
                 [](PartnerAnswer answer, const std::string& telephone) {
                     if (answer == PartnerAnswer::done) return take_awaited_phone(main_account, telephone);
                     *phone_is_awaited = false;
                     tell_client(CALL_E_EVT_TO_UI_JOINT_START, {.result = answer});
                 });
}

}  // namespace

void allow_pairing(uint32_t account, bool is_allowed, const char* phone_number) {
    Pairing& own = config::pairings()[main_account];
    own.is_pc = !config::is_desk_phone(account);
    own.may_begin = is_allowed;
    if (is_allowed) copy_text(own.phone_number, text_or_empty(phone_number));
}

void start_pairing() {
    Pairing& own = config::pairings()[main_account];
    take_phone_of_profile(own);
    if (!own.may_begin || config::is_desk_phone(main_account)) {
        LOG_ERROR("this account may not be paired from here");
        tell_client(CALL_E_EVT_TO_UI_JOINT_START, {.result = PartnerAnswer::not_found});
        return;
    }
    // A phone that is busy would refuse, and this side forget what it does.
    if (!config::is_paired_with_phone() || !first_call(is_on_phone)) return ask_for_phone();
    // With calls on the phone, the existing pairing is tried first. If the phone answers, the
    // pairing stays as it is and the client hears of a start; turn_off would have thrown those
    // calls away.
    tell_partner(main_account, {.word = PartnerWord::are_you_there}, [](PartnerAnswer answer, const std::string&) {
        if (answer != PartnerAnswer::done) return ask_for_phone();
        tell_client(CALL_E_EVT_TO_UI_JOINT_START, {.account = main_account});
    });
}

void take_awaited_phone(uint32_t account, const std::string& telephone) {
    if (account != main_account || !*phone_is_awaited) return;
    *phone_is_awaited = false;
    allow_pairing(account, true, config::pairings()[main_account].phone_number);
    choose_partner(account, telephone);
    logged(config::set_pairing(account, true, nullptr));
    watch_pairing();
    tell_client(CALL_E_EVT_TO_UI_JOINT_START, {.account = account});
}

void stop_pairing() {
    // A phone is paired on whichever of its lines the PC has found.
    if (config::is_desk_phone(main_account)) return end_all_pairings();
    // A phone that hasn't answered yet may have agreed.
    if (!std::exchange(*phone_is_awaited, false) && !config::is_paired(main_account)) return;
    // Here the close event waits for the phone's answer or the time limit, whereas end_pairing
    // reports at once.
    say_goodbye(main_account, [](PartnerAnswer answer, const std::string&) {
        tell_client(CALL_E_EVT_TO_UI_JOINT_CLOSE, {.result = answer});
    });
    turn_off(main_account);
}

void tell_service(uint32_t account, uint32_t change) {
    if (!config::is_paired(account) || (change != 1 && change != 2)) return;
    tell_partner(account, {.word = PartnerWord::service_changed,
                           .service = change == 1 ? "<dnd>set</dnd>" : "<dnd>cancel</dnd>"});
}

void tell_of_log_on(uint32_t account) {
    // Elsewhere the server is somebody else's, who knows nothing of desk phones and their PCs.
    if (config::telephone_system(account).pairs_telephones) tell_partner(account, {.word = PartnerWord::is_there});
}

void end_pairing(uint32_t account) {
    if (!config::is_paired(account)) return;
    say_goodbye(account);
    turn_off(account);
    tell_client(CALL_E_EVT_TO_UI_JOINT_CLOSE, {.account = account});
}

void end_all_pairings() {
    for (uint32_t account = 0; account < account_count; ++account) end_pairing(account);
}

// When another telephone reports, the event is posted, not told directly: if the old phone is
// gone, on_partner_gone runs right after the answer handler, and the client hears of the loss
// before the arrival.
PartnerAnswer on_phone_there(uint32_t account, const PartnerMessage& message) {
    const auto tell = [account] { tell_client(CALL_E_EVT_TO_UI_JOINT_ONLINE, {.account = account}); };
    if (!config::is_paired(account) || is_partner(account, message.from)) return tell(), PartnerAnswer::done;
    // The phone of this PC may have started again. Then it is gone first.
    tell_partner(account, {.word = PartnerWord::are_you_there},
                 [tell](PartnerAnswer, const std::string&) { call_thread::post(tell); });
    return PartnerAnswer::done;
}

PartnerAnswer on_pair(uint32_t account, const PartnerMessage& message) {
    if (!account_is_idle(account)) return PartnerAnswer::busy;
    if (!is_registered(account)) return PartnerAnswer::not_found;
    // Worked out before choose_partner, after which the sender would look like the partner this
    // side already had.
    const bool leaves_other_pc = config::is_paired(account) && !is_partner(account, message.from);
    if (logged(config::set_pairing(account, true, message.own_number.c_str()))) return PartnerAnswer::not_found;
    // The same PC pairing again gets no goodbye, as that would end what it has just asked for.
    leaves_other_pc ? say_goodbye(account) : forget_partner(account);
    choose_partner(account, message.from);
    if (try_to_tell_client(CALL_E_EVT_TO_UI_JOINT_START, {.account = account, .number = message.own_number}))
        return PartnerAnswer::busy;
    // Posted, so that the answer is returned before the abilities are sent.
    call_thread::post([account] { tell_abilities(account); });
    return PartnerAnswer::done;
}

PartnerAnswer on_end_pairing(uint32_t account, const PartnerMessage&) {
    // No goodbye is sent, since the partner has ended the pairing itself or is gone.
    turn_off(account);
    forget_partner(account);
    tell_client(config::is_desk_phone(account) ? CALL_E_EVT_TO_UI_JOINT_CLOSE : CALL_E_EVT_TO_UI_JOINT_OFFLINE,
                {.account = account});
    return PartnerAnswer::done;
}

void on_partner_gone(uint32_t account) {
    // The same loss may be reported twice, by an errand and by the watch; the second report finds
    // no pairing and tells nothing.
    if (!config::is_paired(account)) return;
    LOG_WARNING("the other telephone of account %u doesn't answer any more", account);
    on_end_pairing(account, {});
}

}  // namespace zan::linkage
