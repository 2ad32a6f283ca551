// What kind of terminal the far end is, from the product text that it sends: some need to be treated their own way.

#include "calls/policy/call_policy.h"

namespace zan {

bool is_video_endpoint_product(std::string_view text) { return text.find("Norlay Video") != text.npos; }

bool is_presenter_product(std::string_view text) {
    return is_video_endpoint_product(text) || text.find("Norlay Tarnel") != text.npos;
}

}  // namespace zan
