// Takes a client's command texts apart and runs them.
#pragma once

#include "json/notify/json_notifications.h"

namespace zan {

struct JsonCmdEntry;

constexpr uint32_t highest_command = 332;

// Null: there is no such command, or nothing answers it.
const JsonCmdEntry* find_command(uint32_t number);

class JsonCommands : public JsonNotifications, public std::enable_shared_from_this<JsonCommands> {
public:
    // Never throws: whatever a text holds, the next one is handled.
    void handle_message(const char* text) override;
};

}  // namespace zan
