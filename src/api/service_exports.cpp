// Starting and stopping the service.

#include "api/notification_thread.h"
#include "common/log.h"
#include "events/client_callbacks.h"
#include "events/start_event.h"
#include "service/service_life.h"
#include "zan_call/errors.h"
#include "zan_call/notifications.h"

uint32_t zan_call_set_feature(const CALL_S_FEATURE* feature) {
    if (!feature) return CALL_E_ERR_PARAM_ERROR;
    zan::features() = *feature;
    return 0;
}

// What a callback uses may be gone already. The far ends and the servers still hear of the end.
static void leave_with_the_process() {
    zan::silence_callback();
    zan::set_client_callbacks({});
    zan::stop_service_with_process();
}

uint32_t zan_call_init() {
    zan::resume_notify_callback();
    return zan::start_service(leave_with_the_process);
}

uint32_t zan_call_uninit() {
    // A callback that stops the service would wait for itself.
    if (zan::on_notification_thread() || zan::on_thread_of_service()) {
        LOG_ERROR("zan_call_uninit was called by a callback");
        return CALL_E_ERR_OPERATION_ERROR;
    }
    zan::stop_service();
    zan::forget_start_result();  // first: another thread may start it again while the callback has its last events
    zan::end_notify_callback(true);
    return 0;
}
