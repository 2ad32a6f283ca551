/*
 * Carries out on the desk phone what the PC asks for. Each handler finds the call by the id in the
 * message, then either hands an event to the phone's own client or acts directly on the call or
 * its conference. What comes of it goes back as the partner's answer: done, busy or not_found.
 */
#include "linkage/phone_requests.h"

#include "calls/changes/modify_call.h"
#include "calls/conference/call_conference_data.h"
#include "calls/dtmf.h"
#include "calls/find_call.h"
#include "conferences/conferences.h"
#include "linkage/client_notices.h"
#include "linkage/linked_conference.h"

namespace zan::linkage {

namespace {

// A Result other than 0 is a failure; the PC hears just busy, whatever the reason was.
PartnerAnswer answer_of(Result result) { return result ? PartnerAnswer::busy : PartnerAnswer::done; }

}  // namespace

// The call is looked up only to answer not_found early; the client gets its id and the number from
// the message.
PartnerAnswer pass_to_client(uint32_t event, uint32_t account, const PartnerMessage& message) {
    if (!find_call(message.call)) return PartnerAnswer::not_found;
    return answer_of(try_to_tell_client(event, {.account = account, .call = message.call, .number = message.number}));
}

// The step gets the id of the conference, not that of the call. A call outside a server conference
// takes the way through the client.
PartnerAnswer steer_conference(Result (*step)(uint32_t conference), uint32_t event, uint32_t account,
                               const PartnerMessage& message) {
    const Call* call = find_call(message.call);
    if (!call || !is_server_conference_call(*call)) return pass_to_client(event, account, message);
    return answer_of(step(call->conference.id));
}

// A conference that is already awaited is entered at once; otherwise the client gets the number
// with the conference's id and pass code. The event also decides about video.
PartnerAnswer on_call_wanted(uint32_t event, uint32_t account, const PartnerMessage& message) {
    if (message.number.empty()) return PartnerAnswer::not_found;
    const bool with_video = event == CALL_E_EVT_TO_UI_JOINT_STARTVIDEOCALL;
    if (enter_awaited(message, with_video)) return PartnerAnswer::done;
    return answer_of(try_to_tell_client(event, {.account = account,
                                                .number = message.number,
                                                .conference_id = message.conference_id,
                                                .pass_code = message.pass_code}));
}

// The place of the key in the string is the code that is sent: '7' gives 7, '*' 10, '#' 11 and 'D'
// 15. Only the first character of the number counts, and a small 'a' isn't found.
PartnerAnswer on_key_wanted(uint32_t, const PartnerMessage& message) {
    constexpr std::string_view keys = "0123456789*#ABCD";
    Call* call = find_call(message.call);
    const size_t key = message.number.empty() ? keys.npos : keys.find(message.number.front());
    if (!call || key == keys.npos) return PartnerAnswer::not_found;
    return answer_of(send_dtmf(*call, static_cast<uint32_t>(key)));
}

// Data can be added only to a conference on a server, so another call is answered like a missing
// one.
PartnerAnswer on_data_wanted(uint32_t, const PartnerMessage& message) {
    const Call* call = find_call(message.call);
    if (!call || !is_server_conference_call(*call)) return PartnerAnswer::not_found;
    return answer_of(conferences::add_data(call->conference.id));
}

// Any failure here reaches the PC as busy, since answer_of knows no other refusal.
PartnerAnswer on_video_wanted(uint32_t, const PartnerMessage& message) {
    return answer_of(logged(for_call<add_video>(message.call)));
}

PartnerAnswer on_no_video_wanted(uint32_t, const PartnerMessage& message) {
    return answer_of(logged(for_call<remove_video>(message.call)));
}

}  // namespace zan::linkage
