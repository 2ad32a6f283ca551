#include "messages/call_message.h"

#include <algorithm>

namespace zan {

CallMessage::CallMessage(uint32_t id, Parameters parameters, std::span<const std::byte> body, uint32_t result) {
    if (body.size() > longest_body) return;
    message_ = messaging::Message(sizeof(CallHeader) + body.size(), sizeof(CallHeader));
    header() = {.id = id,
                .reserved = {},
                .result = result,
                .values = {{1, 4, parameters.p1}, {2, 4, parameters.p2}, {3, 4, parameters.p3}},
                .body_tag = 4,
                .body_size = static_cast<uint32_t>(body.size())};
    std::ranges::copy(body, this->body().begin());
}

}  // namespace zan
