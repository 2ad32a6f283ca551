// What travels between a client, the service and the stacks: a number, three parameters and a body.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace zan {

// The messaging platform's part. Clients step back over both headers from an event's data, so their places are fixed.
struct PlatformHeader {
    uint32_t ticket;  // names the waiting sender; 0: nobody waits
    char sender[12];
    char receiver[12];
    uint32_t sender_part;
    uint32_t receiver_part;
    uint32_t length;  // of what follows this header
};
static_assert(sizeof(PlatformHeader) == 40 && offsetof(PlatformHeader, receiver_part) == 32);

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
    uint32_t body_size;
    uint32_t padding;
};
static_assert(sizeof(CallHeader) == 60);

constexpr size_t message_header_size = sizeof(PlatformHeader) + sizeof(CallHeader);
constexpr size_t longest_message = 61440;  // the call header and the body
constexpr size_t longest_body = longest_message - sizeof(CallHeader);

// Owns one message. The body is aligned for any record, and zeroes follow it, so that a text in it always ends.
class CallMessage {
public:
    CallMessage() = default;
    CallMessage(uint32_t id, uint32_t p1, uint32_t p2, uint32_t p3, std::span<const std::byte> body,
                uint32_t result = 0);

    explicit operator bool() const { return block_ != nullptr; }

    PlatformHeader& platform() const;
    CallHeader& call() const;

    uint32_t id() const { return call().id; }
    uint32_t result() const { return call().result; }
    uint32_t p1() const { return call().values[0].value; }
    uint32_t p2() const { return call().values[1].value; }
    uint32_t p3() const { return call().values[2].value; }
    std::span<std::byte> body() const;

private:
    struct Wipe {
        size_t size = 0;
        void operator()(std::byte* block) const;
    };
    std::unique_ptr<std::byte[], Wipe> block_;
};

template <typename T>
std::span<const std::byte> bytes_of(const T& record) {
    return std::as_bytes(std::span(&record, 1));
}

inline std::span<const std::byte> bytes_of_text(std::string_view text) { return std::as_bytes(std::span(text)); }

}  // namespace zan
