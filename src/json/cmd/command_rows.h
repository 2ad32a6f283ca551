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
    // With the number that the client gave its request, and what there is to tell.
    void reply(uint32_t result, Json::Value param = {}) const {
        service.push_response(result, request, name, std::move(param));
    }
    void reply_data(uint32_t result, Json::Value param) const {
        service.push_data(result, request, name, std::move(param));
    }
};

using Handler = void (*)(const Command& command);

// What a command does, the members of "param" that it reads, and those of its answer.
struct Action {
    Handler handle;
    std::span<const Parameter> reads = {};
    std::span<const Parameter> answers = {};

    constexpr Action(Handler does, std::span<const Parameter> reads = {}, std::span<const Parameter> answers = {})
        : handle(does), reads(reads), answers(answers) {}
};

// Of a command whose function always answers an error.
enum class Service : uint8_t { served, not_served };
using enum Service;

struct JsonCmdEntry {
    uint32_t cmd;
    const char* name;
    Action action;
    Service service = served;
};

template <size_t size>
struct Key {
    char text[size];
    consteval Key(const char (&key)[size]) { std::copy_n(key, size, text); }
};

// Readers of one member. A missing number is 0; a missing text, or a wrong type, throws.
template <Key key>
struct U {
    static constexpr Parameter reads{key.text, As::uint32};
    static uint32_t read(const Json::Value& param) { return member_of(param, key.text).asUInt(); }
};
template <Key key>
struct I {
    static constexpr Parameter reads{key.text, As::int32};
    static int32_t read(const Json::Value& param) { return member_of(param, key.text).asInt(); }
};
template <Key key>
struct F {
    static constexpr Parameter reads{key.text, As::real};
    static float read(const Json::Value& param) { return member_of(param, key.text).asFloat(); }
};
template <Key key>
struct B {
    static constexpr Parameter reads{key.text, As::flag};
    static uint32_t read(const Json::Value& param) { return member_of(param, key.text).asBool(); }
};
template <Key key>
struct S {
    static constexpr Parameter reads{key.text, As::text};
    static const char* read(const Json::Value& param) { return member_of(param, key.text).asCString(); }
};

// A text, or a null pointer for anything else.
template <Key key>
struct TextIfAny {
    static constexpr Parameter reads{key.text, As::text};
    static const char* read(const Json::Value& param) {
        const Json::Value& member = member_of(param, key.text);
        return member.isString() ? member.asCString() : nullptr;
    }
};

// A record or number that the function gets by its address.
template <typename T>
struct ByAddress {
    T value{};
};

// A record, from the object of that name.
template <Key key, typename Record, const auto& members>
struct R {
    static constexpr Parameter reads{key.text, As::uint32, members};
    static ByAddress<Record> read(const Json::Value& param) {
        ByAddress<Record> record;
        read_members(member_of(param, key.text), members, &record.value);
        return record;
    }
};

// A record whose members stand in "param" itself.
template <typename Record, const auto& members>
struct Gathered {
    static constexpr Parameter reads{"", As::uint32, members};
    static ByAddress<Record> read(const Json::Value& param) {
        ByAddress<Record> record;
        read_members(param, members, &record.value);
        return record;
    }
};

// Room for a number that the function answers; clients see it as the type `Shown`.
template <Key key, typename T = uint32_t, typename Shown = T>
struct Out {
    static constexpr Parameter answers{key.text, kind_of<Shown>()};
    static ByAddress<T> read(const Json::Value&) { return {}; }
    static void answer(Json::Value& param, const ByAddress<T>& number) {
        param[key.text] = static_cast<Shown>(number.value);
    }
};

// The same for a record.
template <Key key, typename Record, const auto& members>
struct OutR {
    static constexpr Parameter answers{key.text, As::uint32, members};
    static ByAddress<Record> read(const Json::Value&) { return {}; }
    static void answer(Json::Value& param, const ByAddress<Record>& record) {
        write_members(param[key.text], members, &record.value);
    }
};

// A record whose fields stand in "param" itself.
template <typename Record, const auto& members>
struct Spread {
    static constexpr Parameter answers{"", As::uint32, members};
    static ByAddress<Record> read(const Json::Value&) { return {}; }
    static void answer(Json::Value& param, const ByAddress<Record>& record) {
        write_members(param, members, &record.value);
    }
};

// What the client gives, and what the function makes of it.
template <Key key, typename Shown = uint32_t>
struct InOut : Out<key, uint32_t, Shown> {
    static constexpr Parameter reads{key.text, As::uint32};
    static ByAddress<uint32_t> read(const Json::Value& param) { return {U<key>::read(param)}; }
};
template <Key key, typename Record, const auto& members>
struct InOutR : OutR<key, Record, members> {
    static constexpr Parameter reads = R<key, Record, members>::reads;
    static ByAddress<Record> read(const Json::Value& param) { return R<key, Record, members>::read(param); }
};

