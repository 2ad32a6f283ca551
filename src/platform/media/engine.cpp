/*
 * Keeps the one engine and the settings that outlast it, both behind one mutex that operations
 * hold through Access. start builds an engine and apply fits it to the settings; stop takes it
 * out, forgets what single calls chose and ends it. Notices and the client's picture functions
 * have locks of their own, so engine threads can deliver them without that mutex. Whatever hangs
 * in a device or in the client's code at the end is left behind with its threads, so that the rest
 * can finish.
 */
#include "platform/media/engine.h"

#include <gst/gst.h>

#include <algorithm>
#include <array>

#include "common/log.h"
#include "platform/media/picture/client_function.h"

namespace zan::media {

namespace {

std::mutex mutex;
Settings all_settings;
std::unique_ptr<Engine> running;

// Apart from the mutex above, so that tell also works in a thread that holds that one already.
struct Listening {
    std::mutex mutex;
    NotifyCallback callback = nullptr;
    uintptr_t user = 0;
} listening;

uint32_t angle_of(const VideoOrientation& orientation) {
    enum Held : uint8_t { portrait = 1, seascape = 3 };
    switch (orientation.choice) {
        case portrait:
            return orientation.portrait_angle;
        case seascape:
            return orientation.seascape_angle;
        // Any other number counts as landscape, 0 and 2 too.
        default:
            return orientation.landscape_angle;
    }
}

}  // namespace

// The lock is declared first and so is taken before the references are bound; it holds as long as
// the Access lives.
Access::Access() : lock(mutex), settings(all_settings), engine(running) {}

// The pointer leads into the map: use it only while this Access is held and the session isn't
// erased.
Session* Access::find(uint32_t session) const {
    if (!engine) return nullptr;
    const auto found = engine->sessions.find(session);
    return found == engine->sessions.end() ? nullptr : &found->second;
}

void tell(const Notice& notice) {
    NotifyCallback callback;
    uintptr_t user;
    {
        // Copied under the lock but called without it, so the callback may itself set another one.
        // One that was just replaced can therefore still be called once.
        const std::lock_guard lock(listening.mutex);
        callback = listening.callback;
        user = listening.user;
    }
    if (callback) callback(user, notice);
}

float gain_of(uint16_t volume) {
    const float part = static_cast<float>(volume) / 100;
    // 50 gives 0.25 and 100 gives 1. Nothing caps it: 200 would give 4.
    return part * part;
}

// mixer and local_view take parts of cards and display, which must stay declared before them in
// the class.
Engine::Engine() : mixer(cards->devices, tell), local_view(std::make_shared<View>(display->worker)) {
    // The function holds its own share of the view, so a picture that comes late still finds it.
    local_look = cameras->camera.look({}, [view = local_view](const Picture& picture) {
        local_frames.show(picture);
        view->show(picture);
    });
}

// Who still waits by then goes on using what he has.
template <class Users>
static void finish_or_leave(std::unique_ptr<Users>& users) {
    // Never destroyed, not even when the program ends, because a stuck thread may still use what
    // is in it. Five groups are ended this way with 5 s each, so they can take 25 s together.
    static auto& left = *new std::vector<std::unique_ptr<Users>>;
    if (!users->worker.finish_within(std::chrono::seconds(5))) left.push_back(std::move(users));
}

Engine::~Engine() {
    // What uses a thing ends before the thing: the mixer before the sound cards, and the cameras
    // before the display, whose worker the preview was given for its windows.
    mixer.stop();
    finish_or_leave(files);
    finish_or_leave(films);
    cards->devices.let_go(true);
    finish_or_leave(cards);
    picture_worker.finish();
    sessions.clear();
    cameras->preview.close();
    cameras->camera.look_away(local_look);
    finish_or_leave(cameras);
    local_view->use({});
    finish_or_leave(display);
}

Tolerance tolerance_of(const Session& session, const Config& transport) {
    if (session.is_of_device) return {.unnamed = true};
    return {transport.loose_port_nego.value_or(false), transport.loose_ip_nego.value_or(false)};
}

PictureRules Settings::rules_of(MediaType media_type) const {
    const VideoTransport& transport = media_type == media::presentation ? presentation : video;
    PictureRules rules;
    rules.key_frame_gap = transport.key_frame_interval;
    // Clients that speak JSON can only say 1: lost packets are to be waited for.
    const uint32_t patience = transport.arq_latency.value_or(0);
    // Unset, 0 and 1 all give 0, while 200 stays 200.
    rules.patience = patience > 1 ? patience : 0;
    rules.largest_packet = transport.mtu.value_or(0);
    rules.asks_in_signalling = transport.force_idr.value_or(false);
    if (transport.ars) {
        // is_on is the main switch: without it none of the others has an effect.
        const auto& [is_on, fec, most_fec, rate, frame_rate, size] = *transport.ars;
        rules.adapts = {is_on && rate, is_on && frame_rate, is_on && size};
        rules.corrections.follows_loss = is_on && fec;
        // Limited before the cast: 300 becomes 255, where the cast alone would make it 44.
        rules.corrections.most = static_cast<uint8_t>(std::min(most_fec, 255U));
    }
    if (const auto& amounts = transport.fec_rate) rules.corrections.fixed = {(*amounts)[0], (*amounts)[1]};
    rules.corrections.expected_loss = transport.net_loss_rate.value_or(rules.corrections.expected_loss);
    return rules;
}

// There is one camera: what a call chose for itself holds while it lasts.
Camera::Choice Settings::camera_choice() const {
    Camera::Choice choice{.is_covered = shown_user.is_covered};
    uint32_t rotation = 0, held = 0;  // how the camera is built in, and how the user holds the device
    // The map is sorted, so 0, which stands for all, comes first and calls override it field by
    // field. Of several calls the highest number wins.
    for (const auto& [session, caps] : video_caps) {
        choice.device = caps.camera.value_or(choice.device);
        choice.image = caps.capture_file.value_or(choice.image);
        rotation = caps.capture_rotation.value_or(rotation);
        if (caps.orientation) held = angle_of(*caps.orientation);
    }
    // The user's own image comes last and so beats what any call chose.
    choice.image = shown_user.image.value_or(choice.image);
    // Quarter turns, so full circles drop out: 3 and 2 make 5, which is 1.
    choice.quarter_turns = (rotation + held) % 4;
    return choice;
}

namespace {

// Windows of all calls, and those of one; or with 0 of any call.
template <class Caps>
Window::Look look_in(const std::map<uint32_t, Caps>& all, uint32_t session, std::optional<VideoWindow> Caps::* window) {
    Window::Look look;
    for (const auto& [of, caps] : all) {
        const auto& given = caps.*window;
        // For session 7 the entries 0 and 7 count. 0 comes first, so the call's own fields
        // override it, and a field that isn't set keeps what was there.
        if (!given || (session && of && of != session)) continue;
        look.handle = given->render.value_or(look.handle);
        if (given->display_type) look.is_filled = *given->display_type == 1;
        if (given->mirror) look.is_mirrored = *given->mirror != 0;
        look.quarter_turns = given->rotation.value_or(look.quarter_turns);
        look.start_image = given->start_image.value_or(look.start_image);
    }
    return look;
}

// Nothing: another call is looked at.
template <class Caps>
std::optional<Window::Look> look_at(const std::map<uint32_t, Caps>& all, uint32_t session,
                                    std::optional<VideoWindow> Caps::* window) {
    // Looks at the call's own entry alone: hiding set under 0 doesn't hide the others.
    const auto own = all.find(session);
    if (own != all.end() && own->second.is_hidden.value_or(false)) return std::nullopt;
    return look_in(all, session, window);
}

}  // namespace

std::optional<Window::Look> Settings::look_of(uint32_t session, MediaType media_type) const {
    return media_type == media::presentation ? look_at(second_video, session, &SecondVideoCaps::window)
                                             : look_at(video_caps, session, &VideoCaps::remote_window);
}

Pipeline::Painter Settings::painter() const {
    Pipeline::Painter painter = nullptr;
    // The setting holds the function's address as a number. The last session that has one decides
    // for the presentations of all.
    for (const auto& [session, caps] : second_video)
        if (caps.capture_function) painter = reinterpret_cast<Pipeline::Painter>(*caps.capture_function);
    return painter;
}

Window::Look Settings::local_look() const { return look_in(video_caps, 0, &VideoCaps::local_window); }

ClientFrames local_frames, remote_frames, presented_frames;

// Swaps the functions without waiting for one that is still running; end_until does that.
Result set_frame_callbacks(FrameCallback local, FrameCallback remote, FrameCallback data) {
    local_frames.go_to(local);
    remote_frames.go_to(remote);
    presented_frames.go_to(data);
    return done;
}

void ClientFrames::show(const Picture& picture) {
    // Spares the costly copy of the picture when nobody wants it.
    if (!take_) return;
    const std::vector<uint8_t> bytes = picture.i420();
    const PictureSize size = picture.size();
    const ClientFunction turn(one_at_a_time_);
    const FrameCallback take = take_;  // it may have been taken away meanwhile
    if (take && !bytes.empty()) take(size.width, size.height, bytes.data(), static_cast<uint32_t>(bytes.size()));
}

bool ClientFrames::end_until(std::chrono::steady_clock::time_point limit) {
    // The function goes first, then the turn is awaited: whoever gets the turn later finds nothing
    // to call. The other way round, show could still start the old one.
    take_ = nullptr;
    const std::unique_lock turn(one_at_a_time_, limit);
    return turn.owns_lock();
}

// Sets everything anew, whatever has changed, so it can be repeated. Equalizers and voice
// processing aren't among it: start sets those itself.
void apply(const Settings& settings, Engine& engine) {
    engine.mixer.wanted_rate = settings.sample_rate;
    engine.mixer.mic_gain = gain_of(settings.mic_volume) * settings.mic_scale;
    engine.mixer.common_gain = gain_of(settings.speaker_volume);
    engine.mixer.speaker_gain = settings.speaker_scale;
    engine.mixer.mic_muted = settings.mic_muted || settings.sound_is_off;
    engine.mixer.speaker_muted = settings.speaker_muted || settings.wave_out_muted || settings.sound_is_off;
    engine.cards->devices.let_go(settings.sound_is_off);
    engine.mixer.set_reports(settings.reports);
    engine.cameras->preview.choose(settings.camera_choice());
    engine.cameras->camera.tune(settings.camera_tuning);
    engine.display->screen.draw_with(settings.painter());
    engine.local_view->use(settings.local_look());
    // All sessions, since a choice made under 0 concerns each of them.
    for (const auto& [id, session] : engine.sessions)
        for (const MediaType type : {main_video, presentation})
            if (const auto& view = session.media[type].view) view->use(settings.look_of(id, type));
}

Result start(bool with_pictures) {
    Access access;
    // A second start changes nothing, not even with_pictures.
    if (access.engine) return done;
    GError* error = nullptr;
    // Unlike gst_init this reports a failure instead of ending the program.
    if (!gst_init_check(nullptr, nullptr, &error)) {
        LOG_ERROR("sound cards and files can't be used: %s", error ? error->message : "unknown error");
        g_clear_error(&error);
        return no_device;
    }
    access.engine = std::make_unique<Engine>();
    access.engine->has_video = with_pictures;
    apply(access.settings, *access.engine);
    access.engine->mixer.mic_tone.set(access.settings.equalizers[0]);
    access.engine->mixer.speaker_tone.set(access.settings.equalizers[1]);
    access.engine->mixer.voice_cleaner().set(access.settings.processing, access.settings.echo_canceller);
    return done;
}

// Its threads go on using it.
static void leave(std::unique_ptr<Engine> engine) {
    static auto& left = *new std::vector<std::unique_ptr<Engine>>;
    engine->mixer.end_by_itself();
    left.push_back(std::move(engine));
}

Result stop() {
    std::unique_ptr<Engine> engine;
    Access access;
    // From here other operations find no engine, while this one can take its time to end.
    engine.swap(access.engine);
    // What was chosen for a call ends with it.
    const auto is_of_a_call = [](const auto& caps) { return caps.first != 0; };
    // What was set under 0 stays for the next start. This happens even if no engine was running.
    std::erase_if(access.settings.video_caps, is_of_a_call);
    std::erase_if(access.settings.second_video, is_of_a_call);
    access.settings.shown_user = {};
    access.settings.sound_is_off = false;
    // Its threads may be telling something just now: they must be able to finish.
    access.lock.unlock();
    if (!engine) return not_started;
    // A callback may wait for the very thread that ends the service, as when it hands pictures to the client's window.
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(2);
    const std::array frames{&local_frames, &remote_frames, &presented_frames};
    // The limit is one moment for all three, so they get 2 s together, not 6. If all have
    // returned, the engine is destroyed on the way out.
    if (std::ranges::all_of(frames, [&](ClientFrames* one) { return one->end_until(limit); })) return done;
    LOG_ERROR("the client's function for pictures doesn't return: what shows them is left behind");
    // The destructor won't run for an engine that is left behind, so the sound cards are released
    // here.
    engine->cards->devices.let_go(true);
    leave(std::move(engine));
    return done;
}

bool runs_client_function() { return ClientFunction::runs_here; }

// Unlike stop it doesn't wait for the client's functions and keeps what calls chose.
void leave_to_itself() {
    logged(set_frame_callbacks(nullptr, nullptr, nullptr));
    const Access access;
    // The move empties the shared pointer, so a later start can build a new engine beside the old
    // one.
    if (access.engine) leave(std::move(access.engine));
}

Result set_notify_callback(NotifyCallback callback, uintptr_t user) {
    // Both change under one lock, so tell never pairs a callback with another one's user.
    const std::lock_guard lock(listening.mutex);
    listening.callback = callback;
    listening.user = user;
    return done;
}

}  // namespace zan::media
