// A client registers its callback, and says which events it wants.

#include <thread>

#include "api/notification_thread.h"
#include "common/log.h"
#include "events/client_callbacks.h"
#include "events/client_names.h"
#include "messages/call_message.h"
#include "service/client_work.h"
#include "zan_call/notifications.h"

using namespace zan;

uint32_t zan_call_register_process_notifiy(CALL_FN_PROCESS_NOTIFY callback) {
    const uint32_t result = set_notify_callback(callback, SecondCallback::keeps_the_first);
    if (result == 0) set_client_name(client_name().c_str(), true, true);
    return result;
}

uint32_t zan_call_register_process_notifiy_ex(CALL_FN_PROCESS_NOTIFY callback) {
    return set_notify_callback(callback, SecondCallback::replaces_the_first);
}

uint32_t zan_call_deregister_process_notifiy_ex() {
    end_notify_callback();
    return 0;
}

void zan_call_set_client_name(const char* name) {
    if (name && !choose_client_name(name)) LOG_ERROR("client name already set: %s", client_name().c_str());
}

uint32_t zan_call_set_notify_client_name(const char* name, uint32_t is_target, uint32_t is_add) {
    // The service may still be starting.
    uint32_t result = run<set_client_name>(name, is_target, is_add);
    for (int retries = 99; name && result != 0 && retries > 0; --retries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        result = run<set_client_name>(name, is_target, is_add);
    }
    return result;
}

void* zan_call_get_notifiy_msg_by_msgbody(void* data) {
    return data ? static_cast<std::byte*>(data) - bytes_before_body : nullptr;
}

uint32_t zan_call_register_call_event_proc(const CALL_S_CALL_EVENT_PROC* procs) {
    if (!procs) {
        LOG_ERROR("Invalid param, callback_process_notify NULL !");
        return 1;
    }
    set_client_callbacks(*procs);
    return 0;
}
