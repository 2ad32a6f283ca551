// The pictures of H.263: five sizes have names, others are told by their width and height.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

namespace zan {

struct H263Size {
    std::string_view name;  // in session descriptions
    uint32_t width = 0, height = 0;
};

// The smallest first.
inline constexpr std::array<H263Size, 5> h263_sizes{
    {{"SQCIF", 128, 96}, {"QCIF", 176, 144}, {"CIF", 352, 288}, {"CIF4", 704, 576}, {"CIF16", 1408, 1152}}};

// Null: it has no name.
constexpr const H263Size* named_h263_size(uint32_t width, uint32_t height) {
    const auto is_it = [&](const H263Size& size) { return size.width == width && size.height == height; };
    const auto* found = std::ranges::find_if(h263_sizes, is_it);
    return found == h263_sizes.end() ? nullptr : found;
}
constexpr bool has_h263_name(uint32_t width, uint32_t height) { return named_h263_size(width, height) != nullptr; }

constexpr bool can_be_h263(uint32_t width, uint32_t height) {
    constexpr uint32_t step = 4, widest = 2048, highest = 1152;
    return width && height && width % step == 0 && height % step == 0 && width <= widest && height <= highest;
}

}  // namespace zan
