// Takes a client's command texts apart and runs them.
#pragma once

#include "json/notify/zan_call_notify.h"

namespace zan {

class zanCallCmd : public zanCallNotify, public std::enable_shared_from_this<zanCallCmd> {
public:
    // Never throws: whatever a text holds, the next one is handled.
    void HandleMsg(const char* text) override;
};

}  // namespace zan
