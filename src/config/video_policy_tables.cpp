#include "config/video_policy_tables.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "common/h264_levels.h"
#include "common/log.h"
#include "common/protocol.h"
#include "config/config_readers.h"
#include "config/install_tables.h"
#include "config/video_policy_defaults.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

struct ResolutionPair {
    ResolutionRows main, presentation;
};

struct AccountTables {
    ClarityFluencyTables clarity_fluency;
    SpeedTables up, down;
    H264QualityRows main_qualities, presentation_qualities;
    MultisliceRows multislice;
    ResolutionPair resolutions;  // used in multi-user mode
};

std::array<AccountTables, account_count> tables;
ResolutionPair shared_resolutions;

AccountTables* tables_of(uint32_t account) { return account < account_count ? &tables[account] : nullptr; }

ResolutionPair* resolutions_of(uint32_t account) {
    if (!config::has_several_users()) return &shared_resolutions;
    return account < account_count ? &tables[account].resolutions : nullptr;
}

// Without rows there is nothing to install: the old table stays.
template <typename Row>
bool has_rows(const char* table, const Row* rows, uint32_t count) {
    if (rows && count > 0) return true;
    LOG_ERROR("Invalid param, %s: %s", table, rows ? "no rows" : "rows NULL !");
    return false;
}

template <typename Row>
std::vector<Row> sorted(const Row* rows, uint32_t count, auto order) {
    std::vector<Row> copy(rows, rows + count);
    std::ranges::stable_sort(copy, order, &Row::bandwidth);
    return copy;
}

// The slot of a clarity or fluency table; 12: there is none.
size_t clarity_fluency_slot(const CALL_S_CFG_VIDEO_PARAM_TABLE& table, Stream stream) {
    if (table.h264_type != h264_baseline && table.h264_type != h264_high) return 12;
    const bool high = table.h264_type == h264_high;
    const size_t clarity = table.table_type == 1 ? 0 : 1;
    if (stream == Stream::presentation) return 8 + (high ? 2 : 0) + clarity;
    return (high ? 4 : 0) + (table.bLowLevel ? 2 : 0) + clarity;
}

void log_rows(uint32_t account, const std::vector<CALL_S_CFG_VIDEO_PARAM>& rows) {
    for (const CALL_S_CFG_VIDEO_PARAM& row : rows)
        LOG_INFO("%4u, %4u, %4u, %4u, %4u, %4u", account, row.bandwidth, row.width, row.height, row.frame_rate,
                 row.max_bitrate);
}

}  // namespace

Result set_video_table(uint32_t account, const CALL_S_CFG_VIDEO_PARAM_TABLE& table, Stream stream) {
    AccountTables* own = tables_of(account);
    if (!own || !has_rows("pstVideoParamTable", table.pstVideoParamSet, table.ulTableLineNum)) return 1;
    const size_t slot = clarity_fluency_slot(table, stream);
    if (slot >= own->clarity_fluency.size()) {
        LOG_ERROR("ClearFluentType not correct !");
        return 1;
    }
    own->clarity_fluency[slot] = sorted(table.pstVideoParamSet, table.ulTableLineNum, std::less());
    LOG_INFO("bAux:%u, TableType: %u, bLowLevel: %u, H264Type: %u, TableLineNum : %u", stream == Stream::presentation,
             table.table_type, table.bLowLevel, table.h264_type, table.ulTableLineNum);
    log_rows(account, own->clarity_fluency[slot]);
    return 0;
}

Result set_resolution_table(uint32_t account, const CALL_S_CFG_RESOLUTION_TABLE& table, Stream stream) {
    ResolutionPair* pair = resolutions_of(account);
    if (!pair || !has_rows("pstTable", table.pstParams, table.uiTableNum)) return 1;
    ResolutionRows& rows = stream == Stream::main_video ? pair->main : pair->presentation;
    rows = sorted(table.pstParams, table.uiTableNum, std::greater());
    LOG_INFO("TableNum:%u", table.uiTableNum);
    for (uint32_t i = 0; i < rows.size(); ++i)
        LOG_INFO("%u, bw:[%u], %ux%u, fr[%u, %u], br[%u, %u]", i, rows[i].bandwidth, rows[i].width, rows[i].height,
                 rows[i].frame_rate, rows[i].min_frame_rate, rows[i].max_bitrate, rows[i].min_bitrate);
    return 0;
}

