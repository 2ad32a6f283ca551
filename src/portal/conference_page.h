// The conferences that are booked for a user come in pages, as XML. Two kinds of server know them, in two forms.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zan::portal {

enum class ListServer { portal, conference_agent };

constexpr uint32_t largest_page = 10;

std::string ask_for_page(ListServer server, const std::string& user, uint32_t size, uint32_t page);

struct PageOfConferences {
    uint32_t count = 0;  // in this page
    uint32_t total = 0;
};
// Nothing: the reply is no list, or an empty one.
std::optional<PageOfConferences> read_page(ListServer server, std::string_view reply);

}  // namespace zan::portal
