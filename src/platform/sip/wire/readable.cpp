#include "platform/sip/wire/readable.h"

#include "common/log.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/received.h"
#include "platform/sip/wire/text.h"

extern "C" int __real_sip_msg_decode(sip_msg** message, mbuf* buffer);

namespace zan::sip {

namespace {

constexpr size_t longest_head = 16384;
constexpr size_t longest_message = 65536;                 // with more of it waiting the library ends the connection
constexpr ptrdiff_t most_lines = 200, most_commas = 500;  // each value of a list becomes a header of its own

bool is_one_of(std::string_view name, std::initializer_list<std::string_view> names) {
    return std::ranges::any_of(names, [name](std::string_view other) { return same(name, other); });
}

// Three words with a blank between them, as "INVITE sip:1001@a SIP/2.0". The library would look for them from each
// letter on: see header_values.h.
bool has_usual_begin(std::string_view head) {
    constexpr std::string_view blanks = " \t\r\n";
    const size_t first = head.find_first_of(blanks), second = head.find_first_of(blanks, first + 1);
    return second != head.npos && head[first] == ' ' && head[second] == ' ' && second > first + 1;
}

bool is_quick_to_parse(std::string_view head) {
    return std::ranges::count(head, '\n') <= most_lines && std::ranges::count(head, ',') <= most_commas &&
           has_usual_begin(head);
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

// How far a message goes for the servers on the way: they pass on more than is read here.
struct Extent {
    size_t head = 0;          // with the empty line; 0: that hasn't come yet
    size_t read = 0;          // of the head, in whole lines
    ptrdiff_t headers = 0;    // among these
    std::string_view length;  // of the body, as it is given first
    bool is_clear = true;     // else there is a line end where they see none
};

bool is_callee(std::string_view header) {
    const std::string_view line = header.substr(0, header.find('\n'));
    const size_t colon = line.find(':');
    return colon != line.npos && is_one_of(trimmed(line.substr(0, colon)), {"To", "t"});
}

// They jump over the callee's name in quotation marks, and in it over whatever follows a backslash. Where they go on to
// look for the end of this header; npos: that hasn't come yet.
size_t end_of_quoted_name(std::string_view header) {
    if (!is_callee(header)) return 0;
    const size_t quote = header.find_first_not_of(" \t\r\n", header.find(':') + 1);
    if (quote == header.npos || header[quote] != '"') return 0;
    for (size_t place = quote + 1; place < header.size(); ++place) {
        if (header[place] == '"') return place + 1;
        if (header[place] == '\r' || header[place] == '\n') return 0;  // that isn't passed on
        if (header[place] == '\\') ++place;
    }
    return header.npos;
}

// Where the header ends that begins there, with the lines that go on in it.
size_t end_of_header(std::string_view text, size_t begin, std::string_view name) {
    const bool ends_with_cr = is_one_of(name, {"Via", "v", "To", "t", "CSeq"});  // also without an LF
    for (size_t end = begin; end < text.size();) {
        end = ends_with_cr ? text.find_first_of("\r\n", end) : text.find('\n', end);
        if (end == text.npos) break;
        end += text.substr(end, 2) == "\r\n" ? 2 : 1;
        if (end < text.size() && text[end] != ' ' && text[end] != '\t') return end;
    }
    return text.npos;
}

Extent extent_of(std::string_view text) {
    Extent extent;
    size_t line = text.find('\n') + 1;
    if (line != 0 && text.substr(line, 1) == "\r") ++line;  // some take it for a part of the first line
    while (line != 0 && line < text.size()) {
        extent.read = line;
        if (text[line] == '\n' || text[line] == '\r') {
            const std::string_view end = text.substr(line, 2);
            if (end != "\r") extent.head = line + (end == "\r\n" ? 2 : 1);
            break;
        }
        const std::string_view begin = text.substr(line, text.find('\n', line) - line);
        const std::string_view name = begin.substr(0, begin.find(':'));
        const size_t quoted = end_of_quoted_name(text.substr(line));
        const size_t next = quoted == text.npos ? quoted : end_of_header(text, line + quoted, trimmed(name));
        if (next == text.npos) break;
        const std::string_view jumped_over = text.substr(line, quoted);
        if (jumped_over.find_first_of("\r\n", jumped_over.find('"')) != text.npos) extent.is_clear = false;
        if (extent.length.empty() && is_one_of(trimmed(name), {"Content-Length", "l"}))
            extent.length = trimmed(text.substr(line, next - line).substr(name.size() + 1));
        ++extent.headers;
        line = next;
    }
    return extent;
}

// What else follows a message is the rest of one that was longer for the server.
bool begins_message(std::string_view text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    if (line.size() == text.size() || same(line.substr(0, 8), "SIP/2.0 ")) return true;
    const size_t uri = line.find(' ') + 1;
    const size_t version = line.find_first_not_of(" \t", line.find_first_of(" \t", uri));
    return uri != 0 && version != line.npos && same(line.substr(version, 7), "SIP/2.0");
}

// Of a header that isn't read only so much is kept that its end is found.
std::string shortened(std::string_view header) {
    constexpr size_t begin_of_line = 100, end_of_line = 20;
    const std::string end(header.substr(header.size() - end_of_line));
    if (!is_callee(header)) return std::string(header.substr(0, begin_of_line)) + end;
    if (end_of_quoted_name(header) != header.npos)
        return (header.find_first_not_of(" \t\r\n", header.find(':') + 1) == header.npos ? "t:" : "t:-") + end;
    const size_t backslashes = header.size() - 1 - header.find_last_not_of('\\');
    return backslashes % 2 ? "t:\"\\" : "t:\"";
}

// It may come one byte after the other.
int wait_for_end(mbuf* buffer, std::string_view length, std::string_view rest) {
    std::string kept("-\0 - SIP/2.0\r\n", 14);
    if (!length.empty()) kept.append("l: ").append(length).append("\r\n");
    kept.append(rest.size() > longest_head ? shortened(rest) : rest);
    const size_t begin = buffer->end = buffer->pos;
    mbuf_write_mem(buffer, reinterpret_cast<const uint8_t*>(kept.data()), kept.size());
    buffer->pos = begin;
    return ENODATA;
}

// On a connection the next message follows, and may be the server's own.
int pass_over(sip_msg** message, mbuf* buffer, const Extent& extent) {
    constexpr uint32_t unknown = UINT32_MAX;
    const uint32_t length = number(extent.length, unknown);
    const size_t rest = mbuf_get_left(buffer) - extent.head;
    if (length != unknown && rest < length) return wait_for_end(buffer, std::to_string(length - rest), "\r\n");
    LOG_INFO_RARELY("a message isn't read: it is too long, or could be understood in several ways");
    if (length == unknown) return EBADMSG;
    // In its place the library gets an answer that nobody waits for.
    static mbuf* const answer = [] {
        mbuf* text = mbuf_alloc(100);
        mbuf_write_str(text, "SIP/2.0 100 -\r\nVia: SIP/2.0/UDP 0.0.0.0;branch=0\r\nCSeq: 0 -\r\n\r\n");
        return text;
    }();
    static std::string digits;
    digits = std::to_string(length);
    answer->pos = 0;
    if (const int error = __real_sip_msg_decode(message, answer)) return error;
    mem_deref((*message)->mb);
    (*message)->mb = static_cast<mbuf*>(mem_ref(buffer));
    pl_set_str(&(*message)->clen, digits.c_str());
    buffer->pos += extent.head;
    return 0;
}

}  // namespace

int read_message(sip_msg** message, mbuf* buffer) {
    std::string_view text(reinterpret_cast<const char*>(mbuf_buf(buffer)), mbuf_get_left(buffer));
    const size_t blanks = std::min(text.find_first_not_of(std::string_view("\r\n\t \0", 5)), text.size());
    text.remove_prefix(blanks);
    const size_t begin = buffer->pos += blanks;
    if (!begins_message(text)) return EBADMSG;

    const Extent extent = extent_of(text);
    const std::string_view head = text.substr(0, extent.head), body = text.substr(extent.head);
    if (head.empty()) {
        const bool is_too_long = text.size() > longest_head || extent.headers > most_lines;
        return is_too_long ? wait_for_end(buffer, extent.length, text.substr(extent.read)) : ENODATA;
    }
    const bool is_harmless = head.ends_with("\r\n\r\n") && head.size() <= longest_head && is_quick_to_parse(head) &&
                             extent.is_clear && !has_doubtful_ends(head);
    const size_t length = extent.length.empty() ? 0 : number<size_t>(extent.length, longest_message + 1);
    const bool goes_on = length > body.size() && head.size() + length <= longest_message;
    if (is_harmless && goes_on) return ENODATA;  // it may come one byte after the other, and is read once
    if (!is_harmless || __real_sip_msg_decode(message, buffer) != 0) return pass_over(message, buffer, extent);

    const bool is_clear = buffer->pos == begin + head.size() && length <= longest_message && is_unmistakable(*message);
    if (is_clear && length <= body.size() && !names_another_address(*message)) return 0;
    *message = static_cast<sip_msg*>(mem_deref(*message));
    buffer->pos = begin;
    return pass_over(message, buffer, extent);
}

}  // namespace zan::sip
