/*
 * Plays the far telephone in a SIP call, step by step, so that a test can lead both ends. The
 * phone makes a leg from an invite that came in or from one that it sends; the leg then keeps what
 * later requests of the dialog need: tags, target, route and number. Steps run in the order in
 * which the test names them. A leg points back to its phone, which has to outlive it.
 */
#include "support/sip_phone.h"

#include <algorithm>

namespace zan::test {

// ---- One call

SipText SipLeg::request(const std::string& method) const {
    SipText request = phone->request(method, target);
    request.set("From", local).set("To", remote).set("Call-ID", call_id);
    for (const std::string& step : route) request.add("Route", step);
    return request.set("CSeq", std::to_string(sequence) + ' ' + method);
}

void SipLeg::sends(SipText request) {
    // Raised before use, so `sequence` stays the number of the latest request that was sent:
    // begins_call counts its invite as 1, and a BYE after it goes out as 2.
    if (request.method() != "ACK") request.set("CSeq", std::to_string(++sequence) + ' ' + request.method());
    phone->send(request, host, port);
}

SipText SipLeg::sends(const std::string& method, const std::string& type, const std::string& body) {
    sends(request(method).with_body(type, body));
    return phone->expect("200");
}

void SipLeg::confirms(const SipText& answer, const std::string& description) {
    SipText ack = request("ACK");
    if (!description.empty()) ack.with_body("application/sdp", description);
    // An ACK bears the number of the invite whose answer it confirms, which need not be the
    // latest: "3 INVITE" gives "3 ACK".
    ack.set("CSeq", answer.header("CSeq").substr(0, answer.header("CSeq").find(' ')) + " ACK");
    phone->send(ack, host, port);
}

SipText SipLeg::asks_for(const std::string& description) {
    sends(request("INVITE").with_body("application/sdp", description));
    // Requests, provisional answers and answers to other methods are read and dropped; a refusal
    // is final too and is returned like a 200. Each message starts the five seconds anew. When
    // they run out, the result is an empty text, whose status() is 0.
    while (true) {
        const auto answer = phone->next(std::chrono::seconds(5));
        if (!answer) return {};
        if (answer->is_request() || answer->method() != "INVITE" || answer->status() < 200) continue;
        confirms(*answer);
        // That to an earlier one may have been sent again meanwhile.
        if (answer->header("CSeq").starts_with(std::to_string(sequence) + ' ')) return *answer;
    }
}

SipText SipLeg::holds() { return asks_for(phone->description("sendonly")); }
SipText SipLeg::resumes() { return asks_for(phone->description()); }

SipText SipLeg::sends_on_to(const std::string& uri) {
    sends(request("REFER").add("Refer-To", '<' + uri + '>'));
    return phone->expect("202");
}

void SipLeg::hangs_up() { sends("BYE"); }

SipText SipLeg::is_asked(const std::string& answer_direction) {
    last_invite = phone->expect("INVITE");
    const SipText answer = phone->answer_to(last_invite, 200);
    phone->send_back(last_invite, SipText(answer).with_body("application/sdp", phone->description(answer_direction)));
    phone->expect("ACK");
    return last_invite;
}

void SipLeg::is_hung_up_on() { phone->reply(phone->expect("BYE"), 200); }

// ---- The phone

std::string SipPhone::description(const std::string& direction) const {
    // Shared by the phones of the process and raised with each description, so that a later one
    // counts as a change and not as a repetition.
    static int version = 0;
    std::string text = "v=0\r\no=bob 1 " + std::to_string(++version) + " IN IP4 " + host + "\r\ns=-\r\nc=IN IP4 " +
                       host + "\r\nt=0 0\r\nm=audio " + std::to_string(media.port()) + " RTP/AVP " + formats + "\r\n";
    if (formats.find("101") != formats.npos) text += "a=rtpmap:101 telephone-event/8000\r\n";
    // Attributes belong to the m= line before them, so the codecs and the direction have to stand
    // ahead of `picture`, which brings the next stream.
    return text + codecs + "a=" + direction + "\r\n" + picture;
}

SipLeg SipPhone::called_by(const SipText& invite) {
    SipLeg leg;
    leg.phone = this;
    leg.last_invite = invite;
    leg.call_id = invite.header("Call-ID");
    leg.local = answer_to(invite, 180).header("To");
    leg.remote = invite.header("From");
    leg.target = uri_in(invite.header("Contact"));
    leg.route = invite.all("Record-Route");
    leg.host = invite.from_host;
    // What is too long for a datagram comes over a connection, whose own port takes no requests.
    leg.port = invite.header("Via").starts_with("SIP/2.0/TCP") ? 5060 : invite.from_port;
    return leg;
}

SipLeg SipPhone::rings() {
    const SipLeg leg = called_by(expect("INVITE"));
    reply(leg.last_invite, 180, "Ringing");
    return leg;
}

void SipPhone::answers(SipLeg& leg) {
    // Again and again until it is confirmed, as every telephone does: datagrams get lost.
    const SipText answer = answer_to(leg.last_invite, 200).with_body("application/sdp", description());
    // Up to ten times, half a second apart, so for about five seconds. Other messages that come
    // meanwhile are taken and dropped.
    for (int tries = 0; tries < 10; ++tries) {
        send_back(leg.last_invite, answer);
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
        while (std::chrono::steady_clock::now() < end)
            if (const auto message = next(std::chrono::milliseconds(100)); message && message->method() == "ACK")
                return;
    }
    expect("ACK");
}

SipLeg SipPhone::takes_call() {
    SipLeg leg = rings();
    answers(leg);
    return leg;
}

// The leg is provisional: `remote`, `target` and `route` get their final values in is_answered.
// The body "offer" stands for the phone's own description; an empty one adds no Content-Type.
SipLeg SipPhone::begins_call(const std::string& uri, const std::string& to_host, uint16_t to_port,
                             const std::string& body, const std::string& replaces) {
    SipLeg leg;
    leg.phone = this;
    leg.host = to_host;
    leg.port = to_port;
    leg.sequence = 1;
    SipText invite = request("INVITE", uri);
    leg.call_id = invite.header("Call-ID");
    leg.local = invite.header("From");
    leg.remote = invite.header("To");
    leg.target = uri;
    if (!replaces.empty()) invite.add("Replaces", replaces);
    for (const auto& [name, value] : headers) invite.add(name, value);
    leg.last_invite = invite.with_body("application/sdp", body == "offer" ? description() : body);
    send(leg.last_invite, to_host, to_port);
    return leg;
}

void SipPhone::is_answered(SipLeg& leg) {
    const SipText answer = expect("200");
    // Has to come before confirms(), whose ACK is built from `remote`, `target` and `route`.
    leg.remote = answer.header("To");
    if (!answer.header("Contact").empty()) leg.target = uri_in(answer.header("Contact"));
    leg.route = answer.all("Record-Route");
    // Proxies put themselves in front, so an invite that went through A and then B is answered
    // with B, A; the caller has to pass A first. The called side keeps the order that it got.
    std::reverse(leg.route.begin(), leg.route.end());
    leg.confirms(answer);
}

SipLeg SipPhone::calls(const std::string& uri, const std::string& to_host, uint16_t to_port) {
    SipLeg leg = begins_call(uri, to_host, to_port);
    is_answered(leg);
    return leg;
}

}  // namespace zan::test
