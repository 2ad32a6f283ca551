// An operation that the SIP stack carries out as it is: it is traced and handed on.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>

#include "common/log.h"

namespace zan {

template <size_t size>
struct OperationName {
    consteval OperationName(const char (&name)[size]) {
        for (size_t i = 0; i < size; ++i) text[i] = name[i];
    }
    char text[size];
};

void trace_operation(const char* name, const std::string& arguments);

// Only numbers are shown: texts may be secrets or somebody's telephone number.
template <typename Argument>
std::string traced(Argument argument) {
    if constexpr (std::is_integral_v<Argument>)
        return " " + std::to_string(argument);
    else
        return argument ? " ..." : " null";
}

template <OperationName name, auto operation>
struct SipOperation;

template <OperationName name, typename... Arguments, uint32_t (*operation)(Arguments...)>
struct SipOperation<name, operation> {
    static uint32_t run(Arguments... arguments) {
        if (log::wanted(log::debug)) trace_operation(name.text, (std::string() + ... + traced(arguments)));
        return operation(arguments...);
    }
};

}  // namespace zan
