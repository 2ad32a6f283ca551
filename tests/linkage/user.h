// Somebody with a telephone of ours: he does what a test says, in words, and on a desk phone also what the PC wants.
#pragma once

#include <string>

#include "support/client.h"
#include "support/told_process.h"
#include "zan_call/calls.h"

namespace zan::test {

enum class Kind : uint32_t { desk_phone = 0, pc = 1 };

class User {
public:
    // Logs in as 1001. The tone is what the microphone hears. On a telephone where that is the second line, the first
    // one is 1005.
    User(Kind kind, const std::string& exchange, int tone, uint32_t line = 0);

    // "call 1002", "help" calls 112, "answer", "hold", "resume", "end", "transfer 1003", "divert 1003", "key 5",
    // "pair", "unpair", "move": of the first call with which that can be done. "see 1002" calls with pictures, "show"
    // adds them to a call, "hide" removes them. "conference 1002" creates one for both telephones, "meet" asks the
    // phone to make one of its call, "fail" says that this didn't work. "enter room7" calls a conference that has been
    // booked, "choose room7" does so whenever the phone wants one. "data" adds data to the conference, "bring" a held
    // call, "link 0" takes it away from the PC and "link 1" gives it back. "quiet 1" tells the other telephone of
    // do-not-disturb, "quiet 2" of its end. "learns 1009" that this is who talks in a call. "mix" makes a conference
    // here of a held and a live call. "once" takes no second call of a number. The answer is its result. "calls" lists
    // them: "talks 1002, rings 1003", with pictures "sees 1002"; "calls phone" leaves out those of the PC alone.
    // "successor" is the number of the call that has last replaced another one. "lamp" is that of do-not-disturb, as
    // the other telephone has told: "on" or "off".
    std::string does(const std::string& sentence);
    // Waits for this event, unless it has come since the last one that was asked for.
    bool hears(uint32_t event);

    void looks_around(std::chrono::milliseconds time = std::chrono::milliseconds(5));

private:
    std::string calls(bool only_phones) const;
    uint32_t calls_number(const std::string& number, CALL_E_CALL_TYPE type) const;
    void does_what_pc_wants(const Event& event);
    void does_what_phone_wants(const Event& event) const;

    const Kind kind_;
    const uint32_t line_;
    Client client_;
    std::vector<uint32_t> heard_;
    std::string booked_conference_;
    uint32_t successor_ = 0;
    bool lamp_ = false;
};

// The same in a process of his own.
class SecondUser : public ToldProcess {
public:
    SecondUser(Kind kind, const std::string& exchange, int tone, uint32_t line = 0);
    bool hears(uint32_t event);
};

}  // namespace zan::test
