// What callers want of the pictures: abilities, camera, key frames, figures.

#include "platform/media/engine.h"
#include "platform/media/picture/window_place.h"

namespace zan::media {

namespace {

// What isn't given stays as it was, so a kept value can be replaced this way but not taken back.
template <class T>
void take(std::optional<T>& kept, const std::optional<T>& given) {
    if (given) kept = given;
}

// Merges field by field: a call that gives only the rotation leaves the mirror setting of an
// earlier one. A window given with no fields still makes `kept` exist.
void take_window(std::optional<VideoWindow>& kept, const std::optional<VideoWindow>& given) {
    if (!given) return;
    if (!kept) kept.emplace();
    take(kept->render, given->render);
    take(kept->display_type, given->display_type);
    take(kept->mirror, given->mirror);
    take(kept->rotation, given->rotation);
    take(kept->start_image, given->start_image);
}

std::vector<VideoCodecAbility> codec_abilities() {
    std::vector<VideoCodecAbility> abilities;
    for (const PictureCodec* codec : picture_codecs()) abilities.push_back({codec->codec, false, false});
    return abilities;
}

// Does something to the pictures of one call.
template <class Do>
Result with_pictures(uint32_t session, MediaType media_type, Do what) {
    // Access lives until `what` has returned, so the pictures are used under it and no reference
    // to them should be kept beyond that.
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    // This comes before the type is used as an index below. An unknown session is reported first,
    // even if the type is wrong as well.
    if (media_type != main_video && media_type != presentation) return bad_parameter;
    const auto& pictures = found->media[media_type].pictures;
    if (!pictures) return no_channel;
    what(*pictures);
    return done;
}

}  // namespace

Result get_video_capabilities(VideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    const Access access;
    *abilities = {};
    // Without an engine or without video this is no failure: the caller gets `done` and empty
    // lists.
    if (!access.engine || !access.engine->has_video) return done;
    abilities->cameras = access.engine->cameras->camera.devices();
    abilities->codecs = codec_abilities();
    return done;
}

// Merges what is given into what earlier calls left for the same session. The session isn't looked
// up, so no_session is never the answer here.
Result set_video_capabilities(const VideoCaps& caps) {
    Access access;
    VideoCaps& kept = access.settings.video_caps[caps.session];
    take(kept.camera, caps.camera);
    take(kept.capture_file, caps.capture_file);
    take(kept.capture_rotation, caps.capture_rotation);
    take(kept.orientation, caps.orientation);
    take_window(kept.local_window, caps.local_window);
    take_window(kept.remote_window, caps.remote_window);
    take(kept.is_hidden, caps.is_hidden);
    // Without an engine the values just stay in the settings; with one, apply gets all settings,
    // not only those changed here.
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

// There is one preview; opening it again moves it.
Result start_video_preview(VideoPreview* preview) {
    if (!preview) return bad_parameter;
    Access access;
    if (!access.engine) return not_started;
    Engine& engine = *access.engine;
    // Checked before anything changes, so a wrong camera leaves a running preview and its number
    // as they were.
    if (!engine.cameras->camera.has(preview->camera)) return no_device;
    engine.cameras->preview.open(preview->camera, {.handle = preview->window, .is_mirrored = preview->is_mirrored});
    // Each opening takes a new number, also when the preview only moves. From then on
    // end_video_preview refuses the former one.
    engine.video_preview = preview->session = engine.next_session++;
    return done;
}

Result end_video_preview(uint32_t session) {
    Access access;
    if (!access.engine) return not_started;
    Engine& engine = *access.engine;
    // 0 stands for no open preview, so it has to be refused by itself: otherwise it would match
    // while none is open.
    if (session == 0 || session != engine.video_preview) return no_session;
    engine.video_preview = 0;
    engine.cameras->preview.close();
    return done;
}

// Replaces the tuning as a whole, unlike the abilities of a session, which are merged.
Result set_camera_tuning(const CameraTuning& tuning) {
    Access access;
    access.settings.camera_tuning = tuning;
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

// The temporary Access lasts until the returned copy has been made.
CameraTuning camera_tuning() { return Access().settings.camera_tuning; }

Result show_user(const ShownUser& shown) {
    Access access;
    access.settings.shown_user = shown;
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

Result get_second_video_capabilities(SecondVideoAbilities* abilities) {
    if (!abilities) return bad_parameter;
    const Access access;
    *abilities = {};
    if (access.engine && access.engine->has_video) abilities->codecs = codec_abilities();
    return done;
}

// Merges like set_video_capabilities, but into settings of its own for the second picture.
Result set_second_video_capabilities(const SecondVideoCaps& caps) {
    Access access;
    SecondVideoCaps& kept = access.settings.second_video[caps.session];
    take(kept.capture_function, caps.capture_function);
    take_window(kept.window, caps.window);
    take(kept.is_hidden, caps.is_hidden);
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

Result get_video_statistic(uint32_t session, MediaType media_type, VideoStatistic* statistic) {
    if (!statistic) return bad_parameter;
    *statistic = {};
    // The figures were emptied above, so a caller who gets an error finds no old ones. Only the
    // first of the call's pictures is described; get_video_statistics asks them all together.
    return with_pictures(session, media_type,
                         [&](const CallPictures& pictures) { pictures.first().describe(*statistic); });
}

Result get_video_statistics(uint32_t session, VideoStatistics* statistics) {
    if (!statistics) return bad_parameter;
    *statistics = {};
    return with_pictures(session, main_video, [&](const CallPictures& pictures) { pictures.describe(*statistics); });
}

Result place_window(const WindowPlace& place, const std::vector<uint32_t>& stack) {
    const Access access;
    if (!access.engine) return not_started;
    // The lambda takes copies, since `place` and `stack` are references that may be gone when the
    // worker gets to it. The caller doesn't wait for the move.
    access.engine->display->worker.post([=] { move_window(place, stack); });
    return done;
}

Result show_source(uint32_t session, uint32_t ssrc, uint32_t window) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    const auto& pictures = found->media[main_video].pictures;
    if (!pictures) return no_channel;
    // Window 0 ends the showing: the source gets an empty target. Here as below, a refusal by
    // show_source_to becomes bad_parameter.
    if (!window) return pictures->show_source_to(ssrc, {}) ? done : bad_parameter;
    const auto view = std::make_shared<View>(access.engine->display->worker);
    view->use(Window::Look{.handle = window});
    // The lambda shares ownership of the view, which therefore lives as long as the lambda or a
    // copy of it is kept.
    const auto show = [view](const Picture& picture) { view->show(picture); };
    return pictures->show_source_to(ssrc, show) ? done : bad_parameter;
}

Result send_key_frame(uint32_t session, MediaType media_type) {
    return with_pictures(session, media_type, [](CallPictures& pictures) { pictures.send_key_frame(); });
}

Result control_video(const VideoControl& control, MediaType media_type) {
    // Without this check code 0 would act as a pause, because it has neither of the bits that let
    // the pictures go on.
    if (control.code == 0) return bad_parameter;
    // One of the two bits is enough, whatever else is set; a code with neither pauses.
    const bool goes_on = control.code & (control_open | control_start);
    return with_pictures(control.session, media_type, [&](CallPictures& pictures) {
        // The mask chooses directions, and either of its two bits is enough for one. With bits for
        // both, sending and receiving change together; with none of the four, nothing changes and
        // the result is still `done`.
        if (control.mask & (capture_part | encoder_part)) pictures.pause(media::send, Pause::wanted, !goes_on);
        if (control.mask & (remote_view | decoder_part)) pictures.pause(media::receive, Pause::wanted, !goes_on);
    });
}

// Local is the direction that is sent, remote the one that is received; both act on the first
// picture of the main video.
Result set_local_video_loop(uint32_t session, bool on) {
    return with_pictures(session, main_video, [on](CallPictures& pictures) { pictures.first().lead_back(send, on); });
}

Result set_remote_video_loop(uint32_t session, bool on) {
    return with_pictures(session, main_video,
                         [on](CallPictures& pictures) { pictures.first().lead_back(receive, on); });
}

Result freeze_decoder(uint32_t session, bool on) {
    return with_pictures(session, main_video, [on](CallPictures& pictures) { pictures.first().freeze(on); });
}

Result tell_flow_control(uint32_t session, uint32_t media_type, uint32_t rate) {
    // The number becomes a MediaType unchecked; with_pictures then refuses all but the main video
    // and the presentation.
    return with_pictures(session, MediaType{media_type},
                         [rate](CallPictures& pictures) { pictures.first().tell_rate(rate); });
}

// Lost packets are sent again for whoever asks; that needs no start.
Result start_anti_loss(uint32_t method) {
    constexpr uint32_t none = 0, sending_again = 5;
    // Both accepted methods change nothing here. Another number, such as 3, gets not_built.
    return method == none || method == sending_again ? done : not_built;
}

// Only terminals of a mobile kind switch between modes of sound.
Result get_audio_mode(uint32_t* mode) {
    if (!mode) return bad_parameter;
    *mode = 0;
    return done;
}

}  // namespace zan::media
