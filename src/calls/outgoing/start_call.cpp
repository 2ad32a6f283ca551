/*
 * Takes an idle call from a dialled number to a running connection. start_call checks the number,
 * hands numbers for help to a path of their own, makes other calls give way, settles aim, account
 * and type, and stores them with the callee; the call then goes out in turn or after others are on
 * hold. call_out runs the start stage, whose row at the end leads to place_call_here: first the
 * media session, then the connection. Steps on the way can end calls, even the one being started,
 * so functions keep its id and look it up again before they touch it.
 */
#include "calls/outgoing/start_call.h"

#include <algorithm>

#include "accounts/account_settings.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_table.h"
#include "calls/call_timers.h"
#include "calls/ending/end_call.h"
#include "calls/ending/end_many.h"
#include "calls/far_end.h"
#include "calls/feature_codes/code_call.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/negotiation.h"
#include "calls/media/session.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/sent_by_others.h"
#include "calls/outgoing/special_calls.h"
#include "calls/room_for_calls.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "calls/windows/windows.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/calls.h"
#include "platform/sip/sip_api.h"
#include "zan_call/accounts.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

// With its terminating zero such a number just fills a buffer of 256, like the one in as_logged.
constexpr uint32_t most_digits = 255;

// What follows a star may be a password, and a conference's code opens it to whoever knows it.
std::string as_logged(const std::string& number, CallAim aim) {
    // Comes before the setting is asked, so an access code stays out of the log even where numbers
    // are shown.
    if (aim == CallAim::one_key_conference) return "***";
    // Where the log may show numbers, 5551234 is written as it is, while *43# goes through the
    // masking because of its star and hash.
    if (!config::hides_numbers_in_log() && number.find_first_of("*#") == number.npos) return number;
    char masked[256] = "";
    return sip::masked_number(number.c_str(), masked, sizeof(masked));
}

// The service types whose code the far end gets as a text of its own.
void copy_alert_text(const Call& call, CallDestination& destination) {
    if (call.feature != Feature::call_alert_on && call.feature != Feature::call_alert_off) return;
    if (call.ipt_data) copy_text(destination.service_text, text_of(call.ipt_data->data.callback.number));
}

// Gives the place as chassis and port with a colon between, such as 3:12. Without a place, or with
// one that is switched off, the location stays empty.
void copy_place(uint32_t account, CallDestination& destination) {
    const LocationSettings* place = config::emergency_location(account);
    if (!place || !place->enabled) return;
    copy_text(destination.location,
              std::string(text_of(place->chassis_id)) + ':' + std::string(text_of(place->port_id)));
}

// Gathers what the signalling needs from the call record. It starts out zeroed, so whatever
// doesn't apply to this call stays empty.
CallDestination destination_of(const Call& call) {
    CallDestination destination{};
    if (call.line.is_shared) {
        destination.shared_line.on_shared_line = true;
        destination.shared_line.shared_line_id = call.line.id;
    }
    destination.aim = call.aim;
    // A number in sent_to goes before the one of the remote side, which is used only when sent_to
    // is empty.
    copy_text(destination.number, call.sent_to.empty() ? call.remote.number : call.sent_to);
    destination.is_video = call.is_video();
    destination.is_for_help = call.emergency;
    destination.bandwidth = call.bandwidth;

    // The aim and the emergency mark are separate: a call for help with the aim normal is marked
    // as such and carries its place, but gets no emergency number from the configuration here.
    switch (call.aim) {
        case CallAim::anonymous:
            logged(config::get(CALL_D_CFG_SIP_ANONYMOUSNUM, destination.anonymous_number,
                               sizeof destination.anonymous_number));
            break;
        case CallAim::emergency:
            logged(config::get(CALL_D_CFG_EMERGENCY_NUMBER, destination.emergency_number,
                               sizeof destination.emergency_number));
            break;
        case CallAim::pickup:
            copy_text(destination.pickup_caller_number, call.pickup_caller_number);
            break;
        default:
            break;
    }
    if (call.emergency) copy_place(call.account, destination);
    copy_alert_text(call, destination);
    copy_text(destination.chairman_name, call.chairman_name);
    return destination;
}

Result offer_media(Call& call) {
    const CapabilityControl control{.sets_video = call.is_video()};
    return offer_capabilities(call, &control);
}

// Creates the connection and sends the call on its way; on a failure nothing is left of it.
Result set_up_connection(Call& call) {
    // If this fails there is no connection to end, so it returns at once. From here on a failure
    // has to reach the common clean-up at the end instead.
    if (const uint32_t result = signalling::create_connection(call.id, call.account, call.protocol, &call.connection)) {
        LOG_ERROR("PA_CallCreate failed[%u]", result);
        return result;
    }
    uint32_t result = offer_media(call);
    if (!result) {
        if (call.is_video()) call.video_requested = true;
        // Only SIP carries the extra body. Its four pointers lead into the call record, and a
        // failure to set it doesn't stop the call.
        if (call.protocol == Protocol::sip && !call.extra_body.body.empty()) {
            const SipExtraBody body{call.extra_body.type.c_str(), call.extra_body.subtype.c_str(),
                                    call.extra_body.disposition.c_str(), call.extra_body.body.c_str()};
            logged(sip::set_extra_body(call.connection, &body));
        }
        const CallDestination destination = destination_of(call);
        result = signalling::start_connection(call.connection, call.protocol, &destination);
    }
    if (result) {
        logged(signalling::end_connection(call.connection, call.protocol));
        // The ended connection must not be addressed again through this call.
        call.connection = no_id;
        LOG_ERROR("PA_SetUpConnection Error=0x%x", result);
    }
    return result;
}

