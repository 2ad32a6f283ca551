/*
 * Finds SRTP suites by name, filters them by a setting, and codes keys as Base64. An empty setting
 * narrows what we offer to AES_CM_128_HMAC_SHA1_80, yet leaves every suite of the table acceptable
 * from the far end.
 */
#include "platform/sip/sdp/crypto_suites.h"

#include <openssl/evp.h>

#include "platform/sip/wire/settings.h"

namespace zan::sip {

const CryptoSuite* find_suite(std::string_view name) {
    for (const CryptoSuite& suite : crypto_suites)
        if (name == suite.name) return &suite;
    return nullptr;
}

bool is_offered(const CryptoSuite& suite) {
    // Each one makes an offer longer, and the first is known to nearly everybody.
    if (settings.srtp_suites.empty()) return suite.number == media::aes_cm_128_hmac_sha1_80;
    return settings.srtp_suites.contains(suite.number);
}

bool is_taken(const CryptoSuite& suite) {
    return settings.srtp_suites.empty() || settings.srtp_suites.contains(suite.number);
}

std::string base64(std::string_view bytes) {
    // EVP_EncodeBlock also writes a closing zero byte, hence the + 1, and resize cuts it off: 30
    // bytes fill 41 here and leave 40.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(static_cast<size_t>(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                                    reinterpret_cast<const unsigned char*>(bytes.data()),
                                                    static_cast<int>(bytes.size()))));
    return text;
}

std::string unbase64(std::string_view text) {
    std::string bytes(text.size() / 4 * 3 + 3, '\0');
    const int size =
        EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    if (size < 0) return {};
    // EVP_DecodeBlock counts padding as decoded bytes: "QQ==" gives 3, and two are dropped.
    size_t padding = 0;
    while (padding < 2 && padding < text.size() && text[text.size() - 1 - padding] == '=') ++padding;
    bytes.resize(static_cast<size_t>(size) - padding);
    return bytes;
}

}  // namespace zan::sip
