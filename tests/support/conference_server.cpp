/*
 * Plays a conference server on a thread of its own, which takes SIP messages and tells requests
 * from answers. A conference request is recorded and answered and, with status 200, carried out by
 * calling guests, hanging up on them or telling the chairman. Each call gets a seat in the room
 * and a record in guests_, which the answer to its INVITE completes and a BYE or refusal removes.
 * Tests can ask about guests_ and requests_ from their own thread, so both are used under guard_.
 */
#include "support/conference_server.h"

#include <algorithm>
#include <sstream>

namespace zan::test {

namespace {

using namespace std::chrono_literals;

constexpr char conference_lines[] = "application/conference-control";

std::string user_of(const std::string& uri) {
    const size_t begin = uri.find(':') + 1;
    return uri.substr(begin, uri.find('@') - begin);
}

// Gives 0 without an audio line. The number ends at the space: "m=audio 12140 RTP/AVP 8" gives
// 12140.
uint16_t audio_port(const std::string& description) {
    const size_t line = description.find("m=audio ");
    return line == description.npos ? uint16_t{0} : static_cast<uint16_t>(std::stoi(description.substr(line + 8)));
}

std::string audio_address(const std::string& description) {
    const size_t line = description.find("c=IN IP4 ") + 9;
    return description.substr(line, description.find('\r', line) - line);
}

}  // namespace

// Each line must end in \r\n. getline leaves the \r, which is cut off with the equals sign:
// "cmd-type=241\r" has 13 characters, and 13 - 8 - 2 leaves the 3 of 241. Empty when the key is
// missing.
std::string line_in(const std::string& text, const std::string& key) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(key + '=')) return line.substr(key.size() + 1, line.size() - key.size() - 2);
    return {};
}

ConferenceServer::ConferenceServer(std::string exchange, std::string host)
    : sip(std::move(host)), exchange_(std::move(exchange)), room_(sip.host), thread_([this] { run(); }) {}

ConferenceServer::~ConferenceServer() {
    stops_ = true;
    thread_.join();
}

void ConferenceServer::run() {
    while (!stops_)
        if (const auto message = sip.next(20ms)) message->is_request() ? on_request(*message) : on_answer(*message);
}

// ---- Requests

void ConferenceServer::on_request(const SipText& request) {
    if (request.method() == "ACK") return;
    // Only an INFO outside a call, whose To has no tag yet, is a conference request; one inside a
    // call just gets the 200 below.
    if (request.method() == "INFO" && request.header("Content-Type") == conference_lines &&
        request.header("To").find(";tag=") == std::string::npos)
        return on_conference_request(request);
    if (request.method() == "INVITE") return on_change(request);
    sip.reply(request, 200);
    if (request.method() != "BYE") return;
    std::lock_guard lock(guard_);
    // The guest has hung up himself: his call is found by Call-ID, and his seat goes before the
    // record that knows it.
    std::erase_if(guests_, [&](const auto& guest) {
        if (guest.second.leg.call_id != request.header("Call-ID")) return false;
        room_.remove_seat(guest.second.seat);
        return true;
    });
}

// A guest holds the conference, or comes back to it.
void ConferenceServer::on_change(const SipText& request) {
    std::lock_guard lock(guard_);
    for (const auto& [number, guest] : guests_)
        if (guest.leg.call_id == request.header("Call-ID"))
            return sip.send_back(
                request, sip.answer_to(request, 200).with_body("application/sdp", answer_to(request.body, guest.seat)));
    sip.reply(request, 481);
}

// The seat's number is also the audio port that the guest is told to send to. Payload types 8 and
// 0 are A-law and mu-law.
std::string ConferenceServer::offer(uint16_t seat) const {
    return "v=0\r\no=room 1 1 IN IP4 " + sip.host + "\r\ns=-\r\nc=IN IP4 " + sip.host + "\r\nt=0 0\r\nm=audio " +
           std::to_string(seat) + " RTP/AVP 8 0\r\na=sendrecv\r\n";
}

