// Spoils messages the way broken or hostile senders do.
#pragma once

#include <random>
#include <string>

namespace zan::test {

std::string mutated(std::string text, std::mt19937& chance);

}  // namespace zan::test
