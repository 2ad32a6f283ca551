/*
 * Enters a conference that was booked at the portal: the record is copied out of the message, a
 * call is created, and the access number is dialled with the pass code either beside it or behind
 * it. A refusal, or a record that asks for no call, ends this before a call is created. Once there
 * is a call, the outcome of starting it goes to the conference control as an event, and the
 * function itself returns 0.
 */
#include "service/booked_conference.h"

#include <algorithm>

#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/outgoing/call_setup.h"
#include "common/bytes_of.h"
#include "common/text.h"
#include "config/pairings.h"
#include "events/conference_control.h"
#include "linkage/linked_conference.h"
#include "platform/crypto/crypto.h"
#include "zan_call/conferences.h"

namespace zan {

namespace {

// As the conference control sends it
struct BookedConference {
    char id[16];
    char access_number[128];
    char pass_code[192];
    uint32_t account;
    uint32_t call_type;
    uint32_t places_call;
    uint32_t operation;    // by which the control knows the answer
    uint32_t asks_by_key;  // 0: the pass code travels in the INVITE; else it is dialled
    uint32_t needs_hold;
    char name[256];
};
// The message body is copied over this struct byte by byte, so the fields must stay where the
// sender puts them: 16 + 128 = 144, and 144 + 192 = 336.
static_assert(offsetof(BookedConference, pass_code) == 144 && offsetof(BookedConference, account) == 336);

Result call_with_pass_code(Call& call, const BookedConference& conference, uint32_t media) {
    constexpr uint32_t pictures = 0x16;
    CALL_S_CONF_PARAM entrance{};
    copy_text(entrance.confid, text_of(conference.id));
    copy_text(entrance.confpwd, text_of(conference.pass_code));
    // A failure here is only logged, and the call is started all the same.
    logged(set_conference_parameters(call, &entrance));
    crypto::wipe({reinterpret_cast<uint8_t*>(&entrance), sizeof entrance});
    const std::string number(text_of(conference.access_number));
    return services::start_call(call, call_type(media & pictures), number.c_str());
}

Result dial_pass_code(Call& call, const BookedConference& conference, uint32_t media) {
    // A narrower mask than in call_with_pass_code: media of 0x10 alone leaves a bit there, but 0
    // here.
    constexpr uint32_t pictures = 6;
    std::string number(text_of(conference.access_number));
    // The access number 12345 with the pass code 678 is dialled as 12345*678#.
    number.append("*").append(text_of(conference.pass_code)).append("#");
    const uint32_t result = services::start_call(call, call_type(media & pictures), number.c_str());
    crypto::wipe(number);
    return result;
}

}  // namespace

Result enter_booked_conference(const CallMessage& message) {
    const uint32_t refusal = message.p2(), media = message.p3();
    BookedConference conference{};
    // A shorter body leaves the remaining fields zero, and a longer one is cut off at the size of
    // the struct.
    std::copy_n(message.body().data(), std::min(message.body().size(), sizeof conference),
                reinterpret_cast<std::byte*>(&conference));
    if (config::is_paired_with_phone()) linkage::tell_outcome(refusal);  // the phone may have asked for it
    if (refusal) return refusal;
    if (!conference.places_call) return 0;
    const FoundCall call = services::create_call(conference.account, 0, 0);
    if (!call) return call.error;
    const uint32_t call_id = call->id;
    // Done before the call is started, so that whatever happens to it while it starts finds it
    // marked.
    remember_conference_access_call(call_id);
    call->needs_hold = conference.needs_hold;
    call->chairman_name = text_of(conference.name);
    const uint32_t result = conference.asks_by_key ? dial_pass_code(*call, conference, media)
                                                   : call_with_pass_code(*call, conference, media);
    crypto::wipe({reinterpret_cast<uint8_t*>(conference.pass_code), sizeof conference.pass_code});
    if (result) hang_up_later(call_id);
    // Told after success and failure alike, with the operation by which the control finds its
    // request. That is why a failed start isn't returned as well.
    conference_control::tell(conference_control::Notice::access_result, call_id, conference.operation,
                             bytes_of(result));
    return 0;
}

}  // namespace zan
