// A record as the members of a JSON object: one list serves reading and writing.
#pragma once

#include <json/value.h>

#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

namespace zan {

enum class As : uint8_t {
    uint32,
    int32,
    real,
    decimals,
    whole,
    text,
    address,
    uint8,
    int8,
    uint16,
    flag,
    words,
    listed_uint32,
    listed_uint16,
    listed_int16,  // a text: numbers, separated by commas
};

struct Member {
    const char* key;  // "object.member" reaches inside, as deep as it must
    As as;
    uint16_t offset;
    uint16_t size;  // room of a text, or bytes of an array of words
};

// What stands under one name in "param": a value, an object with members, or a list of either.
struct Parameter {
    const char* key = nullptr;
    As as = As::uint32;
    std::span<const Member> members = {};
    bool is_list = false;
};

// The kind follows from the field's type; a word that is shown signed says so.
template <typename Field>
constexpr As kind_of() {
    static_assert(!std::is_reference_v<Field>);
    if constexpr (std::is_array_v<Field>)
        return sizeof(std::remove_extent_t<Field>) == 1 ? As::text : As::words;
    else if constexpr (std::is_floating_point_v<Field>)
        return As::real;
    else if constexpr (sizeof(Field) == 2)
        return As::uint16;
    else if constexpr (sizeof(Field) == 1)
        return std::is_signed_v<Field> ? As::int8 : As::uint8;
    else
        return std::is_signed_v<Field> && !std::is_enum_v<Field> ? As::int32 : As::uint32;
}

#define MEMBER(key, Record, field)                                                              \
    ::zan::Member {                                                                             \
        key, ::zan::kind_of<std::remove_reference_t<decltype(std::declval<Record>().field)>>(), \
            offsetof(Record, field), sizeof(std::declval<Record>().field)                       \
    }
// The same for a field that clients see otherwise than by its type.
#define MEMBER_AS(key, Record, field, as) \
    ::zan::Member { key, ::zan::As::as, offsetof(Record, field), sizeof(std::declval<Record>().field) }
#define SIGNED_MEMBER(key, Record, field) MEMBER_AS(key, Record, field, int32)
#define FLAG_MEMBER(key, Record, field) MEMBER_AS(key, Record, field, flag)          // true or false
#define DECIMALS_MEMBER(key, Record, field) MEMBER_AS(key, Record, field, decimals)  // a text with four decimals
#define WHOLE_MEMBER(key, Record, field) MEMBER_AS(key, Record, field, whole)        // a real as a whole number

// An address in 16 bytes behind its type, a word: 0 is IPv4. Clients get a text.
#define ADDRESS_MEMBER(key, Record, type) ::zan::Member{key, ::zan::As::address, offsetof(Record, type), 20}

// A text that may fill only a part of its field.
#define SHORT_MEMBER(key, Record, field, room) \
    ::zan::Member { key, ::zan::As::text, offsetof(Record, field), room }

// What stands at the path; null when there is nothing. Throws when something on the way isn't an object.
const Json::Value& member_of(const Json::Value& object, const char* path);

// The path that this thread has looked at last: where a member can't be converted, it is the one.
const char* last_member();
void forget_last_member();

// Adds the members to the object; null becomes one.
void write_members(Json::Value& object, std::span<const Member> members, const void* record);

// Fills the record's fields from the object's members. A missing number is 0; what can't be converted throws.
void read_members(const Json::Value& object, std::span<const Member> members, void* record);

// A text that doesn't fit leaves its field empty: half a number would be dialled.
void put_text(char* field, size_t size, const char* text);

}  // namespace zan
