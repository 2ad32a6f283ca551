// An XML document as it is sent: in one line.
#pragma once

#include <string>
#include <string_view>

namespace pugi {
class xml_document;
}

namespace zan {

// `declaration`: what the receiver wants to read first.
std::string xml_text(const pugi::xml_document& document, std::string_view declaration = {});

}  // namespace zan
