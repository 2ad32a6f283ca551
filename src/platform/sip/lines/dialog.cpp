#include "platform/sip/lines/dialog.h"

#include <algorithm>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/lines/line.h"
#include "platform/sip/lines/outside_address.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/random.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

bool names_a_contact(const std::string& method) {
    return method == "INVITE" || method == "UPDATE" || method == "SUBSCRIBE" || method == "REFER" || method == "NOTIFY";
}

// With several users each has a name for his telephone: call control sets it when it is asked to.
const std::string& user_agent_of(uint32_t line) {
    if (call_control.has_several_users()) call_control.set_user_agent(line);
    return settings.user_agent;
}

// In a call the request goes where the far end's Contact and route say, by way of the server. Whoever stands there
// could pass on a question that the server has asked him, and call in the user's name with the answer.
bool leads_behind_server(const Dialog& dialog) {
    return dialog.entrance != Sender::server || !dialog.route.empty() ||
           !lines[dialog.line].is_servers_name(Uri::parse(dialog.target).host);
}

void learn_realm(Line& line, const std::string& realm) {
    constexpr size_t most = 8;
    if (line.realms.size() < most && std::ranges::count(line.realms, realm) == 0) line.realms.push_back(realm);
}

// The server may ask for calls under another name than for registrations. But whoever the request reaches behind it can
// ask as well, and guess the password at leisure from the proof: after the first name only those count that the server
// has used itself.
bool may_ask_in(const std::string& realm, Dialog& dialog, bool in_call) {
    const std::vector<std::string>& of_server = lines[dialog.line].realms;
    const bool is_known = std::ranges::count(of_server, realm) != 0;
    // In a call the far end has had a word in where the request goes.
    if (!is_known && in_call && !dialog.realm && !of_server.empty()) return false;
    if (!dialog.realm) dialog.realm = realm;
    return is_known || *dialog.realm == realm;
}

// Whether there is something new to prove, and to somebody who may ask for it.
bool take_challenges(Dialog& dialog, Sent& sent, const Request& request, const Message& answer) {
    // Whom the server hands a request on to could ask once more in its name, with the question that it has asked him.
    const bool is_for_server = request.method == "REGISTER";
    // Somebody else may have sent us to the server, so that we call there for him.
    const bool in_call = !dialog.remote_tag.empty();
    const bool is_lines_server = lines[dialog.line].has_server(answer.source.address);
    // The server of who has logged out needn't be the line's any more.
    const bool is_from_server = (is_lines_server && dialog.is_through_server()) ||
                                (is_for_server && answer.source.address == request.target.address);
    if (!is_from_server || (in_call && leads_behind_server(dialog))) return false;
    const size_t proven = sent.challenges.size();
    bool is_new = false;
    for (Challenge& asked : challenges_in(answer)) {
        if (is_for_server && is_lines_server) learn_realm(lines[dialog.line], asked.realm);
        if (!may_ask_in(asked.realm, dialog, in_call)) continue;
        const auto end = sent.challenges.begin() + static_cast<std::ptrdiff_t>(proven);
        const auto known = std::find_if(sent.challenges.begin(), end, [&](const Challenge& other) {
            return same(other.realm, asked.realm) && (other.by_proxy == asked.by_proxy || !is_for_server);
        });
        if (known == end)
            sent.challenges.push_back(std::move(asked));
        else if (asked.is_stale && is_for_server)
            *known = std::move(asked);
        else
            return false;  // A refused password isn't sent again: the server would lock the account.
        is_new = true;
    }
    return is_new;
}

bool prove_password(Sent& sent, Request& request) {
    sent.credentials = {};
    for (Challenge& challenge : sent.challenges) {
        const auto proof = proof_for(challenge, sent.user, request.method, request.uri, request.body);
        if (!proof) return false;
        sent.credentials.add(proof->name, proof->value);
    }
    request.headers.remove("Authorization");
    request.headers.remove("Proxy-Authorization");
    request.headers.add(sent.credentials);
    return true;
}

