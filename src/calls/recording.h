// The telephone system records a call.
#pragma once

#include "common/result.h"

namespace zan {

struct Call;

Result record_on(Call& call);
Result record_off(Call& call);

}  // namespace zan
