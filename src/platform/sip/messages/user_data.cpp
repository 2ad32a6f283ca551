/*
 * Reads XML that a server sends about a user, his directory servers, access numbers or meeting
 * room, and hands it to call control. tell_user_data() picks the reader by package and root
 * element, whichever way the document came. ask_event_by_info() fetches such a document with a
 * single INFO and feeds the answer into the same function. Missing elements and attributes read as
 * empty text, so the readers don't test for them one by one.
 */
#include "platform/sip/messages/user_data.h"

#include <pugixml.hpp>

#include <cstring>

#include "common/during_login.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

namespace {

// One server element becomes one address. Type "ftp" gives files; anything else, even no type,
// gives the directory.
NetAddress address_of(const pugi::xml_node& server) {
    constexpr uint32_t directory = 0, files = 1;
    NetAddress address;
    address.type = std::string_view(server.attribute("type").value()) == "ftp" ? files : directory;
    copy_text(address.address, server.attribute("address").value());
    copy_text(address.user_name, server.attribute("user").value());
    const std::string_view password = server.attribute("password").value();
    // The password is copied as bytes with its length beside it and no closing zero, so readers
    // must go by the length. One that is longer than the field is cut to the field's size.
    address.password_length = static_cast<uint32_t>(std::min(password.size(), sizeof(address.password)));
    std::memcpy(address.password, password.data(), address.password_length);
    // The texts are told apart by place alone: path, dn, version. Whoever reads them relies on
    // this order.
    copy_text(address.texts[0], server.attribute("path").value());
    copy_text(address.texts[1], server.attribute("dn").value());
    copy_text(address.texts[2], server.attribute("version").value());
    return address;
}

void tell_directory(const Line& line, const pugi::xml_node& directory) {
    std::vector<NetAddress> addresses;
    for (const pugi::xml_node& server : directory.children("server")) addresses.push_back(address_of(server));
    // An empty list isn't told, so a document without servers changes no addresses. The access
    // numbers below are handled apart from it, and count only if the first is there: a second one
    // alone isn't told.
    if (!addresses.empty())
        call_control.directory_addresses(line.id, static_cast<uint32_t>(addresses.size()), addresses.data(), false);
    AccessNumbers numbers;
    copy_text(numbers.numbers[0], directory.child("access").attribute("number").value());
    copy_text(numbers.numbers[1], directory.child("access").attribute("second").value());
    if (numbers.numbers[0][0]) call_control.access_numbers(line.id, &numbers);
}

void tell_meeting_room(const Line& line, const pugi::xml_node& xml) {
    MeetingRoom room;
    // A missing result, or one that isn't a number, reads as 0.
    room.result = xml.attribute("result").as_uint();
    copy_text(room.number, xml.attribute("number").value());
    copy_text(room.chair_password, xml.attribute("chair-password").value());
    copy_text(room.guest_password, xml.attribute("guest-password").value());
    call_control.meeting_room(line.id, &room);
}

// Null for events that can't be asked for by INFO, which ask_event_by_info() answers with
// not_built.
const char* package_of(SubscribedEvent event) {
    return event == event_directory      ? directory_package.data()
           : event == event_meeting_room ? meeting_room_package.data()
                                         : nullptr;
}

}  // namespace

// True when the document was understood and passed on. It must be well-formed, and its root must
// fit the package: a "directory" under the meeting room's package gives false and tells nothing.
bool tell_user_data(const Line& line, std::string_view package, const std::string& xml) {
    pugi::xml_document document;
    if (!document.load_buffer(xml.data(), xml.size())) return false;
    const pugi::xml_node root = document.document_element();
    if (package == directory_package && std::string_view(root.name()) == "directory")
        return tell_directory(line, root), true;
    if (package == meeting_room_package && std::string_view(root.name()) == "meeting-room")
        return tell_meeting_room(line, root), true;
    return false;
}

// One question, one answer: nothing is subscribed to.
Result ask_event_by_info(uint32_t account, SubscribedEvent event) {
    // The account is checked before it's used as an index into lines.
    if (account >= sip_line_count) return no_line;
    const char* package = package_of(event);
    if (!package) return not_built;
    Line& line = lines[account];
    if (!line.server || listening.addresses.empty()) return no_server;
    const DialogPtr dialog = line.dialog_with_itself();
    // The dialog lives until the answer is there.
    dialog->send("INFO", {{"Event", package}, {"Accept", "application/xml"}}, {},
                 while_lasts(login_of(account), [&line, dialog, package](const Answer& answer) {
                     // Goes straight to the reader, with the package that was asked for. A
                     // refusal, or a document that doesn't fit, ends the matter without word to
                     // call control; done only means that the question was sent.
                     if (answer.accepted()) tell_user_data(line, package, answer.message->body.text);
                 }));
    return done;
}

}  // namespace zan::sip
