// An exchange whose subscribers act by themselves: each takes calls and changes, lets them ring, or ignores them.
//
//   ServedExchange town;
//   town["2001"].habit = Habit::rings;
//   ... alice calls 2001 ...
//   EXPECT_TRUE(town.reaches("2001", 2s));
#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <thread>

#include "support/sip_phone.h"

namespace zan::test {

enum class Habit { takes_calls, rings, plays_music };  // before he answers, if ever

struct Subscriber {
    explicit Subscriber(const std::string& host) : sound(host) {}

    RtpCounter sound;  // that he hears
    std::atomic<Habit> habit = Habit::takes_calls;
    std::atomic<bool> answers_changes = true;
    std::atomic<bool> is_reached = false;
    SipLeg leg{};

    bool is_in_call() const { return leg.phone != nullptr; }
};

class ServedExchange {
public:
    explicit ServedExchange(std::string host = own_address(2));
    ~ServedExchange();

    SipPhone sip;
    Subscriber& operator[](const std::string& number);
    void forget_subscribers();
    bool reaches(const std::string& number, std::chrono::milliseconds limit);  // somebody has called him

    // What he does; a call that hasn't reached him he neither holds nor sends on. `more` are headers of his call.
    void calls(const std::string& number, const std::string& uri, const std::string& to_host,
               const std::vector<std::pair<std::string, std::string>>& more = {});
    void holds(const std::string& number);
    void sends_on_to(const std::string& number, const std::string& uri);

private:
    void run();
    void on_request(const SipText& request);
    void on_call(const SipText& invite);
    void on_answer(const SipText& answer);
    Subscriber* in_call(const std::string& call_id);
    std::string description(const Subscriber& subscriber, const std::string& direction) const;

    std::recursive_mutex guard_;
    std::map<std::string, std::unique_ptr<Subscriber>> subscribers_;  // by their number
    std::atomic<bool> stops_ = false;
    std::thread thread_;
};

}  // namespace zan::test
