// A conference control beside this client speaks with the conference through the call that leads there: its messages go
// where the right to present is asked for. Nobody here reads them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "common/result.h"

namespace zan {

struct Call;

Result send_conference_control(Call& call, std::span<const std::byte> message);

void on_conference_control_data(uint32_t call_id, std::span<const std::byte> message);
void on_conference_control_possible(Call& call, bool possible);
void on_floor_control_restarted(uint32_t call_id, bool restarted);

}  // namespace zan
