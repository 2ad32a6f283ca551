/*
 * Exchanges short INFO messages with the far end of a call: requests for a whole picture, the
 * state of the microphone, text, quality reports and the wish to record. What is sent goes through
 * send_info, which takes only a call that is talking. What arrives goes to on_info, which deals
 * with picture requests itself, turns down recording, and offers the rest to understands; whether
 * somebody took it decides between 200 and 415.
 */
#include "platform/sip/calls/info.h"

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/conference_in_call.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr char media_control[] = "application/media_control+xml";
constexpr char presentation_stream[] = "slides";
// Whether a user can be heard. Telephones that don't know it say so, and nothing is lost.
constexpr char microphone_state[] = "application/microphone-state";
constexpr char microphone_on[] = "on", microphone_off[] = "off";

// A client of ours may have asked for any other type; who isn't interested says so.
bool somebody_takes(const Call& call, const Message& message) {
    // "application/qos-report+xml" is offered as "application" and "qos-report+xml". Call control
    // returns 0 when somebody has taken it.
    ContentType type;
    const std::string& name = message.body.type;
    const size_t slash = name.find('/');
    copy_text(type.type, name.substr(0, slash));
    copy_text(type.subtype, name.substr(slash + 1));
    return call_control.dialog_info(call.app(), type, message.body.text.c_str()) == 0;
}

bool on_microphone_state(const Call& call, std::string_view state) {
    // Any other word counts as not understood, so the far end gets 415 and the shown state stays
    // as it was.
    if (state != microphone_on && state != microphone_off) return false;
    call_control.channel_active(call.app(), uint8_t{media::audio}, state == microphone_on);
    return true;
}

// A message without a body asks for nothing and is accepted. Types known here are dealt with
// first; only the others reach call control's clients.
bool understands(Call& call, const Message& message) {
    if (!message.body) return true;
    if (message.body.type == conference_lines) return on_conference_lines(call, message.body.text);
    if (message.body.type == microphone_state) return on_microphone_state(call, trimmed(message.body.text));
    return somebody_takes(call, message);
}

}  // namespace

// done only says that the message was sent. What the far end makes of it comes through on_answer,
// which is not called when this returns an error.
Result send_info(uint32_t connection, const Headers& headers, const Body& body, OnAnswer on_answer) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (call->state != CallState::talking) return wrong_state;
    call->dialog->send("INFO", headers, body, std::move(on_answer));
    return done;
}

void on_info(Call& call, uint64_t id, const Message& message) {
    const std::string& text = message.body.text;
    // The text is searched, not parsed, so the request is found however the XML around it is
    // written.
    if (message.body.type == media_control && text.find("picture_fast_update") != text.npos) {
        answer_request(id, 200, "OK");
        // Without the word "slides" the main video is meant. request_key_frame follows the same
        // rule: it names a stream only for the presentation.
        const bool presentation = text.find(presentation_stream) != text.npos;
        call_control.whole_picture_request(call.app(),
                                           uint32_t{presentation ? media::presentation : media::main_video});
        return;
    }
    // It takes this side for a server.
    if (!message.header("Record").empty()) return answer_request(id, 501, "Not Implemented");
    // What else it may say to a camera is a wish that nobody has to grant.
    const bool taken = understands(call, message) || message.body.type == media_control;
    answer_request(id, taken ? 200 : 415, taken ? "OK" : "Unsupported Media Type");
}

Result request_key_frame(uint32_t connection, media::MediaType media_type) {
    const std::string stream =
        media_type == media::presentation ? "<stream_id>" + std::string(presentation_stream) + "</stream_id>" : "";
    return send_info(
        connection, {},
        {media_control, "<?xml version=\"1.0\" encoding=\"utf-8\"?><media_control><vc_primitive>" + stream +
                            "<to_encoder><picture_fast_update/></to_encoder></vc_primitive></media_control>"});
}

Result send_microphone_mute_state(uint32_t connection, bool is_on) {
    return send_info(connection, {}, {microphone_state, is_on ? microphone_on : microphone_off});
}

Result send_qos_info(uint32_t connection, const char* xml) {
    if (!xml) return no_record;
    return send_info(connection, {}, {"application/qos-report+xml", xml});
}

Result send_text(uint32_t connection, const ContentType* type, const char* text) {
    // Both halves of the type are needed, or the far end would get a name such as "text/".
    if (!type || !text || !type->type[0] || !type->subtype[0]) return no_record;
    const std::string media_type = std::string(text_of(type->type)).append("/").append(text_of(type->subtype));
    // The type becomes part of a header, so it is refused if printable would change it. The text
    // goes into the body as it is.
    return printable(media_type) == media_type ? send_info(connection, {}, {media_type, text}) : Result{bad_text};
}

// The server records, not the telephone.
Result record_connection(uint32_t connection, bool stop) {
    // Keeps the connection's number and not the call, which may be gone when the server answers.
    // Provisional answers are passed over; the final one is reported as 0 when accepted, otherwise
    // by its status, such as 501.
    return send_info(connection, {{"Record", stop ? "off" : "on"}}, {}, [connection](const Answer& answer) {
        const CallPtr call = find_call(connection);
        if (call && answer.is_final()) call_control.record_result(call->app(), answer.accepted() ? 0 : answer.status);
    });
}

}  // namespace zan::sip
