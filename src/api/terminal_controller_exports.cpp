// The terminal controller of a room system: none can be connected.

#include "service/client_work.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

using namespace zan;

uint32_t zan_call_connect_tc() { return not_built(); }
uint32_t zan_call_disconnect_tc() { return not_built(); }
uint32_t zan_call_get_tc_log() { return not_built(); }

uint32_t zan_call_media_startTcplay(uint32_t, uint32_t* play_handle) {
    return play_handle ? not_built() : refuse_missing_argument(__func__);
}

uint32_t zan_call_get_tc_ipaddr(CALL_S_TC_ADDRESS* address) {
    return address ? not_built() : uint32_t{CALL_E_ERR_MESSAGE_ERROR};
}
