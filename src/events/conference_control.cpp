#include "events/conference_control.h"

#include "common/bytes_of.h"
#include "common/call_type.h"
#include "common/text.h"
#include "events/client_names.h"
#include "messages/message_sending.h"

namespace zan {

namespace {

constexpr uint32_t relay_part = 1;
constexpr uint32_t conference_notice = 10501, notice_part = 2;

}  // namespace

void conference_control::tell(Notice notice, uint32_t call_id, uint32_t result, std::span<const std::byte> record) {
    const Parameters parameters{static_cast<uint32_t>(notice), call_id, result};
    std::ignore = send_message(CallMessage(conference_notice, parameters, record), {client_name()},
                               {conference_control_module, notice_part});
}

void conference_control::hand_on(Relayed kind, Parameters parameters, std::span<const std::byte> message) {
    std::ignore = send_message(CallMessage(static_cast<uint32_t>(kind), parameters, message), {client_name()},
                               {conference_control_module, relay_part});
}

void conference_control::tell_incoming(const CALL_S_SERVERCONF_INCOMING_CALL& call) {
    ConferenceOfCall conference{};
    conference.type = call.ulConfType;
    copy_text(conference.number, text_of(call.acRemoteNum));
    copy_text(conference.name, text_of(call.acRemoteName));
    copy_text(conference.group_uri, text_of(call.acGroupUri));
    copy_text(conference.index, text_of(call.acConfIndex));
    conference.account = call.ulSipAccountID;
    conference.is_shared_line = call.bIsShareLine;
    conference.line = call.ulSCALineID;
    conference.is_video = call.enCallType == as_number(CallType::video);
    tell(Notice::incoming, call.ulCallID, 0, bytes_of(conference));
}

}  // namespace zan
