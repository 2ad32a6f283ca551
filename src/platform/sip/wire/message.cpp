/*
 * Builds the header lines of messages to be sent, and looks things up in those that came. Lookups
 * by name give views into the stored strings, valid while the Message or Headers lives unchanged,
 * and a missing header looks like an empty one. parts() cuts a multipart body at its borders and
 * leaves each piece to part_from.
 */
#include "platform/sip/wire/message.h"

#include "platform/sip/wire/text.h"

namespace zan::sip {

static Body part_from(std::string_view text) {
    constexpr std::string_view empty_line = "\r\n\r\n";
    const size_t end = text.find(empty_line);
    // The piece that begins with the closing border, such as --b--, normally has no empty line and
    // so becomes an empty Body, which parts() drops.
    if (end == text.npos) return {};
    Body part{{}, std::string(text.substr(end + empty_line.size()))};
    for (std::string_view head = text.substr(0, end); !head.empty();) {
        std::string_view value = next_line(head);
        if (same(trimmed(cut(value, ':')), "Content-Type")) part.type = lower(trimmed(cut(value, ';')));
    }
    return part;
}

Headers& Headers::add(std::string_view name, std::string_view value) {
    list_.push_back({printable(name), printable(value)});
    return *this;
}

Headers& Headers::add(const Headers& others) {
    // These went through printable when they were first added.
    list_.insert(list_.end(), others.begin(), others.end());
    return *this;
}

void Headers::remove(std::string_view name) {
    std::erase_if(list_, [&](const Header& header) { return same(header.name, name); });
}

// Leaves out the empty line that ends the headers: answer_request still adds its own headers
// first.
std::string Headers::text() const {
    std::string text;
    for (const Header& header : list_) text += header.name + ": " + header.value + "\r\n";
    return text;
}

std::string_view Headers::get(std::string_view name) const {
    for (const Header& header : list_)
        if (same(header.name, name)) return header.value;
    return {};
}

uint32_t transport_of(const Uri& uri, uint32_t otherwise) {
    const std::string named = lower(parameter(uri.params, "transport"));
    // sips wins over the parameter: sips:a;transport=tcp gives sip_tls.
    if (uri.scheme == "sips" || named == "tls") return sip_tls;
    return named == "tcp" ? uint32_t{sip_tcp} : named == "udp" ? uint32_t{sip_udp} : otherwise;
}

std::string_view Message::header(std::string_view name) const {
    for (const Header& header : headers)
        if (same(header.name, name)) return header.value;
    return {};
}

std::vector<std::string_view> Message::all(std::string_view name) const {
    std::vector<std::string_view> values;
    for (const Header& header : headers)
        if (same(header.name, name)) values.push_back(header.value);
    return values;
}

bool Message::lists(std::string_view name, std::string_view token) const {
    // The header may come several times, each with a list: "100rel, timer" is cut into 100rel and
    // timer.
    for (std::string_view value : all(name))
        while (!value.empty())
            if (same(trimmed(cut(value, ',')), token)) return true;
    return false;
}

bool Message::ends_subscription() const {
    std::string_view state = header("Subscription-State");  // terminated;reason=timeout
    return same(trimmed(cut(state, ';')), "terminated");
}

std::vector<Body> Message::parts() const {
    if (!body.type.starts_with("multipart/")) return {body};
    const std::string border = "--" + parameter(header("Content-Type"), "boundary");
    const std::string_view text = body.text;
    std::vector<Body> parts;
    for (size_t begin = text.find(border); begin != text.npos;) {
        const size_t end = text.find(border, begin + border.size());
        // At the last border end is npos, so substr takes the rest and the loop ends. Text before
        // the first border is skipped.
        if (Body part = part_from(text.substr(begin, end - begin))) parts.push_back(std::move(part));
        begin = end;
    }
    return parts;
}

}  // namespace zan::sip
