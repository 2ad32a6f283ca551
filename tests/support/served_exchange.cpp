/*
 * Plays a telephone exchange for tests. One thread takes each SIP message from `sip` and acts for
 * the subscriber whose leg has its Call-ID, or, when an INVITE has a new one, for the number in
 * its URI. Calling, holding and sending on run on the test's thread and go out through the same
 * phone. Both threads share the subscribers and their legs under one mutex, recursive because
 * methods that hold it use operator[], which locks it again.
 */
#include "support/served_exchange.h"

#include <algorithm>

namespace zan::test {

namespace {

using namespace std::chrono_literals;

// The answer mirrors the offer: who is offered "sendonly" can but receive. An offer without a
// direction means "sendrecv", the default of SDP.
std::string direction_answering(const std::string& offer) {
    const auto has = [&](const char* direction) { return offer.find(direction) != offer.npos; };
    if (has("a=inactive")) return "inactive";
    return has("a=sendonly") ? "recvonly" : has("a=recvonly") ? "sendonly" : "sendrecv";
}

// The URI must begin with "sip:". In "sip:2001@host" the '@' is at 8, so 8 - 4 = 4 characters from
// index 4 give "2001".
std::string user_in(const std::string& uri) { return uri.substr(4, uri.find('@') - 4); }

}  // namespace

// The thread uses the lock, the map and the stop flag at once, so thread_ has to stay the last
// member of the class.
ServedExchange::ServedExchange(std::string host) : sip(std::move(host)), thread_([this] { run(); }) {}

// The join comes before any member goes away, since run() still uses them until its wait of 20 ms
// ends.
ServedExchange::~ServedExchange() {
    stops_ = true;
    thread_.join();
}

// Makes the subscriber at the first mention of his number. The reference holds until
// forget_subscribers(), however many others join the map.
Subscriber& ServedExchange::operator[](const std::string& number) {
    const std::lock_guard lock(guard_);
    std::unique_ptr<Subscriber>& subscriber = subscribers_[number];
    if (!subscriber) subscriber = std::make_unique<Subscriber>(sip.host);
    return *subscriber;
}

void ServedExchange::forget_subscribers() {
    const std::lock_guard lock(guard_);
    subscribers_.clear();
}

bool ServedExchange::reaches(const std::string& number, std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    // The lock is not kept while waiting, because on_call() needs it to set is_reached. Nothing
    // here sets that flag back, so an earlier call counts too.
    const Subscriber& subscriber = (*this)[number];
    while (!subscriber.is_reached && std::chrono::steady_clock::now() < end) std::this_thread::sleep_for(5ms);
    return subscriber.is_reached;
}

void ServedExchange::calls(const std::string& number, const std::string& uri, const std::string& to_host,
                           const std::vector<std::pair<std::string, std::string>>& more) {
    // Held until the INVITE is out, so that on_answer() can't look for the leg before it is
    // complete.
    const std::lock_guard lock(guard_);
    Subscriber& caller = (*this)[number];
    SipText invite = sip.request("INVITE", uri);
    invite.set("From", "<sip:" + number + '@' + sip.host + ">;tag=" + random_text());
    // These may replace headers set above; the leg is therefore filled from the finished INVITE,
    // not from the arguments.
    for (const auto& [name, value] : more) invite.set(name, value);
    SipLeg leg;
    leg.phone = &sip;
    leg.call_id = invite.header("Call-ID");
    leg.local = invite.header("From");
    leg.remote = invite.header("To");
    leg.target = uri;
    leg.sequence = 1;
    leg.host = to_host;
    caller.leg = leg;
    sip.send(invite.with_body("application/sdp", description(caller, "sendrecv")), to_host);
}

void ServedExchange::holds(const std::string& number) {
    const std::lock_guard lock(guard_);
    Subscriber& subscriber = (*this)[number];
    if (!subscriber.is_in_call()) return;
    subscriber.leg.sends(
        subscriber.leg.request("INVITE").with_body("application/sdp", description(subscriber, "sendonly")));
}

void ServedExchange::sends_on_to(const std::string& number, const std::string& uri) {
    const std::lock_guard lock(guard_);
    Subscriber& subscriber = (*this)[number];
    if (!subscriber.is_in_call()) return;
    // The answer to a REFER needs no ACK, and on_answer() passes over it.
    subscriber.leg.sends(subscriber.leg.request("REFER").add("Refer-To", '<' + uri + '>'));
}

void ServedExchange::run() {
    while (!stops_) {
        const auto message = sip.next(20ms);
        if (!message) continue;
        const std::lock_guard lock(guard_);
        message->is_request() ? on_request(*message) : on_answer(*message);
    }
}

void ServedExchange::on_request(const SipText& request) {
    const std::string method = request.method();
    if (method == "ACK") return;
    Subscriber* subscriber = in_call(request.header("Call-ID"));
    // A CANCEL gets two answers: 487 ends the INVITE that it cancels, and the next line answers
    // the CANCEL itself with 200.
    if (method == "CANCEL" && subscriber) sip.reply(subscriber->leg.last_invite, 487, "Request Terminated");
    if (method != "INVITE") return sip.reply(request, method == "REFER" ? 202 : 200);
    if (!subscriber) return on_call(request);
    // From here on it is an INVITE within a known call, such as a hold. Without answers_changes
    // the caller is left waiting.
    if (!subscriber->answers_changes) return;
    sip.send_back(request,
                  sip.answer_to(request, 200)
                      .with_body("application/sdp", description(*subscriber, direction_answering(request.body))));
}

void ServedExchange::on_call(const SipText& invite) {
    // A number that no test has mentioned gets a subscriber here, who takes calls by default.
    Subscriber& callee = (*this)[user_in(invite.uri())];
    callee.leg = sip.called_by(invite);
    const bool answers = callee.habit == Habit::takes_calls;
    // Music before the answer needs a 183 with a description; ringing is a 180 without one.
    SipText answer = sip.answer_to(invite, answers ? 200 : callee.habit == Habit::rings ? 180 : 183);
    if (callee.habit != Habit::rings) answer.with_body("application/sdp", description(callee, "sendrecv"));
    sip.send_back(invite, answer);
    // Set last, so that a test that sees it finds the leg filled and the answer sent.
    callee.is_reached = true;
}

void ServedExchange::on_answer(const SipText& answer) {
    Subscriber* subscriber = in_call(answer.header("Call-ID"));
    // Provisional answers get no ACK; final ones do, refusals included.
    if (!subscriber || answer.method() != "INVITE" || answer.status() < 200) return;
    SipLeg& leg = subscriber->leg;
    // The To of the answer has the other side's tag, which later requests in the call must repeat.
    leg.remote = answer.header("To");
    if (!answer.header("Contact").empty()) leg.target = uri_in(answer.header("Contact"));
    leg.confirms(answer);
}

Subscriber* ServedExchange::in_call(const std::string& call_id) {
    const auto found =
        std::ranges::find_if(subscribers_, [&](const auto& entry) { return entry.second->leg.call_id == call_id; });
    return found == subscribers_.end() ? nullptr : found->second.get();
}

std::string ServedExchange::description(const Subscriber& subscriber, const std::string& direction) const {
    // Shared by all exchanges and counted up each time, so a changed description never repeats an
    // earlier version in its o= line.
    static std::atomic<int> version = 0;
    return "v=0\r\no=town 1 " + std::to_string(++version) + " IN IP4 " + sip.host + "\r\ns=-\r\nc=IN IP4 " + sip.host +
           "\r\nt=0 0\r\nm=audio " + std::to_string(subscriber.sound.port()) + " RTP/AVP 8 0\r\na=" + direction +
           "\r\n";
}

}  // namespace zan::test
