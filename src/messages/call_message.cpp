#include "messages/call_message.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

namespace zan {

// A reader may look for the end of a text, or read a short number as a whole word.
static constexpr size_t zeroes_behind = 8;

CallMessage::CallMessage(uint32_t id, Parameters parameters, std::span<const std::byte> body, uint32_t result) {
    if (body.size() > longest_body) return;
    constexpr size_t front = (16 - bytes_before_body % 16) % 16;  // aligns the body
    const size_t size = front + bytes_before_body + body.size() + zeroes_behind;
    void* block = std::calloc(1, size);
    if (!block) throw std::bad_alloc();
    auto* envelope = new (static_cast<std::byte*>(block) + front) Envelope{};
    envelope->length = static_cast<uint32_t>(sizeof(CallHeader) + body.size());
    envelope_ = {envelope, FreeMessage{block, size}};
    header() = {.id = id,
                .reserved = {},
                .result = result,
                .values = {{1, 4, parameters.p1}, {2, 4, parameters.p2}, {3, 4, parameters.p3}},
                .body_tag = 4,
                .body_size = static_cast<uint32_t>(body.size())};
    std::ranges::copy(body, this->body().begin());
}

void FreeMessage::operator()(Envelope*) const {
    // Passwords travel in messages.
    explicit_bzero(block, size);
    std::free(block);
}

}  // namespace zan
