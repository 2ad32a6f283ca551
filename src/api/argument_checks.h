// The functions that applications call first tell them about every wrong argument at once. True: all are fine.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zan {

bool check_zan_call_register(const char* number, const char* name, const char* password);
bool check_zan_call_deregister(const char* number);
bool check_zan_call_start_call(const uint32_t* callid, uint32_t call_type, const char* callee_number);
bool check_zan_call_anonymous_call(const uint32_t* callid, const char* callee_number);

bool check_zan_call_media_startrecord(const char* file_name, uint32_t is_video);

// A failure that the application should hear of, not only its caller.
uint32_t reported(uint32_t result, const char* function = __builtin_FUNCTION());

// A text of `longest` characters at most; an empty one isn't there.
bool is_text(const char* text, size_t longest = 255);

}  // namespace zan
