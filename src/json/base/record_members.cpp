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
        case As::Uint:
        case As::Flag:
            return field<uint32_t>(record, member);
        case As::Int:
            return field<int32_t>(record, member);
        case As::Real:
            return field<float>(record, member);
        case As::U8:
            return int{field<uint8_t>(record, member)};
        case As::I8:
            return int{field<int8_t>(record, member)};
        case As::U16:
            return int{field<uint16_t>(record, member)};
        case As::Text: {
            const std::string_view text = text_of(static_cast<const char*>(record) + member.offset, member.size);
            return Json::Value(text.data(), text.data() + text.size());
        }
        case As::Words: {
            Json::Value words;
            for (uint16_t at = 0; at < member.size; at += 4)
                words.append(
                    field<uint32_t>(record, {nullptr, As::Uint, static_cast<uint16_t>(member.offset + at), 4}));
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
        case As::Uint:
            return store(record, member, value.asUInt());
        case As::Flag:
            return store(record, member, uint32_t{value.asBool()});
        case As::Int:
            return store(record, member, value.asInt());
        case As::Real:
            return store(record, member, value.asFloat());
        case As::U8:
        case As::I8:
            return store(record, member, static_cast<uint8_t>(value.asUInt()));
        case As::U16:
            return store(record, member, static_cast<uint16_t>(value.asUInt()));
        case As::Text:
            return put_text(static_cast<char*>(record) + member.offset, member.size, value.asCString());
        case As::Words:
            return;  // no command brings an array of words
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
