/*
 * Turns the format parameters of an H.264 line into numbers and back. The two ways aren't exact
 * inverses: the middle byte of profile-level-id is dropped on reading and made anew from the
 * profile on writing.
 */
#include "platform/sip/sdp/h264.h"

#include "platform/sip/text.h"

namespace zan::sip {

H264Parameters H264Parameters::parse(std::string_view text) {
    H264Parameters parameters;
    const std::string id = parameter(text, "profile-level-id");
    uint32_t value = 0;
    // With 42e01f the profile becomes 0x42 = 66 and the level 0x1f = 31. An id that is missing or
    // not six characters long leaves the defaults, 66 and 10.
    if (std::from_chars(id.data(), id.data() + id.size(), value, 16).ec == std::errc() && id.size() == 6) {
        parameters.profile = static_cast<uint8_t>(value >> 16);
        parameters.level = static_cast<uint16_t>(value & 0xFF);
    }
    parameters.packet_mode = number(parameter(text, "packetization-mode"));
    parameters.max_mbps = number(parameter(text, "max-mbps"));
    parameters.max_fs = number(parameter(text, "max-fs"));
    parameters.max_br = number(parameter(text, "max-br"));
    return parameters;
}

std::string H264Parameters::text() const {
    char id[7];
    const uint32_t constraints = profile == 66 ? 0xC0 : 0;  // every decoder takes the plain baseline
    std::snprintf(id, sizeof id, "%02x%02x%02x", profile, constraints, level & 0xFF);
    std::string text = "profile-level-id=" + std::string(id) + ";packetization-mode=" + std::to_string(packet_mode);
    if (max_mbps) text += ";max-mbps=" + std::to_string(max_mbps);
    if (max_fs) text += ";max-fs=" + std::to_string(max_fs);
    if (max_br) text += ";max-br=" + std::to_string(max_br);
    return text;
}

}  // namespace zan::sip