// The far end's requests come by the connection on which this one has gone, and its server has just said how it sees
// that.
void correct_contact(const Dialog& dialog, Request& request, const Message& answer) {
    Line& line = lines[dialog.line];
    const std::string contact = NameAddress::parse(request.headers.get("Contact")).uri_text;
    if (!names_a_contact(request.method) || !line.has_server(request.target.address)) return;
    if (!learned_new_contact(line, answer, request.target, contact)) return;
    request.headers.remove("Contact");
    request.headers.add("Contact", '<' + line.contact(request.target, dialog.target.starts_with("sips:")) + '>');
}

// Sends the request, and once more for each server on the way that wants the password.
void transmit(DialogPtr dialog, SentPtr sent, Request request, OnAnswer on_answer, uint32_t challenges) {
    sent->id = send_request(request, [=, on_answer = std::move(on_answer)](const Answer& answer) mutable {
        const bool is_challenge = (answer.status == 401 || answer.status == 407) && !sent->is_cancelled;
        if (!is_challenge || challenges == 0 || !take_challenges(*dialog, *sent, request, *answer.message) ||
            !prove_password(*sent, request)) {
            if (on_answer) on_answer(answer);
            return;
        }
        correct_contact(*dialog, request, *answer.message);
        sent->cseq = ++dialog->cseq;
        request.headers.remove("CSeq");
        request.headers.add("CSeq", std::to_string(sent->cseq) + ' ' + request.method);
        transmit(dialog, sent, std::move(request), std::move(on_answer), challenges - 1);
    });
}

}  // namespace

Dialog::Dialog(uint32_t line) : line(line), call_id(new_token(32)), local_tag(new_token()) {
    gate::open_dialog(call_id);
}

Dialog::Dialog(uint32_t line, const Message& request)
    : line(line),
      call_id(request.call_id),
      local_tag(request.our_tag),
      local(request.to.plain()),
      remote(request.from.plain()),
      entrance(request.sender) {
    learn_from_request(request);
    gate::open_dialog(call_id);
}

Dialog::Dialog(const Dialog& other)
    : std::enable_shared_from_this<Dialog>(other),
      line(other.line),
      call_id(other.call_id),
      local_tag(other.local_tag),
      remote_tag(other.remote_tag),
      local(other.local),
      remote(other.remote),
      target(other.target),
      route(other.route),
      hop(other.hop),
      entrance(other.entrance),
      realm(other.realm),
      cseq(other.cseq),
      remote_cseq(other.remote_cseq) {
    gate::open_dialog(call_id);
}

Dialog::~Dialog() { gate::close_dialog(call_id); }

bool Dialog::ends_at_server() const { return !leads_behind_server(*this); }

Request Dialog::request(const std::string& method, uint32_t number, const Headers& headers, const Body& body) const {
    Request request{method, target, {}, body, hop, nullptr};
    std::vector<std::string> steps = route;
    // An old station, without "lr", looks for itself in the first line, and for the far end behind all others.
    Uri first = route.empty() ? Uri() : NameAddress::parse(route.front()).uri;
    if (first.valid() && !has_parameter(first.params, "lr")) {
        first.headers.clear();
        request.uri = first.text();
        steps.erase(steps.begin());
        steps.push_back('<' + target + '>');
    }
    for (const std::string& step : steps) request.headers.add("Route", step);
    request.headers.add("Max-Forwards", "70")
        .add("From", local + ";tag=" + local_tag)
        .add("To", remote_tag.empty() ? remote : remote + ";tag=" + remote_tag)
        .add("Call-ID", call_id)
        .add("CSeq", std::to_string(number) + ' ' + method);
    if (names_a_contact(method))
        request.headers.add("Contact", '<' + lines[line].contact(hop, target.starts_with("sips:")) + '>');
    // A proxy may stand before the telephone for calls to it, too. Strict registrars refuse who doesn't know that.
    if (method == "REGISTER") request.headers.add("Supported", "path");
    if (const std::string& name = user_agent_of(line); !name.empty()) request.headers.add("User-Agent", name);
    request.headers.add(headers);
    return request;
}

