/*
 * Builds requests to a conference server and takes its notices apart, both as lines of "key=value"
 * that end in CR LF. A request collects its lines and remembers whether one was bad; only text()
 * at the end withholds it. A notice is first split into lines, then checked against the form of
 * its command, and a member list has its attendees read as well. What is read consists of views
 * into the received text, so that text must outlive the lines, notices and attendees.
 */
#include "conferences/control_text.h"

#include <algorithm>
#include <charconv>
#include <span>

namespace zan::conferences {

namespace {

constexpr std::string_view end_of_line = "\r\n";
// Counted with keys and line ends: a request of 2047 bytes still goes, one of 2048 doesn't.
constexpr size_t longest_request = 2047;
// Lines beyond the twentieth aren't even looked at, so a bad one there does no harm.
constexpr size_t most_attendees = 20;

// ---- What a command must say

constexpr std::string_view member[] = {"call-id", "attendee-eid"};
constexpr std::string_view conference[] = {"call-id"};
constexpr std::string_view with_key[] = {"call-id", "authkey"};
constexpr std::string_view of_call[] = {"call-id", "authkey", "attendee-eid"};
constexpr std::string_view list[] = {"call-id", "createtime"};
// These must be whole numbers; "0" will do, an empty value won't.
constexpr std::string_view list_numbers[] = {"conf-state", "confirm"};

// The least that a command must bring: keys with a text that isn't empty, and keys with a number.
// The spans point into the arrays above, which last as long as the program.
struct Form {
    Command command;
    std::span<const std::string_view> texts;
    std::span<const std::string_view> numbers = {};
    // Where this is false, service-type may be missing, and the notice then has service 0, which
    // is none of the enumerators.
    bool names_service = true;
};

// A command without a row here can't be read as a notice: 237 is refused however complete its
// lines are, and so is a text without cmd-type, which counts as 0.
constexpr Form forms[] = {
    {Command::remove, member},
    {Command::creation_failed, conference},
    {Command::created, conference},
    {Command::member_joined, member},
    {Command::member_not_reached, member},
    {Command::member_left, member},
    {Command::let_speak, member},
    {Command::mute, member},
    {Command::end, conference},
    {Command::speakers, member},
    {Command::data_of_call, of_call, {}, false},
    {Command::member_list, list, list_numbers},
    {Command::information, with_key},
};

// ---- "1002 full-number=861002 role=0 state=3 ..."

bool take(std::string_view& field, std::string_view value) {
    field = value;
    return !value.empty();
}

bool take(uint32_t& field, std::string_view value) {
    // A bad number leaves the field as it was, which the "mute" fact relies on.
    const auto number = number_in(value);
    field = number.value_or(field);
    return number.has_value();
}

// False spoils the whole attendee. A known key needs a proper value, while an unknown one passes
// with any, so a server may add facts. As facts are taken in order, "audioright=1 mute=0" ends
// with audio_right 0.
bool take_fact(ControlAttendee& attendee, std::string_view key, std::string_view value) {
    if (key == "full-number") return take(attendee.full_number, value);
    if (key == "role") return take(attendee.role, value);
    if (key == "state") return take(attendee.state, value);
    if (key == "audioright") return take(attendee.audio_right, value);
    if (key == "linkage-desktop") return take(attendee.desktop, value);
    if (key == "linkage-iphone") return take(attendee.phone, value);
    if (key == "mute") take(attendee.audio_right, value);  // some write it so; a bad one doesn't matter
    return (key != "type" && key != "attendtime") || !value.empty();
}

std::optional<ControlAttendee> read_attendee(std::string_view line) {
    const size_t end = line.find(' ');
    // A number alone, without a blank behind it, is refused.
    if (end == line.npos) return std::nullopt;
    ControlAttendee attendee;
    attendee.number = line.substr(0, end);
    for (std::string_view rest = line.substr(end + 1); !rest.empty();) {
        const std::string_view fact = rest.substr(0, rest.find(' '));
        // The last fact has no blank behind it; without the minimum, the prefix would be one
        // longer than the text, which is undefined.
        rest.remove_prefix(std::min(rest.size(), fact.size() + 1));
        // Two blanks in a row give an empty fact between them.
        if (fact.empty()) continue;
        const size_t equals = fact.find('=');
        if (equals == fact.npos) return std::nullopt;
        if (!take_fact(attendee, fact.substr(0, equals), fact.substr(equals + 1))) return std::nullopt;
    }
    return attendee;
}

}  // namespace

std::optional<uint32_t> number_in(std::string_view text) {
    uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The end is compared too, because from_chars stops quietly at the first character that
    // doesn't fit: "12a" is no number here. Nor are "", "-1" and "4294967296", which is one too
    // large.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

// ---- Requests

ControlRequest::ControlRequest(Service service, Command command) {
    add("service-type", static_cast<uint32_t>(service)).add("cmd-type", static_cast<uint32_t>(command));
}

ControlRequest& ControlRequest::add(std::string_view key, std::string_view value) {
    // Without the cast, bytes from 0x80 on would be negative where char is signed, and names in
    // UTF-8 would count as control characters.
    const auto is_control = [](char character) { return static_cast<unsigned char>(character) < ' '; };
    if (std::ranges::any_of(value, is_control)) is_sound_ = false;
    lines_.append(key).append("=").append(value).append(end_of_line);
    return *this;
}

// Every line of the other is taken over, so one built with a service and a command brings those
// two lines along.
ControlRequest& ControlRequest::add(const ControlRequest& more) {
    lines_ += more.lines_;
    is_sound_ = is_sound_ && more.is_sound_;
    return *this;
}

ControlRequest& ControlRequest::add_list(std::string_view key, const std::vector<std::string>& values) {
    std::string joined;
    for (const std::string& value : values) {
        if (value.find('#') != value.npos) is_sound_ = false;
        joined += value + '#';
    }
    // {"a", "b"} becomes "a#b#", and no values at all an empty text. add() still checks the joined
    // text for control characters.
    return add(key, joined);
}

std::optional<std::string> ControlRequest::text() const {
    if (!is_sound_ || lines_.size() > longest_request) return std::nullopt;
    return lines_;
}

// ---- Notices

std::optional<ControlLines> ControlLines::read(std::string_view text) {
    ControlLines lines;
    while (!text.empty()) {
        const size_t equals = text.find('=');
        if (equals == text.npos) return std::nullopt;
        // A line without a value swallows the next one: its key is none that anybody asks for.
        const std::string_view key = text.substr(0, equals);
        text.remove_prefix(equals + 1);
        const size_t end = text.find(end_of_line);
        // The last line needs its CR LF as well, or the whole text is refused.
        if (end == text.npos) return std::nullopt;
        lines.lines_.emplace_back(key, text.substr(0, end));
        text.remove_prefix(end + end_of_line.size());
    }
    return lines;
}

std::string_view ControlLines::operator[](std::string_view key) const {
    // Of two lines with one key the later one counts.
    for (auto line = lines_.rbegin(); line != lines_.rend(); ++line)
        if (line->first == key) return line->second;
    return {};
}

uint32_t ControlLines::number(std::string_view key) const { return number_in((*this)[key]).value_or(0); }

std::vector<std::string_view> ControlLines::all(std::string_view key) const {
    std::vector<std::string_view> values;
    for (const auto& [name, value] : lines_)
        if (name == key) values.push_back(value);
    return values;
}

std::optional<std::vector<ControlAttendee>> attendees_in(const ControlLines& lines) {
    std::vector<ControlAttendee> attendees;
    for (const std::string_view line : lines.all("number")) {
        if (attendees.size() == most_attendees) break;
        const auto attendee = read_attendee(line);
        // One bad line among the first twenty drops the whole list, so nobody gets to work with
        // half of it.
        if (!attendee) return std::nullopt;
        attendees.push_back(*attendee);
    }
    return attendees;
}

std::optional<ControlNotice> ControlNotice::read(const ControlLines& lines) {
    ControlNotice notice;
    // Fills just the base part with the lines; service, command and attendees follow.
    static_cast<ControlLines&>(notice) = lines;
    notice.service = Service{lines.number("service-type")};
    notice.command = Command{lines.number("cmd-type")};
    const auto form = std::ranges::find(forms, notice.command, &Form::command);
    if (form == std::end(forms)) return std::nullopt;
    const auto says = [&](std::string_view key) { return !lines[key].empty(); };
    const auto counts = [&](std::string_view key) { return number_in(lines[key]).has_value(); };
    if ((form->names_service && !counts("service-type")) || !std::ranges::all_of(form->texts, says) ||
        !std::ranges::all_of(form->numbers, counts))
        return std::nullopt;
    if (notice.command != Command::member_list) return notice;
    auto attendees = attendees_in(lines);
    if (!attendees) return std::nullopt;
    notice.attendees = std::move(*attendees);
    return notice;
}

std::vector<std::string_view> first_names(std::string_view list) {
    constexpr size_t most = 2;
    // An empty text has no mark either, and so gives one empty name.
    if (list.find('#') == list.npos) return {list};
    std::vector<std::string_view> names;
    while (names.size() < most) {
        const size_t end = list.find('#');
        // What has no mark behind it is dropped: "a#b" gives only "a". An empty name ends the
        // list.
        if (end == list.npos || end == 0) break;
        names.push_back(list.substr(0, end));
        list.remove_prefix(end + 1);
    }
    return names;
}

}  // namespace zan::conferences
