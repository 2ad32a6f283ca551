/*
 * Logs a failed result under the caller's place and hands its code back; 0 passes without a line.
 * The short form passes its place on, or the log would name this function.
 */
#include "common/result.h"

#include "common/log.h"

namespace zan {

uint32_t logged(Result result, std::source_location place) { return logged("", result, place); }

uint32_t logged(const char* what, Result result, std::source_location place) {
    if (result && log::wanted(log::error))
        log::write(ZAN_LOG_MODULE, log::error, log::plain_name(place.function_name()).c_str(),
                   log::file_name(place.file_name()), static_cast<int>(place.line()), "%s Error=0x%x", what,
                   result.code());
    return result;
}

}  // namespace zan
