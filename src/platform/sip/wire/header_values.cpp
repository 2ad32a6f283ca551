/*
 * Splits addresses, CSeq and Content-Type values for the SIP library. The parts point into the
 * text they were read from, so they live only as long as it does. Malformed values give EBADMSG,
 * others 0.
 */
#include "platform/sip/wire/header_values.h"

#include "platform/sip/wire/text.h"
#include "platform/sip/wire/uri.h"

namespace zan::sip {

namespace {

constexpr std::string_view blanks = " \t\r\n";

pl part(std::string_view text) { return {text.data(), text.size()}; }

std::string_view address_in(std::string_view party) {
    // An unclosed bracket counts as none: then the address runs to the first semicolon, or to the
    // end.
    const size_t open = bracket_of_address(party), close = party.find('>', open);
    return close == party.npos ? party.substr(0, party.find(';')) : party.substr(open + 1, close - open - 1);
}

}  // namespace

int check_uri(const pl& text) {
    const std::string_view uri = view(text);
    const size_t colon = uri.find(':');
    // Both sides of the colon must be filled. With an empty text size() - 1 wraps round to npos,
    // which npos isn't below, so that fails too.
    return colon != 0 && colon < uri.size() - 1 ? 0 : EBADMSG;
}

int read_party(const pl& text, ::sip_addr& party) {
    const std::string_view whole = view(text), address = address_in(whole);
    party = {};
    party.auri = part(address);
    party.params = part(whole.substr(static_cast<size_t>(address.end() - whole.begin())));
    return check_uri(party.auri);
}

int read_request_number(const pl& text, sip_cseq& cseq) {
    const std::string_view value = trimmed(view(text));
    const size_t digits = value.find_first_not_of("0123456789"), method = value.find_first_not_of(blanks, digits);
    // 1INVITE fails because method == digits, and so does a lone 123, where both are npos.
    if (digits == 0 || method == digits || method == value.npos) return EBADMSG;
    cseq.num = number(value.substr(0, digits));
    cseq.met = part(value.substr(method, value.find_first_of(blanks, method) - method));
    return 0;
}

int read_content_type(const pl& text, msg_ctype& type) {
    constexpr std::string_view ends = " \t\r\n;";
    const std::string_view value = view(text);
    const size_t slash = value.find('/');
    if (slash == value.npos) return EBADMSG;
    const std::string_view kind = trimmed(value.substr(0, slash));
    // substr throws beyond the end, so the npos of "application/" is brought down to the size.
    const std::string_view rest = value.substr(std::min(value.find_first_not_of(blanks, slash + 1), value.size()));
    const std::string_view form = rest.substr(0, rest.find_first_of(ends));
    if (kind.empty() || kind.find_first_of(ends) != kind.npos || form.empty()) return EBADMSG;
    type = {part(kind), part(form), part(rest.substr(form.size()))};
    return 0;
}

}  // namespace zan::sip
