// Only one side of a call presents at a time. Whoever wants to asks the other one for the token, and gives it back.

#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/find_call.h"
#include "calls/presentation/presentation.h"
#include "common/log.h"
#include "events/presentation.h"

namespace zan {

namespace {

using enum PresentationToken;
using namespace std::chrono_literals;

constexpr uint32_t no_answer = 1;  // a reason why nothing is presented; others come from the far end

// The client's record holds t before m, the reverse of TerminalLabel, so the two change places
// here. A label with m = 1 and t = 5 goes out as {5, 1}.
CALL_S_TERMINAL_LABEL shown(const TerminalLabel& label) { return {label.t, label.m}; }

// Presenting devices of H.323 that want to see the channel before they let somebody present.
bool wants_channel_first(const Call& call) {
    // The product name only has to contain this text somewhere, in exactly this spelling. For such
    // a far end the channel opens in ask_for_token, before the token is asked for, and not in
    // begin.
    return call.protocol == Protocol::h323 && call.remote.product.find("Polycom RealPresence") != std::string::npos;
}

// With a total of 1920 and 64 for outgoing sound, at most 1920 - 64 - 32 = 1824 is left. Usually
// the lower of aux_tx_bandwidth and aux_comm_bandwidth is wanted. With aux_comm_bandwidth 1024 and
// video_comm 1856, a conference elsewhere passes the test below, since 1920 <= 1856 + 64, and gets
// 1024 even if aux_tx_bandwidth is only 512.
uint32_t bandwidth_for_presentation(const Call& call) {
    const CALL_S_USER_CAP_SET& agreed = call.media.negotiated;
    constexpr uint32_t least_for_picture = 32, least_for_sound = 64;
    // A conference server passes on more than the call's own picture leaves.
    const bool server_takes_more = endpoint_call_state() == EndpointState::conference_elsewhere &&
                                   agreed.aux_comm_bandwidth < agreed.totalbandwidth &&
                                   agreed.totalbandwidth <= agreed.video_comm + least_for_sound;
    const uint32_t wanted =
        server_takes_more ? agreed.aux_comm_bandwidth : std::min(agreed.aux_tx_bandwidth, agreed.aux_comm_bandwidth);
    // Where nothing was said of the whole this wraps around, and limits nothing.
    return std::min(wanted,
                    agreed.totalbandwidth - call.media.bandwidth.rates[media::audio][media::send] - least_for_picture);
}

Result open_channel(const Call& call) {
    return signalling::open_presentation_channel(call.connection, call.protocol, bandwidth_for_presentation(call));
}

// The last argument is 0 to give the token back and 1 to ask for it. Only the message is sent
// here; a caller that gives up its claim sets the token to free itself.
void give_token_back(const Call& call) {
    logged(signalling::request_presentation_token(call.connection, call.protocol, 0));
}

// The client has asked to present: this is how it went.
void tell_outcome(const Call& call, uint32_t refusal) {
    constexpr uint32_t last_known_reason = 6;
    // The channel was opened in advance, in ask_for_token, so a refusal has to close it again.
    if (refusal && wants_channel_first(call))
        logged(signalling::close_presentation_channel(call.connection, call.protocol));
    // Reasons above 6 reach this event as no_answer, while token_result below carries them
    // unchanged: a refusal of 9 is told as 1 here and as 9 there.
    if (refusal) tell(events::presentation_failed, call.id, {refusal > last_known_reason ? no_answer : refusal});
    tell(events::token_result, call.id, refusal, shown(call.media.presentation.own_label));
}

bool is_held(const Call& call) { return call.state != CallState::live || call.hold.by_peer; }

// Runs once the far end has granted the token, and returns 0 or the reason why nothing is
// presented after all. The call may have been put on hold while the answer was on its way; then
// the token goes straight back.
Result begin(Call& call, const TerminalLabel& owner) {
    if (is_held(call)) {
        call.media.presentation.token = free;
        give_token_back(call);
        return no_answer;
    }
    // Must be set before the channel is opened: if that fails, stop_presenting below does its work
    // only for a token that is ours.
    call.media.presentation.token = ours;
    logged(signalling::tell_presentation_owner(call.connection, call.protocol, owner.m, owner.t));
    // Here the channel is open already, since ask_for_token opened it before asking.
    if (wants_channel_first(call)) return 0;
    const Result failed = open_channel(call);
    if (!failed) return 0;
    logged("the presentation can't be sent", failed);
    logged(stop_presenting(call));
    return no_answer;
}

// A far end that still thinks about it must not let somebody present who doesn't want to any more.
void stop_waiting(Call& call) {
    // Reached when the minute is over, or from stop_presenting. The timer goes first, because
    // on_presentation_answered takes a running timer as the sign that an answer is still awaited.
    // The token may have gone to the far end meanwhile, by a request with priority; then it is
    // left alone and only the outcome is told.
    call_thread::stop(call.timers.aux_token);
    if (call.media.presentation.token == asked_for) {
        call.media.presentation.token = free;
        give_token_back(call);
    }
    tell_outcome(call, no_answer);
}

// Returns 0 once the question is out, which doesn't mean that the token is granted. If the channel
// opens but the question fails, start_presenting reports it through tell_outcome, which closes the
// channel again.
Result ask_for_token(Call& call) {
    if (is_held(call)) return refuse_in_state(call);
    if (wants_channel_first(call))
        if (const Result failed = open_channel(call)) return failed;
    return signalling::request_presentation_token(call.connection, call.protocol, 1);
}

}  // namespace

// Asks even while the far end presents; only a token that is ours or already asked for ends it
// early. The token changes after the question has gone out, so a failure leaves it as it was.
void start_presenting(Call& call) {
    PresentationToken& token = call.media.presentation.token;
    if (token == asked_for || token == ours) {
        LOG_INFO("call 0x%x presents already, or waits for it", call.id);
        return;
    }
    if (const Result refused = ask_for_token(call)) {
        logged("nobody could be asked for the right to present", refused);
        return tell_outcome(call, no_answer);
    }
    token = asked_for;
    call_thread::stop(call.timers.aux_token);
    // The timer keeps the id and not the reference, since the call may be gone within the minute.
    call.timers.aux_token = call_thread::after(60s, [call_id = call.id] { for_call<stop_waiting>(call_id); });
}

// While the answer is awaited this withdraws the question, and the client hears the outcome
// through stop_waiting. A token that is free or the far end's is not touched, and the result is 1.
Result stop_presenting(Call& call) {
    if (call.media.presentation.token == asked_for) {
        stop_waiting(call);
        return 0;
    }
    if (call.media.presentation.token != ours) {
        LOG_ERROR("call 0x%x doesn't present", call.id);
        return 1;
    }
    call.media.presentation.token = free;
    give_token_back(call);
    logged(signalling::close_presentation_channel(call.connection, call.protocol));
    return 0;
}

// The client is told even if stop_presenting refuses because the token isn't ours.
void fail_to_present(Call& call) {
    logged(stop_presenting(call));
    tell(events::presentation_failed, call.id, {no_answer});
}

// An unknown call gives 7, which is no value of PresentationToken, along with the error. The token
// is written in both cases, so the pointer must not be null.
Result get_presentation_token(uint32_t call_id, uint32_t* token) {
    constexpr uint32_t no_call = 7;
    const FoundCall call = look_up(call_id);
    *token = call ? as_number(call->media.presentation.token) : no_call;
    return call.error;
}

// A refusal of 0 grants the token, and m and t then name its owner. Without a running timer the
// answer is late: a grant is handed back, unless the token is ours already, because that would end
// a presentation in progress.
void on_presentation_answered(Call& call, uint32_t refusal, uint8_t m, uint8_t t) {
    const bool is_awaited = call.timers.aux_token != 0;
    if (!is_awaited) {
        LOG_WARNING("an answer on presenting came too late, callID:0x%x", call.id);
        // The client knows nothing of it: nobody would ever give the token back.
        if (refusal == 0 && call.media.presentation.token != ours) give_token_back(call);
        return;
    }
    call_thread::stop(call.timers.aux_token);
    PresentationToken& token = call.media.presentation.token;
    // If the far end took the token while the answer was awaited, it stays far_ends.
    if (refusal && token == asked_for) token = free;
    // Even a granted token can end in a refusal, when begin finds the call on hold or can't open
    // the channel.
    tell_outcome(call, refusal ? refusal : begin(call, {m, t}).code());
}

// The far end gets the token unless this side is waiting for it too and the request has no
// priority. If the answer can't be sent, nothing changes and the client hears nothing.
void on_presentation_requested(Call& call, const PresentationRequest* request) {
    PresentationToken& token = call.media.presentation.token;
    // Read before the token changes hands, as it decides below whether our own channel has to be
    // closed.
    const bool was_ours = token == ours;
    const bool is_granted = token != asked_for || request->has_priority;
    if (logged("the far end's wish to present",
               signalling::answer_presentation_request(call.connection, call.protocol, is_granted)))
        return;
    if (is_granted) token = far_ends;
    if (was_ours) logged(signalling::close_presentation_channel(call.connection, call.protocol));
    tell(events::token_requested, call.id, {request->t, request->m});
}

// A release that concerns this side frees the token and, if we were presenting, closes our
// channel. A question still open survives any release, and a token of ours survives one that names
// somebody else. A token at the far end is free afterwards in either case.
void on_presentation_released(Call& call, const PresentationRequest* request) {
    PresentationState& state = call.media.presentation;
    const TerminalLabel by{request->m, request->t};
    const bool was_taken_away = (request->is_own || by == state.own_label) && state.token != asked_for;
    if (was_taken_away) {
        if (state.token == ours) logged(signalling::close_presentation_channel(call.connection, call.protocol));
        state.token = free;
    }
    if (state.token == far_ends && (by == state.owner || !request->is_own)) state.token = free;
    tell(events::token_released, call.id, shown(was_taken_away ? state.own_label : by));
}

// Opens the channel again for a token that is still ours. It does nothing if the presentation is
// being sent already, and a failure leaves the token with us.
void present_again(Call& call) {
    const bool is_sending = call.media.is_started(media::presentation, media::send);
    if (call.media.presentation.token == ours && call.is_video() && !is_sending)
        logged("the presentation can't go on", open_channel(call));
}

// Notes and passes on who presents, but leaves the token as it is. The owner is compared later, in
// on_presentation_released.
void on_presentation_owner(Call& call, uint8_t m, uint8_t t) {
    call.media.presentation.owner = {m, t};
    tell(events::token_owner, call.id, {t, m});
}

}  // namespace zan
