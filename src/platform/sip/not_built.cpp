// Presentations: asked for, they are refused until they exist.

#include "platform/sip/sip_api.h"

namespace zan::sip {

using sip::not_built;

Result answer_presentation_request(uint32_t, bool) { return not_built; }
Result open_presentation_channel(uint32_t, uint32_t) { return not_built; }
Result close_presentation_channel(uint32_t) { return not_built; }
Result send_conference_control(uint32_t, std::span<const std::byte>) { return not_built; }
Result request_presentation_token(uint32_t) { return not_built; }
Result release_presentation_token(uint32_t) { return not_built; }
Result send_microphone_mute_state(uint32_t, uint32_t) { return not_built; }

}  // namespace zan::sip
