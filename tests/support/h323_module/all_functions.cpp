// Every function of the stack. Those that do something stand elsewhere and take the place of these.

#include "support/h323_module/module.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

zan::test::H323ModuleControl h323_module_control;

namespace zan::h323 {

#define H323_FUNCTION(name, ...) \
    extern "C" [[gnu::weak]] uint32_t name(__VA_ARGS__) { return 0; }
#include "platform/h323/stack_functions.def"
#undef H323_FUNCTION

}  // namespace zan::h323
