// A small conference server: it is the registrar of its users, takes their requests as lines of text, calls whoever is
// to come, and mixes what they say. Tests can make it refuse, keep silent, or say whatever they like.
#pragma once

#include <atomic>
#include <map>

#include "support/mixing_room.h"
#include "support/patience.h"
#include "support/sip_phone.h"

namespace zan::test {

class ConferenceServer {
public:
    // Others than its own users are called through the exchange.
    explicit ConferenceServer(std::string exchange = "", std::string host = own_address(2));
    ~ConferenceServer();

    SipPhone sip;
    // ---- What a test changes
    std::string name = "room7";          // of its only conference
    std::atomic<int> status = 200;       // of its answers to requests
    std::atomic<bool> announces = true;  // that the conference has been created
    std::atomic<bool> calls_chairman = true;
    std::atomic<bool> has_pictures = false;  // and takes those of its guests
    std::string kind;                        // "00000100": told with its calls, so that they ring as invitations

    // ---- What it has been asked: the texts, in their order
    std::vector<std::string> requests() const;
    std::string request(const std::string& command, std::chrono::milliseconds limit = patience) const;

    // Says something to one of its users, outside of any call.
    void tells(const std::string& user, const std::string& lines);
    void calls(const std::string& user);
    void hangs_up_on(const std::string& user);
    int talking() const;
    bool hears(const std::string& user) const;  // more than silence

private:
    struct Guest {
        SipLeg leg;
        uint16_t seat = 0;
        bool talks = false;
    };

    struct Way {
        std::string uri, host;
    };

    void run();
    Way way_to(const std::string& user) const;
    void on_request(const SipText& request);
    void on_change(const SipText& request);
    std::string offer(uint16_t seat) const;
    std::string answer_to(const std::string& offer, uint16_t seat) const;
    void on_conference_request(const SipText& request);
    void on_password_request(const std::string& request, const std::string& user, const std::string& text);
    void hangs_up_on_everybody();
    void on_answer(const SipText& answer);
    std::string notice(int command, const std::string& more) const;

    const std::string exchange_;
    MixingRoom room_;
    mutable std::mutex guard_;
    std::vector<std::string> requests_;
    std::map<std::string, Guest> guests_;  // by their number
    std::string chairman_;
    std::atomic<bool> stops_ = false;
    std::thread thread_;
};

// The value of a line "key=value".
std::string line_in(const std::string& text, const std::string& key);

}  // namespace zan::test