Result set_speed_table(uint32_t account, const CALL_S_CFG_SPEED_TABLE& table, uint32_t down) {
    AccountTables* own = tables_of(account);
    if (!own || !has_rows("pstVideoParamTable", table.pstVideoParamSet, table.ulTableLineNum)) return 1;
    if (table.h264_type != h264_baseline && table.h264_type != h264_high) {
        LOG_ERROR("ADS Table Type not correct !");
        return 1;
    }
    if (table.enResolutionLevel > 1) {
        LOG_ERROR("enResolutionLevel not correct !");
        return 1;
    }
    const size_t slot = (table.h264_type == h264_high ? 2 : 0) + table.enResolutionLevel;
    auto& rows = (down ? own->down : own->up)[slot];
    rows = sorted(table.pstVideoParamSet, table.ulTableLineNum, std::less());
    LOG_INFO("bDownSpeed is %u H264Type: %u, TableLineNum : %u", down, table.h264_type, table.ulTableLineNum);
    log_rows(account, rows);
    return 0;
}

Result set_h264_quality_table(uint32_t account, const CALL_S_CFG_H264_QUALITY_TABLE& table, Stream stream) {
    AccountTables* own = tables_of(account);
    const CALL_S_CFG_H264_QUALITY* rows = table.quality_level_param_set;
    if (!own || !rows) {
        LOG_ERROR("Invalid param, psrcH264Table:%p", static_cast<const void*>(rows));
        return CALL_E_ERR_PARAM_ERROR;
    }
    // No rows empty the table.
    (stream == Stream::main_video ? own->main_qualities : own->presentation_qualities)
        .assign(rows, rows + table.param_setnumber);
    return 0;
}

Result set_multislice_table(uint32_t account, const CALL_S_CFG_MULTISLICE_TABLE& table) {
    AccountTables* own = tables_of(account);
    if (!own || !has_rows("pstMulitiSliceParamTable", table.multi_slice_param_set, table.ulTableLineNum)) return 1;
    own->multislice.assign(table.multi_slice_param_set, table.multi_slice_param_set + table.ulTableLineNum);
    for (CALL_S_CFG_MULTISLICE_ROW& row : own->multislice)
        row.product_id[sizeof(row.product_id) - 1] = row.version_id[sizeof(row.version_id) - 1] = 0;
    for (uint32_t i = 0; i < own->multislice.size(); ++i)
        LOG_DEBUG("ulAccountID: %u, row:%u, protype:%d, p_id:%s, v_id:%s, mode:%u", account, i,
                  static_cast<int>(own->multislice[i].protocol_type), own->multislice[i].product_id,
                  own->multislice[i].version_id, own->multislice[i].multi_mode);
    return 0;
}

void install_default_tables(uint32_t account) {
    AccountTables& own = tables[account];
    own = {};
    for (size_t slot = 0; slot < own.clarity_fluency.size(); ++slot) {
        const auto& rows = slot % 2 == 0 ? default_fluency : default_clarity;
        own.clarity_fluency[slot].assign(std::begin(rows), std::end(rows));
    }
}

void install_default_resolutions(uint32_t account) {
    const ResolutionRows rows(std::begin(default_resolutions), std::end(default_resolutions));
    tables[account].resolutions = {rows, rows};
}

void forget_tables() {
    tables = {};
    shared_resolutions = {};
}

const ClarityFluencyTables* clarity_fluency_tables(uint32_t account) {
    const AccountTables* own = tables_of(account);
    return own ? &own->clarity_fluency : nullptr;
}

const SpeedTables* speed_tables(uint32_t account, bool down) {
    const AccountTables* own = tables_of(account);
    if (!own) return nullptr;
    return down ? &own->down : &own->up;
}

const MultisliceRows* multislice_table(uint32_t account) {
    const AccountTables* own = tables_of(account);
    return own ? &own->multislice : nullptr;
}

const ResolutionRows* resolution_table(uint32_t account, media::MediaType stream) {
    const ResolutionPair* pair = resolutions_of(account);
    if (!pair) return nullptr;
    return stream == media::presentation ? &pair->presentation : &pair->main;
}

const H264QualityRows& h264_quality_table(uint32_t account, media::MediaType stream) {
    static const H264QualityRows none;
    const AccountTables* own = tables_of(account);
    if (!own) return none;
    return stream == media::presentation ? own->presentation_qualities : own->main_qualities;
}

}  // namespace zan
