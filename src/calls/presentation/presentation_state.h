// What a call knows of its presentation.
#pragma once

#include <cstdint>
#include <optional>

#include "platform/media/channel_record.h"

namespace zan {

// The right to present. Clients see the numbers.
enum class PresentationToken : uint32_t {
    free = 0,
    asked_for = 1,
    ours = 3,
    far_ends = 4,
};

// How a conference of H.323 names a telephone.
struct TerminalLabel {
    uint8_t m = 0, t = 0;
    bool operator==(const TerminalLabel&) const = default;
};

struct PresentationState {
    PresentationToken token = PresentationToken::free;
    TerminalLabel own_label, owner;
    bool is_told = false;                        // the client knows that the far end presents
    bool is_hidden = false;                      // the client doesn't want to see it now
    std::optional<media::ChannelRecord> unseen;  // what would be shown then
};

}  // namespace zan
