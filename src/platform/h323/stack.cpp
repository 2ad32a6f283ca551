// The H.323 stack is a library of somebody else's. Where it is installed it is loaded, whole or not at all.

#include "platform/h323/stack.h"

#include <dlfcn.h>

#include <cstdarg>
#include <cstdio>

#include "platform/h323/calls.h"
#include "platform/h323/h323_api.h"
#include "platform/h323/listeners.h"

namespace zan::h323 {

namespace {

constexpr const char* file = "libzan_call_h323.so";

// The first name that the library lacks; null when it has them all.
const char* bind(void* library) {
#define H323_FUNCTION(name, ...) \
    if (!stack.name.bind(dlsym(library, #name))) return #name;
#include "platform/h323/stack_functions.def"
#undef H323_FUNCTION
    return nullptr;
}

void unbind() { stack = {}; }

Result load() {
    void* library = dlopen(file, RTLD_NOW | RTLD_LOCAL);
    if (!library) {
        LOG_ERROR("load h323 lib %s fail: %s", file, dlerror());
        return no_stack;
    }
    if (const char* missing = bind(library)) {
        LOG_ERROR("can not get address of function %s", missing);
        unbind();
        dlclose(library);
        return no_stack;
    }
    stack.is_loaded = true;
    LOG_DEBUG("load h323 lib %s OK.", file);
    return 0;
}

void write_line(const char* module, uint32_t level, const char* function, const char* source, uint32_t line,
                const char* format, ...) {
    if (level < log::signal_level && !log::wanted(level)) return;
    char text[4096];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    log::write(module, level, function, log::file_name(source), static_cast<int>(line), "%s", text);
}

StackEvents listeners() {
    StackEvents events;
    for (const auto listen : {listen_to_gatekeepers, listen_to_calls, listen_to_changes, listen_to_media,
                              listen_to_conferences, give_services})
        listen(events);
    return events;
}

Result start_library() {
    static const StackEvents events = listeners();
    logged(stack.H323C_RegistLogFun(write_line));
    if (const Result error = stack.H323C_RegH323cCallFnS(&events)) return error;
    return stack.H323C_Init();
}

}  // namespace

Result start() {
    if (const Result missing = load()) return missing;
    const Result error = start_library();
    if (error) {
        LOG_ERROR("h323 init fail: %u", error.code());
        unbind();
    }
    return error;
}

void stop() {
    if (!stack.is_loaded) return;
    logged(stack.H323C_DeInit());
    forget_calls();
    // Its threads may still leave: the library stays where it is until the program ends.
    unbind();
}

}  // namespace zan::h323
