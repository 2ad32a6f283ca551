// An H.323 stack for tests: it has the functions that the service looks for, and talks a plain protocol of its own, in
// datagrams, with others of its kind. Nothing of H.323 goes over the wire.
#pragma once

#include "platform/h323/stack.h"

namespace zan::test {

// What a test may want of it, and see. Exported as `h323_module_control`.
struct H323ModuleControl {
    bool fails_to_start = false;
    bool lacks_gatekeeper = false;  // whoever registers hears that nobody answers
};

}  // namespace zan::test

#define H323_EXPORT extern "C" [[gnu::visibility("default")]]

H323_EXPORT zan::test::H323ModuleControl h323_module_control;

#define H323_FUNCTION(name, ...) H323_EXPORT uint32_t name(__VA_ARGS__);
namespace zan::h323 {
using LogFunction = Stack::LogFunction;
#include "platform/h323/stack_functions.def"
}  // namespace zan::h323
#undef H323_FUNCTION
