// Files on the loudspeaker, recordings, and hearing one's own microphone.

#include <unistd.h>

#include "common/answer_soon.h"
#include "common/private_file.h"
#include "platform/media/engine.h"
#include "platform/media/picture/film.h"
#include "platform/media/sound/amr_writer.h"
#include "platform/media/sound/mp3_writer.h"

namespace zan::media {

namespace {
constexpr uint32_t reserved_handle = 65535;  // "none" to the callers
constexpr uint32_t telephone_rate = 8000;

std::unique_ptr<SoundWriter> sound_file(const std::string& path, uint32_t rate) {
    if (path.ends_with(".mp3")) return Mp3Writer::create(path);
    if (path.ends_with(".amr")) return AmrWriter::create(path);
    return WavWriter::create(path, rate);
}

// An hour of music takes seconds to read: what else the worker is asked for has its turn in between.
void read_on(Worker& worker, const std::weak_ptr<Playback>& playback, const std::shared_ptr<SoundReader>& file,
             uint32_t rate) {
    worker.post([&worker, playback, file, rate] {
        using Clock = std::chrono::steady_clock;
        const auto heard = playback.lock();
        if (!heard) return;  // it was stopped
        std::vector<int16_t> samples;
        bool goes_on = true;
        for (const auto end = Clock::now() + beat; goes_on && Clock::now() < end;) goes_on = file->read(samples);
        if (heard->add(samples) < an_hour(rate) && goes_on)
            read_on(worker, playback, file, rate);
        else
            heard->complete();
    });
}

}  // namespace

Result play_file(PlayRequest* request) {
    if (!request) return bad_parameter;
    Access access;
    if (!access.engine) return not_started;
    if (request->file_name.empty()) return no_file;
    const auto is_readable = [path = request->file_name] { return ::access(path.c_str(), R_OK) == 0; };
    if (!answer_soon(is_readable).value_or(false)) return no_file;
    const uint32_t raw_rate = request->clock_rate ? request->clock_rate : telephone_rate;
    if (raw_rate < 4000 || raw_rate > 192000 || request->volume > 100) return bad_parameter;

    Engine& engine = *access.engine;
    if (engine.next_playback == reserved_handle) ++engine.next_playback;
    request->play_handle = engine.next_playback++;
    const auto playback = std::make_shared<Playback>(request->play_handle, request->loops, request->gain);
    if (request->volume) playback->set_own_gain(gain_of(*request->volume));
    const uint32_t rate = engine.mixer.play(playback);
    engine.files->worker.post([&worker = engine.files->worker, playback, path = request->file_name,
                               raw = request->format == raw_pcm, raw_rate, rate] {
        if (std::shared_ptr<SoundReader> file = raw ? open_raw_file(path, raw_rate, rate) : open_sound_file(path, rate))
            read_on(worker, playback, file, rate);
        else
            playback->complete();
    });
    return done;
}

Result set_volume_of_file(uint32_t play_handle, uint16_t volume) {
    if (volume > 100) return bad_parameter;
    Access access;
    if (!access.engine) return not_started;
    return access.engine->mixer.set_gain_of_playback(play_handle, gain_of(volume)) ? done : no_playback;
}

Result stop_file(uint32_t play_handle) {
    Access access;
    if (!access.engine) return not_started;
    if (play_handle == 0 || play_handle == reserved_handle || play_handle >= access.engine->next_playback)
        return no_playback;
    access.engine->mixer.end_playback(play_handle);
    return done;
}

Result start_recording(const RecordRequest& request) {
    if (request.file_name.empty()) return bad_parameter;
    const uint32_t rate = request.sample_rate;
    if (rate && (rate < 8000 || rate > 48000)) return bad_parameter;
    Access access;
    if (!access.engine) return not_started;
    Engine& engine = *access.engine;
    const Session* session = access.find(request.session);
    if (request.session && !session) return no_session;
    if (engine.mixer.is_recorded(request.session)) return already_running;
    if (request.kind == record_local_video || request.kind == record_call_video) {
        CallPictures* const pictures = session ? session->media[main_video].pictures.get() : nullptr;
        if (session && !pictures) return no_channel;
        const auto begin = [path = request.file_name] { return begin_private_file(path); };
        if (!answer_soon(begin).value_or(false)) return no_file;
        PictureSource& source = pictures ? pictures->first().seen().far_pictures() : engine.cameras->camera;
        const auto film = std::make_shared<Film>(request.session, source, engine.films->worker);
        film->begin(request.file_name);
        engine.mixer.record(film);
        return done;
    }
    auto file = answer_soon([path = request.file_name, rate] { return sound_file(path, rate); });
    if (!file || !*file) return no_file;
    engine.mixer.record(std::make_shared<SoundRecording>(request.session, std::move(*file), engine.files->worker));
    return done;
}

Result stop_recording(uint32_t session) {
    Access access;
    if (!access.engine) return not_started;
    const std::optional<bool> is_whole = access.engine->mixer.end_recording(session);
    if (!is_whole) return no_recording;
    return *is_whole ? done : incomplete_recording;
}

Result preview_microphone(bool on) {
    const Access access;
    if (!access.engine) return not_started;
    access.engine->mixer.preview(on);
    return done;
}

}  // namespace zan::media
