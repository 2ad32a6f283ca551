// When an unanswered request goes out again by datagram.
#pragma once

#include "platform/sip/wire/library.h"

namespace zan::sip {

// While one lives, the request that this thread sends is a call, or isn't: calls are repeated ever more slowly.
class RepeatedRequest {
public:
    explicit RepeatedRequest(bool is_call);
    ~RepeatedRequest();
    RepeatedRequest(const RepeatedRequest&) = delete;
};

// Of a timer that the library starts: in place of its own pause.
uint64_t pause_of(const tmr* timer, uint64_t usual, tmr_h* then);

}  // namespace zan::sip
