// The ways of encrypting media that are offered.
#pragma once

#include <string>
#include <string_view>

#include "platform/media/channel_record.h"

namespace zan::sip {

struct CryptoSuite {
    media::CryptoSuite number;
    const char* name;
    size_t key_length;  // key and salt
};

constexpr size_t longest_srtp_key = 46;
constexpr CryptoSuite crypto_suites[] = {
    {media::aes_cm_128_hmac_sha1_80, "AES_CM_128_HMAC_SHA1_80", 30},
    {media::aes_cm_128_hmac_sha1_32, "AES_CM_128_HMAC_SHA1_32", 30},
    {media::aes_256_cm_hmac_sha1_80, "AES_256_CM_HMAC_SHA1_80", 46},
    {media::aes_256_cm_hmac_sha1_32, "AES_256_CM_HMAC_SHA1_32", 46},
};

const CryptoSuite* find_suite(std::string_view name);
bool is_offered(const CryptoSuite& suite);
bool is_taken(const CryptoSuite& suite);  // when the far end offers it

std::string base64(std::string_view bytes);
std::string unbase64(std::string_view text);  // empty when it isn't Base64

}  // namespace zan::sip
