// A client creates conferences on a server, comes into them, and steers those that it chairs.
#include "calls/conference/ims_conference.h"
#include "calls/find_call.h"
#include "conferences/conferences.h"
#include "platform/sip/sip_api.h"
#include "service/requests/request_rows.h"
#include "zan_call/conferences.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

// ---- Coming in

void reserve(Request& request) {
    // If reserve() fails without setting them, the client gets 0 and no_id.
    uint32_t conference = 0, call = no_id;
    const uint32_t result = conferences::reserve(request.p1(), &conference, &call);
    request.reply(result, conference, call);
}

void accept(Request& request) {
    // The client has no say in this: the flag is the same for each conference accepted here.
    constexpr uint32_t with_video = 1;
    request.reply(conferences::accept(request.p1(), request.p2(), with_video));
}

void create_from_call(Request& request) {
    // Goes back to the client as it is when no conference comes about.
    uint32_t conference = CALL_D_INVALID_ID;
    const uint32_t result = conferences::create_from_call(request.p1(), request.text(), &conference);
    request.reply(result, conference);
}

// The body is one CALL_S_IMS_CONF_PARAM with its members directly behind it, and the first number
// names the call.
void set_ims_conference(Request& request) {
    const auto* wanted = request.record<CALL_S_IMS_CONF_PARAM>();
    const FoundCall call = look_up(request.p1());
    // A body too short for the record is reported ahead of an unknown call, whose own error is
    // passed on.
    if (!wanted || !call) return request.reply(wanted ? call.error : uint32_t{CALL_E_ERR_PARAM_ERROR});
    // The members stand behind the record.
    const auto behind = request.body().subspan(sizeof(*wanted));
    // The record has been found complete, so cutting it off the front stays within the body.
    // Dividing the rest avoids a product that could overflow: with room for 3 members, a count of
    // 4 is refused. Bytes beyond the counted members are ignored.
    if (behind.size() / sizeof(CALL_S_IMS_CONF_MEMBER) < wanted->ulMemberNum)
        return request.reply(CALL_E_ERR_PARAM_ERROR);
    // The members are read where they lie in the message, so the span is good only as long as the
    // request.
    const auto* first = reinterpret_cast<const CALL_S_IMS_CONF_MEMBER*>(behind.data());
    request.reply(ask_for_ims_conference(*call, *wanted, {first, wanted->ulMemberNum}));
}

uint32_t ask_for_information(const Call& call) {
    const uint32_t result = sip::request_conference_information(call.connection);
    // Whatever the stack reports, the client sees one and the same error code.
    return result ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

// ---- Members

void add_members(Request& request) {
    const uint32_t count = request.p2(), size = request.p3();
    // The zero size is sorted out before it can become a divisor. With a count of 3 and a size of
    // 32 the body needs 96 bytes: 95 / 32 gives 2, which is less than 3, and the request is
    // refused.
    if (count == 0 || size == 0 || request.body().size() / size < count) return request.reply(CALL_E_ERR_PARAM_ERROR);
    request.reply(conferences::add_members(request.p1(), {request.text(), count, size}));
}

void get_pass_code(Request& request) {
    // Null means that there is no code to give, and the client is told that it lacks the right.
    // Otherwise the code is the body of the reply and the three numbers stay 0.
    const char* code = conferences::pass_code(request.p1());
    if (!code) return request.reply(CALL_E_ERR_NO_SERVICE_RIGHT);
    request.reply(0, 0, 0, 0, bytes_of_text(code));
}

// ---- Documents beside the voices

void add_data_to_call(Request& request) {
    const uint32_t conference = request.p1();
    const uint32_t result = conferences::add_data_to_call(conference, request.p2(), request.text());
    // The second step runs only if the first succeeded, so the reply carries the first failure or
    // the result of the second step.
    request.reply(result ? result : conferences::add_data(conference));
}

// Servers join and part conferences by themselves and tell of it; clients that ask have always been told yes.
void leave_to_server(Request& request) { request.reply(0); }

// A handler of its own stands where answer<> isn't enough: the reply carries more than a result,
// an argument is fixed, the body holds a list, or two steps follow each other.
constexpr RequestRow rows[] = {
    {CALL_E_MSG_SERVERCONF_CREATECONFID, reserve},
    {CALL_E_MSG_SERVERCONF_CREATE, answer<conferences::create>},
    {CALL_E_MSG_SERVERCONF_ACCEPT, accept},
    {CALL_E_MSG_SERVERCONF_SET_IMSCONF, set_ims_conference},
    {CALL_E_MSG_REQUEST_IMS_CONFINFO, answer<for_call<ask_for_information>>},
    {CALL_E_MSG_SERVERCONF_TRANSFERTOCONF, answer<conferences::move_call>},
    {CALL_E_MSG_SERVERCONF_TRANSFERTOCONF_NOREFER, create_from_call},

    {CALL_E_MSG_SERVERCONF_LEAVE, answer<conferences::leave>},
    {CALL_E_MSG_SERVERCONF_END, answer<conferences::end>},
    {CALL_E_MSG_LEAVE_ALL_SERVER_CONF, answer<conferences::leave_all>},
    {CALL_E_MSG_END_ALL_SERVER_CONF, answer<conferences::end_all>},
    {CALL_E_MSG_SERVERCONF_HOLD, answer<conferences::hold>},
    {CALL_E_MSG_SERVERCONF_UNHOLD, answer<conferences::resume>},
    {CALL_E_MSG_SERVERCONF_SEND_DTMF, answer<conferences::send_key>},

    {CALL_E_MSG_SERVERCONF_ADDATTENDEE, add_members},
    {CALL_E_MSG_SERVERCONF_ADD_EXTRA_NUM, answer<conferences::add_other_number>},
    {CALL_E_MSG_SERVERCONF_KICKATTENDEE, answer<conferences::remove_member>},
    {CALL_E_MSG_SERVERCONF_MODIFYATTENDEE, answer<conferences::let_speak>},
    {CALL_E_MSG_SERVERCONF_MUTE, answer<conferences::mute>},
    {CALL_E_MSG_SERVERCONF_LOCK, answer<conferences::lock>},
    {CALL_E_MSG_SERVERCONF_SETMODE, answer<conferences::set_media>},
    {CALL_E_MSG_SERVERCONF_SETSUBJECT, answer<conferences::set_subject>},
    {CALL_E_MSG_SERVERCONF_GET_SECURITYCONFNUM, get_pass_code},
    {CALL_E_MSG_SERVERCONF_MERGER, leave_to_server},
    {CALL_E_MSG_SERVERCONF_SPLIT, leave_to_server},

    {CALL_E_MSG_SERVERCONF_TRANSFERTODATACONF, answer<conferences::add_data>},
    {CALL_E_MSG_SERVERCONF_P2PTRANSTODATACONF, add_data_to_call},
    {CALL_E_MSG_SERVERCONF_ADD_P2P_TO_DATACONF, answer<conferences::add_peer_to_data>},
    {CALL_E_MSG_SERVERCONF_REJECT_P2PDATACONF, answer<conferences::refuse_data>},
};

}  // namespace

constinit const std::span<const RequestRow> conference_requests(rows);

}  // namespace zan