// Whatever codecs the guest has are welcome. Nobody looks at what he sends.
std::string ConferenceServer::answer_to(const std::string& theirs, uint16_t seat) const {
    const std::string line = "m=video ";
    const size_t begin = theirs.find(line);
    if (begin == theirs.npos) return offer(seat);
    // Keeps his codec list and swaps the port: "m=video 34140 RTP/AVP 106" comes back with 9, or
    // with 0, which refuses the stream. The part ends at the next media line or at the end of the
    // text.
    const size_t port = begin + line.size(), codecs = theirs.find(' ', port), end = theirs.find("m=", port);
    return offer(seat) + line + (has_pictures ? "9" : "0") + theirs.substr(codecs, end - codecs);
}

// What follows the call id may bring further lines: with "c1\r\nattendee-eid=01" the notice ends
// in a call-id line and an attendee line.
std::string ConferenceServer::notice(int command, const std::string& more) const {
    return "service-type=1\r\ncmd-type=" + std::to_string(command) + "\r\ncall-id=" + more + "\r\n";
}

void ConferenceServer::on_conference_request(const SipText& request) {
    const std::string& text = request.body;
    const std::string user = user_of(uri_in(request.header("From")));
    {
        std::lock_guard lock(guard_);
        requests_.push_back(text);
    }
    const std::string password_request = line_in(text, "request");
    const std::string answer = password_request == "random"   ? "random=AAECAwQFBgcICQoLDA0ODxAREhMUFRYX\r\n"
                               : password_request == "create" ? "conference=" + name + "\r\npasscode=4711\r\n"
                                                              : "";
    // The answer goes out before the calls and notices that follow from it. A status other than
    // 200 stops there, though the request is already recorded.
    sip.send_back(request, sip.answer_to(request, status).with_body(conference_lines, answer));
    if (status != 200) return;
    if (!password_request.empty()) return on_password_request(password_request, user, text);
    const std::string command = line_in(text, "cmd-type");
    if (command == "241") {
        chairman_ = user;
        if (announces) tells(user, notice(216, line_in(text, "call-id") + '-' + name));
        if (calls_chairman) calls(user);
    } else if (command == "200") {
        std::istringstream numbers(line_in(text, "attendee-eid"));
        // Numbers are parted by #: "01#02" calls 01, then 02; an empty list calls nobody.
        for (std::string number; std::getline(numbers, number, '#');) calls(number);
    } else if (command == "201") {
        hangs_up_on(line_in(text, "attendee-eid"));
        tells(chairman_, notice(223, name + "\r\nattendee-eid=" + line_in(text, "attendee-eid")));
    } else if (command == "231" || command == "232") {
        tells(chairman_, notice(std::stoi(command), name + "\r\nattendee-eid=" + line_in(text, "attendee-eid")));
    } else if (command == "240") {
        hangs_up_on_everybody();
    }
}

void ConferenceServer::on_password_request(const std::string& request, const std::string& user,
                                           const std::string& text) {
    const std::string number = line_in(text, "number");
    if (request == "create") {
        chairman_ = user;
        if (calls_chairman) calls(user);
    } else if (request == "add") {
        calls(number);
        tells(user, "event=1\r\nconference=" + name + "\r\nnumber=" + number + "\r\nchairman=0\r\n");
    } else if (request == "drop") {
        hangs_up_on(number);
        tells(user, "event=0\r\nconference=" + name + "\r\nnumber=" + number + "\r\n");
    } else if (request == "end") {
        hangs_up_on_everybody();
    }
}

void ConferenceServer::hangs_up_on_everybody() {
    // hangs_up_on takes guard_ itself and erases from guests_, so the numbers are copied first and
    // the lock is let go.
    std::vector<std::string> guests;
    {
        std::lock_guard lock(guard_);
        for (const auto& [number, guest] : guests_) guests.push_back(number);
    }
    for (const std::string& number : guests) hangs_up_on(number);
}

std::vector<std::string> ConferenceServer::requests() const {
    std::lock_guard lock(guard_);
    return requests_;
}

// Looks every 5 ms through a copy, without holding the lock while it sleeps. Of several matching
// requests the oldest is given; empty when none comes in time.
std::string ConferenceServer::request(const std::string& command, std::chrono::milliseconds limit) const {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (std::chrono::steady_clock::now() < end) {
        for (const std::string& text : requests())
            if (line_in(text, "cmd-type") == command || line_in(text, "request") == command) return text;
        std::this_thread::sleep_for(5ms);
    }
    return {};
}

