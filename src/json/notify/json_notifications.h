// Every event of the call service as a JSON text.
#pragma once

#include <memory>

#include "json/base/json_service.h"
#include "json/notify/event_rows.h"

namespace zan {

class JsonNotifications : public JsonService {
public:
    uint32_t notify_id(uint32_t event) override { return event | 0x18000; }

    void convert(const CallEventEntry& entry, const CallEvent& event);
};

// How the event is shown; null: no text tells of it.
const CallEventEntry* text_row(uint32_t event);

// Null: events are dropped.
void set_notify_instance(std::shared_ptr<JsonNotifications> instance);

}  // namespace zan

// The callback that the service calls for each event.
extern "C" void DispatchCallEvent(uint32_t event, uint32_t param1, uint32_t param2, void* data);
