#include <utility>

#include "platform/sip/sip_api.h"
#include "presentation/far_end.h"

namespace zan {

namespace test {

namespace {

std::string all;
bool refuses_to_open = false, refuses_to_ask = false;

Result hear(const std::string& wish, bool is_refused = false) {
    all += (all.empty() ? "" : "; ") + wish;
    return is_refused ? uint32_t{sip::wrong_state} : 0;
}

}  // namespace

std::string wanted() { return std::exchange(all, {}); }
void cannot_open(bool refuses) { refuses_to_open = refuses; }
void cannot_ask(bool refuses) { refuses_to_ask = refuses; }

}  // namespace test

namespace sip {

using test::hear;

Result request_presentation_token(uint32_t) { return hear("asks", test::refuses_to_ask); }
Result release_presentation_token(uint32_t) { return hear("gives back"); }
Result answer_presentation_request(uint32_t, bool granted) { return hear(granted ? "grants" : "refuses"); }
Result open_presentation_channel(uint32_t, uint32_t bandwidth) {
    return hear("opens " + std::to_string(bandwidth), test::refuses_to_open);
}
Result close_presentation_channel(uint32_t) { return hear("closes"); }

}  // namespace sip

}  // namespace zan
