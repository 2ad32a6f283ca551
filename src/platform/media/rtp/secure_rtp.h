// SRTP for one direction of a stream: protects what we send or opens what the far end sent.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "platform/media/channel_record.h"

struct srtp_ctx_t_;

namespace zan::media {

class SecureRtp {
public:
    enum class Use { protect, open };

    // Room that protection needs behind a packet.
    static constexpr size_t trailer = 10 + 4 + 16 + 4;

    explicit SecureRtp(Use use) : use_(use) {}

    // A record without SRTP ends the protection. A key that is in use already keeps its place in the stream.
    bool set_key(const CryptoRecord& crypto);
    bool is_on() const { return context_ != nullptr; }
    void forget_last_key() { last_.reset(); }
    const CryptoRecord& key() const { return key_; }

    // In place; `size` is the length before and after. False: the packet is to be dropped.
    bool rtp(std::span<uint8_t> buffer, size_t& size);
    bool rtcp(std::span<uint8_t> buffer, size_t& size);

private:
    bool open_in_later_round(std::span<uint8_t> buffer, int& length);
    void keep_few_sources(uint32_t latest);

    Use use_;
    struct End {
        void operator()(srtp_ctx_t_* context) const;
    };
    std::unique_ptr<srtp_ctx_t_, End> context_;
    CryptoRecord key_;
    // The one before, until a packet of the new one comes: some telephones name a new one and go on with the old.
    std::unique_ptr<SecureRtp> last_;
    bool has_opened_ = false;
    uint32_t rounds_tried_ = 0;  // since a packet could be opened
    std::optional<uint32_t> last_unknown_;
    std::vector<uint32_t> sources_;     // whose packets could be opened, the latest last
    std::optional<uint32_t> newcomer_;  // the source that has a place in the context before a packet of it was opened
};

}  // namespace zan::media
