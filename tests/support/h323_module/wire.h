// How the stacks of the tests reach each other, and their gatekeeper.
#pragma once

#include <netinet/in.h>

#include <thread>

#include "platform/h323/stack_media_records.h"

namespace zan::test {

enum class Says : uint32_t {
    // To a gatekeeper, and back
    i_am,   // name, proof
    known,  // first: why not
    unregister,
    where_is,  // name
    it_is_at,  // address; first: whether anybody knows

    // In a call
    calls,  // name; first: type, second: through the gatekeeper
    rings,
    refuses,  // first: reason
    hangs_up,
    declares,  // abilities, addresses; first: whether he takes the call, second: whether he holds it
    has_heard,
    opens,                  // channel
    closes,                 // first: kind of channel
    asks,                   // first: which event, then its words
    to_conference_control,  // first: size of what stands in `name`
};

constexpr char hears_no_answer[] = "1404";  // whoever has this number and logs out

struct Message {
    Says says{};
    uint32_t call = 0;    // of the receiver, 0: he has none yet
    uint32_t sender = 0;  // the sender's
    uint32_t first = 0, second = 0, third = 0;
    char name[256] = {};
    char proof[72] = {};
    uint32_t address = 0;  // IPv4, network order
    h323::ChannelAddress addresses[3];
    h323::Channel channel;
    h323::OwnAbilities abilities;
};

// Every message that comes is handed to `take`, on a thread of the wire's own, with the place that it comes from.
class Wire {
public:
    using Take = void (*)(const Message& message, const sockaddr_in& from);
    bool open(const sockaddr_in& own, Take take);
    void close();
    ~Wire() { close(); }

    void send(const Message& message, const sockaddr_in& to) const;

private:
    int socket_ = -1;
    std::jthread thread_;
};

}  // namespace zan::test
