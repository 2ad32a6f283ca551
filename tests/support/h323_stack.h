// The H.323 stack of the tests, as if it were installed.
#pragma once

#include "support/h323_module/module.h"

namespace zan::test {

// From here on the service finds it. Other libraries may have the same name, and less in them.
enum class StackLibrary { whole, without_its_last_function };
H323ModuleControl& install_h323_stack(StackLibrary library = StackLibrary::whole);

}  // namespace zan::test
