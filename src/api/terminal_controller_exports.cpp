// The terminal controller of a room system: none can be connected.

#include "common/log.h"
#include "service/client_work.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

using namespace zan;

uint32_t zan_call_connect_tc() { return not_built(); }
uint32_t zan_call_disconnect_tc() { return not_built(); }
uint32_t zan_call_get_tc_log() { return not_built(); }

uint32_t zan_call_media_startTcplay(uint32_t, uint32_t* play_handle) {
    // The handle is only tested and never written, so the client's variable keeps its old value.
    if (play_handle) return not_built();
    LOG_ERROR("Invalid param, plPlayHandle NULL !");
    return CALL_E_ERR_PARAM_ERROR;
}

uint32_t zan_call_get_tc_ipaddr(CALL_S_TC_ADDRESS* address) {
    if (address) return not_built();
    LOG_ERROR("Invalid param, pInetAddr NULL !");
    // Another code than for a missing play handle above: clients get the message error here and
    // the parameter error there.
    return CALL_E_ERR_MESSAGE_ERROR;
}
