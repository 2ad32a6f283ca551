/*
 * Checks that a password enciphered by a client can be read only with the key it was made with and
 * with its text unchanged, where the key comes from a file that an environment variable names.
 */
#include "platform/crypto/password_text.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

using namespace zan;

TEST(PasswordText, OnlyTheRightKeyAndTheWholeTextGiveThePassword) {
    const std::string file = testing::TempDir() + "key-" + std::to_string(getpid());
    // The temporary stream closes at the end of the statement, so the key is on disk before
    // decrypt looks for it.
    std::ofstream(file) << "0123456789abcdef0123456789abcdef";
    setenv("ZAN_CALL_KEY_FILE", file.c_str(), 1);

    // As a client enciphers it, by AES-256-GCM: nonce, text and tag.
    const std::string hex = "000102030405060708090a0b5d84c80ff96fbddecc89b9034c544b9972b65cd356c893d6c6";
    std::string plain;
    EXPECT_EQ(password_text::decrypt(hex, plain), 0u);
    EXPECT_EQ(plain, "pass word");

    std::string changed = hex;
    // Twelve bytes of nonce take 24 hex digits and nine of text the next 18, so digit 30 lies in
    // the enciphered text. The tag no longer fits it.
    changed[30] = changed[30] == '0' ? '1' : '0';
    for (const std::string& wrong : {changed, hex.substr(2), std::string("xyz"), std::string()})
        EXPECT_NE(password_text::decrypt(wrong, plain), 0u) << wrong;

    // The new key also has 32 bytes, so it is refused for being another key and not for its
    // length. It also shows that the file is read again and the first key isn't remembered.
    std::ofstream(file) << "another key of thirty-two bytes.";
    EXPECT_NE(password_text::decrypt(hex, plain), 0u);
    unlink(file.c_str());
}
