/*
 * Turns the bodies and headers of NOTIFY and MESSAGE requests into calls on call control.
 * tell_notice picks a reader by the event's name, and its result says whether the notice was
 * understood; tell_message sorts the server's orders from texts for the user and returns a status.
 * The XML readers share a few helpers that search by local name. What has to last between notices,
 * such as the calls known for each number or whether a callee was free, is kept in the
 * Subscription; a reader handed a null one judges the notice by itself.
 */
#include "platform/sip/messages/notices.h"

#include <pugixml.hpp>

#include <algorithm>
#include <array>
#include <utility>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/sender.h"
#include "platform/sip/messages/user_data.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// "2/8 (0/2)": new and old ones, in brackets the urgent ones among them.
MessageSummary summary_of(size_t kind, std::string_view counts) {
    // cut returns what stands before the mark and leaves the rest in its argument. "2/8 (0/2)" so
    // splits into "2/8 " and "0/2)"; the first gives 2 new and 8 old, the second loses its bracket
    // and gives 0 and 2.
    MessageSummary summary;
    summary.kind = static_cast<uint32_t>(kind);
    std::string_view urgent = counts;
    std::string_view all = cut(urgent, '(');
    summary.new_messages = number(cut(all, '/'));
    summary.old_messages = number(all);
    urgent = urgent.substr(0, urgent.find(')'));
    summary.urgent_new_messages = number(cut(urgent, '/'));
    summary.urgent_old_messages = number(urgent);
    return summary;
}

void tell_waiting_messages(Line& line, const Message& message) {
    // The position in this array is the kind that call control gets, so the order is part of the
    // interface: "Voice-Message" is 0, "Video-Message" 6.
    constexpr std::array<std::string_view, 7> kinds{
        "Voice-Message", "Fax-Message", "Pager-Message", "Multimedia-Message", "Text-Message", "None", "Video-Message"};
    std::vector<MessageSummary> entries;
    std::string account;
    std::string_view some_wait;
    for (std::string_view text = message.body.text; !text.empty();) {
        std::string_view value = next_line(text);
        const std::string_view name = trimmed(cut(value, ':'));
        if (same(name, "Message-Account")) account = trimmed(value);
        if (same(name, "Messages-Waiting")) some_wait = trimmed(value);
        for (size_t kind = 0; kind < kinds.size(); ++kind)
            if (same(name, kinds[kind])) entries.push_back(summary_of(kind, value));
    }
    // Some servers don't count.
    if (entries.empty() && !some_wait.empty()) entries.push_back(summary_of(0, same(some_wait, "yes") ? "1/0" : "0/0"));
    // Done after the whole body has been read, so that the account counts for each entry wherever
    // its line stood. Without one, the line's own URI names the mailbox.
    for (MessageSummary& entry : entries) {
        copy_text(entry.mailbox_uri, account.empty() ? line.uri() : account);
        copy_text(entry.subscriber_uri, line.uri());
    }
    if (!entries.empty()) call_control.messages_waiting(line.id, static_cast<uint32_t>(entries.size()), entries.data());
}

// ---- XML. Each server has prefixes of its own for the names in it.

pugi::xml_document read(const Body& body) {
    // Nodes, and the text views taken from them, point into this document: callers keep it in a
    // variable of their own for as long as they use either.
    pugi::xml_document xml;
    xml.load_string(body.text.c_str());  // as far as it goes
    return xml;
}

bool is_named(const pugi::xml_node& node, std::string_view name) {
    const std::string_view full_name = node.name();
    // Without a colon, find gives npos, and npos + 1 wraps to 0, so the whole name is compared.
    // "rpid:busy" and "busy" both match "busy".
    return full_name.substr(full_name.find(':') + 1) == name;
}

std::vector<pugi::xml_node> all(const pugi::xml_node& in, std::string_view name) {
    std::vector<pugi::xml_node> found;
    // The predicate is there for its side effect: returning false each time keeps find_node
    // walking through all descendants, in document order.
    in.find_node([&](const pugi::xml_node& node) {
        if (is_named(node, name)) found.push_back(node);
        return false;
    });
    return found;
}

// When nothing is found the node is a null one, which pugixml lets callers read like any other:
// its attributes and text are empty.
pugi::xml_node first(const pugi::xml_node& in, std::string_view name) {
    const auto found = all(in, name);
    return found.empty() ? pugi::xml_node() : found.front();
}

