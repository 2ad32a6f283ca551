// A command is one line: its number, its name, the function it calls, and where each argument comes from.
#pragma once

#include <json/value.h>

#include <algorithm>
#include <cstdint>
#include <span>
#include <tuple>

#include "json/base/record_members.h"
#include "json/base/zan_service.h"

namespace zan {

struct Command {
    zanService& service;
    const Json::Value& request;
    const char* name;

    const Json::Value& param() const { return request["param"]; }
    void reply(uint32_t result) const { service.PushResponse(result, request, name); }
    void reply_data(uint32_t result, Json::Value param) const {
        service.PushData(result, request, name, std::move(param));
    }
};

struct JsonCmdEntry {
    uint32_t cmd;
    const char* name;
    void (*handle)(const Command& command);
};

template <size_t size>
struct Key {
    char text[size];
    consteval Key(const char (&key)[size]) { std::copy_n(key, size, text); }
};

// Readers of one member. A missing number is 0; a missing text, or a wrong type, throws.
template <Key key>
struct U {
    static uint32_t read(const Json::Value& param) { return param[key.text].asUInt(); }
};
template <Key key>
struct B {
    static uint32_t read(const Json::Value& param) { return param[key.text].asBool(); }
};
template <Key key>
struct S {
    static const char* read(const Json::Value& param) { return param[key.text].asCString(); }
};

// Calls the function with the members, read in their order, and replies with its result.
template <auto function, typename... Members>
void plain(const Command& command) {
    const std::tuple arguments{Members::read(command.param())...};
    command.reply(std::apply(function, arguments));
}

// The same for a function that takes its two arguments the other way round.
template <auto function, typename First, typename Second>
void swapped(const Command& command) {
    const std::tuple arguments{First::read(command.param()), Second::read(command.param())};
    command.reply(function(std::get<1>(arguments), std::get<0>(arguments)));
}

// A function that answers nothing.
template <auto function, typename... Members>
void always_done(const Command& command) {
    const std::tuple arguments{Members::read(command.param())...};
    std::apply(function, arguments);
    command.reply(0);
}

// Each file of rows shows them here; zan_call_cmd.cpp puts them together.
extern const std::span<const JsonCmdEntry> configuration_commands, call_commands, statistics_commands;

}  // namespace zan
