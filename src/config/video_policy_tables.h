// What a video stream sends at a given bandwidth: tables that a client may replace, kept for each account.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "common/stream_offer.h"
#include "zan_call/config_records.h"

namespace zan {

using VideoParamRows = std::vector<CALL_S_CFG_VIDEO_PARAM>;  // lowest bandwidth first
using ResolutionRows = std::vector<CALL_S_CFG_RESOLUTION>;   // highest bandwidth first
using H264QualityRows = std::vector<CALL_S_CFG_H264_QUALITY>;
using MultisliceRows = std::vector<CALL_S_CFG_MULTISLICE_ROW>;

// 0 to 3 main video of the baseline profile, 4 to 7 of the high profile: fluency, clarity, then both for low levels;
// 8 and 9 the presentation of the baseline, 10 and 11 of the high profile: fluency, clarity.
using ClarityFluencyTables = std::array<VideoParamRows, 12>;

// Baseline profile with resolution level 0 and 1, then the high profile.
using SpeedTables = std::array<VideoParamRows, 4>;

// Null for an account of 24 and more.
const ClarityFluencyTables* clarity_fluency_tables(uint32_t account);
const SpeedTables* speed_tables(uint32_t account, bool down);  // for a line that got better, or worse
const MultisliceRows* multislice_table(uint32_t account);
const ResolutionRows* resolution_table(uint32_t account, media::MediaType stream = media::main_video);
// Empty for such an account.
const H264QualityRows& h264_quality_table(uint32_t account, media::MediaType stream = media::main_video);

}  // namespace zan
