// A message that is too long for one datagram travels in several.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zan::bfcp {

std::vector<std::string> fragments_of(const std::string& message);  // itself alone when it fits

bool is_fragment(std::string_view bytes);

// Puts together what comes, in whatever order.
class Fragments {
public:
    std::optional<std::string> take(std::string_view fragment);  // the message, once it is complete

private:
    struct Incomplete {
        std::string message;
        std::vector<bool> is_there;  // by word
        std::chrono::milliseconds forgotten_at{};
    };
    std::map<uint16_t, Incomplete> incomplete_;  // by transaction
};

}  // namespace zan::bfcp
