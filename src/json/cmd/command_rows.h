// A command is one line: its number, its name, the function it calls, and where each argument comes from.
#pragma once

#include <json/value.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <tuple>

#include "json/base/json_service.h"
#include "json/base/record_members.h"

namespace zan {

struct Command {
    JsonService& service;
    const Json::Value& request;
    const char* name;

    const Json::Value& param() const { return request["param"]; }
    void reply(uint32_t result) const { service.push_response(result, request, name); }
    void reply_data(uint32_t result, Json::Value param) const {
        service.push_data(result, request, name, std::move(param));
    }
};

using Handler = void (*)(const Command& command);

// What a command does, and the members of "param" that it reads.
struct Action {
    Handler handle;
    std::span<const char* const> members = {};

    constexpr Action(Handler does, std::span<const char* const> reads = {}) : handle(does), members(reads) {}
};

struct JsonCmdEntry {
    uint32_t cmd;
    const char* name;
    Action action;
};

template <size_t size>
struct Key {
    char text[size];
    consteval Key(const char (&key)[size]) { std::copy_n(key, size, text); }
};

// Readers of one member. A missing number is 0; a missing text, or a wrong type, throws.
template <Key key>
struct U {
    static constexpr const char* name = key.text;
    static uint32_t read(const Json::Value& param) { return param[key.text].asUInt(); }
};
template <Key key>
struct B {
    static constexpr const char* name = key.text;
    static uint32_t read(const Json::Value& param) { return param[key.text].asBool(); }
};
template <Key key>
struct S {
    static constexpr const char* name = key.text;
    static const char* read(const Json::Value& param) { return param[key.text].asCString(); }
};

template <typename... Members>
constexpr std::array<const char*, sizeof...(Members)> names{Members::name...};

// The same of a table whose rows have keys.
template <const auto& rows>
constexpr auto keys = [] {
    std::array<const char*, std::size(rows)> keys{};
    std::ranges::transform(rows, keys.begin(), [](const auto& row) { return row.key; });
    return keys;
}();

template <auto function, typename... Members>
void call_plainly(const Command& command) {
    const std::tuple arguments{Members::read(command.param())...};
    command.reply(std::apply(function, arguments));
}

// Calls the function with the members, read in their order, and replies with its result.
template <auto function, typename... Members>
constexpr Action plain{call_plainly<function, Members...>, names<Members...>};

template <auto function, typename First, typename Second>
void call_swapped(const Command& command) {
    const std::tuple arguments{First::read(command.param()), Second::read(command.param())};
    command.reply(function(std::get<1>(arguments), std::get<0>(arguments)));
}

// The same for a function that takes its two arguments the other way round.
template <auto function, typename First, typename Second>
constexpr Action swapped{call_swapped<function, First, Second>, names<First, Second>};

// Each file of rows shows them here; zan_call_cmd.cpp puts them together.
extern const std::span<const JsonCmdEntry> configuration_commands, call_commands, statistics_commands,
    account_service_commands, login_commands, conference_commands, video_conference_commands;

}  // namespace zan
