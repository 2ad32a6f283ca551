#include "json/notify/json_notifications.h"

#include <algorithm>
#include <mutex>

#include "api/notification_thread.h"
#include "common/text.h"
#include "messages/message_names.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

std::mutex instance_lock;
std::shared_ptr<JsonNotifications> current_instance;

const auto event_converters = [] {
    std::array<const CallEventEntry*, CALL_E_MSG_BEGIN> table{};
    for (const auto& rows : {call_event_rows, login_event_rows, account_event_rows, conference_event_rows})
        for (const CallEventEntry& row : rows) table[row.event] = &row;
    return table;
}();

bool covers(std::span<const std::byte> data, std::span<const Member> members) {
    return !data.empty() && std::ranges::all_of(members, [&](const Member& member) {
        return member.offset + member.size <= data.size();
    });
}

Json::Value text_in(std::span<const std::byte> data) {
    const std::string_view text = text_of(reinterpret_cast<const char*>(data.data()), data.size());
    return {text.data(), text.data() + text.size()};
}

}  // namespace

const CallEventEntry* text_row(uint32_t event) {
    return event < event_converters.size() ? event_converters[event] : nullptr;
}

void set_notify_instance(std::shared_ptr<JsonNotifications> instance) {
    std::lock_guard guard(instance_lock);
    current_instance = std::move(instance);
}

void JsonNotifications::convert(const CallEventEntry& entry, const CallEvent& event) {
    if (entry.before) entry.before(event);
    Json::Value param;
    for (const FromParameter& parameter : entry.parameters)
        if (parameter.key) param[parameter.key] = event.*parameter.value;
    if (covers(event.data, entry.record)) write_members(param, entry.record, event.data.data());
    if (entry.text) param[entry.text] = text_in(event.data);
    if (entry.add) entry.add(param, event);

    Json::Value text(Json::objectValue);
    text["description"] = entry.description ? entry.description : CALLMPROC_MSG_GetString(event.id);
    text["notify"] = notify_id(event.id);
    if (entry.key) text[entry.key] = std::move(param);
    push_to_out_queue(text);
}

}  // namespace zan

void DispatchCallEvent(uint32_t event, uint32_t param1, uint32_t param2, void* data) {
    using namespace zan;
    const CallEventEntry* row = text_row(event);
    if (!row) return;
    std::shared_ptr<JsonNotifications> instance;
    {
        std::lock_guard guard(instance_lock);
        instance = current_instance;
    }
    const std::span bytes(static_cast<const std::byte*>(data), event_data_length());
    // Converting may ask the call service and wait for it, so no lock is held.
    if (instance) instance->convert(*row, {event, param1, param2, bytes});
}
