#include "platform/sip/messages/notices.h"

#include <array>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/messages/user_data.h"
#include "platform/sip/text.h"

namespace zan::sip {

namespace {

std::string_view next_line(std::string_view& text) {
    const size_t end = text.find('\n');
    const std::string_view line = trimmed(text.substr(0, end));
    text = end == text.npos ? std::string_view() : text.substr(end + 1);
    return line;
}

// Voice-Message: 2/8 (0/2): new and old ones, in brackets the urgent ones among them.
void tell_waiting_messages(Line& line, const Message& message) {
    constexpr std::array<std::string_view, 7> kinds{
        "Voice-Message", "Fax-Message", "Pager-Message", "Multimedia-Message", "Text-Message", "None", "Video-Message"};
    std::vector<MessageSummary> entries;
    std::string account;
    for (std::string_view text = message.body.text; !text.empty();) {
        std::string_view counts = next_line(text);
        const std::string_view name = trimmed(cut(counts, ':'));
        if (same(name, "Message-Account")) account = trimmed(counts);
        for (size_t kind = 0; kind < kinds.size(); ++kind) {
            if (!same(name, kinds[kind])) continue;
            MessageSummary entry;
            entry.kind = static_cast<uint32_t>(kind);
            std::string_view urgent = counts;
            std::string_view all = cut(urgent, '(');
            entry.new_messages = number(cut(all, '/'));
            entry.old_messages = number(all);
            urgent = urgent.substr(0, urgent.find(')'));
            entry.urgent_new_messages = number(cut(urgent, '/'));
            entry.urgent_old_messages = number(urgent);
            entries.push_back(entry);
        }
    }
    for (MessageSummary& entry : entries) {
        copy_text(entry.mailbox_uri, account.empty() ? line.uri() : account);
        copy_text(entry.subscriber_uri, line.uri());
    }
    if (!entries.empty()) call_control.messages_waiting(line.id, static_cast<uint32_t>(entries.size()), entries.data());
}

// The text between <name ...> and </name>, from `from` on; nothing when there is none.
std::string_view element(std::string_view xml, std::string_view name, size_t from = 0) {
    const size_t open = xml.find('<' + std::string(name), from);
    const size_t begin = open == xml.npos ? open : xml.find('>', open);
    const size_t end = begin == xml.npos ? begin : xml.find("</" + std::string(name) + '>', begin);
    return end == xml.npos ? std::string_view() : xml.substr(begin + 1, end - begin - 1);
}

std::string attribute(std::string_view xml, std::string_view tag, std::string_view name) {
    const size_t open = xml.find('<' + std::string(tag));
    if (open == xml.npos) return {};
    const std::string_view head = xml.substr(open, xml.find('>', open) - open);
    const size_t place = head.find(' ' + std::string(name) + "=\"");
    if (place == head.npos) return {};
    const size_t begin = place + name.size() + 3;
    return std::string(head.substr(begin, head.find('"', begin) - begin));
}

PresenceEntry state_of(const std::string& uri, uint8_t state) {
    PresenceEntry entry;
    copy_text(entry.number, Uri::parse(uri).user);
    entry.state = state;
    return entry;
}

void tell_presence(const Line& line, const std::vector<PresenceEntry>& people) {
    const PresenceList list{0, true, static_cast<uint16_t>(people.size()), people.data()};
    call_control.presence(line.id, &list);
}

bool tell_online_state(Line& line, const Message& message) {
    constexpr uint8_t offline = 0, online = 1, busy = 2, away = 3;
    const std::string_view xml = message.body.text;
    const std::string_view basic = trimmed(element(xml, "basic"));
    if (basic.empty()) return false;
    const auto does = [xml](std::string_view activity) { return xml.find(activity) != xml.npos; };
    const uint8_t state = basic != "open"                                           ? offline
                          : does("busy") || does("on-the-phone") || does("meeting") ? busy
                          : does("away")                                            ? away
                                                                                    : online;
    tell_presence(line, {state_of(attribute(xml, "presence", "entity"), state)});
    return true;
}

// Other people's calls, as the lamps of a desk telephone show them.
bool tell_busy_lamp(Line& line, const Message& message) {
    constexpr uint8_t online = 1, busy = 2;
    constexpr size_t most_people = 1000;
    std::vector<PresenceEntry> people;
    std::string_view rest = message.body.text;
    for (size_t begin; (begin = rest.find("<dialog-info")) != rest.npos && people.size() < most_people;) {
        rest.remove_prefix(begin);
        const std::string_view xml = rest.substr(0, rest.find("</dialog-info>"));
        rest.remove_prefix(1);
        bool talks = false;
        for (size_t place = xml.find("<state"); place != xml.npos; place = xml.find("<state", place + 1))
            talks |= trimmed(element(xml, "state", place)) != "terminated";
        people.push_back(state_of(attribute(xml, "dialog-info", "entity"), talks ? busy : online));
    }
    // A list without news about anybody is fine.
    if (people.empty()) return message.body.type.starts_with("multipart/");
    tell_presence(line, people);
    return true;
}

void tell_shared_lines(Line& line, const Message& message) {
    constexpr std::array<std::string_view, 8> states{"idle",   "seized", "progressing",  "alerting",
                                                     "active", "held",   "held-private", "bridge-active"};
    std::vector<SharedLineState> entries;
    for (const std::string_view value : message.all("Call-Info")) {
        const NameAddress info = NameAddress::parse(value);
        SharedLineState entry;
        entry.account = line.id;
        const std::string index = parameter(info.params, "appearance-index");
        entry.appearance_index = index == "*" ? 0xFFFFFFFF : number(index);
        const std::string state = parameter(info.params, "appearance-state");
        for (size_t i = 0; i < states.size(); ++i)
            if (same(state, states[i])) entry.state = static_cast<uint32_t>(i);
        const NameAddress caller = NameAddress::parse(parameter(info.params, "appearance-uri"));
        copy_text(entry.uri, caller.uri_text);
        copy_text(entry.display_name, caller.name);
        copy_text(entry.display_number, caller.uri.user);
        entries.push_back(entry);
    }
    if (!entries.empty()) call_control.shared_lines(line.id, entries.data(), static_cast<uint32_t>(entries.size()));
}

// The registrar has taken our binding away: somebody logged in elsewhere, or it wants us to come again.
bool tell_lost_registration(Line& line, const Message& message) {
    const std::string_view xml = message.body.text;
    const std::string own = Uri::parse(line.contact(line.server)).host_port();
    for (size_t place = xml.find("<contact"); place != xml.npos; place = xml.find("<contact", place + 1)) {
        const std::string_view contact = xml.substr(place);
        if (element(contact, "uri").find(own) == xml.npos || attribute(contact, "contact", "state") != "terminated")
            continue;
        const std::string reason = attribute(contact, "contact", "event");
        if (reason == "rejected" || reason == "unregistered")
            call_control.logged_out(line.id);
        else
            call_control.may_return_to_first_server(line.id, false, false);
    }
    return xml.find("<reginfo") != xml.npos;
}

void tell_callee_is_free(Line& line, const Message& message, const Subscription* subscription) {
    const std::string& number = subscription ? subscription->number : message.from.uri.user;
    if (message.body.text.find("ready") != message.body.text.npos)
        call_control.callee_is_free(line.id, number.c_str(), false, 0, 0);
}

}  // namespace

bool tell_notice(Line& line, std::string_view event, const Message& message, const Subscription* subscription) {
    const char* body = message.body.text.c_str();
    const std::string name = lower(trimmed(event.substr(0, event.find(';'))));
    if (name == "message-summary") {
        tell_waiting_messages(line, message);
    } else if (name == "check-sync") {
        call_control.settings_changed(line.id, parameter(event, "reboot") == "true");
    } else if (!message.body && name != "call-info" && name != "line-seize") {
        return true;  // the first one often has nothing to tell
    } else if (name == "presence") {
        return tell_online_state(line, message);
    } else if (name == "dialog") {
        return tell_busy_lamp(line, message);
    } else if (name == "reg") {
        return tell_lost_registration(line, message);
    } else if (name == "call-info") {
        tell_shared_lines(line, message);
    } else if (name == "line-seize") {
        const bool ended = message.header("Subscription-State").starts_with("terminated");
        call_control.line_seized(line.id, subscription ? subscription->shared_line : 0, uint32_t{ended});
    } else if (name == "service-right") {
        call_control.service_rights(line.id, body);
    } else if (name == "ua-profile") {
        call_control.user_agent_profile(line.id, body);
    } else if (name == "auth-type") {
        call_control.authentication_type(line.id, number(trimmed(message.body.text)));
    } else if (name == directory_package) {
        return tell_user_data(line, name, message.body.text);
    } else if (name == "call-completion") {
        tell_callee_is_free(line, message, subscription);
    } else {
        return false;
    }
    return true;
}

void tell_message(Line& line, const Message& message) {
    const std::string_view xml = message.body.text;
    const char* text = message.body.text.c_str();
    if (xml.find("<inf>") != xml.npos || xml.find("<inf ") != xml.npos) {
        call_control.service_rights_message(line.id, text);
    } else if (xml.find("<relogin") != xml.npos) {
        call_control.must_register_again(line.id);
    } else if (xml.find("<group-pickup") != xml.npos) {  // a colleague's telephone rings, or has stopped
        const std::string caller = attribute(xml, "group-pickup", "caller");
        const std::string ringing = attribute(xml, "group-pickup", "ringing");
        const uint32_t type = number(attribute(xml, "group-pickup", "type"));
        call_control.group_rings(line.id, caller.c_str(), ringing.c_str(), type);
    } else {
        call_control.text_message(line.id, message.from.uri.user.c_str(), text);
    }
}

}  // namespace zan::sip
