// SRTP for one direction of a stream: protects what we send or opens what the far end sent.
#pragma once

#include <cstdint>
#include <span>

#include "platform/media/channel_record.h"

struct srtp_ctx_t_;

namespace zan::media {

class SecureRtp {
public:
    enum class Use { protect, open };

    // Room that protection needs behind a packet.
    static constexpr size_t trailer = 10 + 4 + 16 + 4;

    explicit SecureRtp(Use use) : use_(use) {}
    SecureRtp(SecureRtp&& other) noexcept;
    SecureRtp& operator=(SecureRtp&& other) noexcept;
    ~SecureRtp();

    // A record without SRTP ends the protection. A key that is in use already keeps its place in the stream.
    bool set_key(const CryptoRecord& crypto);
    bool is_on() const { return context_ != nullptr; }
    const CryptoRecord& key() const { return key_; }

    // In place; `size` is the length before and after. False: the packet is to be dropped.
    bool rtp(std::span<uint8_t> buffer, size_t& size);
    bool rtcp(std::span<uint8_t> buffer, size_t& size);

private:
    Use use_;
    srtp_ctx_t_* context_ = nullptr;
    CryptoRecord key_;
};

}  // namespace zan::media