Login user_of(uint32_t line) { return {lines[line].authentication_name(), call_control.password(line, Protocol::sip)}; }

SentPtr Dialog::send(const std::string& method, const Headers& headers, const Body& body, OnAnswer on_answer,
                     OnConnectionLost on_connection_lost) {
    constexpr uint32_t servers_that_may_ask = 3;
    if (remote_tag.empty()) entrance = leads_to_server(lines[line], hop) ? Sender::server : Sender::stranger;
    auto sent = std::make_shared<Sent>();
    sent->user = user ? *user : user_of(line);
    sent->cseq = ++cseq;
    Request first = request(method, sent->cseq, headers, body);
    first.on_connection_lost = std::move(on_connection_lost);
    transmit(shared_from_this(), sent, std::move(first), std::move(on_answer), servers_that_may_ask);
    return sent;
}

void Dialog::acknowledge(const Sent& invite, const Body& body) {
    repeated_acks_ = 0;
    last_ack_ = request("ACK", invite.cseq, leads_behind_server(*this) ? Headers() : invite.credentials, body);
    send_unanswered(last_ack_);
}

void Dialog::acknowledge_again(const Message& answer) {
    constexpr uint32_t most = 15;  // within half a minute nobody repeats himself more often
    const uint32_t repeated = repeated_acks_ + 1;
    if (repeated > most) return;
    if (first_number(last_ack_.headers.get("CSeq")) == answer.cseq) {
        send_unanswered(last_ack_);
    } else {
        Sent invite;
        invite.cseq = answer.cseq;
        acknowledge(invite);
    }
    repeated_acks_ = repeated;
}

void Dialog::learn_from_answer(const Message& answer) {
    remote_tag = answer.to_tag;
    const auto steps = answer.all("Record-Route");
    route.assign(steps.rbegin(), steps.rend());
    learn_target(answer);
}

void Dialog::learn_from_request(const Message& request) {
    remote_tag = request.from_tag;
    remote_cseq = request.cseq;
    const auto steps = request.all("Record-Route");
    route.assign(steps.begin(), steps.end());
    // The server may have opened a connection of its own for the request; ours is the one that was checked.
    const Target& server = lines[line].server;
    const bool by_server = server.address == request.source.address && server.transport == request.source.transport;
    hop = by_server ? server : request.source;
    learn_target(request);
}

void Dialog::learn_target(const Message& message) {
    const NameAddress contact = NameAddress::parse(message.header("Contact"));
    // Some name their number when they go back to a call. At the server on the way nobody would know of it.
    const bool is_number = !route.empty() && contact.uri_text == NameAddress::parse(remote).uri_text;
    if (contact.uri.valid() && (target.empty() || !is_number)) target = printable(contact.uri_text);
    if (target.empty()) target = printable(message.from.uri_text);  // some callers don't say where they are
    choose_hop();
}

// The next station is the first of the route, or the far end itself. A name there is the server's own business: it
// stands for the hop that we came by. So does everything on a TLS line, where only one certificate is expected.
void Dialog::choose_hop() {
    if (hop.transport == sip_tls) return;
    const Uri next = route.empty() ? Uri::parse(target) : NameAddress::parse(route.front()).uri;
    if (!is_numeric(next.host) || address_text(record_of(next.host)).empty()) return;
    const uint32_t way = transport_of(next, sip_udp);
    const uint16_t port = next.port ? next.port : usual_port(way);
    // Without a transport it is as we talk to it already.
    if (next.host == hop.address && port == hop.port && transport_of(next, hop.transport) == hop.transport) return;
    hop = {next.host, port, way, next.host};
}

}  // namespace zan::sip