std::string_view text_in(const pugi::xml_node& node) { return trimmed(node.text().get()); }

// Of one entry among many. Whoever nests thousands in each other would have all the others searched for each of them.
std::string_view text_of_child(const pugi::xml_node& entry, std::string_view name) {
    return text_in(entry.find_child([name](const pugi::xml_node& node) { return is_named(node, name); }));
}

// ---- Other people

// Whoever was asked about one number speaks of that number, whatever he writes.
std::string number_in(const pugi::xml_node& news, const Subscription* subscription) {
    if (subscription && !subscription->number.empty()) return subscription->number;
    std::string entity = news.attribute("entity").value();
    // Only the scheme is swapped, the colon stays: "pres:2001@host" becomes "sip:2001@host", which
    // gives the user "2001".
    if (entity.starts_with("pres:")) entity.replace(0, 4, "sip");  // the same people
    return Uri::parse(entity).user;
}

PresenceEntry state_of(const std::string& number, uint8_t state) {
    PresenceEntry entry;
    copy_text(entry.number, number);
    entry.state = state;
    return entry;
}

void tell_presence(const Line& line, const std::vector<PresenceEntry>& people) {
    // The list only borrows the vector's memory, and its count has 16 bits.
    const PresenceList list{0, true, static_cast<uint16_t>(people.size()), people.data()};
    call_control.presence(line.id, &list);
}

bool tell_online_state(Line& line, const Message& message, const Subscription* subscription) {
    constexpr uint8_t offline = 0, online = 1, busy = 2, away = 3;
    const pugi::xml_document xml = read(message.body);
    // A document without any "basic" element isn't presence that can be judged, and the notice is
    // reported as not understood. With several telephones, one that is open is enough to be there.
    const auto telephones = all(xml, "basic");
    if (telephones.empty()) return false;
    const bool is_there = std::ranges::count(telephones, "open", text_in) != 0;
    const auto does = [&](std::string_view activity) { return !all(xml, activity).empty(); };
    // The order is the precedence. Closed telephones make him offline whatever activities are
    // named, and busy goes before away: an open one with both "away" and "busy" gives 2.
    const uint8_t state = !is_there                                                 ? offline
                          : does("busy") || does("on-the-phone") || does("meeting") ? busy
                          : does("away")                                            ? away
                                                                                    : online;
    tell_presence(line, {state_of(number_in(first(xml, "presence"), subscription), state)});
    return true;
}

// News may be about some of his calls only: the others go on.
bool has_calls(const pugi::xml_node& news, std::set<size_t>& calls) {
    constexpr size_t most_calls = 100;
    // News that aren't partial list all calls, so what was known before is dropped. Example: full
    // news with calls a and b leave two; partial news that a is terminated leave b, and he stays
    // busy; when b ends too, the set is empty and he is free.
    if (std::string_view(news.attribute("state").value()) != "partial") calls.clear();
    for (const pugi::xml_node& call : all(news, "dialog")) {
        // A hash has a fixed size however long the identifier is, so the set, held to 100 entries,
        // stays small.
        const size_t id = std::hash<std::string_view>()(call.attribute("id").value());  // some are very long
        if (text_of_child(call, "state") == "terminated")
            calls.erase(id);
        else if (calls.size() < most_calls)
            calls.insert(id);
    }
    return !calls.empty();
}

// The calls of contacts, as a desk telephone shows them. A list has a part for each of them.
bool tell_contacts(Line& line, const Message& message, Subscription* subscription) {
    constexpr uint8_t online = 1, busy = 2;
    constexpr size_t most_people = 1000;
    std::vector<PresenceEntry> people;
    std::map<std::string, std::set<size_t>> only_now;
    // Partial news need the calls remembered from earlier notices. Without a subscription, or once
    // it knows 1000 numbers, a map for this message alone stands in, so the memory kept for one
    // subscription can't grow with each notice.
    auto& known = subscription && subscription->calls.size() < most_people ? subscription->calls : only_now;
    for (const Body& part : message.parts()) {
        const pugi::xml_document xml = read(part);
        const pugi::xml_node news = first(xml, "dialog-info");
        // Parts of another kind, such as the one that describes the list itself, have no
        // "dialog-info" and are passed over.
        if (!news || people.size() == most_people) continue;
        const std::string number = number_in(news, subscription);
        // known[number] makes an empty set for somebody new, so his first partial news work like
        // full ones.
        people.push_back(state_of(number, has_calls(news, known[number]) ? busy : online));
    }
    // A list without news about anybody is fine.
    if (people.empty()) return message.body.type.starts_with("multipart/");
    tell_presence(line, people);
    return true;
}

