// Two rings of texts. A text belongs to its ring until it is taken.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "zan_call/frame_queue.h"

namespace zan {

// Texts leave the library, and the client frees them with free().
struct FreeText {
    void operator()(char* text) const;
};
using OwnedText = std::unique_ptr<char, FreeText>;

// One thread pushes and one takes; more of them need a lock around.
class MessageRings {
public:
    static constexpr uint32_t capacity = 1024;
    enum Ring { requests = 0, texts = 1 };

    MessageRings();
    ~MessageRings();
    MessageRings(const MessageRings&) = delete;
    MessageRings& operator=(const MessageRings&) = delete;

    // False: the ring is full.
    bool push(Ring ring, std::string_view text);
    OwnedText pop(Ring ring);

    // A decoded picture for the client, who frees the node and its buffer.
    bool push_frame(std::span<const uint8_t> frame);

    MsgQueuePair* pair() { return &pair_; }

private:
    bool push_item(Ring ring, void* item);

    MsgQueuePair pair_;
};

}  // namespace zan
