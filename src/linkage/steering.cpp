/*
 * Sends what the user does on the PC to a call of the desk phone over to that phone. The rows of
 * the table catch the stages of such a call, and their functions ask the phone and return without
 * waiting. The answer comes later and finds the call again by its id. For holding, resuming and
 * video the answer is only an agreement: call.pending stands until the phone reports the change,
 * the phone refuses, or the patience of ten seconds runs out. Calls placed through the phone are
 * given the same time to appear there.
 */
#include "linkage/steering.h"

#include "calls/call_refusals.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/call_conference_data.h"
#include "calls/find_call.h"
#include "calls/stage_rows.h"
#include "calls/steps/tell_operations.h"
#include "common/text.h"
#include "linkage/client_notices.h"
#include "linkage/phone_calls.h"
#include "linkage/ringing_on_both.h"
#include "linkage/stage_tables.h"
#include "zan_call/conferences.h"

namespace zan::linkage {

namespace {

constexpr std::chrono::seconds patience{10};  // for what the phone has agreed to do

// Puts the phone's own id into the message, whatever stood there. The call may have gone before
// the answer comes, so the callback holds the id on this side, and an answer for a vanished call
// is dropped.
void ask(const Call& call, PartnerMessage message, std::function<void(Call& call, PartnerAnswer answer)> on_answer) {
    message.call = call.on_phone.id;
    tell_partner(call.account, std::move(message),
                 [call_id = call.id, on_answer = std::move(on_answer)](PartnerAnswer answer, const std::string&) {
                     if (Call* call = find_call(call_id)) on_answer(*call, answer);
                 });
}

// The client hears what the phone says to it.
void ask(const Call& call, PartnerMessage message, uint32_t event) {
    ask(call, std::move(message), [event](Call& call, PartnerAnswer answer) {
        tell_client(event, {.account = call.account, .call = call.id, .number = call.remote.number, .result = answer});
    });
}

// The phone has the call as soon as it says so itself.
Result call_from_phone(Call& call, const StageArgument&) {
    // Video chooses both the word for the phone and the event for the client. If the phone
    // refuses, the call is removed at once; if it agrees, expect_phones_call gives it ten seconds
    // to report the call.
    const bool with_video = call.is_video();
    const uint32_t event = with_video ? CALL_E_EVT_TO_UI_JOINT_STARTVIDEOCALL : CALL_E_EVT_TO_UI_JOINT_STARTCALL;
    const CALL_S_CONF_PARAM entrance = conference_parameters(call);
    ask(call,
        {.word = with_video ? PartnerWord::call_with_video : PartnerWord::call,
         .number = call.remote.number,
         .conference_id = std::string(text_of(entrance.confid)),
         .pass_code = std::string(text_of(entrance.confpwd))},
        [event](Call& call, PartnerAnswer answer) {
            tell_client(event,
                        {.account = call.account, .call = call.id, .number = call.remote.number, .result = answer});
            if (answer != PartnerAnswer::done) return remove_phone_call(call);
            expect_phones_call(call);
        });
    return 0;
}

Result answer_on_phone(Call& call, const StageArgument&) {
    ask(call, {.word = PartnerWord::answer}, [](Call& call, PartnerAnswer answer) {
        // It may agree, and then somebody there doesn't let himself be held: the user can ask again.
        if (call.state == CallState::incoming) call.answered = false;
        tell_client(CALL_E_EVT_TO_UI_JOINT_ACCEPTCALL, {.account = call.account, .call = call.id, .result = answer});
    });
    return 0;
}

using TellFailure = void (*)(Call& call, PartnerAnswer why);

// Holding and resuming share the first notice; the template's event tells which of the two has
// failed.
template <uint32_t event>
void tell_not_held(Call& call, PartnerAnswer why) {
    tell_client(CALL_E_EVT_TO_UI_JOINT_HOLD, {.account = call.account, .call = call.id, .result = why});
    tell_operations(event, call.id);
}

void tell_same_video(Call& call, PartnerAnswer) { tell_changed_call_type(call, 1); }

// Does nothing when another request, or none, is pending by now. That keeps a late answer or an
// old timer from spoiling what came after it.
void give_up(Call& call, Pending request, TellFailure tell, PartnerAnswer why) {
    if (call.pending != request) return;
    call.pending = Pending::none;
    tell(call, why);
}

// What the phone has agreed to is done when it reports that.
void change_on_phone(Call& call, PartnerWord word, Pending request, TellFailure tell) {
    // Set before asking, because the phone's report may arrive before its answer. Then pending no
    // longer equals the request, and no timer is started for something already done.
    call.pending = request;
    ask(call, {.word = word}, [=](Call& call, PartnerAnswer answer) {
        if (answer != PartnerAnswer::done) return give_up(call, request, tell, answer);
        if (call.pending != request) return;
        // The call has a single timer for the phone, so an earlier wait is stopped before a new
        // one takes its place.
        call_thread::stop(call.timers.phone_answer);
        call.timers.phone_answer = call_thread::after(patience, [=, call_id = call.id] {
            if (Call* call = find_call(call_id)) give_up(*call, request, tell, PartnerAnswer::nobody);
        });
    });
}

Result hold_on_phone(Call& call, const StageArgument&) {
    change_on_phone(call, PartnerWord::hold, Pending::hold, tell_not_held<CALL_E_EVT_CALL_HOLD_FAILED>);
    return 0;
}

Result resume_on_phone(Call& call, const StageArgument&) {
    change_on_phone(call, PartnerWord::resume, Pending::resume, tell_not_held<CALL_E_EVT_CALL_UNHOLD_FAILED>);
    return 0;
}

// Pending isn't touched: the client hears the phone's answer as the result, and nothing here waits
// for more.
Result transfer_on_phone(Call& call, const char* number) {
    ask(call, {.word = PartnerWord::transfer, .number = number}, CALL_E_EVT_TO_UI_JOINT_BLDTRANSFER);
    return 0;
}

Result divert_on_phone(Call& call, const DivertParameters& to) {
    ask(call, {.word = PartnerWord::divert, .number = to.number}, CALL_E_EVT_TO_UI_JOINT_DIVERT);
    return 0;
}

// The key travels as a text of one character, and the answer isn't passed on to the client.
Result press_on_phone(Call& call, const DtmfParameters& pressed) {
    ask(call, {.word = PartnerWord::press_key, .number = std::string(1, pressed.key)}, [](Call&, PartnerAnswer) {});
    return 0;
}

Result change_video_on_phone(Call& call, Pending request) {
    // Only a pending wish to add video may be overtaken. If the user removes video while the
    // adding still waits, pending becomes the removal, and the answer and timer of the adding then
    // find another request and do nothing.
    if (call.pending != Pending::none && call.pending != Pending::add_video) return refuse_while_waiting(call);
    change_on_phone(call, request == Pending::add_video ? PartnerWord::add_video : PartnerWord::remove_video, request,
                    tell_same_video);
    return 0;
}

// The call stays until the phone has hung up.
Result keep_until_phone_hangs_up(Call& call, const StageArgument&) {
    hang_up_on_phone(call);
    return CALL_E_ERR_OPERATION_ERROR;
}

// The phone was slow to say that it rings: this side has a connection of its own to whoever calls.
bool rings_on_both(const Call& call) {
    return call.state == CallState::incoming && !call.answered && call.connection != no_id && call.on_phone.id != 0 &&
           !call.on_phone.voice_moves;
}

using namespace stage_rows;

// Ending and video are caught by is_on_phone, most other stages by is_phones. The row for end goes
// on with next, since the connection on this side has to be ended as well.
constexpr StageRow rows[] = {
    {CallStage::start, is_phones, call_from_phone, stop},
    {CallStage::answer, is_phones, answer_on_phone, stop},
    {CallStage::before_end, is_on_phone, keep_until_phone_hangs_up, stop},
    {CallStage::end, rings_on_both, in_stage<hang_up_on_phone>, next},
    {CallStage::change_video, is_on_phone, in_stage<change_video_on_phone>, stop},
    {CallStage::hold, is_phones, hold_on_phone, stop},
    {CallStage::resume, is_phones, resume_on_phone, stop},
    {CallStage::blind_transfer, is_phones, in_stage<transfer_on_phone>, stop},
    {CallStage::divert, is_phones, in_stage<divert_on_phone>, stop},
    {CallStage::dtmf, is_phones, in_stage<press_on_phone>, stop},
};

}  // namespace

constinit const StageTable steering_stages = rows;

// Once the phone has reported the call, waits_for_phone no longer holds and the timer changes
// nothing.
void expect_phones_call(Call& call) {
    call.timers.phone_answer = call_thread::after(patience, [call_id = call.id] {
        Call* call = find_call(call_id);
        if (call && waits_for_phone(*call)) remove_phone_call(*call);
    });
}

// Takes the first live call of the phone. Without one nothing is asked, and the caller gets an
// error at once.
Result make_conference() {
    const Call* call = first_call([](const Call& one) { return is_phones(one) && one.state == CallState::live; });
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    ask(*call, {.word = PartnerWord::to_conference}, CALL_E_EVT_TO_UP_JOINT_TO_CONF);
    return 0;
}

void hang_up_on_phone(Call& call) {
    // What the phone hasn't begun yet can only be ended when it has.
    call.on_phone.ends_soon = call.on_phone.id == 0;
    if (call.on_phone.ends_soon) return;
    ask(call, {.word = PartnerWord::hang_up}, [](Call& call, PartnerAnswer answer) {
        // Any answer but not_found leaves the call to the phone's own report. not_found means that
        // no such report will come, so the call is cleared away here. is_phones is asked again
        // because the call may have changed hands since.
        if (answer != PartnerAnswer::not_found || !is_phones(call)) return;
        // Comes before the removal, while the call's id can still be read.
        stop_offering_here(call.id);
        remove_phone_call(call);
    });
}

}  // namespace zan::linkage
