// Every event of the call service as a JSON text.
#pragma once

#include <memory>

#include "json/base/zan_service.h"
#include "json/notify/event_rows.h"

namespace zan {

class zanCallNotify : public zanService {
public:
    uint32_t GetNotifyId(uint32_t event) override { return event | 0x18000; }

    void convert(const CallEventEntry& entry, const CallEvent& event);
};

// How the event is shown; null: no text tells of it.
const CallEventEntry* text_row(uint32_t event);

// Null: events are dropped.
void SetCallNotifyInstance(std::shared_ptr<zanCallNotify> instance);

}  // namespace zan

// The callback that the service calls for each event.
extern "C" void DispatchCallEvent(uint32_t event, uint32_t param1, uint32_t param2, void* data);
