// The SIP stack alone, with a test in the place of call control: it is the call thread, and writes down what it is
// told.
#pragma once

#include <algorithm>
#include <chrono>
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "platform/sip/sip_api.h"
#include "support/addresses.h"
#include "support/patience.h"

namespace zan::test {

class SipPeer;

class Telephone {
public:
    explicit Telephone(std::string address = own_address(1), std::function<void(SipStartSettings&)> change = nullptr);
    ~Telephone();

    const std::string address;
    std::string password = "secret";

    // ---- Lines
    SipAccount account(const std::string& number, const std::vector<std::string>& servers) const;
    uint32_t register_line(uint32_t line, const std::string& number, const std::vector<std::string>& servers);
    bool registers_at(SipPeer& server);  // as 1001, whom the server lets in

    // ---- Calls
    uint32_t call(const std::string& target, CallAim aim = CallAim::normal, uint32_t line = 0);  // its connection
    MediaOffer offer;
    bool calls_for_help = false;
    uint32_t answer_to_calls = 0;                            // what call control says when one comes in
    bool has_ports = true;                                   // for sound
    bool pre_compares = true;                                // tells its capabilities at once, as call control does
    bool lets_present = true;                                // the far end
    std::function<uint32_t(uint32_t connection)> on_change;  // the far end wants to change the call
    std::function<uint32_t(uint32_t connection)> on_transfer;

    uint32_t connection = 0;  // of the last call that came, or that was placed
    ConnectionInfo caller;
    std::vector<media::ChannelRecord> channels;

    // ---- What the stack told: "connected 7001" is that of the signalling events, for call 7001
    std::vector<std::string> events;
    bool heard(const std::string& event) const { return std::ranges::count(events, event) != 0; }
    // Runs the stack's work until the event comes; false when it doesn't in time. It is taken off, and all before it.
    bool hears(const std::string& event, std::chrono::milliseconds limit = patience);
    void work();                           // what waits now
    void pass(std::chrono::milliseconds);  // moves the clock
    void settle();                         // until it listens where it was told to
    void write_down(std::string event);
    std::function<void(const std::string& event)> while_told;  // call control acts from inside a report

    static Telephone* current;
    static constexpr uint32_t call_number = 7001;  // of the first call; the next ones count on
    uint32_t last_call = call_number - 1;
};

// A far end's description: "0" for the port refuses the stream.
std::string sdp(const std::string& address, int port = 4000, const std::string& more = "",
                const std::string& formats = "8 0 101");

}  // namespace zan::test
