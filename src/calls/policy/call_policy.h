// Decisions that need no call to be made: plain rules over plain values.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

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

enum EncryptType : uint32_t { encryption_off, encryption_optional, encryption_mandatory, encryption_undetermined };
EncryptType encryption_type(uint32_t h235_policy, Protocol protocol, uint32_t srtp_mode);
bool encryption_forbids_channel(bool encrypted, Protocol protocol, uint32_t srtp_mode, uint32_t h235_policy);

enum DtmfMethod : uint32_t { dtmf_in_band, dtmf_rfc2833, dtmf_signalling };
// Priorities and what was negotiated, each by method.
uint32_t preferred_dtmf_method(const uint32_t (&priorities)[3], const uint32_t (&negotiated)[3]);

enum RemoteProduct : uint32_t {
    own_product_room = 0,
    lifesize = 1,
    tandberg = 2,
    polycom = 3,
    radvision = 4,
    codian = 5,
    vidyo = 6,
    lg_executive = 7,
    own_product = 8,
    own_product_terminal = 9,
    other_product = 10,
};
RemoteProduct remote_product(std::string_view product_text);
bool is_presenter_product(std::string_view product_text);       // can take every presentation format
bool is_video_endpoint_product(std::string_view product_text);  // one of the video endpoints among them

// What the products of the own family call themselves; a deployment with others changes the lists before it starts.
struct ProductFamily {
    std::string terminal = "Norlay Vantor";
    std::vector<std::string> room_systems = {"Norlay Room"};
    std::vector<std::string> video_endpoints = {"Norlay Video"};
    std::vector<std::string> presenters = {"Norlay Tarnel"};
    std::vector<std::string> others = {"Norlay"};
};
ProductFamily& product_family();

}  // namespace zan
