// What a result code means, in words.

#include <array>
#include <cstdio>
#include <utility>

#include "platform/media/media_api.h"
#include "zan_call/config.h"

namespace {

using Texts = std::array<const char*, 256>;

constexpr Texts platform_texts = [] {
    Texts texts{};
#define ZAN_CALL_ERROR(code, text) texts[(code) & 0xFF] = text;
#include "api/platform_errors.def"
#undef ZAN_CALL_ERROR
    return texts;
}();

constexpr Texts call_texts = [] {
    Texts texts{};
#define ZAN_CALL_ERROR(code, name, text) texts[(code) & 0xFF] = text;
#include "zan_call/detail/errors.def"
#undef ZAN_CALL_ERROR
    return texts;
}();

constexpr Texts sip_texts = [] {
    Texts texts{};
#define ZAN_CALL_ERROR(code, text) texts[(code) & 0xFF] = text;
#include "api/sip_errors.def"
#undef ZAN_CALL_ERROR
    return texts;
}();

constexpr Texts media_texts = [] {
    using namespace zan::media;
    Texts texts{};
    constexpr std::pair<Error, const char*> known[] = {
        {bad_parameter, "MEDIA-invalid parameter"},
        {not_started, "MEDIA-the engine is not started"},
        {no_session, "MEDIA-the call has no media"},
        {no_port, "MEDIA-all ports of the range are in use"},
        {no_channel, "MEDIA-the call has no such stream"},
        {no_codec, "MEDIA-there is no codec for it"},
        {no_key, "MEDIA-the keys of the encryption are missing"},
        {no_device, "MEDIA-there is no such device"},
        {no_file, "MEDIA-the file can't be read or written"},
        {no_playback, "MEDIA-no such file is played"},
        {not_built, "MEDIA-not supported"},
        {already_running, "MEDIA-it is running already"},
        {no_recording, "MEDIA-nothing is recorded"},
        {incomplete_recording, "MEDIA-a part of the recording is missing: is the disk full?"},
    };
    for (const auto& [code, text] : known) texts[code & 0xFF] = text;
    return texts;
}();

struct Section {
    const char* name;
    const Texts* texts;
};

Section section_of(uint32_t code) {
    if (code >> 24 == 0x80) return {"MOSK", &platform_texts};
    if (code >> 24 == 0x08 && (code >> 8 & 0xF) == 1) return {"call service", &call_texts};
    if (code >> 24 == 0x08 && (code >> 8 & 0xF) == 3) return {"SIPC", &sip_texts};
    if (code >> 8 == zan::media::bad_parameter >> 8) return {"MEDIA", &media_texts};
    return {"any", nullptr};
}

}  // namespace

const char* zan_call_get_err_description(uint32_t code) {
    if (code == 0) return "no error";
    const Section section = section_of(code);
    if (!section.texts) return "the error number is not in any valid error section";
    if (const char* text = (*section.texts)[code & 0xFF]) return text;
    thread_local char outside[100];
    std::snprintf(outside, sizeof outside, "the error number is not in valid %s error section", section.name);
    return outside;
}
