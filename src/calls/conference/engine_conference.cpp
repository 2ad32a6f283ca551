#include "calls/conference/engine_conference.h"

#include "common/during_run.h"
#include "common/log.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

DuringRun<bool> vantor_mode;  // of the whole media engine

}  // namespace

Result start_vantor_mode(const Call& call, uint32_t flag) {
    if (*vantor_mode) {
        LOG_WARNING("vantor conf already started!");
        return 0;
    }
    if (const uint32_t result = media::start_vantor_mode(flag ? 1 : 2)) {
        LOG_ERROR("MEDIA_StartVantorConf fail, ret:%u", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    LOG_INFO("StartVantorConf, callid:0x%x", call.id);
    *vantor_mode = true;
    return 0;
}

void end_vantor_mode(const Call& call) {
    if (!*vantor_mode) return;
    if (const uint32_t result = media::end_vantor_mode()) LOG_ERROR("MEDIA_EndVantorConf fail, ret:%u", result);
    *vantor_mode = false;
    LOG_INFO("EndVantorConf, callid:0x%x", call.id);
}

}  // namespace zan
