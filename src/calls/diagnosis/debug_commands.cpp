/*
 * Answers a numbered debug question with a page of text. run_debug_command copies the client's
 * struct, checks and terminates its arguments, lets fill write the page, and sends the text to the
 * client with the asker's connect_id and mode. If fill returns anything but 0, that result goes
 * back to the caller and no text is sent.
 */
#include "calls/diagnosis/debug_commands.h"

#include <array>
#include <cstdlib>

#include "calls/diagnosis/call_pages.h"
#include "calls/diagnosis/settings_pages.h"
#include "calls/presentation/wireless.h"
#include "common/log.h"
#include "events/service.h"
#include "platform/h323/h323_api.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The arguments only point into run_debug_command's local copy, so a Question must not outlive
// that call.
struct Question {
    uint32_t command;
    std::span<const char* const> arguments;

    // A missing argument and one that doesn't begin with a number both give 0, so the settings
    // command without an argument shows page 0.
    uint32_t number() const {
        return arguments.empty() ? 0 : static_cast<uint32_t>(std::strtoul(arguments[0], nullptr, 10));
    }
};

Result fill(const Question& question, TextPage& page) {
    constexpr uint32_t h323_family = 0, sip_family = 1, media_family = 3;
    constexpr uint32_t list_of_calls = 0x20000, one_call = 0x20001, settings = 0x20002, wireless_presentation = 0x20003;
    constexpr uint32_t media_sessions = 0x30000;
    // Exact commands must come before the families: 0x30000 >> 16 is 3, so media_sessions would
    // otherwise end as media::not_built.
    switch (question.command) {
        case list_of_calls:
            return print_calls(page), 0;
        case one_call:
            return print_call(question.number(), page), 0;
        case settings:
            return print_settings(question.number(), page), 0;
        case wireless_presentation:
            return print_wireless_presentation(question.number(), page), 0;
        case media_sessions:
            return media::print_sessions(page);
        default:
            break;
    }
    if (question.command >> 16 == h323_family)
        return h323::run_debug_command(question.command, question.arguments, page);
    if (question.command >> 16 == sip_family) return sip::print_state(page);
    if (question.command >> 16 == media_family) return media::not_built;
    // 0x20004, for example, gets here: its upper half is 2, and no family has that number.
    LOG_ERROR("Unknow cmd=%u", question.command);
    return CALL_E_ERR_PARAM_ERROR;
}

}  // namespace

Result run_debug_command(uint32_t command, const CALL_S_DEBUG_COMMAND* who_and_what) {
    // Each text ends within its place, whatever the client left there.
    CALL_S_DEBUG_COMMAND given = *who_and_what;
    std::array<const char*, std::size(decltype(given.argv){})> arguments{};
    const auto count = static_cast<size_t>(given.argc);
    // This must come before the loop, which writes one array element for each argument counted.
    if (count > arguments.size()) return CALL_E_ERR_PARAM_ERROR;
    for (size_t i = 0; i < count; ++i) {
        given.argv[i][sizeof(given.argv[i]) - 1] = '\0';
        arguments[i] = given.argv[i];
    }
    TextPage page;
    if (const uint32_t result = fill({command, {arguments.data(), count}}, page)) {
        LOG_ERROR("Debug command return fail, cmd:%u, ret:%u", command, result);
        return result;
    }
    return try_to_tell(events::debug_text, given.connect_id, given.mode, page.text().c_str());
}

}  // namespace zan
