/*
 * Builds the addresses that ask a voicemail server to list, forward or delete messages, and reads
 * its XML replies. The to_ functions choose the operation and its parameters, and addresses makes
 * one URL of them for each server, in the mailbox's order. is_list and is_refusal both judge a
 * reply by the text of return inside root, where a leading 0 counts as success.
 */
#include "voicemail/mailbox.h"

#include <pugixml.hpp>

#include "common/text.h"
#include "platform/crypto/crypto.h"
#include "platform/http/http.h"

namespace zan::voicemail {

namespace {

// number and what are appended as they stand, so the caller must have escaped them. The password
// is escaped here: Base64 may contain a plus sign, a slash or an equals sign, which have a meaning
// of their own in a query.
Addresses addresses(const Mailbox& mailbox, std::string_view operation, std::string_view number,
                    std::string_view what) {
    Addresses all;
    for (const CALL_S_CFG_SERVER& server : mailbox.servers) {
        std::string& address = all.emplace_back(mailbox.secure ? "https://" : "http://");
        address.append(text_of(server.address)).append(":").append(std::to_string(server.port));
        address.append("/adk/services/messaging/").append(operation).append("?mailBoxNum=").append(number);
        address.append("&password=").append(http::escaped(mailbox.password)).append(what);
    }
    return all;
}

}  // namespace

Mailbox::~Mailbox() { crypto::wipe(password); }

Addresses to_list(const Mailbox& mailbox, std::string_view after_message, uint32_t limit) {
    return addresses(mailbox, "getmsginfo", http::escaped(mailbox.number),
                     "&previd=" + http::escaped(after_message) + "&limit=" + std::to_string(limit));
}

Addresses to_forward(const Mailbox& mailbox, std::string_view own_number, std::string_view message,
                     std::string_view target) {
    // Here the server knows the user by the telephone number, with one plus sign before it.
    const size_t plus = own_number.find('+');
    // The plus sign is written already escaped, so it mustn't go through http::escaped again. Both
    // 4930 and +4930 become %2b4930, and whatever stands before a plus sign is dropped.
    const std::string number =
        "%2b" + http::escaped(plus == own_number.npos ? own_number : own_number.substr(plus + 1));
    // The operation has one name over HTTPS and another over plain HTTP.
    return addresses(mailbox, mailbox.secure ? "forwardmsg" : "forwardmessage", number,
                     "&to=" + http::escaped(target) + "&messageID=" + http::escaped(message));
}

Addresses to_delete(const Mailbox& mailbox, std::string_view message) {
    return addresses(mailbox, "deletemessage", http::escaped(mailbox.number),
                     "&delType=0&messageID=" + http::escaped(message));
}

Addresses to_delete_all(const Mailbox& mailbox) {
    return addresses(mailbox, "deletemessage", http::escaped(mailbox.number), "&delType=1");
}

// Empty: the server says nothing of the kind.
static std::string result_in(std::string_view reply) {
    // pugixml gives empty text for a missing node, so a reply without root or return looks the
    // same as one that can't be parsed.
    pugi::xml_document document;
    if (!document.load_buffer(reply.data(), reply.size())) return {};
    return document.child("root").child_value("return");
}

bool is_list(std::string_view reply) { return result_in(reply).starts_with('0'); }

// Empty text is no refusal: a reply that isn't XML passes here, while a return of 1 doesn't. For
// is_list the same empty text is a failure.
bool is_refusal(std::string_view reply) {
    const std::string result = result_in(reply);
    return !result.empty() && !result.starts_with('0');
}

}  // namespace zan::voicemail
