/*
 * Writes a document behind the caller's declaration, unindented; pugixml's default declaration is
 * switched off, lest there be two.
 */
#include "common/xml_text.h"

#include <pugixml.hpp>

#include <sstream>

namespace zan {

std::string xml_text(const pugi::xml_document& document, std::string_view declaration) {
    std::ostringstream text;
    text << declaration;
    document.save(text, "", pugi::format_raw | pugi::format_no_declaration);
    return text.str();
}

}  // namespace zan
