#include "platform/sip/messages/colleague_list.h"

#include <pugixml.hpp>

#include "common/xml_text.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

Headers headers_of_list(std::string_view numbers) {
    Headers headers{{"Supported", "eventlist"}, {"Accept", "multipart/related, application/rlmi+xml"}};
    if (!numbers.empty())
        headers.add("Require", "recipient-list-subscribe").add("Content-Disposition", "recipient-list");
    return headers;
}

Body body_of_list(const Line& line, std::string_view numbers) {
    if (numbers.empty()) return {};
    pugi::xml_document document;
    pugi::xml_node lists = document.append_child("resource-lists");
    lists.append_attribute("xmlns") = "urn:ietf:params:xml:ns:resource-lists";
    pugi::xml_node list = lists.append_child("list");
    while (!numbers.empty()) {
        const std::string uri = uri_of_number(line.id, trimmed(cut(numbers, ',')));
        if (!uri.empty()) list.append_child("entry").append_attribute("uri") = uri.c_str();
    }
    return {"application/resource-lists+xml", xml_text(document, "<?xml version=\"1.0\"?>")};
}

}  // namespace zan::sip
