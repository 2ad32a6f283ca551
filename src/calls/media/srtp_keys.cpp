// The keys that encrypt a call's media: taken from the signalling, and renewed when the far end renews its own.

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/negotiation.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallBasicOnCryptoUpdated(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t direction, uint32_t word,
                                  const media::CryptoRecord* crypto) {
    if (!crypto) {
        LOG_ERROR("no key for call 0x%x", call.ulCallID);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (const uint32_t result = MEDIA_SetCryptoInfo(call.ulMediassd, media_type, direction, word, crypto))
        LOG_ERROR("MEDIA_SetCryptoInfo FAIL: 0x%x", result);
    if (media_type == media::audio && crypto->enCryptoType == media::srtp) call.media.audio_key = *crypto;
    return 0;
}

uint32_t CallBasicUpdateLocalSrtpKey(CALL_S_BASIC_CALL& call) {
    if (call.enPendingReqType != pending_none) {
        LOG_WARNING("Request Doing(ReqType=%u) Error!", call.enPendingReqType);
        return 1;
    }
    const CALL_S_CAP_CONTROL with_new_key{.bSetVideo = call.is_video(), .bUpdateSrtp = 1, .bVideoAdded = 0};
    uint32_t result = CallBasicSetLocalCaps(call, &with_new_key);
    if (result == 0) result = PA_CallModify(call.ulConnectionId, call.enProtocol, 0);
    if (result) LOG_ERROR("PA_CallModify Call Failed Error=0x%x!", result);
    call.media.key_update_running = result == 0;
    return result;
}

}  // namespace zan
