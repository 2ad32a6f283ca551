// What a call knows about the server's conference that it belongs to, or is to enter.
#pragma once

#include <cstdint>

#include "common/result.h"

struct CALL_S_CONF_PARAM;

namespace zan {

struct Call;

bool is_server_conference_call(const Call& call);
Result set_conference_parameters(Call& call, const CALL_S_CONF_PARAM* parameters);

}  // namespace zan