// A registered user is reached at his contact, others through the exchange. The contact
// "sip:01@host:5060" gives the host alone.
ConferenceServer::Way ConferenceServer::way_to(const std::string& user) const {
    const std::string contact = sip.binding(user).contact;
    if (contact.empty()) return {"sip:" + user + '@' + exchange_, exchange_};
    const std::string address = contact.substr(contact.find('@') + 1);
    return {contact, address.substr(0, address.find_first_of(":;"))};
}

void ConferenceServer::tells(const std::string& user, const std::string& lines) {
    const Way way = way_to(user);
    SipText info = sip.request("INFO", way.uri);
    info.set("From", "<sip:lunqorin@" + sip.host + ">;tag=" + random_text());
    sip.send(info.with_body(conference_lines, lines), way.host);
}

// ---- Calls

void ConferenceServer::calls(const std::string& user) {
    const Way way = way_to(user);
    Guest guest;
    guest.seat = room_.add_seat();
    SipLeg& leg = guest.leg;
    leg.phone = &sip;
    leg.host = way.host;
    leg.sequence = 1;
    leg.target = way.uri;
    SipText invite = sip.request("INVITE", leg.target);
    invite.set("From", "<sip:" + name + '@' + sip.host + ">;tag=" + random_text());
    invite.set("Contact", "<sip:" + name + '@' + sip.host + ":5060>;isfocus");
    if (!kind.empty()) invite.add("Conference-Type", kind);
    leg.call_id = invite.header("Call-ID");
    leg.local = invite.header("From");
    leg.remote = invite.header("To");
    invite.with_body("application/sdp", offer(guest.seat));
    {
        std::lock_guard lock(guard_);
        // Stored before the INVITE is sent, as on_answer finds the guest by Call-ID and ignores
        // calls it doesn't know.
        guests_[user] = guest;
    }
    sip.send(invite, way.host);
}

void ConferenceServer::on_answer(const SipText& answer) {
    if (answer.method() != "INVITE" || answer.status() < 200) return;
    std::string joined;
    {
        std::lock_guard lock(guard_);
        const auto found = std::ranges::find_if(
            guests_, [&](const auto& guest) { return guest.second.leg.call_id == answer.header("Call-ID"); });
        if (found == guests_.end()) return;
        Guest& guest = found->second;
        guest.leg.remote = answer.header("To");
        if (answer.status() >= 300) {
            guest.leg.confirms(answer);
            room_.remove_seat(guest.seat);
            // The notice still uses the key, so the record is erased after it.
            tells(chairman_, notice(222, name + "\r\nattendee-eid=" + found->first));
            guests_.erase(found);
            return;
        }
        guest.leg.target = uri_in(answer.header("Contact"));
        guest.leg.route = answer.all("Record-Route");
        // The caller uses the recorded route backwards, nearest proxy first.
        std::ranges::reverse(guest.leg.route);
        guest.leg.confirms(answer);
        // A repeated 200 is confirmed again, but the sound is directed and the guest announced
        // only once.
        if (!std::exchange(guest.talks, true)) {
            room_.send_to(guest.seat, audio_address(answer.body), audio_port(answer.body));
            joined = found->first;
        }
    }
    // Sent after the lock is let go. The chairman isn't told of his own joining.
    if (!joined.empty() && joined != chairman_) tells(chairman_, notice(221, name + "\r\nattendee-eid=" + joined));
}

void ConferenceServer::hangs_up_on(const std::string& user) {
    std::lock_guard lock(guard_);
    const auto guest = guests_.find(user);
    if (guest == guests_.end()) return;
    // The BYE is made from the leg, so it goes before the record is erased. Someone who isn't a
    // guest is passed over.
    guest->second.leg.sends(guest->second.leg.request("BYE"));
    room_.remove_seat(guest->second.seat);
    guests_.erase(guest);
}

bool ConferenceServer::hears(const std::string& user) const {
    constexpr int silence = 200;
    std::lock_guard lock(guard_);
    const auto guest = guests_.find(user);
    return guest != guests_.end() && room_.loudness(guest->second.seat) > silence;
}

// Counts guests who have accepted; for those still being called, talks is not set yet.
int ConferenceServer::talking() const {
    std::lock_guard lock(guard_);
    return static_cast<int>(std::ranges::count_if(guests_, [](const auto& guest) { return guest.second.talks; }));
}

}  // namespace zan::test
