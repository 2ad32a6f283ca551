// Video isn't built yet: nothing is reported, and what would need a picture answers so.

#include "platform/media/kept_settings.h"
#include "platform/media/media_api.h"

namespace zan::media {

uint32_t get_video_capabilities(VideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    *abilities = {};
    return done;
}
uint32_t get_second_video_capabilities(SecondVideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    *abilities = {};
    return done;
}

uint32_t get_video_statistic(uint32_t, uint32_t, VideoStatistic*) { return not_built; }
uint32_t get_svc_video_statistic(uint32_t, SvcVideoStatistic*) { return not_built; }
uint32_t start_video_preview(VideoPreview*) { return not_built; }
uint32_t end_video_preview(uint32_t) { return not_built; }
uint32_t control_video(const VideoControl*) { return not_built; }
uint32_t send_key_frame(uint32_t, uint32_t) { return not_built; }
uint32_t freeze_decoder(uint32_t, uint32_t) { return not_built; }
uint32_t send_flow_control_request(uint32_t, uint32_t, uint32_t) { return not_built; }
uint32_t tell_flow_control(uint32_t, uint32_t, uint32_t) { return not_built; }
uint32_t start_anti_loss(uint32_t, uint32_t, uint32_t, uint32_t) { return not_built; }
uint32_t set_decoder_parameters(uint32_t, const void*, uint32_t) { return not_built; }
uint32_t set_multiplex_mode(uint32_t) { return not_built; }
uint32_t run_audio_callback(uint32_t, uint32_t, const std::vector<uint8_t>&) { return not_built; }
uint32_t run_video_callback(uint32_t, uint32_t, const std::vector<uint8_t>&) { return not_built; }
uint32_t run_second_video_callback(uint32_t, uint32_t, const std::vector<uint8_t>&) { return not_built; }

// How the pictures of several calls share a screen: without pictures there is nothing to arrange.
uint32_t start_vantor_mode(uint32_t) { return done; }
uint32_t end_vantor_mode() { return done; }

uint32_t get_terminal_address(TerminalAddress*) { return no_terminal; }
uint32_t get_terminal_log() { return no_terminal; }

// Only terminals of a mobile kind switch between modes of sound.
uint32_t get_audio_mode(uint32_t* mode) {
    if (!mode) return bad_parameter;
    *mode = 0;
    return done;
}

}  // namespace zan::media
