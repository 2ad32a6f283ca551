// What travels between a client, the service and the stacks: a number, three parameters and a body.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "common/result.h"

namespace zan {

// Clients step back from an event's data to this and the next record, so their fields stay where they are.
struct Envelope {
    uint32_t ticket;  // names the waiting sender; 0: nobody waits
    char sender[12];
    uint32_t sender_part;
    char receiver[12];
    uint32_t receiver_part;
    uint32_t length;  // of what follows
};
static_assert(sizeof(Envelope) == 40 && offsetof(Envelope, receiver_part) == 32 && offsetof(Envelope, length) == 36);

struct MessageValue {
    uint32_t tag;
    uint32_t length;
    uint32_t value;
};

struct CallHeader {
    uint32_t id;
    uint32_t reserved[2];
    uint32_t result;
    MessageValue values[3];
    uint32_t body_tag;
    uint32_t body_size;
};
static_assert(sizeof(CallHeader) == 60 && offsetof(CallHeader, body_size) == 56);

constexpr size_t longest_message = 61440;  // the call header and the body
constexpr size_t longest_body = longest_message - sizeof(CallHeader);

// Clients find the whole message this many bytes in front of an event's data.
constexpr size_t bytes_before_body = sizeof(Envelope) + sizeof(CallHeader);
static_assert(bytes_before_body == 100);

struct Parameters {
    uint32_t p1 = 0, p2 = 0, p3 = 0;
};

struct FreeMessage {
    void* block = nullptr;
    size_t size = 0;
    void operator()(Envelope* envelope) const;
};

class CallMessage {
public:
    CallMessage() = default;

    // A body above `longest_body` gives an empty message.
    CallMessage(uint32_t id, Parameters parameters, std::span<const std::byte> body = {}, uint32_t result = 0);

    explicit operator bool() const { return envelope_ != nullptr; }

    Envelope& envelope() const { return *envelope_; }
    CallHeader& header() const { return *reinterpret_cast<CallHeader*>(envelope_.get() + 1); }

    uint32_t id() const { return header().id; }
    Result result() const { return header().result; }
    uint32_t p1() const { return header().values[0].value; }
    uint32_t p2() const { return header().values[1].value; }
    uint32_t p3() const { return header().values[2].value; }

    // Aligned for any record; zeroes follow it, so that a text in it always ends.
    std::span<std::byte> body() const {
        return {reinterpret_cast<std::byte*>(&header() + 1), envelope().length - sizeof(CallHeader)};
    }

    // Whether somebody waits for an answer.
    bool waits() const { return envelope().ticket != 0; }

private:
    std::unique_ptr<Envelope, FreeMessage> envelope_;
};

}  // namespace zan
