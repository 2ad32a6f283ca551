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

uint32_t on_conference_control_data(uint32_t call_id, std::span<const std::byte> message);
uint32_t on_conference_control_possible(Call& call, uint32_t possible);
uint32_t on_floor_control_restarted(uint32_t call_id, uint32_t restarted);

// The same over H.323, where the messages name no call.
uint32_t on_conference_file_wanted(std::span<const std::byte> information);
uint32_t on_conference_command(std::span<const std::byte> command);
uint32_t on_conference_indication(uint32_t first, uint32_t second, uint32_t third);
uint32_t on_conference_request(uint32_t first, uint32_t second, uint32_t third);
uint32_t on_conference_response(uint32_t first, uint32_t second, uint32_t third);

}  // namespace zan