void pause_line_seize(const Call& call) {
    if (call.line.is_shared && config::telephone_system(call.account).line_stays_seized)
        logged(sip::pause_line_seize(call.account, call.line.id));
}

Result connect(Call& call) {
    // A video call goes on even if its windows can't be shown; the failure is only logged.
    if (call.is_video())
        if (const uint32_t result = show_in_windows(call)) LOG_ERROR("CallBasicSetVideoWNDRender Error=0x%x", result);
    // Zero means that the connection is on its way. A failure goes back to the caller only if the
    // protocol was chosen explicitly.
    if (!set_up_connection(call)) return 0;
    if (!call.auto_re_call) return CALL_E_ERR_SIPC_EXECUTE_ERROR;

    // The caller doesn't mind which protocol: the end of this attempt starts the other one.
    LOG_WARNING("Call protocol[%s] failed, swich protocol now!", call.protocol == Protocol::sip ? "sip" : "h323");
    // 503 is the SIP status for an unavailable service: the attempt is reported as if the stack
    // had ended it. Zero is returned afterwards, because with an error place_call_here would
    // delete the media session of a call that is to be tried again.
    const CallEndInfo unavailable{503, 0, 0};
    on_ended_by_stack(call.id, unavailable);
    return 0;
}

// Only the part before the @ loses its hyphens, since a host name may need them: 55-12@my-host
// becomes 5512@my-host. Without an @ the whole text is treated. A number of nothing but hyphens
// comes out empty, which is why start_call checks for that again.
std::string without_hyphens(std::string number) {
    const auto domain = std::ranges::find(number, '@');
    number.erase(std::remove(number.begin(), domain, '-'), domain);
    return number;
}

// Whoever needs help waits for nobody.
Result refuse_out_of_turn(const Call& call, const std::string& dialled) {
    // A call for help passes over all the checks below and drops the operations that still wait.
    if (call.emergency) {
        give_up_waiting_operations();
        return 0;
    }
    // Both refusals come before give_up_unplaced_calls, so that an attempt which is turned down
    // costs no other call its place.
    if (const Result refused = refuse_second_call(call.account, call.id)) return refused;
    if (const Result refused = refuse_number(main_account, call.protocol, dialled.c_str())) return refused;
    give_up_unplaced_calls();
    return finish_running_operation();
}

// Calls that nobody talks in yet make way for this one.
Result refuse_without_place(const Call& call) {
    // The call is still idle itself, so its id goes along to tell it from those that are to end.
    end_idle_calls(call.id);
    // A call-back can be cancelled while another call goes out.
    if (call.feature != Feature::cancel_call_back) end_outgoing_calls();
    // A conversation is sacrificed only for a call for help, and only if there is still one call
    // too many after the others have made way.
    if (!has_one_call_too_many() || (call.emergency && end_a_conversation())) return 0;
    return CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT;
}

