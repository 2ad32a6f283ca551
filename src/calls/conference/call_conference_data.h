// What a call knows about the server's conference that it belongs to, or is to enter.
#pragma once

#include "common/result.h"

struct CALL_S_CONF_PARAM;

namespace zan {

struct Call;
struct ConferenceFocus;

bool is_server_conference_call(const Call& call);
void remember_conference(Call& call, const ConferenceFocus& conference);

// What a call that is to be placed asks of the server: to be let into a conference. Empty texts: nothing.
Result set_conference_parameters(Call& call, const CALL_S_CONF_PARAM* parameters);
CALL_S_CONF_PARAM conference_parameters(const Call& call);

}  // namespace zan
