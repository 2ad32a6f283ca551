#include "json/notify/json_notifications.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "api/notification_thread.h"
#include "messages/message_names.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

std::mutex instance_lock;
std::shared_ptr<JsonNotifications> current_instance;

const auto event_converters = [] {
    std::array<const CallEventEntry*, CALL_E_MSG_BEGIN> table{};
    for (const auto& rows :
         {call_event_rows, login_event_rows, account_event_rows, media_event_rows, service_event_rows,
          linkage_event_rows, contact_event_rows, notice_event_rows, video_event_rows, conference_event_rows})
        for (const CallEventEntry& row : rows) table[row.event] = &row;
    return table;
}();

bool covers(std::span<const std::byte> data, std::span<const Member> members) {
    return !data.empty() && std::ranges::all_of(members, [&](const Member& member) {
        return member.offset + member.size <= data.size();
    });
}

Json::Value shown(const FromParameter& parameter, const CallEvent& event) {
    const uint32_t value = event.*parameter.value;
    return parameter.is_signed ? Json::Value(static_cast<int32_t>(value)) : Json::Value(value);
}

// No more than there are, whatever number the record gives.
void add_list(Json::Value& param, std::span<const std::byte> data, const RecordList& list) {
    const size_t room = data.size() < list.begin ? 0 : (data.size() - list.begin) / list.size;
    size_t count = std::min(room, list.most);
    if (list.count_key) {
        uint32_t given = 0;
        if (count > 0) std::memcpy(&given, data.data() + list.count_at, sizeof given);
        count = std::min<size_t>(count, given);
        param[list.count_key] = static_cast<uint32_t>(count);
    }
    Json::Value& shown = param[list.key];
    for (size_t i = 0; i < count; ++i) {
        const size_t at = list.begin + i * list.size;
        Json::Value& record = shown.append(Json::Value());
        if (list.members.empty()) {
            uint32_t number = 0;
            std::memcpy(&number, data.data() + at, sizeof number);
            record = number;
        }
        write_members(record, list.members, data.data() + at);
    }
}

}  // namespace

Json::Value text_in(std::span<const std::byte> data) {
    const auto* const text = reinterpret_cast<const char*>(data.data());
    return {text, std::find(text, text + data.size(), '\0')};
}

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
        if (parameter.key) param[parameter.key] = shown(parameter, event);
    if (covers(event.data, entry.record)) write_members(param, entry.record, event.data.data());
    if (entry.text) param[entry.text] = text_in(event.data);
    if (entry.list.key) add_list(param, event.data, entry.list);
    if (entry.add) entry.add(param, event);

    Json::Value text(Json::objectValue);
    text["description"] = entry.description ? entry.description : CALLMPROC_MSG_GetString(event.id);
    text["notify"] = notify_id(event.id);
    if (entry.key) text[entry.key] = std::move(param);
    push_event(text);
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
