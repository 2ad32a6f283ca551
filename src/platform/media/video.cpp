// Video isn't built yet: nothing is reported, and what would need a picture answers so.

#include "platform/media/kept_settings.h"
#include "platform/media/media_api.h"

namespace zan {

using namespace media;

uint32_t MEDIA_GetVideoCaps(VideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    *abilities = {};
    return done;
}
uint32_t MEDIA_GetSecondVideoCaps(SecondVideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    *abilities = {};
    return done;
}

uint32_t MEDIA_GetSessVideoStatistic(uint32_t, uint32_t, VideoStatistic*) { return not_built; }
uint32_t MEDIA_GetSessSvcVideoStatistic(uint32_t, SvcVideoStatistic*) { return not_built; }
uint32_t MEDIA_VideoControl(const VideoControl*) { return not_built; }
uint32_t MEDIA_SendIdr(uint32_t, uint32_t) { return not_built; }
uint32_t MEDIA_FreezeDecoder(uint32_t, uint32_t) { return not_built; }
uint32_t MEDIA_SendFlowCtrlReq(uint32_t, uint32_t, uint32_t) { return not_built; }
uint32_t MEDIA_StartAntiLossCaps(uint32_t, uint32_t, uint32_t, uint32_t) { return not_built; }
uint32_t MEDIA_SetAllDecParams(uint32_t, const void*, uint32_t) { return not_built; }
uint32_t MEDIA_SetMultiplexMode(uint32_t) { return not_built; }
uint32_t MEDIA_DoAudioCallBack(uint32_t, uint32_t, const std::vector<uint8_t>&) { return not_built; }
uint32_t MEDIA_DoVideoCallBack(uint32_t, uint32_t, const std::vector<uint8_t>&) { return not_built; }
uint32_t MEDIA_DoSecondVideoCallBack(uint32_t, uint32_t, const std::vector<uint8_t>&) { return not_built; }

// How the pictures of several calls share a screen: without pictures there is nothing to arrange.
uint32_t MEDIA_StartVantorConf(uint32_t) { return done; }
uint32_t MEDIA_EndVantorConf() { return done; }

uint32_t MEDIA_GetTCIpAddr(TerminalAddress*) { return no_terminal; }
uint32_t MEDIA_GetTCLog() { return no_terminal; }

// Only terminals of a mobile kind switch between modes of sound.
uint32_t MEDIA_GetAudioMode(uint32_t* mode) {
    if (!mode) return bad_parameter;
    *mode = 0;
    return done;
}

}  // namespace zan
