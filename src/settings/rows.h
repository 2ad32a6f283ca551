// A setting is a row: its id, its place in the store, and what a new value does. The type of the place decides how a
// value is copied and checked.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>

#include "common/as_number.h"
#include "common/log.h"
#include "common/result.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "settings/account_reload.h"
#include "settings/places.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

struct SettingRow {
    uint32_t id;
    Result (*set)(uint32_t account, const void* value);
    Result (*get)(uint32_t account, Buffer out);                     // null: can't be read
    Result (*apply)(uint32_t account) = nullptr;                     // what is stored, once more
    Result (*judge)(uint32_t account, const void* value) = nullptr;  // before anything else: what is wrong with it
    bool is_used = true;
    bool is_of_account = false;
};

// Copies a value to its place.

inline void put(uint32_t& place, const void* value) { std::memcpy(&place, value, sizeof(place)); }
inline void put(uint8_t& place, const void* value) { place = *static_cast<const uint8_t*>(value); }
inline void put(void*& place, const void* value) { std::memcpy(&place, value, sizeof(place)); }

template <typename Kind>
    requires std::is_enum_v<Kind>
void put(Kind& place, const void* value) {
    uint32_t number = 0;
    put(number, value);
    place = Kind{number};
}

// Clients give a switch as a number.
inline void put(bool& place, const void* value) {
    uint32_t number = 0;
    put(number, value);
    place = number != 0;
}

inline void put(float& place, const void* value) {
    uint32_t number = 0;
    put(number, value);
    place = static_cast<float>(number);
}

template <size_t size>
void put(char (&place)[size], const void* value) {
    copy_text(place, static_cast<const char*>(value));
}

template <typename Record>
    requires std::is_class_v<Record>
void put(Record& place, const void* value) {
    std::memcpy(&place, value, sizeof(place));
    tidy(place);
}

// Copies it back, as much as the reader has room for. A number needs all its room.

inline Result take_number(uint32_t number, Buffer out) {
    if (out.size < sizeof(number)) return CALL_E_ERR_PARAM_ERROR;
    std::memcpy(out.data, &number, sizeof(number));
    return 0;
}

inline Result take(uint32_t place, Buffer out) { return take_number(place, out); }
inline Result take(uint8_t place, Buffer out) { return take_number(place, out); }
inline Result take(bool place, Buffer out) { return take_number(place, out); }

template <typename Kind>
    requires std::is_enum_v<Kind>
Result take(Kind place, Buffer out) {
    return take_number(as_number(place), out);
}

template <size_t size>
Result take(const char (&place)[size], Buffer out) {
    if (out.size > 0) copy_text(static_cast<char*>(out.data), out.size, text_of(place));
    return 0;
}

template <typename Record>
    requires(std::is_class_v<Record> || std::is_floating_point_v<Record> || std::is_pointer_v<Record>)
Result take(const Record& place, Buffer out) {
    std::memcpy(out.data, &place, std::min(out.size, sizeof(place)));
    return 0;
}

// Calls what applies a value: with the value (records by their address), and with the account when it asks for both.
template <auto Apply, typename Place>
Result apply(const Place& place, uint32_t account) {
    const auto result_of = [](auto&& call) -> Result {
        if constexpr (std::is_void_v<decltype(call())>) {
            call();
            return 0;
        } else {
            return call();
        }
    };
    const auto value = [&] {
        if constexpr (std::is_class_v<Place>)
            return &place;
        else if constexpr (std::is_array_v<Place>)
            return static_cast<const char*>(place);
        else
            return place;
    }();
    if constexpr (std::is_invocable_v<decltype(Apply), decltype(value), uint32_t>)
        return result_of([&] { return Apply(value, account); });
    else
        return result_of([&] { return Apply(value); });
}

// For a value that is read when it is needed.
constexpr auto nothing_at_once = [](auto) { return 0U; };

template <typename Place>
constexpr bool each_account_has(Place) {
    if constexpr (requires { Place::each_account_has_one; }) return Place::each_account_has_one;
    return false;
}

template <typename Place, auto Apply>
constexpr SettingRow row(uint32_t id) {
    return {.id = id,
            .set = [](uint32_t account, const void* value) -> Result {
                auto* place = Place::of(account);
                if (!place) return CALL_E_ERR_PARAM_ERROR;
                put(*place, value);
                return apply<Apply>(*place, account);
            },
            .get = [](uint32_t account, Buffer out) -> Result {
                const auto* place = Place::of(account);
                return place ? take(*place, out) : Result{CALL_E_ERR_PARAM_ERROR};
            },
            .apply = [](uint32_t account) -> Result {
                const auto* place = Place::of(account);
                return place ? apply<Apply>(*place, account) : Result{CALL_E_ERR_PARAM_ERROR};
            },
            .is_of_account = each_account_has(Place())};
}

// The usual row: a member of a region.
template <auto Member, auto Apply = nothing_at_once>
constexpr SettingRow setting(uint32_t id) {
    return row<Field<Member>, Apply>(id);
}

// A row that refuses some values, and keeps the one before.
template <typename Place, auto Apply, auto Accepts>
constexpr SettingRow checked(uint32_t id) {
    SettingRow checked = row<Place, Apply>(id);
    checked.judge = [](uint32_t, const void* value) -> Result {
        std::remove_pointer_t<decltype(Place::of(0))> wanted{};
        put(wanted, value);
        return Accepts(wanted) ? 0 : CALL_E_ERR_PARAM_ERROR;
    };
    return checked;
}

