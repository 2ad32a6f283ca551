// Many people with one telephone each, all at one address, who do to each other whatever the dice say.
#pragma once

#include <map>
#include <random>

#include "support/sip_phone.h"

namespace zan::test {

class MoodyPeople {
public:
    // They call `uri`, which is reached at `host`.
    MoodyPeople(SipPhone& phones, std::string uri, std::string host, std::mt19937& dice)
        : phones_(phones), uri_(std::move(uri)), host_(std::move(host)), dice_(dice) {}

    void act();        // one of them does something of his own accord
    void react();      // to everything that has come
    void calm_down();  // from now on they only answer, and confirm what they owe
    size_t in_calls() const { return people_.size(); }
    std::string story() const;  // who is still in a call

    std::vector<std::string> pictures = {""};  // what they offer beside sound, now this, now that
    std::string last_description;              // of the other side

private:
    enum class Mood { rings, calls, gives_up, talks };
    struct Person {
        SipLeg leg;
        Mood mood = Mood::rings;
        SipText asked;        // his own INVITE
        SipText unconfirmed;  // its answer, which waits for his ACK
        bool tells_of_transfer = false;
        bool is_certain = false;  // that both know of the call: before that nobody hangs up
    };

    std::string description(const std::string& direction);
    int roll(int sides) { return static_cast<int>(dice_() % static_cast<unsigned>(sides)); }
    void call();
    void before_answer(Person& person);
    bool in_conversation(Person& person);  // false: he has hung up
    void tells_of_transfer(Person& person);
    void asks_for_change(Person& person, const std::string& description);  // "": the other side is to begin
    std::string replaced_call();  // of any of them, as Replaces names it; "": nobody talks
    void on_request(const SipText& request);
    void on_answer(Person& person, const SipText& answer);
    void confirm(Person& person);
    void answer_invite(const Person& person, const std::string& tag = "");  // of another telephone of his

    SipPhone& phones_;
    const std::string uri_, host_;
    std::mt19937& dice_;
    std::map<std::string, Person> people_;  // by their Call-ID
    bool calm_ = false;
};

}  // namespace zan::test
