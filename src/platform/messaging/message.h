// One message between named modules of the process: an envelope of fixed layout and its content.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace zan::messaging {

// Clients step back from an event's data to this header, so its fields stay where they are.
struct Envelope {
    uint32_t ticket;  // names the waiting sender; 0: nobody waits
    char sender[12];
    uint32_t sender_part;
    char receiver[12];
    uint32_t receiver_part;
    uint32_t length;  // of the content
};
static_assert(sizeof(Envelope) == 40 && offsetof(Envelope, receiver_part) == 32 && offsetof(Envelope, length) == 36);

struct FreeMessage {
    void* block = nullptr;
    size_t size = 0;
    void operator()(Envelope* envelope) const;
};

class Message {
public:
    Message() = default;

    // The content starts zeroed. What follows `fixed_part` bytes of it is aligned for any record.
    Message(size_t length, size_t fixed_part);

    explicit operator bool() const { return envelope_ != nullptr; }
    Envelope& envelope() const { return *envelope_; }
    std::span<std::byte> content() const {
        return {reinterpret_cast<std::byte*>(envelope_.get() + 1), envelope_->length};
    }

private:
    std::unique_ptr<Envelope, FreeMessage> envelope_;
};

}  // namespace zan::messaging
