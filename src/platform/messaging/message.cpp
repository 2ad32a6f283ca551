#include "platform/messaging/message.h"

#include <cstdlib>
#include <cstring>
#include <new>

namespace zan::messaging {

// A reader may look for the end of a text, or read a short number as a whole word.
static constexpr size_t zeroes_behind = 8;

Message::Message(size_t length, size_t fixed_part) {
    const size_t front = (16 - (sizeof(Envelope) + fixed_part) % 16) % 16;
    const size_t size = front + sizeof(Envelope) + length + zeroes_behind;
    void* block = std::calloc(1, size);
    if (!block) throw std::bad_alloc();
    auto* envelope = new (static_cast<std::byte*>(block) + front) Envelope{};
    envelope->length = static_cast<uint32_t>(length);
    envelope_ = {envelope, FreeMessage{block, size}};
}

void FreeMessage::operator()(Envelope*) const {
    // Passwords travel in messages.
    explicit_bzero(block, size);
    std::free(block);
}

}  // namespace zan::messaging