Result find_aim(Call& call, const std::string& number, CallAim asked, CallAim* aim) {
    *aim = aim_of_call(call, number.c_str(), asked);
    if (*aim == CallAim::ip_address && !config::ip_calls_enabled(main_account)) {
        LOG_ERROR("not support ip call!!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    // An emergency call leaves by any account that is registered, the next one by another if nothing has rung.
    const bool needs_account = *aim == CallAim::emergency;
    const bool wants_another = call.emergency && *aim == CallAim::normal && !sip::may_reach_help(call.account);
    uint32_t account = needs_account ? 0 : call.account;
    // The account changes only if one was selected and has settings. Otherwise the call keeps its
    // own and is tried with that, as a missing better account is no reason to refuse it.
    if ((needs_account || wants_another) && select_emergency_account(account, &account) == 0 &&
        config::sip_account(account))
        call.account = account;
    return 0;
}

}  // namespace

// Wraps start_call for the client: whatever the outcome, it is told as an event as well as
// returned.
Result services::start_call_for_client(uint32_t call_id, CallType type, const char* number, CallAim asked) {
    const uint32_t result = for_call<start_call>(call_id, type, number, asked);
    // A call that never began would keep its place for ever.
    const Call* call = result ? find_call(call_id) : nullptr;
    // Only an idle call is cleared away. If the client tries to start a call that is already being
    // talked in, the attempt is refused, but the conversation must survive it.
    if (call && call->state == CallState::idle) hang_up_later(call_id);
    tell(events::call_start_result, call_id, result);
    return result;
}

// The order of the steps matters: what can be refused without touching other calls comes first,
// then others make way, and only then is the callee stored and the call sent out.
Result services::start_call(Call& call, CallType type, const char* number, CallAim asked) {
    const uint32_t call_id = call.id;
    if (type == CallType::unknown || !number) {
        LOG_ERROR("Param(id=0x%x) Error!", call_id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::string dialled = number;
    // Hyphens still count here: 250 digits with 6 hyphens make 256 characters and are refused.
    if (dialled.empty() || dialled.size() > most_digits) {
        LOG_ERROR("TelNumber Length Error,len=%zu!", dialled.size());
        return CALL_E_ERR_PARAM_ERROR;
    }
    LOG_INFO("Start call Begin callid[0x%x],number[%s],aim[%d] enCallType[%d]!", call_id,
             as_logged(dialled, asked).c_str(), as_number(asked), as_number(type));
    if (config::strips_hyphens(main_account)) dialled = without_hyphens(std::move(dialled));
    if (dialled.empty()) return CALL_E_ERR_PARAM_ERROR;

    // Starting a call twice is no error: the second request succeeds and changes nothing. Any
    // other state but idle is refused.
    if (call.state == CallState::outgoing || is_placed_soon(call)) return 0;
    if (call.state != CallState::idle) return refuse_in_state(call);
    // Whoever needs help types the number as any other, or clicks on a link. By another line that would lead nowhere.
    const std::string typed = sip::as_typed(call.account, dialled);
    const bool is_number = aim_of_text(typed.c_str()) == CallAim::normal;
    // Calls already marked as emergency are left out, or a call for help would be handed over
    // again and again.
    if (!call.emergency && is_number && calls_help(call.account, typed)) return call_for_help(call, typed.c_str());
    if (call.emergency) dialled = typed;
    RegistrationState registration{};  // whatever it is: there may be no stack for the protocol
    if (const uint32_t result = get_registration_state(main_account, call.protocol, &registration)) {
        LOG_ERROR("Get Register State Error=0x%x", result);
        return result;
    }
    // The mark is only ever switched on here, so a call that had it keeps it whatever aim is asked
    // for. It has to be set before the next steps, which all let calls for help through more
    // easily.
    call.emergency |= asked == CallAim::emergency;
    if (const Result refused = refuse_out_of_turn(call, dialled)) return refused;
    if (const Result refused = refuse_without_place(call)) return refused;
    CallAim aim{};
    if (const uint32_t refused = find_aim(call, dialled, asked, &aim)) return refused;
    // The type is passed by address and may come back changed, so this has to run before
    // remember_callee stores it.
    if (!call.emergency && call.is_conversation())
        if (const uint32_t refused = refuse_without_room(call.account, &type)) return refused;
    // Account, aim and type are final by now; what goes out later is read from the call record,
    // not from these parameters.
    if (const uint32_t result = remember_callee(call, type, aim, dialled.c_str())) {
        LOG_ERROR("Save Error!ret[%d]Aim[%d]", result, as_number(aim));
        return result;
    }
    // Leaves before the question of holding others, so a call for help isn't delayed by it.
    if (call.emergency) return start_call_for_help(call);
    // The other calls are looked through only if this one needs a hold; a single one that has to
    // wait is enough to put the hold first.
    const bool others_wait_first =
        call.needs_hold && first_call([&](const Call& other) { return has_to_wait(other, call_id); });
    return others_wait_first ? start_call_after_hold(call) : call_out_in_turn(call);
}

Result call_out(Call& call) {
    const uint32_t call_id = call.id;
    if (call.state == CallState::outgoing) {
        LOG_INFO("Call State is already calling out, callID:0x%x", call_id);
        return 0;
    }
    if (call.state != CallState::idle) return refuse_in_state(call);
    pause_line_seize(call);
    // On a failure the state stays idle, and by that start_call_for_client recognizes a call that
    // never began.
    if (const uint32_t result = run_stage(call, CallStage::start)) return result;
    // The stage can end the call, for instance when its connection fails. The id shows whether the
    // reference may still be used.
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    call.state = CallState::outgoing;
    // There may be many who need help: the user alone decides how long he waits for his turn.
    if (!call.emergency) limit_ringing(call);
    logged(run_stage(call, CallStage::started));
    return 0;
}

Result place_call_here(Call& call) {
    const uint32_t call_id = call.id;
    Result no_ports = create_media_session(call);
    // Without ports one ringing call is ended for its ports, and the session is tried once more,
    // not again after that. The call itself must still be there after the ending.
    if (no_ports && end_a_ringing_call() && find_call(call_id)) no_ports = create_media_session(call);
    if (no_ports) return no_ports;
    const uint32_t result = connect(call);
    if (!result) return 0;
    LOG_ERROR("start call fail, callID:0x%x, ret:%u", call_id, result);
    // The session was made for this attempt, so it goes with it, unless the call has already gone.
    if (find_call(call_id)) delete_media_session(call);
    return result;
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::start, always, in_stage<place_call_here>, stop},
};

// constinit has the table ready before any code runs, so its users don't depend on the order in
// which files are initialised.
constinit const StageTable outgoing_stages = rows;

}  // namespace zan
