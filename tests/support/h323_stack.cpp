#include "support/h323_stack.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

namespace zan::test {

H323ModuleControl& install_h323_stack(StackLibrary library) {
    // Whoever asks for a library by its name gets the one that is there already.
    void* installed = dlopen(library == StackLibrary::whole ? ZAN_H323_STACK : ZAN_H323_STACK_INCOMPLETE, RTLD_NOW);
    if (!installed) ADD_FAILURE() << dlerror();
    return *static_cast<H323ModuleControl*>(dlsym(installed, "h323_module_control"));
}

}  // namespace zan::test
