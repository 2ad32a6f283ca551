// What the operations of the media engine work on: its settings, which outlast a restart, and while it runs its parts.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <mutex>

#include "platform/media/announcements.h"
#include "platform/media/media_api.h"
#include "platform/media/picture/call_pictures.h"
#include "platform/media/picture/camera_preview.h"
#include "platform/media/picture/shared_screen.h"
#include "platform/media/picture/view.h"
#include "platform/media/sound/mixer.h"
#include "platform/media/worker.h"

namespace zan::media {

// One direction of a medium
struct Channel {
    bool is_open = false;
    ChannelRecord record;  // as it was last opened
    CryptoRecord newest_key, opened_with;
};

struct Medium {
    std::shared_ptr<RtpStream> stream;       // none: nobody has asked for this medium yet
    std::shared_ptr<CallPictures> pictures;  // of a video stream
    std::shared_ptr<View> view;              // where the far end's pictures are seen
    std::array<Channel, 2> channels;         // by direction
};

struct Session {
    uint32_t call_id = 0;
    bool follows_source = false;
    bool is_of_device = false;    // that presents over the air
    std::array<Medium, 3> media;  // by type: sound, main video, presentation
    std::shared_ptr<CallSound> sound;
    MediaAddress local;          // as it was offered
    bool fills_picture = false;  // the edges of ours may be cut off for it

    Medium& audio() { return media[media::audio]; }
};

struct Settings {
    AudioTransport audio{.ports = PortRange{10500, 10519}, .dscp = {}, .qos = {}};
    VideoTransport video{.ports = PortRange{10520, 10539}}, presentation{.ports = PortRange{10540, 10559}};
    Config transport;  // its other fields
    ReportTimes reports;
    JitterBuffer::Depth depth;
    VoiceProcessing processing;
    uint32_t sample_rate = usual_rate;
    EchoCancellerParams echo_canceller{.nearcleansupenergy = 1};
    std::array<Equalizer, 2> equalizers;  // of the microphone and of the loudspeaker
    bool sound_is_off = false;            // until the engine starts anew
    bool mic_muted = false, speaker_muted = false, wave_out_muted = false;
    float mic_scale = 1, speaker_scale = 1;
    uint16_t mic_volume = 100, speaker_volume = 100;
    uint32_t output_routes = 1u << 1;
    uint32_t input_route = 0;
    uint32_t mobile_route = 0;  // only told: a PC has no such routes

    std::map<uint32_t, VideoCaps> video_caps;          // by session, 0 for all
    std::map<uint32_t, SecondVideoCaps> second_video;  // likewise
    ShownUser shown_user;
    CameraTuning camera_tuning;

    PictureRules rules_of(MediaType media_type) const;
    Camera::Choice camera_choice() const;
    Pipeline::Painter painter() const;  // of presentations
    // How the far end's pictures are shown; nothing: another call is looked at.
    std::optional<Window::Look> look_of(uint32_t session, MediaType media_type) const;
    // Ourselves, as whatever call chose last.
    Window::Look local_look() const;
};

void tell(const Notice& notice);

// What waits for a disk, for the display, for the sound server, and for a camera or the picture in its place. One that
// stands still must hold up nothing else, not even the end.
struct FileUsers {
    Worker worker;
};
struct DisplayUsers {
    Worker worker;
    SharedScreen screen{worker};
};
struct SoundCards {
    Worker worker;
    Devices devices{worker, tell};
};
struct CameraUsers {
    explicit CameraUsers(Worker& windows) : preview(worker, camera, windows) {}

    Worker worker;
    Camera camera{worker, tell};
    CameraPreview preview;
};

class Engine {
public:
    Engine();
    ~Engine();

    bool has_video = true;  // else it knows no codecs for pictures
    // Each for itself: a slow disk must not hold up the sound cards, nor a camera that hangs either of them.
    Worker picture_worker;  // ends what codes the pictures of a call
    std::unique_ptr<FileUsers> files = std::make_unique<FileUsers>(), films = std::make_unique<FileUsers>();
    std::unique_ptr<DisplayUsers> display = std::make_unique<DisplayUsers>();
    std::unique_ptr<SoundCards> cards = std::make_unique<SoundCards>();
    std::unique_ptr<CameraUsers> cameras = std::make_unique<CameraUsers>(display->worker);
    Mixer mixer;
    std::shared_ptr<View> local_view;
    uint32_t local_look = 0;
    uint32_t video_preview = 0;  // the session of the preview that is open
    std::map<uint32_t, Session> sessions;
    uint32_t next_session = 1;
    uint32_t next_playback = 1;
    std::map<uint32_t, std::unique_ptr<AnnouncementWatch>> announcements;  // by group
    std::map<uint32_t, std::shared_ptr<CallSound>> played_announcements;   // likewise

    bool end_announcement(uint32_t group);
};

// Every operation holds this for its short time. The beat never takes it.
struct Access {
    Access();
    std::unique_lock<std::mutex> lock;
    Settings& settings;
    std::unique_ptr<Engine>& engine;

    Session* find(uint32_t session) const;
};

// Of a volume from 0 to 100. Even steps for the ear: half way down is a quarter of the amplitude.
float gain_of(uint16_t volume);

// Whom a session may hear besides the address that the far end named.
Tolerance tolerance_of(const Session& session, const Config& transport);

// The client's own callback for a kind of pictures, if it has one: it gets one picture after the other.
class ClientFrames {
public:
    void go_to(FrameCallback take) { take_ = take; }
    void show(const Picture& picture);
    // It gets no more. False: it hasn't returned by then.
    bool end_until(std::chrono::steady_clock::time_point limit);

private:
    std::atomic<FrameCallback> take_{nullptr};
    std::timed_mutex one_at_a_time_;
};
extern ClientFrames local_frames, remote_frames, presented_frames;

void let_pass(const Passage& passage, MediaType type, CallPictures& pictures);

// Brings gains, switches and report times of a running engine in line with the settings.
void apply(const Settings& settings, Engine& engine);

}  // namespace zan::media
