// Texts that others want taken apart or put together, and how numbers look in a log.

#include <openssl/rand.h>

#include "common/text.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/messages/subscription.h"
#include "platform/sip/settings.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/addresses.h"

namespace zan {

using namespace sip;

// All four bytes come from OpenSSL's generator, so 0 may come out like other values.
uint32_t SIP_Random() {
    uint32_t value = 0;
    RAND_bytes(reinterpret_cast<unsigned char*>(&value), sizeof value);
    return value;
}

uint32_t SIP_ParseHostPort(const char* text, SIP_S_HOST_PORT* parts) {
    if (!text || !parts) return no_record;
    *parts = {};
    const bool is_uri = std::string_view(text).starts_with("sip");
    const std::string plain = is_uri          ? text
                              : is_ipv6(text) ? "sip:[" + std::string(text) + ']'
                                              : "sip:" + std::string(text);
    const Uri uri = Uri::parse(plain);
    if (!uri.valid()) return bad_text;
    constexpr uint32_t ipv4 = 1, ipv6 = 2, name = 3;
    // IPv6 is asked for first; what is neither kind of address counts as a name.
    parts->enHostType = is_ipv6(uri.host) ? ipv6 : is_numeric(uri.host) ? ipv4 : name;
    copy_text(parts->acHost, uri.host);
    parts->usPort = uri.port;
    return done;
}

uint32_t SIP_GetURIFromUse(uint32_t account, const char* number, char* uri, uint32_t* is_tel_uri) {
    if (!number || !uri) return no_record;
    if (account >= sip_line_count) return no_line;
    const auto destination = destination_of(lines[account], number, aim_normal);
    if (!destination) return bad_text;
    // The caller passes no size: its buffer must hold 256 bytes.
    constexpr size_t room = 256;
    copy_text(uri, room, destination->uri);
    if (is_tel_uri) *is_tel_uri = destination->uri.starts_with("tel:");
    return done;
}

uint32_t SIP_GetAccountFormUri(const char* uri, char* user, uint32_t size) {
    if (!uri || !user || !size) return no_record;
    const NameAddress address = NameAddress::parse(uri);
    // What doesn't parse as a valid URI comes back as it was given, so a plain number passes
    // through.
    copy_text(user, size, address.uri.valid() ? std::string_view(address.uri.user) : std::string_view(uri));
    return done;
}

uint32_t SIP_GetUserFromURI(char* user, const char* uri, uint32_t size) {
    return SIP_GetAccountFormUri(uri, user, size);
}

const char* SIP_LogCallOutNumberPrint(const char* number, char* buffer, uint32_t size) {
    // Without a buffer an empty text comes back, so that the result can go straight into a log
    // line.
    if (!buffer || !size) return "";
    std::string text(text_or_empty(number));
    // What follows a star may be a password; of a number its ends tell enough.
    const size_t shown = text.size() / 4;
    // Of 12345678 two digits stay at each end: 12****78. With fewer than four characters shown is
    // 0, and all of them are starred.
    for (size_t i = shown; i + shown < text.size(); ++i) text[i] = '*';
    copy_text(buffer, size, text);
    return buffer;
}

uint32_t SIP_SafeNumberConversion(const char* text, uint32_t* value) {
    if (!text || !value) return no_record;
    // Read in 64 bits, 4294967296 is still seen as too large instead of wrapping to 0; the
    // caller's value then stays untouched.
    const uint64_t read = number<uint64_t>(text, UINT64_MAX);
    if (read > UINT32_MAX) return bad_text;
    *value = static_cast<uint32_t>(read);
    return done;
}

uint32_t SIP_GetIpAddrsByLineId(uint32_t account, SIP_S_SERVER_ADDR* addresses, uint32_t* count) {
    if (!addresses || !count) return no_record;
    if (account >= sip_line_count) return no_line;
    // The caller's array needs room for ten records; further senders are left out.
    constexpr size_t most = 10;
    *count = 0;
    for (const std::string& known : lines[account].known_senders) {
        if (*count == most) break;
        const SIP_S_IP_ADDR record = record_of(known);
        SIP_S_SERVER_ADDR& address = addresses[(*count)++];
        address = {record.enFamily, 0, {}};
        if (record.enFamily == 0)
            for (int i = 0; i < 4; ++i) address.ulAddr = address.ulAddr << 8 | record.aucAddr[i];
        else
            std::copy(std::begin(record.aucAddr), std::end(record.aucAddr), address.aucAddr6);
    }
    return done;
}

uint32_t SIP_Options(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    const Line& line = lines[account];
    if (!line.server) return no_server;
    const auto question = std::make_shared<Dialog>(account);
    question->hop = line.server;
    question->target = line.scheme() + ':' + line.domain();
    question->local = line.address();
    question->remote = '<' + question->target + '>';
    // No handler is given for the answer, so the result tells nothing of whether the server has
    // replied.
    question->send("OPTIONS", {{"Accept", "application/sdp"}});
    return done;
}

// Links come into being with the request that needs them, and end with its time-out.
uint32_t SIP_DelUnEstablishedLink() { return done; }

}  // namespace zan
