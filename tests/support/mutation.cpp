#include "support/mutation.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace zan::test {

namespace {

using namespace std::string_view_literals;

constexpr std::string_view surprises[] = {
    "\r\n"sv,
    "\r\n\r\n"sv,
    "\0"sv,
    "%s%n"sv,
    "\""sv,
    "<"sv,
    ">"sv,
    ";"sv,
    ";tag="sv,
    ","sv,
    ":"sv,
    "@"sv,
    "["sv,
    "4294967296"sv,
    "-1"sv,
    "99999999999999999999999"sv,
    "0"sv,
    "\xFF\xFE"sv,
    "?Replaces="sv,
    "%0d%0a"sv,
    "sip:"sv,
    "a=crypto:1 AES_CM_128_HMAC_SHA1_80 inline:"sv,
    "m=video 1 RTP/AVP 96\r\n"sv,
    "c=IN IP6 ::\r\n"sv,
    "Content-Length: 4294967295\r\n"sv,
    "Require: 100rel\r\nRSeq: 0\r\n"sv,
    "Session-Expires: 1\r\n"sv,
};

void spoil(std::string& text, std::mt19937& chance) {
    if (text.empty()) return;
    const size_t place = chance() % text.size();
    const size_t length = std::min<size_t>(chance() % 40, text.size() - place);
    switch (chance() % 8) {
        case 0:
            text[place] = static_cast<char>(chance());
            break;
        case 1:
            text.erase(place, length);
            break;
        case 2:
            text.insert(place, text.substr(place, length));
            break;
        case 3:
            text.insert(place, surprises[chance() % std::size(surprises)]);
            break;
        case 4:
            text.insert(place, std::string(chance() % 3000, static_cast<char>(' ' + chance() % 95)));
            break;
        case 5:
            text.resize(place);
            break;
        case 6: {  // one line in the place of another
            const size_t line = text.find("\r\n", place), end = line == text.npos ? line : text.find("\r\n", line + 2);
            if (end != text.npos) text.insert(text.find("\r\n") + 2, text.substr(line + 2, end - line));
            break;
        }
        case 7:
            std::swap(text[place], text[chance() % text.size()]);
            break;
    }
}

}  // namespace

uint32_t from_environment(const char* name, uint32_t otherwise) {
    const char* value = std::getenv(name);
    return value ? static_cast<uint32_t>(std::strtoul(value, nullptr, 10)) : otherwise;
}

std::string mutated(std::string text, std::mt19937& chance) {
    for (uint32_t times = 1 + chance() % 4; times > 0; --times) spoil(text, chance);
    return text;
}

}  // namespace zan::test
