// A media port that counts the packets it gets, and can send silence back.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <string>
#include <thread>

#include "support/patience.h"

namespace zan::test {

class RtpCounter {
public:
    explicit RtpCounter(std::string host, uint16_t port = 0);
    ~RtpCounter();

    uint16_t port() const { return port_; }
    int packets() const { return packets_; }
    int voiced_packets() const { return voiced_packets_; }
    int payload_type() const { return payload_type_; }  // of the last packet; -1: none came
    bool hears_type(int payload_type, std::chrono::milliseconds limit = patience) const;
    bool hears_a_voice() const;  // in the next packets of G.711, not only that there are some
    int whole_pictures() const { return whole_pictures_; }  // of H.264, that need none before them
    bool hears(int more_packets, std::chrono::milliseconds limit = patience) const;
    bool hears_silence(std::chrono::milliseconds time = std::chrono::milliseconds(300)) const;

    // The same byte over and over, a packet every 20 ms, until the end.
    static constexpr uint8_t silence = 0xD5;             // of G.711
    static constexpr uint8_t piece_of_a_picture = 0x41;  // of H.264, without the one that it changes
    void talk_to(const std::string& host, uint16_t port, uint8_t payload_type = 8, uint8_t content = silence);

private:
    const std::string host_;
    int socket_ = -1;
    uint16_t port_ = 0;
    std::atomic<int> packets_ = 0, voiced_packets_ = 0, payload_type_ = -1, whole_pictures_ = 0;
    std::atomic<bool> stops_ = false;
    std::thread listener_, talker_;
};

}  // namespace zan::test
