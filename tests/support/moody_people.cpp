#include "support/moody_people.h"

namespace zan::test {

using namespace std::chrono_literals;

void MoodyPeople::act() {
    if (people_.empty() || (people_.size() < 6 && roll(4) == 0)) return call();
    const auto chosen = std::next(people_.begin(), roll(static_cast<int>(people_.size())));
    Person& person = chosen->second;
    if (!person.unconfirmed.start.empty()) return confirm(person);
    if (person.mood != Mood::talks) return before_answer(person);
    if (!in_conversation(person)) people_.erase(chosen);
}

std::string MoodyPeople::description(const std::string& direction) {
    phones_.picture = pictures[static_cast<size_t>(roll(static_cast<int>(pictures.size())))];
    return phones_.description(direction);
}

std::string MoodyPeople::replaced_call() {
    if (people_.empty()) return "";
    const Person& person = std::next(people_.begin(), roll(static_cast<int>(people_.size())))->second;
    if (person.mood != Mood::talks || !person.is_certain) return "";
    return person.leg.call_id + ";to-tag=" + value_in(person.leg.remote, "tag") +
           ";from-tag=" + value_in(person.leg.local, "tag");
}

void MoodyPeople::call() {
    const std::string replaced = roll(8) ? "" : replaced_call();
    const SipLeg leg = phones_.begins_call(uri_, host_, 5060, description("sendrecv"), replaced);
    people_[leg.call_id] = {leg, Mood::calls, leg.last_invite, {}, false};
}

void MoodyPeople::before_answer(Person& person) {
    if (person.mood == Mood::calls && roll(3) == 0) {
        SipText cancel = person.asked;
        cancel.start.replace(0, 6, "CANCEL");
        phones_.send(cancel.set("CSeq", "1 CANCEL").with_body("", ""), host_);
        person.mood = Mood::gives_up;
    }
    if (person.mood != Mood::rings) return;
    const SipText invite = person.leg.last_invite;
    switch (roll(12)) {
        case 0:
        case 1:
            people_.erase(person.leg.call_id);
            return phones_.reply(invite, roll(2) ? 486 : 603, "No");
        case 2: {
            people_.erase(person.leg.call_id);
            SipText elsewhere = phones_.answer_to(invite, 302, "Moved Temporarily");
            return phones_.send_back(invite, elsewhere.set("Contact", "<sip:2009@" + phones_.host + '>'));
        }
        case 3:  // what is heard meanwhile
            return phones_.send_back(
                invite, phones_.answer_to(invite, 183).with_body("application/sdp", description("sendrecv")));
        case 4:
            answer_invite(person);
            answer_invite(person, "other");  // both at once
            break;
        default:
            answer_invite(person);
    }
    person.mood = Mood::talks;
}

void MoodyPeople::tells_of_transfer(Person& person) {
    const char* const words[] = {"100 Trying", "180 Ringing", "200 OK", "486 Busy Here"};
    const int word = roll(4);
    person.tells_of_transfer = word < 2;
    SipText notify = person.leg.request("NOTIFY");
    notify.add("Event", "refer").add("Subscription-State", word < 2 ? "active;expires=60" : "terminated");
    person.leg.sends(notify.with_body("message/sipfrag", "SIP/2.0 " + std::string(words[word]) + "\r\n"));
}

void MoodyPeople::asks_for_change(Person& person, const std::string& description) {
    person.asked = person.leg.request("INVITE");
    if (!description.empty()) person.asked.with_body("application/sdp", description);
    person.asked.set("CSeq", std::to_string(person.leg.sequence + 1) + " INVITE");
    person.leg.sends(person.asked);
}

bool MoodyPeople::in_conversation(Person& person) {
    SipLeg& leg = person.leg;
    if (person.tells_of_transfer) {
        tells_of_transfer(person);
        return true;
    }
    switch (roll(12)) {
        case 0:
        case 1:
            if (!person.is_certain) return true;
            leg.sends(leg.request("BYE"));  // the other side may have taken another telephone's answer
            return false;
        case 2: {
            std::string target = "<sip:4000@" + phones_.host;
            if (const std::string replaced = replaced_call(); !replaced.empty() && roll(2)) {
                target += "?Replaces=";
                for (const char letter : replaced)
                    target += letter == ';' ? "%3B" : letter == '=' ? "%3D" : std::string(1, letter);
            }
            leg.sends(leg.request("REFER").add("Refer-To", target + '>'));
            return true;
        }
        case 3:
            leg.sends(leg.request("INFO").with_body("application/dtmf-relay", "Signal=5\r\nDuration=160\r\n"));
            return true;
        case 4:
            leg.sends(leg.request("UPDATE").with_body("application/sdp", description("sendrecv")));
            return true;
        case 5:
            asks_for_change(person, "");
            return true;
        case 6: {  // thinks better of his change, which may have been answered
            if (person.asked.start.empty() || leg.sequence == 1) return true;
            SipText cancel = person.asked;
            cancel.start.replace(0, 6, "CANCEL");
            cancel.set("CSeq", std::to_string(std::stoi(person.asked.header("CSeq"))) + " CANCEL");
            phones_.send(cancel.with_body("", ""), host_);
            return true;
        }
        default:
            asks_for_change(person, description(roll(2) ? "sendonly" : "sendrecv"));
            return true;
    }
}

void MoodyPeople::react() {
    while (const auto message = phones_.next(0ms)) {
        if (message->body.starts_with("v=0")) last_description = message->body;
        if (message->is_request()) {
            on_request(*message);
        } else if (const auto person = people_.find(message->header("Call-ID")); person != people_.end()) {
            on_answer(person->second, *message);
        }
    }
}

void MoodyPeople::on_request(const SipText& request) {
    const std::string method = request.method(), call_id = request.header("Call-ID");
    const auto found = people_.find(call_id);
    if (method == "ACK") {
        if (found != people_.end()) found->second.is_certain = true;
        return;
    }
    if (method == "INVITE" && value_in(request.header("To"), "tag").empty()) {
        if (found != people_.end()) return;  // once more
        people_[call_id] = {phones_.called_by(request), Mood::rings, {}, {}, false};
        return phones_.reply(request, roll(3) ? 180 : 100, "Ringing");
    }
    const bool is_for_other = value_in(request.header("To"), "tag") == "other";
    if (found == people_.end() || is_for_other) return phones_.reply(request, method == "BYE" ? 200 : 481, "Gone");
    Person& person = found->second;
    if (method == "INVITE") {
        person.leg.last_invite = request;
        const int mood = calm_ ? 0 : roll(8);
        if (mood > 1) return answer_invite(person);
        return phones_.reply(request, mood ? 491 : 488, "Not now");
    }
    phones_.reply(request, method == "REFER" ? 202 : 200);
    if (method == "REFER") person.tells_of_transfer = true;
    if (method == "BYE") people_.erase(found);
    if (method != "CANCEL" || person.mood != Mood::rings) return;
    if (roll(4) == 0) {  // he has just answered
        answer_invite(person);
        person.mood = Mood::talks;
        return;
    }
    const SipText invite = person.leg.last_invite;
    people_.erase(found);
    phones_.reply(invite, 487, "Request Terminated");
}

void MoodyPeople::on_answer(Person& person, const SipText& answer) {
    if (answer.method() != "INVITE" || answer.status() < 200) return;
    if (answer.status() >= 300) {
        SipText ack = person.asked;
        ack.start.replace(0, 6, "ACK");
        ack.set("To", answer.header("To")).set("CSeq", std::to_string(std::stoi(answer.header("CSeq"))) + " ACK");
        phones_.send(ack.with_body("", ""), host_);
        if (person.mood != Mood::talks) people_.erase(person.leg.call_id);
        return;
    }
    person.unconfirmed = answer;
    if (calm_ || roll(4) != 0) confirm(person);
}

void MoodyPeople::confirm(Person& person) {
    SipLeg& leg = person.leg;
    const SipText answer = std::exchange(person.unconfirmed, {});
    leg.remote = answer.header("To");
    leg.target = uri_in(answer.header("Contact"));
    leg.confirms(answer, person.asked.body.empty() ? description("sendrecv") : "");
    person.is_certain = true;
    if (std::exchange(person.mood, Mood::talks) != Mood::gives_up) return;
    leg.hangs_up();
    people_.erase(leg.call_id);
}

void MoodyPeople::answer_invite(const Person& person, const std::string& tag) {
    const SipText& invite = person.leg.last_invite;
    SipText answer = phones_.answer_to(invite, 200);
    if (!tag.empty()) answer.set("To", invite.header("To") + ";tag=" + tag);
    phones_.send_back(invite, answer.with_body("application/sdp", description("sendrecv")));
}

void MoodyPeople::calm_down() {
    calm_ = true;
    for (auto& [call_id, person] : std::map(people_))
        if (!person.unconfirmed.start.empty()) confirm(people_[call_id]);
}

std::string MoodyPeople::story() const {
    std::string story;
    const char* const moods[] = {"rings", "calls", "gives up", "talks"};
    for (const auto& [call_id, person] : people_) story += call_id + ' ' + moods[static_cast<int>(person.mood)] + "; ";
    return story;
}

}  // namespace zan::test
