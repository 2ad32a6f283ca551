// What a conference server and its clients write to each other: a key, an equals sign and a value in each line.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace zan::conferences {

enum class Service : uint32_t { sound = 1, data = 3 };

enum class Command : uint32_t {
    invite = 200,
    remove = 201,  // of a server: the conference has ended
    invite_other_number = 202,
    creation_failed = 214,
    created = 216,
    member_joined = 221,
    member_not_reached = 222,
    member_left = 223,
    refuse_data = 226,
    let_speak = 231,
    mute = 232,
    mute_all = 235,
    unmute_all = 236,
    lock = 237,
    unlock = 238,
    end = 240,
    create = 241,
    speakers = 260,
    data_of_call = 261,
    terminal_type = 285,
    paired_phone = 286,
    member_list = 290,
    information = 292,
};

// A request on its way to the server.
class ControlRequest {
public:
    ControlRequest() = default;
    ControlRequest(Service service, Command command);

    // A value that would begin a line of its own spoils the request.
    ControlRequest& add(std::string_view key, std::string_view value);
    ControlRequest& add(std::string_view key, uint32_t value) { return add(key, std::to_string(value)); }
    ControlRequest& add(const ControlRequest& more);
    // "a#b#": no name may hold the mark that ends it.
    ControlRequest& add_list(std::string_view key, const std::vector<std::string>& values);

    // Nothing when it can't be sent as it was meant.
    std::optional<std::string> text() const;

private:
    std::string lines_;
    bool is_sound_ = true;
};

// What came, line by line. The texts stand in the one that it was read from.
class ControlLines {
public:
    // Nothing when the text breaks the form.
    static std::optional<ControlLines> read(std::string_view text);

    std::string_view operator[](std::string_view key) const;  // "": absent
    uint32_t number(std::string_view key) const;              // 0: absent, or none
    std::vector<std::string_view> all(std::string_view key) const;

private:
    std::vector<std::pair<std::string_view, std::string_view>> lines_;
};

struct ControlAttendee {
    std::string_view number, full_number, desktop, phone;
    uint32_t role = 0, state = 0, audio_right = 0;
};

// Of the lines that list members; nothing when one breaks the form.
std::optional<std::vector<ControlAttendee>> attendees_in(const ControlLines& lines);

struct ControlNotice : ControlLines {
    Service service{};
    Command command{};
    std::vector<ControlAttendee> attendees;  // of a list

    std::string_view conference() const { return (*this)["call-id"]; }

    // Nothing when it lacks what its command must say.
    static std::optional<ControlNotice> read(const ControlLines& lines);
};

// Of "a#b#c#" the first two; a text without any mark is one.
std::vector<std::string_view> first_names(std::string_view list);

std::optional<uint32_t> number_in(std::string_view text);

}  // namespace zan::conferences
