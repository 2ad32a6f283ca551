#include "log/hidden_secrets.h"

#include <cctype>
#include <cstring>

namespace zan::log {

namespace {

struct Secret {
    const char* begins;
    const char* ends;  // at any of these characters
};

constexpr Secret secrets[] = {
    {"Authorization:", "\r\n"}, {"authkey=", " \r\n"},       {"password=", " &;,\"\r\n"}, {"pwd=", " &;,\"\r\n"},
    {"<cp>", "<\r\n"},          {"<password>", "<\r\n"},     {"<pwd>", "<\r\n"},          {"<authkey>", "<\r\n"},
    {"inline:", " |\r\n"},      {"conf-password=", " \r\n"},
};

constexpr std::string_view hidden = "***";

// Conference passwords and PINs are dialled behind a star: "9000*1234#".
bool begins_dialled_secret(const std::string& text, size_t star) {
    return star > 0 && std::isdigit(static_cast<unsigned char>(text[star - 1])) && star + 1 < text.size() &&
           std::isalnum(static_cast<unsigned char>(text[star + 1]));
}

void hide(std::string& text, size_t from, const char* ends) {
    const size_t end = text.find_first_of(ends, from);
    text.replace(from, end == text.npos ? end : end - from, hidden);
}

}  // namespace

std::string without_secrets(std::string_view line) {
    std::string text(line);
    for (const Secret& secret : secrets) {
        size_t from = 0;
        while (const char* found = strcasestr(text.c_str() + from, secret.begins)) {
            from = static_cast<size_t>(found - text.c_str()) + std::strlen(secret.begins);
            hide(text, from, secret.ends);
        }
    }
    for (size_t star = text.find('*'); star != text.npos; star = text.find('*', star + hidden.size()))
        if (begins_dialled_secret(text, star)) hide(text, star + 1, "#@%;>,\" \r\n");
    return text;
}

}  // namespace zan::log
