/*
 * Lets the first reply to a request through and drops later ones, so that nobody is answered
 * twice.
 */
#include "service/requests/request.h"

#include "messages/message_sending.h"

namespace zan {

void Request::reply(uint32_t result, uint32_t out1, uint32_t out2, uint32_t out3, std::span<const std::byte> data) {
    if (answered_) return;
    answered_ = true;
    answer_message(message_, result, {out1, out2, out3}, data);
}

}  // namespace zan
