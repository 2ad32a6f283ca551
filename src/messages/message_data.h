// What a request or an event carries behind its parameters: a record, a row of them, or a text.
#pragma once

#include <concepts>
#include <type_traits>

#include "common/result.h"
#include "messages/call_message.h"
#include "zan_call/errors.h"

namespace zan {

// Where a client or an owner hands over nothing, the whole message is refused with the given code.
class MessageData {
public:
    MessageData() = default;
    MessageData(std::span<const std::byte> bytes) : bytes_(bytes) {}

    MessageData(const char* text, uint32_t refusal = CALL_E_ERR_PARAM_ERROR) : refusal_(text ? 0 : refusal) {
        if (text) bytes_ = bytes_of_text(text);
    }

    template <typename T>
        requires std::is_trivially_copyable_v<T>
    MessageData(const T* record, uint32_t refusal = CALL_E_ERR_PARAM_ERROR) : refusal_(record ? 0 : refusal) {
        if (record) bytes_ = bytes_of(*record);
    }

    template <typename T>
        requires(std::is_class_v<T> && std::is_trivially_copyable_v<T>)
    MessageData(const T& record) : bytes_(bytes_of(record)) {}

    std::span<const std::byte> bytes() const { return bytes_; }
    Result refusal() const { return refusal_; }

private:
    std::span<const std::byte> bytes_;
    uint32_t refusal_ = 0;
};

template <typename T>
MessageData rows(const T* first, size_t count) {
    if (!first || count > longest_body / sizeof(T)) return {static_cast<const char*>(nullptr)};
    return std::as_bytes(std::span(first, count));
}

inline MessageData bytes_at(const void* data, size_t length) {
    return data ? std::span(static_cast<const std::byte*>(data), length) : std::span<const std::byte>();
}

// An empty text is as good as none.
inline MessageData given_text(const char* text) { return {text && *text ? text : nullptr}; }

inline MessageData text_if_any(const char* text) { return text ? MessageData(text) : MessageData(); }

}  // namespace zan
