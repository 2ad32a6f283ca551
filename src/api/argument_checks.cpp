#include "api/argument_checks.h"

#include <cstring>
#include <string_view>

#include "common/log.h"
#include "zan_call/config.h"

namespace zan {

namespace {

constexpr size_t longest_text = 255;

struct Check {
    const char* function;
    bool passed = true;

    void fail(const char* parameter, const char* why) {
        LOG_ERROR("%s: %s %s", function, parameter, why);
        passed = false;
    }
    void given(const char* parameter, const void* pointer) {
        if (!pointer) fail(parameter, "is NULL");
    }
    void may_be_empty(const char* parameter, const char* text) {
        given(parameter, text);
        if (text && strnlen(text, longest_text + 1) > longest_text) fail(parameter, "is longer than 255");
    }
    void text(const char* parameter, const char* text) {
        may_be_empty(parameter, text);
        if (text && !*text) fail(parameter, "is empty");
    }
};

}  // namespace

uint32_t reported(uint32_t result, const char* function) {
    if (result != 0) LOG_ERROR("%s failed: 0x%x, %s", function, result, zan_call_get_err_description(result));
    return result;
}

bool is_text(const char* text, size_t longest) { return text && *text && strnlen(text, longest + 1) <= longest; }

bool check_zan_call_register(const char* number, const char* name, const char* password) {
    Check check{"zan_call_register"};
    check.text("number", number);
    check.text("name", name);
    check.may_be_empty("password", password);
    return check.passed;
}

bool check_zan_call_deregister(const char* number) {
    Check check{"zan_call_deregister"};
    check.text("number", number);
    return check.passed;
}

bool check_zan_call_start_call(const uint32_t* callid, uint32_t call_type, const char* callee_number) {
    Check check{"zan_call_start_call"};
    check.given("callid", callid);
    if (call_type > 1) check.fail("call_type", "is greater than 1");
    check.text("callee_number", callee_number);
    return check.passed;
}

bool check_zan_call_anonymous_call(const uint32_t* callid, const char* callee_number) {
    Check check{"zan_call_anonymous_call"};
    check.given("callid", callid);
    check.text("callee_number", callee_number);
    return check.passed;
}

bool check_zan_call_media_startrecord(const char* file_name, uint32_t is_video) {
    const std::string_view name(file_name);
    const size_t dot = name.rfind('.');
    const std::string_view extension = dot == name.npos ? "" : name.substr(dot);
    const bool fits =
        is_video ? extension == ".avi" : extension == ".wav" || extension == ".mp3" || extension == ".amr";
    if (!fits)
        LOG_ERROR("%s file extension is wrong : %s ! must be %s", is_video ? "video" : "audio", file_name,
                  is_video ? ".avi" : ".mp3 or .wav or .amr");
    return fits;
}

}  // namespace zan
