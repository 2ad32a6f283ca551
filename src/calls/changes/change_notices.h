// The client hears that a running call has changed.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct Call;

namespace services {

void modify(Call& call);
void tell_modified(Call& call, uint32_t result);
void on_session_modified(Call& call, uint32_t parameter);
Result pick_up_intercom(Call& call);
void on_intercom_picked_up(Call& call);

}  // namespace services

}  // namespace zan
