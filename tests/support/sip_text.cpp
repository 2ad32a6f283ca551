/*
 * Takes SIP messages apart into a first line, headers and a body, and puts them together again.
 * Headers stay a list in their order, so repeated ones survive, and lookups go through it without
 * regard to case. The changing methods return the message itself and can be chained. The free
 * functions pick values out of single headers and make up test data.
 */
#include "support/sip_text.h"

#include <openssl/evp.h>
#include <strings.h>

#include <random>

namespace zan::test {

namespace {

// The sizes come first: views need not end in a zero, and a mere beginning must not count as
// equal.
bool same(std::string_view a, std::string_view b) {
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace

std::string SipText::method() const {
    if (is_request()) return start.substr(0, start.find(' '));
    // An answer names its method only here: "2 INVITE" gives "INVITE". Without the header the
    // result is empty, as npos + 1 is 0.
    const std::string sequence = header("CSeq");
    return sequence.substr(sequence.find(' ') + 1);
}

std::string SipText::uri() const {
    const size_t begin = start.find(' ') + 1;
    return start.substr(begin, start.find(' ', begin) - begin);
}

std::string SipText::header(std::string_view name) const {
    for (const auto& [key, value] : headers)
        if (same(key, name)) return value;
    return {};
}

std::vector<std::string> SipText::all(std::string_view name) const {
    std::vector<std::string> values;
    for (const auto& [key, value] : headers)
        if (same(key, name)) values.push_back(value);
    return values;
}

// Removes each header of that name, and the new one goes to the end of the list, not to the old
// place.
SipText& SipText::set(std::string_view name, std::string value) {
    std::erase_if(headers, [&](const auto& header) { return same(header.first, name); });
    return add(std::string(name), std::move(value));
}

SipText& SipText::add(std::string name, std::string value) {
    headers.emplace_back(std::move(name), std::move(value));
    return *this;
}

// An empty text clears the body but leaves a Content-Type that was set earlier.
SipText& SipText::with_body(std::string type, std::string text) {
    if (!text.empty()) set("Content-Type", std::move(type));
    body = std::move(text);
    return *this;
}

std::string SipText::text() const {
    std::string text = start + "\r\n";
    for (const auto& [name, value] : headers)
        if (!same(name, "Content-Length")) text.append(name).append(": ").append(value).append("\r\n");
    // Counted from the body at the time of writing; a Content-Length among the headers was left
    // out above.
    return text + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

SipText SipText::parse(std::string_view text) {
    SipText message;
    const size_t end = text.find("\r\n\r\n");
    std::string_view head = text.substr(0, end);
    if (end != text.npos) message.body = text.substr(end + 4);
    message.start = head.substr(0, head.find("\r\n"));
    // Each round cuts off the line before, so the first line is skipped and the last one, which
    // has no line end, is still read.
    while (head.find("\r\n") != head.npos) {
        head.remove_prefix(head.find("\r\n") + 2);
        const std::string_view line = head.substr(0, head.find("\r\n"));
        const size_t colon = line.find(':');
        if (colon == line.npos) continue;
        const size_t value = line.find_first_not_of(' ', colon + 1);
        message.headers.emplace_back(line.substr(0, colon), value == line.npos ? "" : line.substr(value));
    }
    return message;
}

std::string value_in(std::string_view text, std::string_view name) {
    const std::string key = std::string(name) + '=';
    for (size_t place = text.find(key); place != text.npos; place = text.find(key, place + 1)) {
        // The name has to begin the text or follow a separator: in ";from-tag=1;tag=2", "tag"
        // gives 2, since a hyphen stands before the first match.
        if (place > 0 && std::string_view(" ;,?&").find(text[place - 1]) == text.npos) continue;
        std::string_view value = text.substr(place + key.size());
        if (value.starts_with('"')) return std::string(value.substr(1, value.find('"', 1) - 1));
        return std::string(value.substr(0, value.find_first_of(";, >&")));
    }
    return {};
}

std::string uri_in(std::string_view address) {
    const size_t open = address.find('<');
    // Without brackets, what follows a semicolon belongs to the header: "sip:bob@a;tag=1" gives
    // "sip:bob@a".
    if (open == address.npos) return std::string(address.substr(0, address.find(';')));
    return std::string(address.substr(open + 1, address.find('>', open) - open - 1));
}

std::string random_text(int length) {
    static thread_local std::mt19937 source(std::random_device{}());
    std::string text;
    while (static_cast<int>(text.size()) < length) text += static_cast<char>('a' + source() % 26);
    return text;
}

std::string md5_hex(std::string_view text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    EVP_Digest(text.data(), text.size(), digest, &size, EVP_md5(), nullptr);
    std::string hex;
    char byte[3];
    // The comma writes the two digits first and then appends them; the third place of `byte` is
    // for the closing zero.
    for (unsigned int i = 0; i < size; ++i) hex += (std::snprintf(byte, sizeof byte, "%02x", digest[i]), byte);
    return hex;
}

std::string long_history() {
    std::string steps;
    // Makes a single header value of more than 12,000 characters.
    for (int i = 0; i < 450; ++i)
        steps += "<sip:" + std::to_string(i) + "@a>;index=" + std::to_string(i) + ";mp=" + std::to_string(i - 1) + ',';
    steps += "<sip:3000@a;cause=408>;index=450;mp=449";
    return steps;
}

}  // namespace zan::test
