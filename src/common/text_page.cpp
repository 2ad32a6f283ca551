#include "common/text_page.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

namespace zan {

void TextPage::print(const char* format, ...) {
    const size_t left = room_ - text_.size(), end = text_.size();
    if (left == 0) return;
    va_list arguments;
    va_start(arguments, format);
    text_.resize(room_);  // the closing NUL has a place of its own
    const int wished = std::vsnprintf(text_.data() + end, left + 1, format, arguments);
    va_end(arguments);
    text_.resize(end + std::min(left, static_cast<size_t>(std::max(wished, 0))));
}

}  // namespace zan
