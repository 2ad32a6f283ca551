// Turns what the user dialled into an address, and finds the way to it.
#pragma once

#include <optional>
#include <string>

#include "platform/sip/lines/line.h"

namespace zan::sip {

struct Destination {
    std::string uri;
    Target hop = {};        // empty: the line's server, which isn't known yet, or `host`
    std::string host = {};  // a name that has to be looked up
    uint16_t port = 0;
    uint32_t transport = sip_udp;
};

// Nothing for a text that can't be called.
std::optional<Destination> destination_of(const Line& line, std::string_view dialled, CallAim aim);

// An address may stand without its scheme: "fd00::9", "10.0.0.5:5070", "bob@example.org".
Uri address_in(const std::string& text);

// "01.23.45.67.89", and not an address, even one that was typed wrong.
bool is_number_with_dots(std::string_view text);

// That of a link which names no server, as web pages have them: "tel:+49-30-1234", "sip:1002". Else nothing.
std::string number_in_link(std::string_view text);

// The address of a number on this line's server.
std::string uri_of_number(const Line& line, std::string_view number);

// Whoever has an address at one of the line's servers has it at the others as well.
std::string uri_at(const Line& line, uint32_t server, const std::string& uri);

}  // namespace zan::sip
