#include "platform/media/rtp/secure_rtp.h"

#include <arpa/inet.h>
#include <srtp2/srtp.h>

#include <algorithm>
#include <utility>

#include "common/log.h"
#include "platform/media/rtp/rtp_packet.h"
#include "platform/media/rtp/sent_packets.h"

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

// `sources`: one, or all that appear.
srtp_err_status_t with_policy(const CryptoRecord& crypto, srtp_ssrc_t sources, auto&& use) {
    const Suite* suite = suite_of(crypto);
    if (!suite || crypto.mki_length > crypto.mki.size()) return srtp_err_status_bad_param;
    CryptoRecord copy = crypto;
    srtp_master_key_t key{copy.key.data(), copy.mki.data(), copy.mki_length};
    srtp_master_key_t* keys[] = {&key};
    srtp_policy_t policy{};
    suite->rtp(&policy.rtp);
    suite->rtcp(&policy.rtcp);
    policy.ssrc = sources;
    if (crypto.mki_length) {
        policy.keys = keys;
        policy.num_master_keys = 1;
    } else {
        policy.key = copy.key.data();
    }
    policy.window_size = packets_to_repeat;  // what was lost may come again so late
    policy.allow_repeat_tx = 0;
    return use(policy);
}

}  // namespace

void SecureRtp::End::operator()(srtp_ctx_t_* context) const { srtp_dealloc(context); }

bool SecureRtp::set_key(const CryptoRecord& crypto) {
    if (context_ && key_ == crypto) return true;
    if (crypto.crypto_type != srtp) {
        last_.reset();
        context_.reset();
        key_ = crypto;
        return crypto.crypto_type == no_crypto;
    }
    if (!suite_of(crypto) || !library_is_ready()) return false;
    const srtp_ssrc_t anybody{use_ == Use::protect ? ssrc_any_outbound : ssrc_any_inbound, 0};
    srtp_t fresh = nullptr;
    const auto result =
        with_policy(crypto, anybody, [&](const srtp_policy_t& policy) { return srtp_create(&fresh, &policy); });
    if (result != srtp_err_status_ok) {
        LOG_ERROR("srtp_create fail:%d, suite:%u", result, crypto.suite);
        return false;
    }
    if (std::exchange(has_opened_, false)) {
        last_.reset();
        last_ = std::make_unique<SecureRtp>(std::move(*this));
    }
    context_.reset(fresh);
    key_ = crypto;
    rounds_tried_ = 0;
    newcomer_.reset();
    sources_.clear();
    return true;
}

bool SecureRtp::rtp(std::span<uint8_t> buffer, size_t& size) {
    int length = static_cast<int>(size);
    const unsigned mki = key_.mki_length ? 1 : 0;
    if (use_ == Use::protect && buffer.size() < size + trailer) return false;
    const auto result = use_ == Use::protect ? srtp_protect_mki(context_.get(), buffer.data(), &length, mki, 0)
                                             : srtp_unprotect_mki(context_.get(), buffer.data(), &length, mki);
    if (result != srtp_err_status_ok) {
        if (use_ == Use::protect) return false;
        if (last_ && last_->rtp(buffer, size)) return true;
        if (!open_in_later_round(buffer, length)) return false;
    }
    const uint32_t source = read32(&buffer[8]);
    if (newcomer_ == source) newcomer_.reset();
    if (use_ == Use::open) {
        has_opened_ = true;
        last_.reset();
        keep_few_sources(source);
    }
    rounds_tried_ = 0;
    size = static_cast<size_t>(length);
    return true;
}

// The key depends on how often the number in the packets has begun anew, and no packet tells that. Whoever missed some
// minutes, or has the key only since then, must find it out: each packet that can't be opened tries one round more.
bool SecureRtp::open_in_later_round(std::span<uint8_t> buffer, int& length) {
    constexpr uint32_t most_rounds = 64;  // hours of pictures
    srtp_t context = context_.get();
    const uint32_t source = read32(&buffer[8]);
    uint32_t round = 0;
    if (srtp_get_stream_roc(context, source, &round) != srtp_err_status_ok) {
        // Its place costs much more than a packet: nobody gets one for a single packet.
        if (std::exchange(last_unknown_, source) != source) return false;
        if (newcomer_) srtp_remove_stream(context, htonl(*newcomer_));
        newcomer_.reset();
        const auto add = [&](const srtp_policy_t& policy) { return srtp_add_stream(context, &policy); };
        if (with_policy(key_, {ssrc_specific, source}, add) != srtp_err_status_ok) return false;
        newcomer_ = source;
    }
    srtp_set_stream_roc(context, source, std::max(round, 1u) + rounds_tried_++ % most_rounds);
    const auto result = srtp_unprotect_mki(context, buffer.data(), &length, key_.mki_length ? 1 : 0);
    srtp_set_stream_roc(context, source, 0);  // from now on it is counted again
    return result == srtp_err_status_ok;
}

bool SecureRtp::rtcp(std::span<uint8_t> buffer, size_t& size) {
    int length = static_cast<int>(size);
    const unsigned mki = key_.mki_length ? 1 : 0;
    if (use_ == Use::protect && buffer.size() < size + trailer) return false;
    const auto result = use_ == Use::protect ? srtp_protect_rtcp_mki(context_.get(), buffer.data(), &length, mki, 0)
                                             : srtp_unprotect_rtcp_mki(context_.get(), buffer.data(), &length, mki);
    if (result != srtp_err_status_ok && last_) return last_->rtcp(buffer, size);
    size = static_cast<size_t>(length);
    if (result != srtp_err_status_ok) return false;
    if (use_ == Use::open) keep_few_sources(read32(&buffer[4]));
    return true;
}

// The library remembers whoever has spoken, and looks through all of them for each packet: a far end with ever new
// sources would take the time of the other calls.
void SecureRtp::keep_few_sources(uint32_t latest) {
    constexpr size_t most = 32;
    if (!sources_.empty() && sources_.back() == latest) return;
    std::erase(sources_, latest);
    sources_.push_back(latest);
    if (sources_.size() <= most) return;
    srtp_remove_stream(context_.get(), htonl(sources_.front()));
    sources_.erase(sources_.begin());
}

}  // namespace zan::media
