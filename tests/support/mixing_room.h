// Where the sound of several telephones meets: each hears all the others, and not itself.
#pragma once

#include <netinet/in.h>

#include <array>
#include <atomic>
#include <cstdint>
#include <deque>
#include <list>
#include <mutex>
#include <string>
#include <thread>

namespace zan::test {

class MixingRoom {
public:
    explicit MixingRoom(std::string host) : host_(std::move(host)), thread_([this] { run(); }) {}
    ~MixingRoom();

    uint16_t add_seat();  // its port for RTP, G.711
    void send_to(uint16_t seat, const std::string& host, uint16_t port);
    void remove_seat(uint16_t seat);
    int loudness(uint16_t seat) const;  // of what was said there last: its largest sample

private:
    using Frame = std::array<int16_t, 160>;  // 20 ms
    struct Seat {
        int socket = -1;
        uint16_t port = 0;
        sockaddr_in far_end{};
        std::deque<Frame> heard;
        uint16_t number = 0;
        int loudness = 0;
    };

    void run();
    void mix();

    const std::string host_;
    mutable std::mutex guard_;
    std::list<Seat> seats_;
    std::atomic<bool> stops_ = false;
    std::thread thread_;
};

}  // namespace zan::test
