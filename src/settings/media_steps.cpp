/*
 * Turns stored SRTP settings into calls on the SIP stack.
 */
#include "settings/media_steps.h"
#include "platform/sip/sip_api.h"

#include <string_view>

namespace zan {

// Modes 1 and 2 trade places; larger modes wrap, so 5 gives 2.
uint32_t srtp_type_of(uint32_t mode) {
    constexpr uint32_t types[] = {0, 2, 1, 0};
    return types[mode % 4];
}

void encrypt_media(uint32_t mode) { sip::set_srtp_type(srtp_type_of(mode)); }

// Old suites go first, so the new list replaces them: "1,2" sets 0, then 1.
void use_crypto_suites(const char* text) {
    std::string_view rest = text;
    if (!rest.empty()) sip::forget_srtp_suites();
    for (;;) {
        const size_t comma = rest.find(',');
        const std::string_view piece = rest.substr(0, comma);
        sip::set_srtp_suite(piece == "1" || piece == "4" ? 0 : piece == "2" ? 1 : 2, true);
        if (comma == std::string_view::npos) return;
        rest.remove_prefix(comma + 1);
    }
}

}  // namespace zan