// Sound and pictures need a pair of ports at least: an even one and the next.
constexpr auto are_ports_for_media = [](const CALL_S_CFG_PORT_RANGE& range) {
    const uint32_t last_pair = (range.max_port - 1) / 2 * 2;
    return range.min_port > 0 && range.min_port < range.max_port && range.max_port <= 0xFFFF &&
           range.min_port <= last_pair;
};

// A row whose effect depends on what was set before: React(account, before, now).
template <auto Member, auto React>
constexpr SettingRow on_change(uint32_t id) {
    SettingRow changed = setting<Member>(id);
    changed.set = [](uint32_t account, const void* value) -> Result {
        auto* place = Field<Member>::of(account);
        if (!place) return CALL_E_ERR_PARAM_ERROR;
        // A struct, because a text is an array and arrays can't be copied.
        struct Copy {
            std::remove_pointer_t<decltype(place)> value;
        };
        const auto before = std::bit_cast<Copy>(*place);
        put(*place, value);
        return React(account, before.value, *place);
    };
    return changed;
}

// How a row may differ.

// A reader gets zeroes.
constexpr SettingRow write_only(SettingRow row) {
    row.get = [](uint32_t, Buffer) -> Result { return 0; };
    return row;
}

// A reader is refused.
constexpr SettingRow unreadable(SettingRow row) {
    row.get = nullptr;
    return row;
}

// The value is written by hand, and each account has its own.
constexpr SettingRow of_each_line(SettingRow row) {
    row.is_of_account = true;
    return row;
}

// Some values are refused: the one before stays.
template <auto Judge>
constexpr SettingRow judged(SettingRow row) {
    row.judge = Judge;
    return row;
}

// Nobody reads what is stored: the log and the handbook say so.
constexpr SettingRow only_kept(SettingRow row) {
    row.is_used = false;
    return row;
}

// Taken, and not even kept.
constexpr SettingRow without_effect(uint32_t id) {
    return only_kept(write_only({id, [](uint32_t, const void*) -> Result { return 0; }, nullptr}));
}

// How a value may be applied.

// The value counts as set even when nobody could apply it.
template <auto Apply>
constexpr auto trying = [](auto value, uint32_t account) { (void)apply<Apply>(value, account); };

// While another user has a call, an idle user's value waits in the store for his own next call.
template <auto Apply>
constexpr auto in_own_call =
    [](auto value, uint32_t account) -> Result { return can_be_set_now(account) ? apply<Apply>(value, account) : 1; };

// Some functions take the account only, and read the value themselves.
template <auto Apply>
constexpr auto for_account = [](auto, uint32_t account) { return Apply(account); };

// Not stored: only applied.
template <typename Value, auto Apply>
constexpr SettingRow applied_only(uint32_t id) {
    return {id,
            [](uint32_t account, const void* value) -> Result {
                if constexpr (std::is_same_v<Value, const char*>) {
                    return Apply(static_cast<const char*>(value));
                } else {
                    Value copy{};
                    put(copy, value);
                    return apply<Apply>(copy, account);
                }
            },
            nullptr};
}

const SettingRow* find_row(std::span<const SettingRow> rows, uint32_t id);

// A group of rows. Ids that aren't among them answer `unknown`.
template <uint32_t number, const auto& rows, uint32_t unknown>
constexpr SettingGroup group_of_rows() {
    return {number,
            [](uint32_t id, const void* value) -> Result {
                const SettingRow* found = find_row(rows, id);
                if (!found) return unknown;
                if (found->judge)
                    if (const Result refused = found->judge(id & 0xFF, value)) return refused;
                if (config::has_several_users()) config::set_operating_account(id & 0xFF);
                if (!found->is_used) LOG_INFO("nothing uses this setting");
                return found->set(id & 0xFF, value);
            },
            [](uint32_t id, Buffer out) -> Result {
                const SettingRow* found = find_row(rows, id);
                return found && found->get ? found->get(id & 0xFF, out) : Result{unknown};
            },
            [](uint32_t id) -> Result {
                const SettingRow* found = find_row(rows, id);
                return found && found->apply ? found->apply(id & 0xFF) : Result{unknown};
            },
            [](uint32_t id) {
                const SettingRow* found = find_row(rows, id);
                return !found || found->is_used;
            },
            [](uint32_t id) {
                const SettingRow* found = find_row(rows, id);
                return found && found->is_of_account;
            }};
}

// The same group, where the last byte of an id names a slot that has to be there.
template <const auto& group, auto has_slot>
constexpr SettingGroup with_slots() {
    return {group.number,
            [](uint32_t id, const void* value) -> Result {
                return has_slot(id & 0xFF) ? group.set(id, value) : Result{CALL_E_ERR_PARAM_ERROR};
            },
            [](uint32_t id, Buffer out) -> Result {
                return has_slot(id & 0xFF) ? group.get(id, out) : Result{CALL_E_ERR_PARAM_ERROR};
            },
            nullptr,
            group.is_used,
            group.is_of_account};
}

}  // namespace zan