// Some servers say nothing of people without a call.
void tell_free_contacts(const Line& line, Subscription& subscription) {
    constexpr uint8_t online = 1;
    // Makes sure that the one number asked about is told as free even if no earlier notice named
    // it. For a list, only people already known can be told.
    if (!subscription.number.empty()) subscription.calls.try_emplace(subscription.number);
    std::vector<PresenceEntry> people;
    for (auto& [number, calls] : subscription.calls) {
        calls.clear();
        people.push_back(state_of(number, online));
    }
    if (!people.empty()) tell_presence(line, people);
}

void tell_shared_lines(Line& line, const Message& message) {
    constexpr std::array<std::string_view, 8> states{"idle",   "seized", "progressing",  "alerting",
                                                     "active", "held",   "held-private", "bridge-active"};
    std::vector<SharedLineState> entries;
    // Everything comes from the Call-Info headers, one entry for each value, which is why
    // tell_notice lets this event through without a body.
    for (const std::string_view value : message.all("Call-Info")) {
        const NameAddress info = NameAddress::parse(value);
        SharedLineState entry;
        entry.account = line.id;
        const std::string index = parameter(info.params, "appearance-index");
        // An index of "*" is handed on as 0xFFFFFFFF, "2" as 2.
        entry.appearance_index = index == "*" ? 0xFFFFFFFF : number(index);
        const std::string state = parameter(info.params, "appearance-state");
        // The position in `states` is the value told, so "held" gives 5. A word that isn't among
        // them leaves the entry's initial state.
        for (size_t i = 0; i < states.size(); ++i)
            if (same(state, states[i])) entry.state = static_cast<uint32_t>(i);
        const NameAddress caller = NameAddress::parse(parameter(info.params, "appearance-uri"));
        copy_text(entry.uri, caller.uri_text);
        copy_text(entry.display_name, caller.name);
        copy_text(entry.display_number, caller.uri.user);
        learn_place(line, entry);
        entries.push_back(entry);
    }
    if (!entries.empty()) call_control.shared_lines(line.id, entries.data(), static_cast<uint32_t>(entries.size()));
}

// The registrar has taken our binding away: somebody logged in elsewhere, or it wants us to come again.
bool tell_lost_registration(Line& line, const Message& message) {
    const pugi::xml_document xml = read(message.body);
    // Bindings of the same user on other devices are listed too; host and port of our own contact
    // tell which one is ours.
    const std::string own = Uri::parse(line.contact(line.server)).host_port();
    for (const pugi::xml_node& contact : all(xml, "contact")) {
        const bool is_ours = NameAddress::parse(text_of_child(contact, "uri")).uri.host_port() == own;
        if (!is_ours || std::string_view(contact.attribute("state").value()) != "terminated") continue;
        // "rejected" and "unregistered" mean that the binding was ended on purpose, so the user is
        // logged out. With another reason, or none, the line may register again.
        const std::string_view reason = contact.attribute("event").value();
        if (reason == "rejected" || reason == "unregistered")
            call_control.logged_out(line.id);
        else
            call_control.may_return_to_first_server(line.id);
    }
    // Whether the notice was understood depends on the document's kind alone, not on our contact
    // being in it.
    return !all(xml, "reginfo").empty();
}

// "state: ready", or the word alone. Names and addresses may have it in them.
bool says_ready(std::string_view text) {
    while (!text.empty()) {
        const std::string_view line = next_line(text);
        // Only what follows the first colon counts, and it must be the whole rest: "state: ready"
        // and "ready" pass, "sip:ready@host" leaves "ready@host" and doesn't.
        if (same(trimmed(line.substr(line.find(':') + 1)), "ready")) return true;
    }
    return false;
}

