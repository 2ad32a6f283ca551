/*
 * Builds a Message with strings of its own from a parsed sip_msg, and judges whether that sip_msg
 * can be read in only one way. read_message calls is_unmistakable right after parsing and passes
 * over what fails; copy_of doesn't repeat the check. Each header goes through long_name and then
 * add_header, so that a Message holds one spelling of a name and one value per entry of a list.
 */
#include "platform/sip/wire/received.h"

#include "platform/sip/wire/certificate_check.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// Without this "v" and "Via" would be two different headers in a Message, and add_header wouldn't
// know the short one as a list.
constexpr std::pair<std::string_view, std::string_view> short_names[] = {
    {"a", "Accept-Contact"},
    {"b", "Referred-By"},
    {"c", "Content-Type"},
    {"e", "Content-Encoding"},
    {"f", "From"},
    {"i", "Call-ID"},
    {"j", "Reject-Contact"},
    {"k", "Supported"},
    {"l", "Content-Length"},
    {"m", "Contact"},
    {"o", "Event"},
    {"r", "Refer-To"},
    {"s", "Subject"},
    {"t", "To"},
    {"u", "Allow-Events"},
    {"v", "Via"},
    {"x", "Session-Expires"},
    {"d", "Request-Disposition"},
};

// The result points into the table or into the text given, so it lasts no longer than that text.
// Unknown letters stay as they are.
std::string_view long_name(std::string_view name) {
    if (name.size() == 1)
        for (const auto& [brief, full] : short_names)
            if (same(brief, name)) return full;
    return name;
}

// Some write several of these in one line, others give each a line of its own: both mean the same (RFC 3261, 7.3.1).
constexpr std::string_view lists[] = {
    "Via",          "Contact",   "Record-Route",        "Route", "Service-Route", "Call-Info",
    "History-Info", "Diversion", "P-Asserted-Identity", "Reason"};

// "Route: <sip:a>,,<sip:b>" becomes two headers, as the empty entry is dropped; "Subject: a, b"
// stays one. A list without any entry adds nothing, another header with an empty value is kept.
void add_header(std::string_view name, std::string_view value, std::vector<Header>& headers) {
    const bool is_list = std::ranges::any_of(lists, [name](std::string_view list) { return same(list, name); });
    if (!is_list) return headers.push_back({std::string(name), printable(value)});
    while (!value.empty())
        if (const std::string_view entry = trimmed(cut(value, ',')); !entry.empty())
            headers.push_back({std::string(name), printable(entry)});
}

// Of these the library reads the last one, and others the first.
constexpr sip_hdrid single[] = {SIP_HDR_FROM, SIP_HDR_TO, SIP_HDR_CALL_ID, SIP_HDR_CSEQ, SIP_HDR_CONTENT_LENGTH};

}  // namespace

bool is_unmistakable(const ::sip_msg* received) {
    // copy_of takes the method from CSeq, so the first line must not name another.
    if (received->req && view(received->met) != view(received->cseq.met)) return false;
    // A missing header passes here; only a repeated one fails.
    return std::ranges::all_of(single, [received](sip_hdrid id) { return sip_msg_hdr_count(received, id) <= 1; });
}

std::shared_ptr<Message> copy_of(const ::sip_msg* received) {
    auto message = std::make_shared<Message>();
    message->is_request = received->req;
    // The first line of an answer has no method, but its CSeq names that of the request.
    message->method = view(received->cseq.met);
    message->cseq = received->cseq.num;
    message->call_id = view(received->callid);
    if (received->req) {
        message->uri = view(received->ruri);
        // 64 bits are 16 hexadecimal digits, and one more byte ends the string: 42 gives
        // "000000000000002a".
        char tag[17];
        std::snprintf(tag, sizeof tag, "%016llx", static_cast<unsigned long long>(received->tag));
        message->our_tag = tag;
    } else {
        message->status = received->scode;
        message->reason = printable(view(received->reason));
    }
    message->from = NameAddress::parse(view(received->from.val));
    message->to = NameAddress::parse(view(received->to.val));
    message->from_tag = view(received->from.tag);
    message->to_tag = view(received->to.tag);

    for (const le* entry = list_head(&received->hdrl); entry; entry = entry->next) {
        const auto* header = static_cast<const sip_hdr*>(entry->data);
        add_header(long_name(view(header->name)), view(header->val), message->headers);
    }
    message->body.type = lower(view(received->ctyp.type)) + '/' + lower(view(received->ctyp.subtype));
    // What follows in a datagram behind the body doesn't count.
    const size_t length = std::min(mbuf_get_left(received->mb), number<size_t>(view(received->clen), SIZE_MAX));
    // With 200 bytes left a length of 150 takes 150, and one of 300 takes 200. Without a readable
    // length all that is left is the body.
    message->body.text.assign(reinterpret_cast<const char*>(mbuf_buf(received->mb)), length);

    char address[64] = "";
    sa_ntop(&received->src, address, sizeof address);
    message->source.address = address;
    message->source.port = sa_port(&received->src);
    if (received->tp == SIP_TRANSP_TLS) message->certificate = certificate_shown_on(received->sock);
    message->source.transport = received->tp == SIP_TRANSP_TLS   ? sip_tls
                                : received->tp == SIP_TRANSP_TCP ? sip_tcp
                                                                 : sip_udp;
    return message;
}

}  // namespace zan::sip
