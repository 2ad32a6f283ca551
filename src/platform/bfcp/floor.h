// Who may present in a call: one of its two sides at a time, as they tell each other over BFCP. For the call thread.
#pragma once

#include "platform/bfcp/participant.h"
#include "platform/bfcp/server.h"

namespace zan::bfcp {

// Who decides, as the two sides have agreed. Often each decides on what the other asks for.
struct Roles {
    std::optional<Seat> at_far_end;  // it decides on our requests; without it, nobody needs to
    std::optional<Seat> at_ours;     // the far end's, which asks here
    bool operator==(const Roles&) const = default;

    // When both ask at the same time. Both know the same numbers, and so decide alike.
    bool we_go_first() const { return !at_far_end || (at_ours && at_ours->conference > at_far_end->conference); }
};

class Floor {
public:
    struct Listener {
        std::function<void(bool granted)> answered;     // to our request
        std::function<void(bool has_priority)> wanted;  // by the far end: `answer` follows, at once or later
        std::function<void(bool was_ours)> released;    // given back, or taken away
        std::function<void(const std::string&)> conference_control;  // its message, from the far end
        std::function<void()> understands_conference_control;        // the far end does
    };

    Floor(const Roles& roles, bool over_datagrams, Send send, Listener listener);

    void start();  // the connection is there
    void lose();   // it has broken
    void leave();  // the call ends
    void take(std::string_view bytes);

    // What follows from these is heard later, never from inside.
    void ask();
    void give_back();
    void answer(bool granted);
    bool send_conference_control(std::string data);  // false: too long, or the far end wouldn't understand
    static constexpr size_t most_conference_control = 0xFFFF;

    bool is_far_ends() const { return holder_ == Holder::far_end; }

private:
    enum class Holder { nobody, us, far_end };

    void hear_answer(bool granted);
    void hear_of_others(bool present);
    void end_hold_of(Holder holder);

    const Roles roles_;
    const Listener listener_;
    Exchange exchange_;
    std::optional<Participant> participant_;
    std::optional<Server> server_;

    Holder holder_ = Holder::nobody;
    bool is_asking_ = false;
    bool understands_conference_control_ = false;
    call_thread::Timer soon_;
};

}  // namespace zan::bfcp
