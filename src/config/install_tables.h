// Replaces the video policy tables of an account. The results are those of the settings that carry them.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "zan_call/config_records.h"

namespace zan {

enum class Stream : uint32_t { main_video = 0, presentation = 1 };

Result set_video_table(uint32_t account, const CALL_S_CFG_VIDEO_PARAM_TABLE& table, Stream stream);
Result set_resolution_table(uint32_t account, const CALL_S_CFG_RESOLUTION_TABLE& table, Stream stream);
Result set_speed_table(uint32_t account, const CALL_S_CFG_SPEED_TABLE& table, uint32_t down);
Result set_h264_quality_table(uint32_t account, const CALL_S_CFG_H264_QUALITY_TABLE& table, Stream stream);
Result set_multislice_table(uint32_t account, const CALL_S_CFG_MULTISLICE_TABLE& table);

// The tables of a fresh account: clarity and fluency rows, no others.
void install_default_tables(uint32_t account);
void install_default_resolutions(uint32_t account);
void forget_tables();

}  // namespace zan
