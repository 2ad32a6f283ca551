// What is reckoned with on every line, however its room for pictures is found.
#pragma once

namespace zan::media::any_line {

constexpr double usual = 200;                              // kbit/s; every line carries that beside the voice
constexpr double least = 128;                              // kbit/s; when that fills the line others do
constexpr double surely_free = 0.85, part_to_empty = 0.8;  // of what filled the line

}  // namespace zan::media::any_line
