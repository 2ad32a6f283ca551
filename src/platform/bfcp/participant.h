// Asks the far end for the right to present, where that decides, and hears who has it.
#pragma once

#include "platform/bfcp/exchange.h"
#include "platform/bfcp/seat.h"

namespace zan::bfcp {

class Participant {
public:
    struct Listener {
        std::function<void(bool granted)> answered;
        std::function<void()> revoked;
        std::function<void(bool)> others_present;  // begin, or end
    };

    Participant(const Seat& seat, Exchange& exchange, Listener listener);

    void watch();  // who presents, from now on
    void ask();
    void give_back();
    void forget();                       // the connection has broken: nothing that was asked for gets an answer
    void follow(const Message& notice);  // of the server

    Message message(Primitive primitive) const;

private:
    void on_answer(uint32_t attempt, const Message* answer);
    void follow_request(const FloorRequest& request);
    void follow_floor(const Message& status);
    void release(uint16_t request);

    const Seat seat_;
    Exchange& exchange_;
    const Listener listener_;

    enum class State { idle, asking, granted } state_ = State::idle;
    uint16_t request_ = 0;  // as the server counts; 0: not known yet
    uint32_t attempt_ = 0;
    bool others_present_ = false;
};

}  // namespace zan::bfcp
