// Single switches of the media engine that settings, requests and the signalling change while the service runs.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/media/engine.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/video_policy_tables.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

uint32_t logged(const char* what, uint32_t result) {
    if (result) LOG_ERROR("%s fail, ret:0x%x", what, result);
    return result;
}

}  // namespace

uint32_t CallBasicSetUsePacketMode(uint32_t mode) {
    media::Config main;
    main.video.packet_mode = mode;
    logged("packet mode of the video", MEDIA_Config(&main));
    media::Config presentation;
    presentation.presentation.packet_mode = mode;
    return logged("packet mode of the presentation", MEDIA_Config(&presentation));
}

uint32_t CallBasicSetUseTunl(uint32_t on) {
    SIP_SetUseTunl(on);
    return logged("MEDIA_SetTunl", MEDIA_SetTunl(on));
}

uint32_t CallBasicSetAudioIsToUseRedPt(uint32_t on) { return Mproc_SetAudioIsToUseRedPt(on); }

uint32_t CallBasicSetToUseRedPtSwitch(uint32_t account) {
    const MediaSettings* settings = CallConfigGetMediaCfg(account);
    return settings ? CallBasicSetAudioIsToUseRedPt(settings->net_ate_redundancy_switch) : 1;
}

uint32_t CallBasicSetDelayedPktMode(uint32_t on) {
    return logged("MEDIA_SetDelayedPktMode", MEDIA_SetDelayedPktMode(on)) ? CALL_E_ERR_SIPC_EXECUTE_ERROR : 0;
}

uint32_t CallBasicSetReDecMode(uint32_t on) {
    return logged("MEDIA_SetReDecMode", MEDIA_SetReDecMode(on)) ? CALL_E_ERR_SIPC_EXECUTE_ERROR : 0;
}

uint32_t CallBasicSetH263PlusAuxEncFmt(uint32_t on) {
    return logged("MEDIA_SetH263PlusAuxEncFmt", MEDIA_SetH263PlusAuxEncFmt(on)) ? CALL_E_ERR_SIPC_EXECUTE_ERROR : 0;
}

uint32_t CallBasicSetVideoResizeMode(CALL_S_BASIC_CALL& call, uint32_t mode) {
    return Mproc_SetVideoEncResizeMode(call.ulMediassd, mode);
}

// Their settings reach nothing in the engine.
uint32_t CallBasicSetIFrameMethod(uint32_t) { return 0; }
uint32_t CallBasicSetFluidControl(uint32_t) { return 0; }

uint32_t CallBasicSetH460Type(uint32_t type) { return MEDIA_SetH460Type(type); }

uint32_t CallBasicSetKeepAliveParamOfH460Client(uint32_t call_id, uint32_t media_type, uint32_t direction,
                                                uint32_t time, uint32_t payload_type, const void*) {
    const std::array<uint32_t, 6> parameters{call_id, media_type, direction, time, payload_type, 0};
    return logged("MEDIA_SetClientKeepAlive", MEDIA_SetClientKeepAlive(&parameters));
}

uint32_t CallBasicSetReceiveMultiplexModeOfSendRtpEntry(uint32_t call_id, uint32_t media_type, uint32_t mode,
                                                        uint32_t id) {
    const std::array<uint32_t, 4> parameters{call_id, media_type, mode, id};
    return logged("MEDIA_SetRecvMultiplexMode", MEDIA_SetRecvMultiplexMode(&parameters));
}

uint32_t CallBasicOnSetMultiplexMode(uint32_t call_id) {
    return logged("MEDIA_SetMultiplexMode", MEDIA_SetMultiplexMode(call_id));
}

uint32_t CallBasicGetMultiSliceMode(const CALL_S_BASIC_CALL& call) {
    constexpr uint32_t not_known = 4;
    const RemoteParty& peer = call.stCallRecord;
    const MultisliceRows* rows = CallConfigGetMultiSliceParamTable(call.account);
    if (!rows) return 0;
    for (const CALL_S_CFG_MULTISLICE_ROW& row : *rows) {
        if (static_cast<uint32_t>(row.protocol_type) != call.enProtocol) continue;
        if (peer.product.find(text_of(row.product_id)) == std::string::npos) continue;
        if (!peer.version.empty() && peer.version.find(text_of(row.version_id)) == std::string::npos) continue;
        return row.multi_mode == not_known ? 0 : row.multi_mode;
    }
    return 0;
}

}  // namespace zan
