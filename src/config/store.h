// Where all settings live, in memory, and how an id finds its way to the group that keeps it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "common/result.h"
#include "config/regions.h"

namespace zan {

// From the start of the service to its end.
Result start_settings();
void stop_settings();

// What the table knows about an id.
enum class SettingKind : uint8_t { number = 1, text = 2, record = 4, toggle = 8, pointer = 0x10 };

struct SettingItem {
    uint32_t id;
    uint32_t lowest;
    uint32_t highest;  // texts: the longest, with its NUL
    uint32_t size;     // records and pointers
    const char* name;

    SettingKind kind() const { return static_cast<SettingKind>(id >> 16 & 0xFF); }
};

std::span<const SettingItem> setting_items();
const SettingItem* find_setting_item(uint32_t id);
const char* setting_name(uint32_t id);

// Some records point to rows. They travel to the service in one body behind the record. Empty: too many of them.
std::vector<std::byte> pack_setting(const SettingItem& item, const void* value);

// Sets what pack_setting() made. Refuses a body that is shorter than the setting.
Result set_packed_setting(uint32_t id, std::span<const std::byte> body);

struct Buffer {
    void* data;
    size_t size;
};

// What a setting does is told in settings/, one group a file.
constexpr bool of_each_account(uint32_t) { return true; }
constexpr bool of_all_accounts(uint32_t) { return false; }

struct SettingGroup {
    uint32_t number;  // the first byte of its ids
    Result (*set)(uint32_t id, const void* value);
    Result (*get)(uint32_t id, Buffer out);  // null: can't be read
    Result (*apply)(uint32_t id) = nullptr;  // what is stored, once more
    bool (*is_used)(uint32_t id) = [](uint32_t) { return true; };
    bool (*is_of_account)(uint32_t id) = of_all_accounts;
};

extern const std::span<const SettingGroup> setting_groups;

// The settings that answer for an account: its own copy in multi-user mode, else those of all.
// Null without a store, and in multi-user mode for an account of 24 and more.
UserSettings* user_settings(uint32_t account);
UserSettings* shared_settings();
LogSettings* log_settings();
ConferenceSettings* conference_settings();
PagingSettings* paging_settings();

}  // namespace zan
