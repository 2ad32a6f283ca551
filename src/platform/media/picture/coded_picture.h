// A coded picture, and the pieces of it that packets carry.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace zan::media {

using PayloadTaker = std::function<void(std::span<const uint8_t> payload, bool ends_picture)>;

struct CodedPicture {
    std::vector<uint8_t> bytes;
    bool stands_alone = false;  // it needs no picture before it
};

}  // namespace zan::media
