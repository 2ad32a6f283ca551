// Decides what the library's parser gets to read: nothing that could hold its thread up, and nothing that others on the
// way may have read otherwise.

#include <optional>

#include "common/log.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/received.h"

extern "C" int __real_sip_msg_decode(sip_msg** message, mbuf* buffer);

namespace zan::sip {

namespace {

constexpr std::string_view empty_line = "\r\n\r\n";
constexpr size_t longest_head = 16384;
constexpr size_t longest_searched_line = 1024;
constexpr ptrdiff_t most_lines = 200, most_commas = 500;  // each value of a list becomes a header of its own

// The lines that the parser searches with patterns: its time grows with the square of their length.
bool is_searched(std::string_view line) {
    constexpr std::string_view names[] = {"To", "t", "From", "f", "CSeq", "Content-Type", "c"};
    const std::string_view name = trimmed(line.substr(0, line.find(':')));
    return std::ranges::any_of(names, [name](std::string_view searched) { return same(name, searched); });
}

bool is_quick_to_parse(std::string_view head) {
    if (std::ranges::count(head, '\n') > most_lines || std::ranges::count(head, ',') > most_commas) return false;
    bool is_first = true, searched = true;
    size_t length = 0;
    while (!head.empty()) {
        const std::string_view line = head.substr(0, std::min(head.find('\n'), head.size() - 1) + 1);
        head.remove_prefix(line.size());
        const bool continues = std::string_view(" \t\r\n").find(line.front()) != line.npos;
        if (!continues) {
            searched = is_first || is_searched(line);
            is_first = false;
            length = 0;
        }
        length += line.size();
        if (searched && length > longest_searched_line) return false;
    }
    return true;
}

// Others on the way may see the end of a line there, or of the whole message.
bool has_doubtful_ends(std::string_view head) {
    for (size_t i = 0; i < head.size(); ++i)
        if (head[i] == '\0' || (head[i] == '\r' && !head.substr(i + 1).starts_with('\n'))) return true;
    return false;
}

// Another address would get our answer, though it hasn't asked.
bool names_another_address(const sip_msg* message) {
    pl address;
    return message->req && msg_param_decode(&message->via.params, "maddr", &address) == 0;
}

// Where the body ends, when nobody on the way can doubt it, whatever he takes for the end of a line.
std::optional<size_t> length_of_body(std::string_view head) {
    for (const char* end_of_head : {"\n\n", "\n\r", "\r\r"})
        if (head.find(end_of_head) != head.npos) return {};
    std::optional<size_t> length;
    while (!head.empty()) {
        const size_t end = head.find_first_of(std::string_view("\r\n\0", 3));
        std::string_view value = head.substr(0, end);
        head.remove_prefix(std::min(end, head.size() - 1) + 1);
        const std::string_view name = trimmed(cut(value, ':'));
        if (!same(name, "Content-Length") && !same(name, "l")) continue;
        const auto wanted = number<uint16_t>(value, 0xFFFF);
        const bool goes_on = head.starts_with("\n ") || head.starts_with("\n\t");
        if (length || wanted == 0xFFFF || goes_on) return {};
        length = wanted;
    }
    return length;
}

// On a connection the next message follows, and may be the server's own.
int pass_over(sip_msg** message, mbuf* buffer, std::string_view head) {
    const auto length = length_of_body(head);
    const size_t body = buffer->pos + head.size() + empty_line.size();
    if (length && buffer->end < body + *length) return ENODATA;
    LOG_INFO("a message isn't read: it is too long, or could be understood in several ways");
    if (!length) return EBADMSG;
    // In its place the library gets an answer that nobody waits for.
    static mbuf* const answer = [] {
        mbuf* text = mbuf_alloc(100);
        mbuf_write_str(text, "SIP/2.0 100 -\r\nVia: SIP/2.0/UDP 0.0.0.0;branch=0\r\nCSeq: 0 -\r\n\r\n");
        return text;
    }();
    static std::string digits;
    digits = std::to_string(*length);
    answer->pos = 0;
    if (const int error = __real_sip_msg_decode(message, answer)) return error;
    mem_deref((*message)->mb);
    (*message)->mb = static_cast<mbuf*>(mem_ref(buffer));
    pl_set_str(&(*message)->clen, digits.c_str());
    buffer->pos = body;
    return 0;
}

}  // namespace

}  // namespace zan::sip

using namespace zan::sip;

extern "C" int __wrap_sip_msg_decode(sip_msg** message, mbuf* buffer) {
    const std::string_view text(reinterpret_cast<const char*>(mbuf_buf(buffer)), mbuf_get_left(buffer));
    const size_t end = text.find(empty_line);
    if (end == text.npos) return ENODATA;  // the library ends connections on which too much of it waits
    const std::string_view head = text.substr(0, end);
    const size_t begin = buffer->pos;
    const bool is_harmless = head.size() <= longest_head && is_quick_to_parse(head) && !has_doubtful_ends(head);
    if (!is_harmless || __real_sip_msg_decode(message, buffer) != 0) return pass_over(message, buffer, head);

    const bool is_clear = buffer->pos == begin + end + empty_line.size() && is_unmistakable(*message);
    const bool is_whole = number<size_t>(view((*message)->clen)) <= mbuf_get_left(buffer);
    if (is_clear && is_whole && !names_another_address(*message)) return 0;
    *message = static_cast<sip_msg*>(mem_deref(*message));
    buffer->pos = begin;
    return is_clear && !is_whole ? ENODATA : pass_over(message, buffer, head);
}
