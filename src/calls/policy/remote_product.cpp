// What kind of terminal the far end is, from the product text that it sends: some need to be treated their own way.

#include <algorithm>

#include "calls/policy/call_policy.h"

namespace zan {

namespace {

bool has_any(std::string_view text, const std::vector<std::string>& names) {
    return std::ranges::any_of(names, [&](const std::string& name) { return text.find(name) != text.npos; });
}

ProductFamily family;

}  // namespace

ProductFamily& product_family() { return family; }

RemoteProduct remote_product(std::string_view text) {
    const ProductFamily& own = product_family();
    if (text.empty()) return own_product;
    if (text.find(own.terminal) != text.npos) return own_product_terminal;
    if (has_any(text, own.room_systems)) return own_product_room;
    if (is_presenter_product(text) || has_any(text, own.others)) return own_product;

    struct Vendor {
        std::string_view name;
        RemoteProduct product;
    };
    static constexpr Vendor vendors[] = {{"LifeSize", lifesize}, {"Tandberg", tandberg},        {"Polycom", polycom},
                                         {"HDX 4000", polycom},  {"RADVision", radvision},      {"Codian", codian},
                                         {"Vidyo", vidyo},       {"LG Executive", lg_executive}};
    for (const Vendor& vendor : vendors) {
        if (text.find(vendor.name) == text.npos) continue;
        // This one is a conference server.
        if (vendor.product == lifesize && text.find("Media Server") != text.npos) return other_product;
        return vendor.product;
    }
    return other_product;
}

bool is_presenter_product(std::string_view text) {
    return has_any(text, product_family().video_endpoints) || has_any(text, product_family().presenters);
}

bool is_video_endpoint_product(std::string_view text) { return has_any(text, product_family().video_endpoints); }

}  // namespace zan
