// A page of text for whoever looks for a fault. What doesn't fit on it is cut off.
#pragma once

#include <string>

namespace zan {

class TextPage {
public:
    explicit TextPage(size_t room = 8191) : room_(room) {}

    [[gnu::format(printf, 2, 3)]] void print(const char* format, ...);
    const std::string& text() const { return text_; }

private:
    std::string text_;
    size_t room_;
};

}  // namespace zan
