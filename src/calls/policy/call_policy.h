// Decisions that need no call to be made: plain rules over plain values.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/protocol.h"
#include "common/result.h"

namespace zan {

struct CallLimits {  // of an account
    uint32_t video_calls = 0;
    uint32_t calls = 0;
    uint32_t encrypted_calls = 0;
};

// 0: one more call, or video for an existing one, fits. The reason may also tell that it fits as an audio call only
// (CALL_E_ERR_SHOULD_DEGRADE_TO_AUDIO). The numbers are of calls already there.
Result call_fits(const CallLimits& limits, bool wants_video, uint32_t video_calls, uint32_t audio_calls, bool exists,
                 bool encrypted, uint32_t* fail_reason);

bool encryption_forbids_channel(bool encrypted, Protocol protocol, uint32_t srtp_mode, uint32_t h235_policy);

enum DtmfMethod : uint32_t { dtmf_in_band, dtmf_rfc2833, dtmf_signalling };
// Priorities and what was negotiated, each by method.
uint32_t preferred_dtmf_method(const uint32_t (&priorities)[3], const uint32_t (&negotiated)[3]);

bool is_presenter_product(std::string_view product_text);       // can take every presentation format
bool is_video_endpoint_product(std::string_view product_text);  // one of the video endpoints among them

}  // namespace zan
