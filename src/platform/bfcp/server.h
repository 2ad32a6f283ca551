// Gives the right to present, or refuses it, where the far end asks for it here.
#pragma once

#include "platform/bfcp/exchange.h"
#include "platform/bfcp/seat.h"

namespace zan::bfcp {

class Server {
public:
    struct Listener {
        std::function<void()> wanted;    // `decide` follows, at once or later
        std::function<void()> released;  // what the far end had
    };

    // `seat`: the far end's.
    Server(const Seat& seat, Exchange& exchange, Listener listener);

    void serve(const Message& request);
    bool decide(bool granted);  // false: the far end waits for nothing
    void revoke();
    void forget();  // the connection has broken: the far end begins anew

    // This side presents without asking anybody, or ends it.
    void tell_own(bool presents);

    bool has_granted() const { return theirs_.status == RequestStatus::granted; }

private:
    Error objection(const Message& request) const;
    void take_request(const Message& request);
    void end_request(const Message& request);
    void set(RequestStatus status);
    Message status_of_request() const;
    Message status_of_floor() const;
    void tell(Message notice);

    const Seat seat_;
    Exchange& exchange_;
    const Listener listener_;

    FloorRequest theirs_, own_;
    std::optional<Message> waits_;  // for the first word on its request
    uint16_t last_request_ = 0;
    bool is_watched_ = false;  // the far end wants to know who presents
};

}  // namespace zan::bfcp
