/*
 * Copies values between plain records and JSON objects, guided by tables that give each field's
 * key, kind, offset and size. Writing goes from write_members through shown, reading from
 * read_members through member_of and take; both directions switch on the same kinds. Each path
 * looked up is remembered for its thread, so that after a conversion throws, the caller can name
 * the member at fault.
 */
#include "json/base/record_members.h"

#include <arpa/inet.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>

#include "common/text.h"

namespace zan {

namespace {

template <typename T>
T field(const void* record, const Member& member) {
    T value;
    // Copied bytewise, because the offset alone says nothing to the compiler about the type or
    // alignment of what lies there.
    std::memcpy(&value, static_cast<const char*>(record) + member.offset, sizeof value);
    return value;
}

template <typename Number>
std::string listed(const void* record, const Member& member) {
    std::string text;
    // The size is in bytes: 8 bytes of 16-bit numbers give four entries, such as "7,8,0,0". Unused
    // entries show as 0.
    for (uint16_t at = 0; at < member.size; at += sizeof(Number)) {
        if (at) text += ',';
        text +=
            std::to_string(field<Number>(record, {nullptr, member.as, static_cast<uint16_t>(member.offset + at), 0}));
    }
    return text;
}

Json::Value shown(const void* record, const Member& member) {
    switch (member.as) {
        case As::uint32:
        case As::flag:
            return field<uint32_t>(record, member);
        case As::int32:
            return field<int32_t>(record, member);
        case As::real:
            return field<float>(record, member);
        case As::whole: {
            const float value = field<float>(record, member);
            // Converting a float that doesn't fit an unsigned word is undefined, so anything
            // outside the range becomes 0. A NaN fails both comparisons and ends there too; 29.97
            // becomes 29.
            return value > 0 && value < 4e9F ? static_cast<uint32_t>(value) : 0U;
        }
        case As::decimals:
            return decimal(double{field<float>(record, member)}, 4);
        case As::uint8:
            return int{field<uint8_t>(record, member)};
        case As::int8:
            return int{field<int8_t>(record, member)};
        case As::uint16:
            return int{field<uint16_t>(record, member)};
        case As::text: {
            const std::string_view text = text_of(static_cast<const char*>(record) + member.offset, member.size);
            return Json::Value(text.data(), text.data() + text.size());
        }
        case As::address: {
            char text[INET6_ADDRSTRLEN] = "";
            // The type word comes first and the address bytes right behind it, hence the shift by
            // four bytes. If the conversion fails, the text stays empty.
            inet_ntop(field<uint32_t>(record, member) == 0 ? AF_INET : AF_INET6,
                      static_cast<const char*>(record) + member.offset + sizeof(uint32_t), text, sizeof text);
            return text;
        }
        case As::words: {
            Json::Value words;
            for (uint16_t at = 0; at < member.size; at += 4)
                words.append(
                    field<uint32_t>(record, {nullptr, As::uint32, static_cast<uint16_t>(member.offset + at), 4}));
            return words;
        }
        case As::listed_uint32:
            return listed<uint32_t>(record, member);
        case As::listed_uint16:
            return listed<uint16_t>(record, member);
        case As::listed_int16:
            return listed<int16_t>(record, member);
    }
    return {};
}

template <typename T>
void store(void* record, const Member& member, T value) {
    std::memcpy(static_cast<char*>(record) + member.offset, &value, sizeof value);
}

// What isn't there stays 0. More numbers than there is room for, or anything else, is refused.
template <typename Number>
void take_listed(std::string_view text, const Member& member, void* record) {
    // With only spaces left, the search returns npos, and the minimum turns that into the rest of
    // the text.
    const auto skip_spaces = [&] { text.remove_prefix(std::min(text.find_first_not_of(' '), text.size())); };
    skip_spaces();
    // For 16-bit numbers and a size of 8, "3, 4" puts 3 at byte 0 and 4 at byte 2, and a fifth
    // number would throw. A comma at the very end is accepted, because the loop then finds the
    // text empty.
    for (uint16_t at = 0; !text.empty(); at += sizeof(Number)) {
        Number number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // Tested before the store, so nothing is written past the field. A number too large for
        // its type, such as 70000 for 16 unsigned bits, fails here as well.
        if (error != std::errc() || at >= member.size) throw std::invalid_argument("no list of numbers that fit");
        store(record, {nullptr, member.as, static_cast<uint16_t>(member.offset + at), 0}, number);
        text.remove_prefix(static_cast<size_t>(end - text.data()));
        skip_spaces();
        if (text.empty()) return;
        if (text.front() != ',') throw std::invalid_argument("the numbers have no commas between them");
        text.remove_prefix(1);
        skip_spaces();
    }
}

void take(const Json::Value& value, const Member& member, void* record) {
    switch (member.as) {
        case As::uint32:
            // Null converts to 0, which is how a missing number gets its value; a text or a
            // negative number throws.
            return store(record, member, value.asUInt());
        case As::flag:
            return store(record, member, uint32_t{value.asBool()});
        case As::int32:
            return store(record, member, value.asInt());
        case As::real:
        case As::decimals:
        case As::whole:
            return store(record, member, value.asFloat());
        case As::uint8:
        case As::int8:
            return store(record, member, static_cast<uint8_t>(value.asUInt()));
        case As::uint16:
            return store(record, member, static_cast<uint16_t>(value.asUInt()));
        case As::text:
            // asCString accepts nothing but a string, so a missing text throws, unlike a missing
            // number.
            return put_text(static_cast<char*>(record) + member.offset, member.size, value.asCString());
        case As::words:
            for (uint16_t at = 0; at < member.size; at += 4)
                store(record, {nullptr, As::int32, static_cast<uint16_t>(member.offset + at), 4},
                      value[Json::ArrayIndex{at} / 4].asInt());
            return;
        case As::listed_uint32:
            return take_listed<uint32_t>(value.asCString(), member, record);
        case As::listed_uint16:
            return take_listed<uint16_t>(value.asCString(), member, record);
        case As::listed_int16:
            return take_listed<int16_t>(value.asCString(), member, record);
        case As::address:
            return;  // no command brings one
    }
}

}  // namespace

// Only the pointer is kept, so a path has to outlive the last call that asks for it; the keys in
// the tables are literals and do.
static thread_local const char* looked_at = "";

const char* last_member() { return looked_at; }
void forget_last_member() { looked_at = ""; }

const Json::Value& member_of(const Json::Value& object, const char* path) {
    // Set before the search, so the path is known even if the search throws.
    looked_at = path;
    const Json::Value* value = &object;
    for (const char* part = path;;) {
        // Cuts the path at each dot: "a.b" finds "a" first, then "b" inside it. The result refers
        // into the object and is valid only as long as that is.
        const char* const end = part + std::strcspn(part, ".");
        value = value->find(part, end);
        if (!value) return Json::Value::nullSingleton();
        if (!*end) return *value;
        part = end + 1;
    }
}

void write_members(Json::Value& object, std::span<const Member> members, const void* record) {
    for (const Member& member : members) {
        Json::Value* value = &object;
        const char* part = member.key;
        // Steps into one object per dot and creates those that don't exist yet, so keys with the
        // same beginning end up in the same object.
        for (const char* dot; (dot = std::strchr(part, '.')); part = dot + 1) value = &(*value)[std::string(part, dot)];
        (*value)[part] = shown(record, member);
    }
}

void read_members(const Json::Value& object, std::span<const Member> members, void* record) {
    // Fields are filled in the table's order. When one throws, those before it have already been
    // written, so the record is only partly filled.
    for (const Member& member : members) take(member_of(object, member.key), member, record);
}

void put_text(char* field, size_t size, const char* text) {
    const std::string_view whole = text;
    // One byte is kept for the terminating zero: a field of 32 takes 31 characters, and 32 leave
    // it empty. The text mustn't be null, since its length is measured.
    copy_text(field, size, whole.size() < size ? whole : std::string_view());
}

}  // namespace zan
