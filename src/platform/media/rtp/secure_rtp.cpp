#include "platform/media/rtp/secure_rtp.h"

#include <srtp2/srtp.h>

#include <utility>

#include "common/log.h"

namespace zan::media {

namespace {

bool library_is_ready() {
    static const bool ready = srtp_init() == srtp_err_status_ok;
    return ready;
}

struct Suite {
    uint32_t number;
    uint32_t key_length;
    void (*rtp)(srtp_crypto_policy_t*);
    void (*rtcp)(srtp_crypto_policy_t*);
};

// Control packets always carry the long tag.
constexpr Suite suites[] = {
    {aes_cm_128_hmac_sha1_80, 30, srtp_crypto_policy_set_rtp_default, srtp_crypto_policy_set_rtcp_default},
    {aes_cm_128_hmac_sha1_32, 30, srtp_crypto_policy_set_aes_cm_128_hmac_sha1_32, srtp_crypto_policy_set_rtcp_default},
    {aes_256_cm_hmac_sha1_80, 46, srtp_crypto_policy_set_aes_cm_256_hmac_sha1_80,
     srtp_crypto_policy_set_aes_cm_256_hmac_sha1_80},
    {aes_256_cm_hmac_sha1_32, 46, srtp_crypto_policy_set_aes_cm_256_hmac_sha1_32,
     srtp_crypto_policy_set_aes_cm_256_hmac_sha1_80},
};

const Suite* suite_of(const CryptoRecord& crypto) {
    for (const Suite& suite : suites)
        if (suite.number == crypto.suite && suite.key_length == crypto.key_length) return &suite;
    return nullptr;
}

}  // namespace

SecureRtp::SecureRtp(SecureRtp&& other) noexcept
    : use_(other.use_), context_(std::exchange(other.context_, nullptr)), key_(other.key_) {}

SecureRtp& SecureRtp::operator=(SecureRtp&& other) noexcept {
    std::swap(use_, other.use_);
    std::swap(context_, other.context_);
    std::swap(key_, other.key_);
    return *this;
}

SecureRtp::~SecureRtp() {
    if (context_) srtp_dealloc(context_);
}

bool SecureRtp::set_key(const CryptoRecord& crypto) {
    if (context_ && key_ == crypto) return true;
    if (crypto.crypto_type != srtp) {
        if (context_) srtp_dealloc(std::exchange(context_, nullptr));
        key_ = crypto;
        return crypto.crypto_type == no_crypto;
    }
    const Suite* suite = suite_of(crypto);
    if (!suite || crypto.mki_length > crypto.mki.size() || !library_is_ready()) return false;

    CryptoRecord copy = crypto;
    srtp_master_key_t key{copy.key.data(), copy.mki.data(), copy.mki_length};
    srtp_master_key_t* keys[] = {&key};
    srtp_policy_t policy{};
    suite->rtp(&policy.rtp);
    suite->rtcp(&policy.rtcp);
    policy.ssrc.type = use_ == Use::protect ? ssrc_any_outbound : ssrc_any_inbound;
    if (crypto.mki_length) {
        policy.keys = keys;
        policy.num_master_keys = 1;
    } else {
        policy.key = copy.key.data();
    }
    policy.window_size = 128;
    policy.allow_repeat_tx = 0;
    srtp_t fresh = nullptr;
    if (const auto result = srtp_create(&fresh, &policy); result != srtp_err_status_ok) {
        LOG_ERROR("srtp_create fail:%d, suite:%u", result, crypto.suite);
        return false;
    }
    if (context_) srtp_dealloc(context_);
    context_ = fresh;
    key_ = crypto;
    return true;
}

bool SecureRtp::rtp(std::span<uint8_t> buffer, size_t& size) {
    int length = static_cast<int>(size);
    const unsigned mki = key_.mki_length ? 1 : 0;
    if (use_ == Use::protect && buffer.size() < size + trailer) return false;
    const auto result = use_ == Use::protect ? srtp_protect_mki(context_, buffer.data(), &length, mki, 0)
                                             : srtp_unprotect_mki(context_, buffer.data(), &length, mki);
    size = static_cast<size_t>(length);
    return result == srtp_err_status_ok;
}

bool SecureRtp::rtcp(std::span<uint8_t> buffer, size_t& size) {
    int length = static_cast<int>(size);
    const unsigned mki = key_.mki_length ? 1 : 0;
    if (use_ == Use::protect && buffer.size() < size + trailer) return false;
    const auto result = use_ == Use::protect ? srtp_protect_rtcp_mki(context_, buffer.data(), &length, mki, 0)
                                             : srtp_unprotect_rtcp_mki(context_, buffer.data(), &length, mki);
    size = static_cast<size_t>(length);
    return result == srtp_err_status_ok;
}

}  // namespace zan::media
