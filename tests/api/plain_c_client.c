/* Clients are written in plain C, too: this one must compile without a warning. */
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/frame_queue.h"
#include "zan_call/json_service.h"
#include "zan_call/media.h"
#include "zan_call/notifications.h"
#include "zan_call/video.h"

static void on_event(uint32_t event, uint32_t call, uint32_t second, void* data) {
    (void)second;
    /* The event is tested first, because data is read as a CALL_S_CALL_INFO only for an incoming
       call. */
    if (event == CALL_E_EVT_CALL_INCOMING && ((CALL_S_CALL_INFO*)data)->stCallStateInfo.enCallType == 0)
        zan_call_accept_call(call, 0);
}

uint32_t call_somebody(const char* number) {
    uint32_t call = 0;
    const struct CALL_S_CFG_SERVER server = {"127.0.0.1", 5060};
    /* The callback is registered before zan_call_init, so that events of the start already find
       it. */
    zan_call_register_process_notifiy(on_event);
    if (zan_call_init() != CALL_E_ERR_SUCCESS) return CALL_D_INVALID_ID;
    zan_call_set_cfg(CALL_D_CFG_SERVER_REG_PRIMARY, &server);
    /* The caller gets one value to test: the id of the call, or CALL_D_INVALID_ID when the start
       or the call itself failed. */
    return zan_call_start_call(&call, CALL_E_CALL_TYPE_AUDIO, number) == 0 ? call : CALL_D_INVALID_ID;
}
