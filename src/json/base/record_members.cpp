#include "json/base/record_members.h"

#include <cstring>
#include <string>
#include <string_view>

#include "common/text.h"

namespace zan {

namespace {

template <typename T>
T field(const void* record, const Member& member) {
    T value;
    std::memcpy(&value, static_cast<const char*>(record) + member.offset, sizeof value);
    return value;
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
        case As::words: {
            Json::Value words;
            for (uint16_t at = 0; at < member.size; at += 4)
                words.append(
                    field<uint32_t>(record, {nullptr, As::uint32, static_cast<uint16_t>(member.offset + at), 4}));
            return words;
        }
    }
    return {};
}

template <typename T>
void store(void* record, const Member& member, T value) {
    std::memcpy(static_cast<char*>(record) + member.offset, &value, sizeof value);
}

void take(const Json::Value& value, const Member& member, void* record) {
    switch (member.as) {
        case As::uint32:
            return store(record, member, value.asUInt());
        case As::flag:
            return store(record, member, uint32_t{value.asBool()});
        case As::int32:
            return store(record, member, value.asInt());
        case As::real:
            return store(record, member, value.asFloat());
        case As::uint8:
        case As::int8:
            return store(record, member, static_cast<uint8_t>(value.asUInt()));
        case As::uint16:
            return store(record, member, static_cast<uint16_t>(value.asUInt()));
        case As::text:
            return put_text(static_cast<char*>(record) + member.offset, member.size, value.asCString());
        case As::words:
            for (uint16_t at = 0; at < member.size; at += 4)
                store(record, {nullptr, As::int32, static_cast<uint16_t>(member.offset + at), 4},
                      value[Json::ArrayIndex{at} / 4].asInt());
            return;
    }
}

}  // namespace

void write_members(Json::Value& object, std::span<const Member> members, const void* record) {
    for (const Member& member : members) {
        const std::string_view path = member.key;
        const size_t dot = path.find('.');
        if (dot == path.npos)
            object[member.key] = shown(record, member);
        else
            object[std::string(path.substr(0, dot))][std::string(path.substr(dot + 1))] = shown(record, member);
    }
}

void read_members(const Json::Value& object, std::span<const Member> members, void* record) {
    for (const Member& member : members) take(object[member.key], member, record);
}

void put_text(char* field, size_t size, const char* text) {
    const std::string_view whole = text;
    copy_text(field, size, whole.size() < size ? whole : std::string_view());
}

}  // namespace zan
