// The H.323 stack starts on a client's request.
#pragma once

#include "common/result.h"

namespace zan {

Result start_h323_stack();

}  // namespace zan
