// What callers want of the pictures: abilities, camera, key frames, figures.

#include "platform/media/engine.h"

namespace zan {

using namespace media;

namespace {

template <class T>
void take(std::optional<T>& kept, const std::optional<T>& given) {
    if (given) kept = given;
}

// Does something to the pictures of one call.
template <class Do>
uint32_t with_pictures(uint32_t session, uint32_t media_type, Do what) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    if (media_type != main_video && media_type != presentation) return bad_parameter;
    const auto& pictures = found->media[media_type].pictures;
    if (!pictures) return no_channel;
    what(*pictures);
    return done;
}

}  // namespace

uint32_t MEDIA_GetVideoCaps(VideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    const Access access;
    *abilities = {};
    if (!access.engine) return done;
    abilities->cameras = access.engine->camera.devices();
    for (const PictureCodec* codec : picture_codecs()) abilities->codecs.push_back({codec->name, 0, 0});
    return done;
}

uint32_t MEDIA_SetVideoCaps(const VideoCaps* caps) {
    if (!caps) return bad_parameter;
    Access access;
    VideoCaps& kept = access.settings.video_caps[caps->session];
    take(kept.camera, caps->camera);
    take(kept.capture_file, caps->capture_file);
    take(kept.capture_rotation, caps->capture_rotation);
    take(kept.orientation, caps->orientation);
    take(kept.local_window, caps->local_window);
    take(kept.remote_window, caps->remote_window);
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

uint32_t MEDIA_SetVideoMute(uint32_t on) {
    Access access;
    access.settings.video_muted = on != 0;
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

uint32_t MEDIA_GetSecondVideoCaps(SecondVideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    *abilities = {};
    return done;
}

uint32_t MEDIA_GetSessVideoStatistic(uint32_t session, uint32_t media_type, VideoStatistic* statistic) {
    if (!statistic) return bad_parameter;
    *statistic = {};
    return with_pictures(session, media_type, [&](const CallPictures& pictures) { pictures.describe(*statistic); });
}

uint32_t MEDIA_SendIdr(uint32_t session, uint32_t media_type) {
    return with_pictures(session, media_type, [](CallPictures& pictures) { pictures.send_key_frame(); });
}

uint32_t MEDIA_FreezeDecoder(uint32_t session, uint32_t on) {
    return with_pictures(session, main_video, [on](CallPictures& pictures) { pictures.freeze(on != 0); });
}

uint32_t MEDIA_GetSessSvcVideoStatistic(uint32_t, SvcVideoStatistic*) { return not_built; }
uint32_t MEDIA_VideoControl(const VideoControl*) { return not_built; }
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
