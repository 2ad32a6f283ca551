// Most clients register after they have started the service, and start-up may be quicker: its result waits for them.
#pragma once

#include <cstdint>

namespace zan {

void tell_start_result(uint32_t result);
void tell_late_start_result();
void tell_start_result_again();  // another callback has heard it
void forget_start_result();

}  // namespace zan
