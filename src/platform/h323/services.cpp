// What an H.323 stack may use of this service.

#include <codecvt>
#include <locale>
#include <string>
#include <vector>

#include "common/text.h"
#include "common/text_page.h"
#include "platform/call_thread/call_thread.h"
#include "platform/crypto/http_digest.h"
#include "platform/h323/h323_api.h"
#include "platform/h323/listeners.h"
#include "platform/h323/stack.h"
#include "platform/sip/sip_api.h"

namespace zan::h323 {

namespace {

constexpr uint32_t longest_message = 61440;
// A length that fits is below `size`, so all ones can't be mistaken for one.
constexpr uint32_t no_length = UINT32_MAX;

TextPage* debug_page = nullptr;  // while a command runs

void take_debug_text(const char* text) {
    if (debug_page && text) debug_page->print("%s", text);
}

// From any thread.
Result post_to_self(const void* message, uint32_t size) {
    if (!message || size == 0 || size > longest_message) return 1;
    const auto* bytes = static_cast<const std::byte*>(message);
    // The bytes are copied into the posted function, which owns them: the caller's buffer may be
    // gone once this returns. The 0 below says that the message is queued, not that the stack has
    // handled it.
    call_thread::post([copy = std::vector(bytes, bytes + size)] {
        // It may have stopped meanwhile.
        if (stack.is_loaded) logged(stack.H323C_SelfMsgHandler(copy.data(), static_cast<uint32_t>(copy.size())));
    });
    return 0;
}

// Empty: it can't be converted.
using Converter = std::wstring_convert<std::codecvt_utf8_utf16<char16_t>, char16_t>;
Converter converter() { return Converter(std::string(), std::u16string()); }

uint32_t to_utf8(const char16_t* text, uint32_t length, char* out, uint32_t size) {
    if (!text || !out || size == 0) return no_length;
    // `length` is the most that is read, and a NUL before it ends the text early. Of "ab", a NUL
    // and "c" with length 4, "ab" is converted and 2 is answered. Without a NUL the whole text
    // stays.
    std::u16string_view given(text, length);
    given = given.substr(0, given.find(u'\0'));
    const std::string converted = converter().to_bytes(given.data(), given.data() + given.size());
    // Either both texts are empty or neither is; otherwise the conversion failed. An empty text is
    // valid and answers 0.
    if (converted.empty() != given.empty() || !copy_text(out, size, converted)) return no_length;
    return static_cast<uint32_t>(converted.size());
}

uint32_t to_utf16(const char* text, char16_t* out, uint32_t size) {
    if (!text || !out || size == 0) return no_length;
    const std::u16string converted = converter().from_bytes(text);
    // Four units need a `size` of 5, as the NUL is copied along; with 4 the text is refused, not
    // cut.
    if (converted.empty() != (*text == '\0') || converted.size() >= size) return no_length;
    std::copy_n(converted.c_str(), converted.size() + 1, out);
    return static_cast<uint32_t>(converted.size());
}

}  // namespace

Result run_debug_command(uint32_t command, std::span<const char* const> arguments, TextPage& page) {
    // take_debug_text gets no page as an argument and finds it here. The page is only lent: text
    // that comes after the command is dropped.
    debug_page = &page;
    const Result result =
        stack.H323C_ExecDebugCommand(command, static_cast<uint32_t>(arguments.size()), arguments.data());
    debug_page = nullptr;
    return result;
}

void give_services(StackEvents& events) {
    events.digest_ha1 = digest_ha1;
    events.digest_response = digest_response;
    events.post_to_self = post_to_self;
    events.to_utf8 = to_utf8;
    events.to_utf16 = to_utf16;
    events.random = sip::random_number;
    events.debug_text = take_debug_text;
}

}  // namespace zan::h323
