#include "portal/login_key.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "common/log.h"
#include "platform/crypto/crypto.h"

namespace zan::portal {

using crypto::Cipher;

namespace {

// Both sides know it; a portal of one's own may have another.
std::string common_part() {
    const char* chosen = std::getenv("ZAN_CALL_PORTAL_KEY");
    return chosen ? chosen : "pqmtrbvnoeagsyuz";
}

// The first 16 characters; a shorter text is filled up with zeros.
std::array<uint8_t, 16> block_of(std::string_view text) {
    std::array<uint8_t, 16> block{};
    std::ranges::copy(text.substr(0, block.size()), block.begin());
    return block;
}

// Some portals fill the last block with zeros.
void remove_filling(std::string& text) {
    const size_t count = text.empty() ? 0 : static_cast<uint8_t>(text.back());
    const bool says_its_length = count >= 1 && count <= 16 && count <= text.size() &&
                                 text.find_last_not_of(text.back()) + 1 <= text.size() - count;
    text.resize(says_its_length ? text.size() - count : text.find_last_not_of('\0') + 1);
}

}  // namespace

std::optional<LoginKey> LoginKey::from(const std::string& random_number) {
    constexpr size_t longest_number = 63, longest_key = 127;
    LoginKey key;
    key.random_number_ = random_number;
    key.key_text_ = crypto::base64(crypto::bytes(random_number));
    key.own_part_ = key.key_text_.size();
    key.key_text_ += common_part();
    if (key.own_part_ > longest_number || key.key_text_.size() > longest_key) {
        LOG_ERROR("len is to long!");
        return {};
    }
    return key;
}

std::string LoginKey::proof(std::string_view password) const {
    const std::string_view own = std::string_view(key_text_).substr(0, own_part_);
    const auto enciphered =
        crypto::encrypt(Cipher::aes_128_cbc, block_of(own), block_of(random_number_), crypto::bytes(password));
    constexpr size_t longest = 255;
    std::string text = enciphered && !password.empty() ? crypto::base64(*enciphered) : "";
    if (text.empty() || text.size() > longest) {
        LOG_ERROR("the password is empty, or too long for the portal");
        return {};
    }
    return text;
}

std::string LoginKey::open(std::string_view reply) const {
    const auto enciphered = crypto::from_base64(reply);
    if (!enciphered || enciphered->empty() || enciphered->size() % 16 != 0) return {};
    auto plain = crypto::decrypt(Cipher::aes_128_cbc, block_of(key_text_), block_of(random_number_), *enciphered,
                                 crypto::Padding::none);
    if (!plain) return {};
    std::string text(plain->begin(), plain->end());
    crypto::wipe(*plain);
    remove_filling(text);
    return text;
}

}  // namespace zan::portal
