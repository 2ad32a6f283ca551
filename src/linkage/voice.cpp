/*
 * Moves a talk between the desk phone and the PC by transferring it to the user's own number.
 * move_voice on the PC asks the phone; whichever telephone has the call then transfers it, and the
 * far end calls anew. A PC that awaits the voice recognises that caller by number and puts the new
 * call in the place of the phone's, while a phone that has given the voice away refuses it.
 * on_phone.voice_moves marks a call during the move, and the timer phone_answer sees to it that
 * the mark doesn't stay for good.
 */
#include "linkage/voice.h"

#include "calls/call_info.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/stage_rows.h"
#include "calls/transfer/transfer.h"
#include "calls/transfer/transfer_call.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "linkage/client_notices.h"
#include "linkage/phone_calls.h"
#include "linkage/stage_tables.h"

namespace zan::linkage {

namespace {

constexpr std::chrono::seconds longest_move{15};

// Empty when the account's record can't be read.
std::string own_number(uint32_t account) {
    SipAccountRecord record{};
    if (config::get_sip_account_record(account, &record)) return {};
    return std::string(text_of(record.auth.number));
}

// It stays where it was.
void give_up_moving(Call& call, PartnerAnswer why) {
    // The mark is cleared before the client is told, so a refusal and the timer can't both report
    // the same failed move.
    if (!call.on_phone.voice_moves) return;
    call.on_phone.voice_moves = false;
    const uint32_t event =
        is_phones(call) ? CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PHONE : CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PC;
    tell_client(event, {.account = call.account, .call = call.id, .number = call.remote.number, .result = why});
}

// Starts the fifteen seconds afresh, on the same timer that watches the phone's other answers.
void limit_move(Call& call) {
    call_thread::stop(call.timers.phone_answer);
    call.timers.phone_answer = call_thread::after(longest_move, [call_id = call.id] {
        if (Call* call = find_call(call_id)) give_up_moving(*call, PartnerAnswer::nobody);
    });
}

// On the phone: its call waits until the PC has the voice, and the PC may die before.
void watch_move(Call& call) {
    constexpr std::chrono::seconds now_and_then{3};
    call_thread::stop(call.timers.phone_answer);
    call.timers.phone_answer = call_thread::after(now_and_then, [call_id = call.id] {
        Call* call = find_call(call_id);
        if (!call) return;
        const bool waits = call->pending == Pending::blind_transfer;
        if (waits && config::is_paired_with_pc(call->account)) {
            tell_partner(call->account, {.word = PartnerWord::are_you_there});
            return watch_move(*call);
        }
        call->on_phone.voice_moves = false;
        constexpr uint32_t failed = 1;
        if (waits) on_transfer_result(*call, failed);
    });
}

// The call that the phone is about to hand over to this caller's.
Call* moving_to_pc(const ConnectionInfo& caller) {
    return first_call([&](const Call& call) {
        return is_phones(call) && call.on_phone.voice_moves && call.remote.number == text_of(caller.number);
    });
}

}  // namespace

// Takes the first connected SIP call of account 0 that isn't moving already.
Result move_voice() {
    if (!config::is_paired_with_phone()) return CALL_E_ERR_OPERATION_ERROR;
    Call* call = first_call([](const Call& one) {
        return one.account == 0 && one.protocol == Protocol::sip && one.connected() && !one.on_phone.voice_moves;
    });
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // Set before asking: the phone starts the transfer before it answers, so the far end may call
    // here first, and moving_to_pc finds only marked calls.
    call->on_phone.voice_moves = true;
    // Noted now, because the call may belong to the other side when the answer comes.
    const bool leaves_phone = is_phones(*call);
    tell_partner(call->account,
                 {.word = PartnerWord::move_voice, .call = call->on_phone.id, .number = call->remote.number},
                 [call_id = call->id, leaves_phone](PartnerAnswer answer, const std::string&) {
                     Call* call = find_call(call_id);
                     if (!call) return;
                     if (answer != PartnerAnswer::done) return give_up_moving(*call, answer);
                     limit_move(*call);
                     // A call of this side is transferred from here, and only after the other
                     // telephone has agreed.
                     if (!leaves_phone && logged(blind_transfer_call(*call, own_number(call->account).c_str())))
                         give_up_moving(*call, PartnerAnswer::not_found);
                 });
    return 0;
}

bool is_voice_awaited(const ConnectionInfo& caller) { return moving_to_pc(caller) != nullptr; }

namespace {

// Decided before the call is announced and kept in the call, so that the row for incoming can ask
// brings_voice. A call with a conference id isn't taken for the returning voice.
void expect_voice(Call& call, const ConnectionInfo& caller) {
    call.on_phone.brings_voice = call.conference.id == 0 && is_voice_awaited(caller);
    if (call.on_phone.brings_voice) call.is_expected = true;
}

bool brings_voice(const Call& call) { return call.on_phone.brings_voice; }

// This call takes the place of the phone's, and the client knows.
Result take_voice(Call& incoming, const ConnectionInfo& caller) {
    // Searched for again, since the phone's call may have ended after expect_voice saw it.
    Call* old = moving_to_pc(caller);
    if (!old) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (incoming.conference.is_invitation)
        if (const Result failed = alert_caller(incoming)) return failed;
    // The new call takes over the phone's id and the mark of the move. The old one is emptied, so
    // that the two don't stand for the same call of the phone when it is destroyed.
    incoming.on_phone = old->on_phone;
    old->on_phone = {};
    CALL_S_CALL_INFO info = info_of(incoming);
    info.bIsReplaceCall = 1;
    info.ulReplaceCallID = old->id;
    // The client learns which call is replaced before that call is destroyed, and can tie the two
    // together.
    tell(events::call_incoming, incoming.id, info);
    destroy_call(*old);
    // The mark came along with on_phone, so the new call needs its own time limit.
    limit_move(incoming);
    return 0;
}

using namespace stage_rows;

constexpr StageRow rows[] = {
    {CallStage::before_incoming, always, in_stage<expect_voice>, next},
    {CallStage::incoming, brings_voice, in_stage<take_voice>, stop},
};

}  // namespace

constinit const StageTable voice_stages = rows;

PartnerAnswer on_move_voice(uint32_t account, const PartnerMessage& message) {
    if (message.call == 0) return PartnerAnswer::done;  // to this phone: it will ring
    Call* call = find_call(message.call);
    if (!call || !call->connected()) return PartnerAnswer::not_found;
    // The mark is set only when the transfer has begun; after a failure the call stays as it was,
    // and the PC hears busy.
    if (logged(services::blind_transfer(*call, own_number(account).c_str()))) return PartnerAnswer::busy;
    call->on_phone.voice_moves = true;
    watch_move(*call);
    return PartnerAnswer::done;
}

// Holds only while the transfer is pending. Afterwards a new call from the same number rings here
// as usual.
bool has_given_voice_away(const ConnectionInfo& caller) {
    return first_call([&](const Call& call) {
        return call.on_phone.voice_moves && call.pending == Pending::blind_transfer &&
               call.remote.number == text_of(caller.number);
    });
}

}  // namespace zan::linkage
