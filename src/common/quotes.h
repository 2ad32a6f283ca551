// Names that come in quotation marks.
#pragma once

#include <string>
#include <string_view>

namespace zan {

// One enclosing pair goes; a name may have others inside.
inline std::string without_quotes(std::string_view text) {
    if (text.size() >= 2 && text.front() == '"') {
        text.remove_prefix(1);
        if (text.back() == '"') text.remove_suffix(1);
    }
    return std::string(text);
}

}  // namespace zan
