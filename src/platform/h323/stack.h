// The functions of the H.323 stack's library. While none is loaded, each of them says so and answers an error.
#pragma once

#include "common/log.h"
#include "common/result.h"
#include "platform/h323/stack_events.h"

namespace zan::h323 {

constexpr Result no_stack = 1;

template <typename Signature>
class StackFunction;

template <typename... Parameters>
class StackFunction<uint32_t(Parameters...)> {
public:
    constexpr explicit StackFunction(const char* name) : name_(name) {}

    // An address in the library, or null.
    bool bind(void* address) { return (function_ = reinterpret_cast<uint32_t (*)(Parameters...)>(address)); }

    Result operator()(Parameters... arguments) const {
        if (function_) return function_(arguments...);
        LOG_INFO("%s isn't called: there is no H.323 stack", name_);
        return no_stack;
    }

private:
    const char* name_;
    uint32_t (*function_)(Parameters...) = nullptr;
};

struct Stack {
    // Lines as the log has them.
    using LogFunction = void (*)(const char* module, uint32_t level, const char* function, const char* file,
                                 uint32_t line, const char* format, ...);

    bool is_loaded = false;
    uint32_t h235_policy = 0;  // as it was told last: 0 in the clear, 1 encrypted, 2 as the far end can
#define H323_FUNCTION(name, ...) StackFunction<uint32_t(__VA_ARGS__)> name{#name};
#include "platform/h323/stack_functions.def"
#undef H323_FUNCTION
};
inline constinit Stack stack;

}  // namespace zan::h323
