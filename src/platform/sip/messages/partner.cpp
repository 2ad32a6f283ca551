/*
 * Lets the telephones of one account speak to each other by INFO requests that the line sends to
 * its own address. tell_partner writes a PartnerMessage as "name=value" lines, and
 * on_partner_message reads such lines, checks the sender and lets call control decide. Both
 * directions use the same tables, so that a field is written and read under one name. A token made
 * once for each process tells this telephone's words from those of the others.
 */
#include "platform/sip/messages/partner.h"

#include <algorithm>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/conference_focus.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/random.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// As the words stand on the wire, by PartnerWord.
constexpr std::string_view words[] = {
    "off-hook",
    "outgoing",
    "ringing",
    "talking",
    "held",
    "resumed",
    "held-by-peer",
    "resumed-by-peer",
    "replaced",
    "video-changed",
    "somebody-else",
    "on-hook",
    "moved-in",
    "in-conference",
    "has-data",
    "online",
    "abilities",
    "wants-conference",
    "pair",
    "call",
    "video-call",
    "call-for-help",
    "answer",
    "hang-up",
    "hold",
    "resume",
    "transfer",
    "divert",
    "key",
    "add-video",
    "remove-video",
    "move-voice",
    "to-conference",
    "into-conference",
    "expect-conference",
    "add-data",
    "alive",
    "end-pairing",
    "conference-result",
    "service",
};
// Compares the count only. A word's position is its PartnerWord, for writing and reading alike, so
// a new one has to stand at the same place in both.
static_assert(std::size(words) == static_cast<size_t>(PartnerWord::service_changed) + 1);

// Ties a name on the wire to a member of PartnerMessage; text_of and message_in both walk the
// table, so a new field needs one row and no further code.
struct NumberLine {
    std::string_view name;
    uint32_t PartnerMessage::* number;
};
constexpr NumberLine number_lines[] = {
    {"call", &PartnerMessage::call},
    {"media", &PartnerMessage::conference_media},
    {"topology", &PartnerMessage::conference_topology},
};

struct TextLine {
    std::string_view name;
    std::string PartnerMessage::* text;
};
constexpr TextLine text_lines[] = {
    {"number", &PartnerMessage::number},
    {"name", &PartnerMessage::name},
    {"own-number", &PartnerMessage::own_number},
    {"conference", &PartnerMessage::conference_id},
    {"passcode", &PartnerMessage::pass_code},
    {"service", &PartnerMessage::service},
    {"from", &PartnerMessage::from},
    {"to", &PartnerMessage::to},
};

constexpr char conference_server[] = "conference-server";

const std::string& this_telephone() {
    // Never destroyed: messages are still read when the service stops at the end of the process.
    static const auto* const name = new std::string(new_token());
    return *name;
}

std::string line_of(std::string_view name, std::string_view value) {
    return std::string(name).append("=").append(printable(value)).append("\r\n");
}

std::string text_of(const PartnerMessage& message) {
    std::string text = line_of("message", words[static_cast<size_t>(message.word)]);
    // Zero and empty fields are left out.
    for (const NumberLine& line : number_lines)
        if (const uint32_t value = message.*line.number) text += line_of(line.name, std::to_string(value));
    for (const TextLine& line : text_lines)
        if (const std::string& value = message.*line.text; !value.empty()) text += line_of(line.name, value);
    if (message.has_video) text += line_of("video", "1");
    return text;
}

std::string value_in(std::string_view text, std::string_view name) {
    while (!text.empty()) {
        const std::string_view line = next_line(text);
        // The "=" must follow at once: a search for "conference" passes over
        // "conference-server=..." although the line starts with it. The first match wins.
        if (line.starts_with(name) && line.substr(name.size()).starts_with('='))
            return std::string(line.substr(name.size() + 1));
    }
    return {};
}

std::optional<PartnerMessage> message_in(const std::string& text) {
    const auto word = std::ranges::find(words, value_in(text, "message"));
    // An unknown or absent word makes the whole message unreadable, and the sender gets 400.
    if (word == std::end(words)) return {};
    PartnerMessage message;
    message.word = static_cast<PartnerWord>(word - std::begin(words));
    for (const NumberLine& line : number_lines) message.*line.number = number(value_in(text, line.name));
    for (const TextLine& line : text_lines) message.*line.text = value_in(text, line.name);
    message.has_video = value_in(text, "video") == "1";
    return message;
}

PartnerAnswer answer_in(const std::string& text) {
    const uint32_t answer = number(value_in(text, "answer"), uint32_t(PartnerAnswer::nobody));
    // An answer that is absent, or a number from `nobody` upwards, counts as nobody, so the cast
    // can't give a value outside the enumeration's known range.
    return answer < uint32_t(PartnerAnswer::nobody) ? static_cast<PartnerAnswer>(answer) : PartnerAnswer::nobody;
}

}  // namespace

Result tell_partner(uint32_t account, PartnerMessage message, OnPartnerAnswer on_answer) {
    if (account >= sip_line_count) return no_line;
    const Line& line = lines[account];
    if (!line.server || listening.addresses.empty()) return no_server;

    message.from = this_telephone();
    const DialogPtr dialog = line.dialog_with_itself();
    // The conference server belongs to the line, not to the message, so it goes along outside the
    // tables and is read separately on arrival.
    const std::string lines = text_of(message) + line_of(conference_server, conference_server_of(line));
    dialog->send("INFO", {}, {partner_lines, lines}, [on_answer = std::move(on_answer)](const Answer& answer) {
        if (!answer.is_final()) return;
        // A refusal leaves the text empty, so the caller hears nobody and an empty sender.
        const std::string text = answer.accepted() ? answer.message->body.text : "";
        on_answer(answer_in(text), value_in(text, "from"));
    });
    return done;
}

void on_partner_message(Line& line, uint64_t id, const Message& message) {
    const auto told = message_in(message.body.text);
    if (!told) return answer_request(id, 400, "Bad Request");
    // Only the server knows who else has proved to be this account.
    const Uri& from = message.from.uri;
    const bool is_allowed =
        message.sender == Sender::server && (same(from.host, line.domain()) || line.is_servers_name(from.host));
    // Only here may the user part be empty: the server itself ends the pairing, not a telephone of
    // this account.
    if (is_allowed && from.user.empty() && told->word == PartnerWord::end_pairing) {
        call_control.pairing_ended(line.id);
        return answer_request(id, 200, "OK");
    }
    if (!is_allowed || from.user != line.number()) return answer_request(id, 403, "Forbidden");
    // Our own words come back too: the server doesn't know who of us has spoken.
    const bool is_own = told->from == this_telephone();
    // Taken even from a message meant for another telephone, but not from our own echo, which
    // would put our server in place of the partner's.
    if (!is_own) line.partners_conference_server = value_in(message.body.text, conference_server);
    const bool is_for_another = !told->to.empty() && told->to != this_telephone();
    // Call control is asked only if the message is from another telephone and names this one or
    // none.
    const PartnerAnswer answer =
        is_own || is_for_another ? PartnerAnswer::not_for_this_telephone : call_control.partner_says(line.id, *told);
    // Refusing leaves it to another telephone to accept.
    if (answer == PartnerAnswer::not_for_this_telephone) return answer_request(id, 480, "Temporarily Unavailable");
    answer_request(
        id, 200, "OK", {},
        {partner_lines, line_of("answer", std::to_string(uint32_t(answer))) + line_of("from", this_telephone())});
}

}  // namespace zan::sip
