/*
 * Copies a text and puts three stars in place of each secret that it recognises. It stops at the
 * characters that can stand before a secret, checks whether a known key ends there or a star sits
 * in a dialled number, and hides what follows up to an ending character. The variable copied marks
 * how far the text has been dealt with, so the parts between are taken over unchanged.
 */
#include "log/hidden_secrets.h"

#include <strings.h>

#include <algorithm>
#include <cctype>

namespace zan::log {

namespace {

struct Secret {
    std::string_view stands_behind;
    const char* ends;  // at any of these characters
};

// A key must end in ':', '=' or '>', because the search stops only there. Upper and lower case
// count as the same.
constexpr Secret secrets[] = {
    {"Authorization:", "\r\n"},  {"inline:", " |\r\n"},         {"authkey=", " \r\n"},
    {"password=", " &;,\"\r\n"}, {"pwd=", " &;,\"\r\n"},        {"<cp>", "<\r\n"},
    {"<pwd>", "<\r\n"},          {"<password>", "<\r\n"},       {"<authkey>", "<\r\n"},
    {"passcode=", " \r\n"},      {"<guest-password>", "<\r\n"}, {"<chairman-password>", "<\r\n"},
    {"digest=", " \r\n"},
};

constexpr std::string_view hidden = "***";

// Expects a text that isn't empty and compares its end with the keys. A longer word with the same
// ending matches too, such as "confpwd=" for "pwd=".
const Secret* secret_behind(std::string_view text) {
    for (const Secret& secret : secrets) {
        const std::string_view key = secret.stands_behind;
        if (key.back() == text.back() && text.size() >= key.size() &&
            strncasecmp(text.data() + text.size() - key.size(), key.data(), key.size()) == 0)
            return &secret;
    }
    return nullptr;
}

// Conference passwords and PINs are dialled behind a star: "9000*1234#".
bool is_dialled_secret(std::string_view text, size_t star) {
    // For a star at the very start, star - 1 wraps round to the largest size_t and fails this
    // check.
    const auto is = [&](int (*kind)(int), size_t place) {
        return place < text.size() && kind(static_cast<unsigned char>(text[place]));
    };
    return is(std::isdigit, star - 1) && is(std::isalnum, star + 1);
}

}  // namespace

std::string without_secrets(std::string_view text) {
    std::string shown;
    size_t copied = 0;
    // A quoted value ends at the same quote, so pwd="a b" becomes pwd="***" although a space would
    // end it otherwise. Without an ending character the rest of the text is hidden. The result is
    // the place to search on from.
    const auto hide = [&](size_t from, const std::string& ends) {
        const std::string_view quote = text.substr(from, 1);
        const bool is_quoted = quote == "\"" || quote == "'";
        if (is_quoted) ++from;
        shown += text.substr(copied, from - copied);
        shown += hidden;
        copied = std::min(text.find_first_of(is_quoted ? quote : ends, from), text.size());
        return copied;
    };
    for (size_t at = text.find_first_of(":=>*"); at < text.size(); at = text.find_first_of(":=>*", at)) {
        const Secret* secret = text[at] == '*' ? nullptr : secret_behind(text.substr(0, at + 1));
        if (secret)
            at = hide(at + 1, secret->ends);
        else if (text[at] == '*' && is_dialled_secret(text, at))
            at = hide(at + 1, "#@%;>,\" \r\n");
        else
            ++at;
    }
    shown += text.substr(copied);
    return shown;
}

}  // namespace zan::log
