/*
 * Reads SIP, SIPS and TEL addresses into their parts and writes them back. NameAddress::parse()
 * splits off the name and the header's parameters and hands the rest to Uri::parse(). That takes
 * the address apart, then compares its own text() with the input to set `is_plain`. The user is
 * unescaped on reading and escaped again on writing, while parameters and headers are kept as they
 * came. An address that can't be read raises no error but leaves parts empty.
 */
#include "platform/sip/wire/uri.h"

#include <algorithm>

#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// These stay as they are in the user part. '@', ':', '%' and '#' aren't among them and get
// escaped, so they can't be taken for borders when the text is read again.
constexpr std::string_view user_characters = "-_.!~*'()&=+$,;?/";

// What may stand before an address in brackets without a doubt where that begins: "Smith, Alice", or Alice Smith. Not
// everybody knows quotes within quotes.
bool is_plain_name(std::string_view name) {
    const bool is_quoted = name.size() > 1 && name.starts_with('"') && name.ends_with('"');
    if (is_quoted) name = name.substr(1, name.size() - 2);
    const bool has_more_quotes = name.find_first_of("\"\\") != name.npos;
    // Quotes with nothing to escape inside are plain, whatever else they hold; quotes or
    // backslashes in a bare name are not. What remains, a bare name without them or a quoted one
    // with them, is plain only without the separators below.
    if (is_quoted != has_more_quotes) return is_quoted;
    return name.find_first_of(":;,=@") == name.npos;
}

void read_user(std::string_view text, Uri& uri) {
    text = text.substr(0, text.find(':'));  // a password is nobody's business
    const size_t end = text.find(';');
    // Only behind a telephone number does ';' begin parameters: "+4930123;phone-context=x" is
    // split, while "alice;x" is a user as a whole.
    const bool is_number = end != 0 && text.substr(0, end).find_first_not_of("+0123456789*#-.()") == text.npos;
    uri.user = unescaped(is_number ? text.substr(0, end) : text);
    if (is_number && end != text.npos) uri.user_params = text.substr(end);
}

int hex_value(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

}  // namespace

std::string escaped(std::string_view text, std::string_view allowed) {
    std::string result;
    for (const char c : text) {
        const bool letter_or_digit = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
        if (letter_or_digit || allowed.find(c) != allowed.npos) {
            result += c;
        } else {
            constexpr char digits[] = "0123456789ABCDEF";
            result += '%';
            // The cast keeps bytes from 0x80 on from becoming a negative index. '#', 0x23, gives
            // "%23".
            result += digits[static_cast<unsigned char>(c) >> 4];
            result += digits[c & 15];
        }
    }
    return result;
}

std::string unescaped(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Two more characters must follow the '%'; -1 stands for no valid escape.
        const int high = text[i] == '%' && i + 2 < text.size() ? hex_value(text[i + 1]) : -1;
        const int low = high >= 0 ? hex_value(text[i + 2]) : -1;
        const bool is_nul = high == 0 && low == 0;  // would end the text for some who read it
        // The '%' stays as it is and reading goes on right behind it, so "%zz" and "%00" come out
        // unchanged, while "%41" gives 4 * 16 + 1 = 65, an 'A'.
        if (low < 0 || is_nul) {
            result += text[i];
        } else {
            result += static_cast<char>(high * 16 + low);
            i += 2;
        }
    }
    return result;
}

std::string quoted(std::string_view text) {
    std::string result = "\"";
    for (const char c : printable(text)) {
        if (c == '"' || c == '\\') result += '\\';
        result += c;
    }
    return result + '"';
}

std::string Uri::header(std::string_view name) const {
    std::string_view rest = headers;
    while (!rest.empty()) {
        std::string_view value = cut(rest, '&');
        // The first header with the name counts. One that is absent and one without a value both
        // give an empty text.
        if (same(cut(value, '='), name)) return unescaped(value);
    }
    return {};
}

std::string Uri::host_port() const {
    // A colon in the host means IPv6. The brackets that read() took off return, or the port
    // couldn't be told from the address.
    std::string result = host.find(':') != host.npos ? '[' + host + ']' : host;
    if (port) result += ':' + std::to_string(port);
    return result;
}

std::string Uri::text() const {
    // printable() takes line breaks out of the parts that aren't escaped, so none of them can
    // begin a new header line.
    std::string result = scheme + ':' + escaped(user, user_characters) + printable(user_params);
    if (scheme != "tel") result += (user.empty() ? "" : "@") + host_port();
    result += printable(params);
    if (!headers.empty()) result += '?' + printable(headers);
    return result;
}

