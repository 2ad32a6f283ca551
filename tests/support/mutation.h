// Spoils messages the way broken or hostile senders do.
#pragma once

#include <cstdint>
#include <random>
#include <string>

namespace zan::test {

// ZAN_HOSTILE_SECONDS=1200 for a long look by hand; ZAN_HOSTILE_SEED repeats a run.
uint32_t from_environment(const char* name, uint32_t otherwise);

std::string mutated(std::string text, std::mt19937& chance);

}  // namespace zan::test