// What a handler of its own reads or answers, for its row.
template <Key key>
struct OutText {
    static constexpr Parameter answers{key.text, As::text};
};
inline constexpr std::array<Member, 0> plain_values{};
template <Key key, const auto& members = plain_values>
struct List {
    static constexpr Parameter reads{key.text, As::uint32, members, true}, answers = reads;
};

template <typename... Members>
constexpr auto names = [] { std::array < Parameter, (0 + ... + size_t{requires {Members::reads; }
})> list{};
[[maybe_unused]] size_t next = 0;
[[maybe_unused]] const auto add = [&]<typename M>(std::type_identity<M>) {
    if constexpr (requires { M::reads; }) list[next++] = M::reads;
};
(add(std::type_identity<Members>{}), ...);
return list;
}
();

template <typename... Members>
constexpr auto answers = [] { std::array < Parameter, (0 + ... + size_t{requires {Members::answers; }
})> list{};
[[maybe_unused]] size_t next = 0;
[[maybe_unused]] const auto add = [&]<typename M>(std::type_identity<M>) {
    if constexpr (requires { M::answers; }) list[next++] = M::answers;
};
(add(std::type_identity<Members>{}), ...);
return list;
}
();

// The same of a list of members.
template <const auto& rows>
constexpr auto keys = [] {
    std::array<Parameter, std::size(rows)> keys{};
    std::ranges::transform(rows, keys.begin(), [](const auto& row) {
        if constexpr (requires { row.as; })
            return Parameter{row.key, row.as};
        else
            return Parameter{row.key};
    });
    return keys;
}();

template <const auto&... lists>
constexpr auto joined = [] {
    std::array<Parameter, (0 + ... + std::size(lists))> all{};
    auto end = all.begin();
    ((end = std::ranges::copy(lists, end).out), ...);
    return all;
}();

template <typename T>
T given(T argument) {
    return argument;
}
template <typename T>
T* given(ByAddress<T>& argument) {
    return &argument.value;
}

template <auto function, typename... Members>
void call_plainly(const Command& command) {
    std::tuple arguments{Members::read(command.param())...};
    command.reply(std::apply([](auto&... argument) { return function(given(argument)...); }, arguments));
}

// Calls the function with the members, read in their order, and replies with its result.
template <auto function, typename... Members>
constexpr Action plain{call_plainly<function, Members...>, names<Members...>};

template <auto function, typename First, typename Second>
void call_swapped(const Command& command) {
    std::tuple arguments{First::read(command.param()), Second::read(command.param())};
    command.reply(function(given(std::get<1>(arguments)), given(std::get<0>(arguments))));
}

// The same for a function that takes its two arguments the other way round.
template <auto function, typename First, typename Second>
constexpr Action swapped{call_swapped<function, First, Second>, names<First, Second>};

template <auto function, typename... Members>
uint32_t call_and_tell(const Command& command, Json::Value& param) {
    std::tuple arguments{Members::read(command.param())...};
    const uint32_t result = std::apply([](auto&... argument) { return function(given(argument)...); }, arguments);
    const auto tell = [&]<typename M>(std::type_identity<M>, const auto& value) {
        if constexpr (requires { M::answers; }) M::answer(param, value);
    };
    std::apply([&](const auto&... argument) { (tell(std::type_identity<Members>{}, argument), ...); }, arguments);
    return result;
}

// Replies with what the function has answered too, whatever its result.
template <auto function, typename... Members>
constexpr Action telling{[](const Command& command) {
                             Json::Value param;
                             const uint32_t result = call_and_tell<function, Members...>(command, param);
                             command.reply_data(result, std::move(param));
                         },
                         names<Members...>, answers<Members...>};

// The same for a record that the client gives and gets back: the reply is otherwise a plain one.
template <auto function, typename... Members>
constexpr Action rereading{[](const Command& command) {
                               Json::Value param;
                               const uint32_t result = call_and_tell<function, Members...>(command, param);
                               command.reply(result, std::move(param));
                           },
                           names<Members...>, answers<Members...>};

// A function without a result, or one that clients don't hear of.
template <auto function>
struct Done;
template <typename Result, typename... Parameters, Result (*function)(Parameters...)>
struct Done<function> {
    static uint32_t run(Parameters... parameters) {
        function(parameters...);
        return 0;
    }
};
template <auto function>
constexpr auto done = &Done<function>::run;

// Each file of rows shows them here; json_commands.cpp puts them together.
extern const std::span<const JsonCmdEntry> configuration_commands, call_commands, call_info_commands,
    statistics_commands, account_commands, account_service_commands, login_commands, feature_commands, device_commands,
    contact_commands, linkage_commands, client_commands, video_commands, conference_commands, video_conference_commands;

}  // namespace zan
