// Stands in for the service: keeps what clients send to module "call", and answers what waits.
#pragma once

#include <mutex>
#include <vector>

#include "messages/message_sending.h"

namespace zan::test {

struct Sent {
    uint32_t id;
    bool waits;
    uint32_t p1, p2, p3;
    std::vector<std::byte> data;
};

class CallRecorder {
public:
    CallRecorder() {
        messaging::open(call_module, [this](CallMessage message) {
            const CallMessage request(std::move(message));
            const auto body = request.body();
            std::lock_guard lock(guard_);
            sent.push_back(
                {request.id(), request.waits(), request.p1(), request.p2(), request.p3(), {body.begin(), body.end()}});
            if (answers) answer_message(request, result, values, data);
            return true;
        });
    }
    ~CallRecorder() { messaging::close(call_module); }

    std::vector<Sent> sent;
    bool answers = true;
    uint32_t result = 0;
    Parameters values;
    std::span<const std::byte> data;

private:
    std::mutex guard_;  // clients send from several threads
};

}  // namespace zan::test
