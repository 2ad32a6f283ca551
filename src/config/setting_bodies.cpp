// Settings on their way to the service: the rows that a record points to go with it, so that the client may free them
// at once.

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "messages/call_message.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Records are a few words long when they point to rows.
struct alignas(8) RecordCopy {
    // Aligned to 8 so that a record with a pointer can lie here; carried checks while compiling
    // that each record fits.
    std::byte bytes[32];
};

// One setting's rows on both sides of the way: `rows` views those behind the sender's pointer,
// `attach` turns the pointer in the receiver's copy to the rows that came along. Plain function
// pointers let records of different types share one table.
struct CarriedRows {
    uint32_t id;
    std::span<const std::byte> (*rows)(const void* record);
    bool (*attach)(RecordCopy& record, std::span<const std::byte> rows);
};

// For decltype only: finds the record type from the pointer to its row member.
template <typename Record, typename Row>
Record record_of(const Row* Record::*);

template <auto Rows, auto Count>
constexpr CarriedRows carried(uint32_t id) {
    using Record = decltype(record_of(Rows));
    using Row = std::remove_pointer_t<std::remove_reference_t<decltype(std::declval<Record&>().*Rows)>>;
    // The rows follow the record without a gap, so its size must be a multiple of their alignment:
    // after a 16-byte record, rows aligned to 4 begin at offset 16.
    static_assert(sizeof(Record) <= sizeof(RecordCopy) && sizeof(Record) % alignof(Row) == 0);
    return {id,
            [](const void* value) -> std::span<const std::byte> {
                const auto* record = static_cast<const Record*>(value);
                if (!(record->*Rows)) return {};
                return {reinterpret_cast<const std::byte*>(record->*Rows), sizeof(Row) * size_t{record->*Count}};
            },
            [](RecordCopy& copy, std::span<const std::byte> rows) {
                auto* record = reinterpret_cast<Record*>(&copy);
                if (!(record->*Rows)) return true;  // without rows: the setter says what it thinks of that
                // Dividing avoids a product that a huge count could overflow. 50 bytes hold three
                // whole rows of 16, so a count of 4 is refused; bytes left over do no harm.
                if (rows.size() / sizeof(Row) < record->*Count) return false;
                // The pointer that came with the record belongs to the sender and only tells that
                // there were rows. The new one leads into the body and lasts no longer than it.
                record->*Rows = reinterpret_cast<const Row*>(rows.data());
                return true;
            }};
}

using Params = CALL_S_CFG_VIDEO_PARAM_TABLE;
using Speeds = CALL_S_CFG_SPEED_TABLE;
using Resolutions = CALL_S_CFG_RESOLUTION_TABLE;
using Qualities = CALL_S_CFG_H264_QUALITY_TABLE;

// A setting whose record points to rows has to stand here, or its pointer is passed on as it came.
constexpr CarriedRows with_rows[] = {
    carried<&Params::pstVideoParamSet, &Params::ulTableLineNum>(CALL_D_CFG_VIDEO_PARAM_TABLE),
    carried<&Params::pstVideoParamSet, &Params::ulTableLineNum>(CALL_D_CFG_DATA_PARAM_TABLE),
    carried<&Speeds::pstVideoParamSet, &Speeds::ulTableLineNum>(CALL_D_CFG_VIDEO_BANDWIDTH_DOWN_TABLE),
    carried<&Speeds::pstVideoParamSet, &Speeds::ulTableLineNum>(CALL_D_CFG_VIDEO_BANDWIDTH_UP_TABLE),
    carried<&Resolutions::pstParams, &Resolutions::uiTableNum>(CALL_D_CFG_VIDEO_RESOLUTION_TABLE),
    carried<&Resolutions::pstParams, &Resolutions::uiTableNum>(CALL_D_CFG_DATA_RESOLUTION_TABLE),
    carried<&Qualities::quality_level_param_set, &Qualities::param_setnumber>(CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL),
    carried<&Qualities::quality_level_param_set, &Qualities::param_setnumber>(CALL_D_CFG_DATA_H264_QUALITY_LEVEL),
    carried<&CALL_S_CFG_CT_LEVEL_TABLE::ct_level_set, &CALL_S_CFG_CT_LEVEL_TABLE::len>(CALL_D_CFG_VIDEO_CT_LEVEL_TABLE),
    carried<&CALL_S_CFG_MULTISLICE_TABLE::multi_slice_param_set, &CALL_S_CFG_MULTISLICE_TABLE::ulTableLineNum>(
        CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE),
    carried<&CALL_S_CFG_CIPHER_LIST::ids, &CALL_S_CFG_CIPHER_LIST::count>(CALL_D_CFG_CALLCTRL_CIPHERLIST),
};

// The lowest byte of the id is ignored, so the ids listed above must have it zero to be found.
const CarriedRows* rows_of(uint32_t id) {
    const auto* found = std::ranges::find(with_rows, id & ~0xFFU, &CarriedRows::id);
    return found == std::end(with_rows) ? nullptr : found;
}

// Bits 16 to 23 of the id tell the kind. A text has no fixed size and gives 0, as does a record or
// pointer that the item table doesn't know.
size_t shortest_value(uint32_t id) {
    switch (static_cast<SettingKind>(id >> 16 & 0xFF)) {
        case SettingKind::text:
            return 0;
        case SettingKind::record:
        case SettingKind::pointer: {
            const SettingItem* item = find_setting_item(id);
            return item ? item->size : 0;
        }
        default:
            return sizeof(uint32_t);
    }
}

}  // namespace

// A text travels with its terminator, so "abc" takes 4 bytes. The result is empty when value and
// rows together exceed longest_body.
std::vector<std::byte> pack_setting(const SettingItem& item, const void* value) {
    const size_t size =
        item.kind() == SettingKind::text ? std::strlen(static_cast<const char*>(value)) + 1 : shortest_value(item.id);
    const CarriedRows* carried_rows = rows_of(item.id);
    const std::span<const std::byte> rows = carried_rows ? carried_rows->rows(value) : std::span<const std::byte>();
    if (size + rows.size() > longest_body) return {};

    std::vector<std::byte> body(size + rows.size());
    std::memcpy(body.data(), value, size);
    std::ranges::copy(rows, body.begin() + static_cast<std::ptrdiff_t>(size));
    return body;
}

Result set_packed_setting(uint32_t id, std::span<const std::byte> body) {
    const size_t size = shortest_value(id);
    if (body.data() == nullptr || body.size() < size) {
        LOG_ERROR("config %s(0x%08x) is too short: %zu bytes", setting_name(id), id, body.size());
        return CALL_E_ERR_PARAM_ERROR;
    }
    const CarriedRows* carried_rows = rows_of(id);
    if (!carried_rows) return config::set(id, body.data());

    // The body is read-only and need not be aligned, so the record is copied out before its
    // pointer is changed.
    RecordCopy record{};
    std::memcpy(&record, body.data(), size);
    if (!carried_rows->attach(record, body.subspan(size))) {
        LOG_ERROR("config %s(0x%08x) lacks its rows", setting_name(id), id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return config::set(id, &record);
}

}  // namespace zan
