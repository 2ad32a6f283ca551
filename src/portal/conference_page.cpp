#include "portal/conference_page.h"

#include <algorithm>
#include <pugixml.hpp>

#include "common/xml_text.h"

namespace zan::portal {

std::string ask_for_page(ListServer server, const std::string& user, uint32_t size, uint32_t page) {
    const bool at_portal = server == ListServer::portal;
    pugi::xml_document document;
    pugi::xml_node parameters = document.append_child(at_portal ? "root" : "message");
    if (!at_portal) parameters = parameters.append_child("body").append_child("params");
    parameters.append_child("QueryType").text() = "join";
    parameters.append_child(at_portal ? "strUserId" : "strUserAccount").text() = user.c_str();
    parameters.append_child("pageSize").text() = size;
    parameters.append_child("currentPage").text() = page;

    return xml_text(document);
}

std::optional<PageOfConferences> read_page(ListServer server, std::string_view reply) {
    pugi::xml_document document;
    if (!document.load_buffer(reply.data(), reply.size())) return {};
    const bool from_portal = server == ListServer::portal;
    const pugi::xml_node root = document.child(from_portal ? "root" : "message");
    const pugi::xml_text result =
        from_portal ? root.child("return").text() : root.child("head").child("retcode").text();
    const pugi::xml_node list = from_portal ? root : root.child("body");
    if (!result || result.as_int(1) != 0) return {};

    PageOfConferences page;
    page.total = list.child("count").text().as_uint();
    for ([[maybe_unused]] const pugi::xml_node& conference : list.child("list").children("summary"))
        page.count = std::min(page.count + 1, largest_page);
    if (page.total == 0 || page.count == 0) return {};
    return page;
}

}  // namespace zan::portal
