// A request that came as a message, by its number: parameters and body, checked, and one reply.
#pragma once

#include <cstdint>
#include <span>
#include <type_traits>

#include "messages/call_message.h"

namespace zan {

class Request {
public:
    explicit Request(const CallMessage& message) : message_(message) {}

    uint32_t id() const { return message_.id(); }
    uint32_t p1() const { return message_.p1(); }
    uint32_t p2() const { return message_.p2(); }
    uint32_t p3() const { return message_.p3(); }
    std::span<const std::byte> body() const { return message_.body(); }
    const char* sender() const { return message_.envelope().sender; }

    // The body as a text; "" when there is none. It always ends with NUL.
    const char* text() const { return reinterpret_cast<const char*>(message_.body().data()); }

    // The body as a record, or null when it is shorter than one.
    template <typename T>
    const T* record(size_t count = 1) const {
        static_assert(std::is_trivially_copyable_v<T>);
        if (count == 0 || body().size() / sizeof(T) < count) return nullptr;
        return reinterpret_cast<const T*>(body().data());
    }

    bool waits() const { return message_.waits(); }
    bool answered() const { return answered_; }

    // Ends the sender's wait; nothing when nobody waits or an answer went out already.
    void reply(uint32_t result, uint32_t out1 = 0, uint32_t out2 = 0, uint32_t out3 = 0,
               std::span<const std::byte> data = {});

    template <typename T>
    void reply_record(uint32_t result, const T& record) {
        reply(result, 0, 0, 0, bytes_of(record));
    }

private:
    const CallMessage& message_;
    bool answered_ = false;
};

// Runs on the call thread. A sender that waits and gets no reply is told that the request isn't served.
struct RequestRow {
    uint32_t id;
    void (*handle)(Request& request);
};

// The rows of each owner; request_table.cpp puts them together.
extern const std::span<const RequestRow> call_requests, supplementary_requests, video_requests, window_requests,
    account_requests, device_requests, diagnosis_requests, core_requests;

}  // namespace zan