static Uri read(std::string_view text) {
    Uri uri;
    const size_t colon = text.find(':');
    if (colon == text.npos) return uri;
    uri.scheme = lower(text.substr(0, colon));
    text.remove_prefix(colon + 1);

    if (uri.scheme == "tel") {
        const size_t end = text.find(';');
        uri.user = unescaped(text.substr(0, end));
        if (end != text.npos) uri.params = text.substr(end);
        return uri;
    }
    // For other schemes nothing but the scheme is filled in.
    if (uri.scheme != "sip" && uri.scheme != "sips") return uri;

    // A '?' or ';' may stand in the user part, so that is taken off first.
    if (const size_t at = text.find('@'); at != text.npos) {
        read_user(text.substr(0, at), uri);
        text.remove_prefix(at + 1);
    }
    // Headers go before parameters, since a ';' behind the '?' belongs to the headers.
    if (const size_t mark = text.find('?'); mark != text.npos) {
        uri.headers = text.substr(mark + 1);
        text = text.substr(0, mark);
    }
    if (const size_t mark = text.find(';'); mark != text.npos) {
        uri.params = text.substr(mark);
        text = text.substr(0, mark);
    }
    if (!text.empty() && text.front() == '[') {
        const size_t end = text.find(']');
        if (end == text.npos) return uri;
        uri.host = text.substr(1, end - 1);
        text.remove_prefix(end + 1);
        // A port above 65535, or one that isn't a number, becomes 0, which counts as no port.
        if (!text.empty() && text.front() == ':') uri.port = number<uint16_t>(text.substr(1));
    } else {
        uri.host = text.substr(0, text.find(':'));
        if (text.size() > uri.host.size()) uri.port = number<uint16_t>(text.substr(uri.host.size() + 1));
    }
    return uri;
}

Uri Uri::parse(std::string_view text) {
    Uri uri = read(trimmed(text));
    uri.is_plain = same(uri.text(), text);
    return uri;
}

bool is_uri(std::string_view text) {
    const size_t end = text.find(':');
    const std::string scheme = lower(text.substr(0, end));
    // Only the scheme is looked at; the rest may still be unreadable.
    return end != text.npos && (scheme == "sip" || scheme == "sips" || scheme == "tel");
}

std::string NameAddress::plain() const {
    // Uses the address as it was received, not uri.text(), so details that Uri doesn't keep are
    // passed on.
    return (name.empty() ? "" : quoted(name) + ' ') + '<' + printable(uri_text) + '>';
}

size_t bracket_of_address(std::string_view party) {
    bool in_name = false;
    for (size_t i = 0; i < party.size(); ++i) {
        // A quoted name may contain '<' and escaped quotes; neither is the beginning of the
        // address.
        if (in_name && party[i] == '\\') {
            ++i;
        } else if (party[i] == '"') {
            in_name = !in_name;
        } else if (party[i] == '<' && !in_name) {
            return i;
        }
    }
    return party.npos;
}

NameAddress NameAddress::parse(std::string_view text) {
    NameAddress address;
    text = trimmed(text);
    const size_t open = bracket_of_address(text);
    if (open == text.npos) {  // without brackets every parameter belongs to the header
        const size_t end = text.find(';');
        address.uri_text = trimmed(text.substr(0, end));
        if (end != text.npos) address.params = text.substr(end);
    } else {
        const std::string_view name = trimmed(text.substr(0, open));
        // Dressed up as the parameter "n", a quoted name loses its quotes and backslashes in
        // parameter(): "Smith, \"Al\"" becomes Smith, "Al".
        address.name = readable(name.starts_with('"') ? parameter("n=" + std::string(name), "n") : std::string(name));
        const size_t close = text.find('>', open);
        // Without a closing bracket all the rest is the address, and there are no parameters.
        address.uri_text = text.substr(open + 1, close == text.npos ? text.npos : close - open - 1);
        if (close != text.npos) address.params = text.substr(close + 1);
    }
    address.uri = Uri::parse(address.uri_text);
    const bool has_brackets = open != text.npos;
    // The comparison of a count with a bool asks for exactly one '<' with brackets and none
    // without. A second one, even in a quoted name, could mislead a simpler reader about where the
    // address begins.
    address.uri.is_plain &= std::ranges::count(text, '<') == has_brackets &&
                            (!has_brackets || is_plain_name(trimmed(text.substr(0, open))));
    return address;
}

}  // namespace zan::sip