void tell_callee_is_free(Line& line, const Message& message, Subscription* subscription) {
    const std::string& number = subscription ? subscription->number : message.from.uri.user;
    const bool is_free = says_ready(message.body.text);
    // An end that we asked for ourselves, seen by the state deregistering, is no news for the
    // user.
    const bool is_over = message.ends_subscription() && !(subscription && subscription->state == deregistering);
    // The server repeats itself whenever the subscription is renewed.
    const bool was_free = subscription && std::exchange(subscription->callee_is_free, is_free);
    // Tells each change once. "ready" twice is told the first time only; an end without "ready" is
    // told with true as the last argument, meaning that the wait is over without success. An end
    // that still says "ready" after it was told stays silent.
    if (is_free ? !was_free : is_over) call_control.callee_is_free(line.id, number.c_str(), !is_free);
}

}  // namespace

bool tell_notice(Line& line, std::string_view event, const Message& message, Subscription* subscription) {
    // While the colleague hasn't allowed it yet, servers tell nothing, whatever he does.
    std::string_view state = message.header("Subscription-State");
    // The order of the conditions matters: is_new is cleared only by a notice that says "active",
    // so pending ones before it don't use up the first.
    const bool is_first =
        subscription && same(trimmed(cut(state, ';')), "active") && std::exchange(subscription->is_new, false);
    const char* body = message.body.text.c_str();
    // Parameters are cut off for the comparison only; check-sync still reads "reboot" from the
    // whole event.
    const std::string name = lower(trimmed(event.substr(0, event.find(';'))));
    if (name == "message-summary") {
        tell_waiting_messages(line, message);
    } else if (name == "check-sync") {
        call_control.settings_changed(line.id, parameter(event, "reboot") == "true");
    } else if (name == "call-completion") {
        tell_callee_is_free(line, message, subscription);
    } else if (!message.body && name == "dialog" && is_first) {
        // The branches down to here come before the general test for an empty body because they
        // can do without one. An empty first dialog notice means that nobody has a call.
        tell_free_contacts(line, *subscription);
    } else if (!message.body && name != "call-info" && name != "line-seize") {
        return true;  // the first one often has nothing to tell
    } else if (name == "presence") {
        return tell_online_state(line, message, subscription);
    } else if (name == "dialog") {
        return tell_contacts(line, message, subscription);
    } else if (name == "reg") {
        return tell_lost_registration(line, message);
    } else if (name == "call-info") {
        tell_shared_lines(line, message);
    } else if (name == "line-seize") {
        const bool ended = message.ends_subscription();
        call_control.line_seized(line.id, subscription ? subscription->shared_line : 0, uint32_t{ended});
    } else if (name == "service-right") {
        call_control.service_rights(line.id, body);
    } else if (name == "ua-profile") {
        call_control.user_agent_profile(line.id, body);
    } else if (name == "auth-type") {
        call_control.authentication_type(line.id, number(trimmed(message.body.text)));
    } else if (name == directory_package) {
        return tell_user_data(line, name, message.body.text);
    } else {
        return false;
    }
    return true;
}

uint32_t tell_message(Line& line, const Message& message) {
    constexpr uint32_t ok = 200, forbidden = 403, unsupported = 415;
    const char* text = message.body.text.c_str();
    // What somebody writes to the user isn't for the telephone, whatever it looks like.
    const pugi::xml_document xml = message.body.type == "text/plain" ? pugi::xml_document() : read(message.body);
    // An empty document has a null root whose name is "", so plain text falls through to the last
    // branch below.
    const pugi::xml_node order = xml.document_element();
    const std::string_view name = order.name();
    const bool is_for_telephone = name == "inf" || name == "relogin" || name == "group-pickup";
    // Checked once for all orders, before any is carried out. An order added below must be named
    // in is_for_telephone too, or it would be obeyed whoever sent it.
    if (is_for_telephone && message.sender != Sender::server) return forbidden;
    if (name == "inf") {
        call_control.service_rights_message(line.id, text);
    } else if (name == "relogin") {
        call_control.must_register_again(line.id);
    } else if (name == "group-pickup") {  // a colleague's telephone rings, or has stopped
        call_control.group_rings(line.id, order.attribute("caller").value(), order.attribute("ringing").value(),
                                 order.attribute("type").as_uint());
    } else {
        const Uri& from = message.from.uri;
        // Somebody of our own domain is shown as "2001", anybody else with his host, as
        // "2001@host", so that a stranger isn't taken for a colleague with the same number.
        const std::string sender = printable(is_of_own_domain(line, message) ? from.user : from.user + '@' + from.host);
        if (!call_control.text_message(line.id, sender.c_str(), readable(text).c_str())) return unsupported;
    }
    return ok;
}

}  // namespace zan::sip
