// Files on the loudspeaker, recordings, the microphone test.

#include <fcntl.h>
#include <sys/stat.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <future>

#include "media/engine_test.h"

namespace zan::media {

using namespace std::chrono_literals;

// The loudspeaker writes into a file.
class Playing : public EngineTest {
protected:
    // The comma expression sets the variable while the base's argument is being evaluated, so it
    // is in place before EngineTest's constructor runs; the trailing 0 is what that constructor
    // receives. The last argument of setenv, 1, replaces a value that is already there.
    Playing() : EngineTest((setenv("ZAN_CALL_AUDIO_OUT", ("file:" + file("loudspeaker.wav")).c_str(), 1), 0)) {}

    // Calls stop() before it reads, so a test calls this once its own playing and recording are
    // over. A file that can't be read gives an empty vector, not an error.
    static std::vector<int16_t> loudspeaker() {
        stop();
        return read_sound_file(file("loudspeaker.wav")).value_or(std::vector<int16_t>());
    }
    // One beat written here comes out as 320 samples in the loudspeaker's file, which is how the
    // tests below reckon lengths: 5 beats are 1600 samples.
    static void write_tone(const std::string& path, double hertz, int beats) {
        const auto file = WavWriter::create(path, 8000);
        Tone tone(hertz, 0, 8000);
        for (int i = 0; i < beats; ++i) file->write(tone.next(usual_rate), usual_rate);
    }
};

TEST_F(Playing, AFileIsHeardAsOftenAsAskedAndItsEndIsTold) {
    write_tone(file("prompt.wav"), 600, 10);
    PlayRequest request{.file_name = file("prompt.wav"), .loops = 2, .format = wav};
    ASSERT_EQ(play_file(&request), done);
    EXPECT_EQ(notice<FileEnded>()->value, request.play_handle);
    EXPECT_EQ(stop_file(request.play_handle), done) << "callers end it once more";
    EXPECT_EQ(stop_file(request.play_handle + 1), no_playback);
    const auto heard = loudspeaker();
    // Counting only samples above 50 leaves out the silence around the sound. It also misses the
    // few near the tone's zero crossings, which the tolerance below allows for: two rounds give
    // about 6400, while one would give 3200 and three 9600.
    const auto sound = std::count_if(heard.begin(), heard.end(), [](int16_t sample) { return std::abs(sample) > 50; });
    EXPECT_NEAR(static_cast<double>(sound), 2 * 10 * 320, 500);
}

// Zero loops means without end. Both files are far shorter than the 700 ms of waiting, so a level
// at that moment shows that they are being repeated.
TEST_F(Playing, ARingGoesOnUntilItIsStopped) {
    write_tone(file("ring.wav"), 600, 5);
    // Two bytes of 0x20 make the 16-bit sample 0x2020, or 8224, in either byte order; 1600 bytes
    // are 800 such samples. There is no head, and the request below names no format.
    std::ofstream(file("ring.pcm"), std::ios::binary).write(std::string(1600, '\x20').data(), 1600);
    PlayRequest ring{.file_name = file("ring.wav"), .loops = 0, .format = wav},
        raw{.file_name = file("ring.pcm"), .loops = 0};
    ASSERT_EQ(play_file(&ring), done);
    ASSERT_EQ(play_file(&raw), done);
    EXPECT_NE(ring.play_handle, raw.play_handle);
    std::this_thread::sleep_for(700ms);
    uint32_t level = 0;
    ASSERT_EQ(get_speaker_level(&level), done);
    EXPECT_GT(level, 50U);
    ASSERT_EQ(stop_file(ring.play_handle), done);
    ASSERT_EQ(stop_file(raw.play_handle), done);
    // The level is asked for again only after a pause, because sound that is already under way may
    // still count right after the stop.
    settle();
    ASSERT_EQ(get_speaker_level(&level), done);
    EXPECT_EQ(level, 0U) << "nothing plays";
    const auto heard = loudspeaker();
    // These 6400 samples are four times as long as the ring's 1600, so a single round could not
    // fill them with the tone.
    EXPECT_GT(tone_in({heard.begin() + 3200, heard.begin() + 9600}, 600), loud);
}

TEST_F(Playing, NobodyWaitsUntilALongFileIsRead) {
    {
        // An hour that takes seconds to read, though it lies on the disk as a hole.
        const auto head = WavWriter::create(file("hour.wav"), 48000);
        head->write(Frame(usual_rate), usual_rate);
    }
    // One channel of 16-bit samples: 3600 × 48000 × 2 = 345,600,000 bytes. The RIFF size counts
    // all that follows its own first 8 bytes, hence 36 more of the 44-byte head.
    constexpr uint32_t hour = 3600 * 48000 * 2, riff = hour + 36;
    std::filesystem::resize_file(file("hour.wav"), hour + 44);
    std::fstream sizes(file("hour.wav"), std::ios::in | std::ios::out | std::ios::binary);
    // The sizes at offsets 4 and 40 must match the lengthened file, or a reader would stop after
    // the single frame written above. They are copied as they lie in memory, so this needs a
    // little-endian machine. Closing the stream flushes them before the file is played.
    sizes.seekp(4).write(reinterpret_cast<const char*>(&riff), 4);
    sizes.seekp(40).write(reinterpret_cast<const char*>(&hour), 4);
    sizes.close();
    write_tone(file("ring.wav"), 600, 5);

    PlayRequest music{.file_name = file("hour.wav"), .format = wav}, ring{.file_name = file("ring.wav"), .format = wav};
    ASSERT_EQ(play_file(&music), done);
    ASSERT_EQ(play_file(&ring), done);
    const auto start = std::chrono::steady_clock::now();
    // The ring was started second and must still be the first to end; the handle tells the two
    // apart. The music is then still unfinished when stop() is called, and both steps together
    // have one second.
    EXPECT_EQ(notice<FileEnded>()->value, ring.play_handle);
    stop();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
}

TEST_F(Playing, AFileOnADriveThatStandsStillDoesntHoldUpTheEnd) {
    const std::string ring = file("ring.pcm");
    ASSERT_EQ(mkfifo(ring.c_str(), 0600), 0);  // whoever opens it waits until somebody writes there
    PlayRequest request{.file_name = ring, .loops = 0};
    ASSERT_EQ(play_file(&request), done);
    // On a thread of its own, a stop that hangs becomes a failed expectation after 15 seconds
    // rather than a test that never returns.
    auto end = std::async(std::launch::async, stop);
    EXPECT_EQ(end.wait_for(15s), std::future_status::ready);
    // Opening the other end releases a reader that still waits in open, and closing it gives that
    // reader the end of the file. Without this the future's destructor could wait for good, as it
    // joins the thread. O_NONBLOCK keeps this line itself from waiting when nobody reads.
    close(open(ring.c_str(), O_WRONLY | O_NONBLOCK));
}

TEST_F(Playing, ARecordingOnADriveThatStandsStillIsRefusedSoon) {
    const std::string pipe = file("talk.wav");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Opening a pipe for writing waits for a reader, and there is none until the answer has been
    // waited for. The refusal therefore has to come from a time limit, not from the open.
    auto answer = std::async(std::launch::async, [&] { return start_recording({.file_name = pipe}); });
    EXPECT_EQ(answer.wait_for(5s), std::future_status::ready);
    close(open(pipe.c_str(), O_RDONLY | O_NONBLOCK));
    EXPECT_EQ(answer.get(), no_file);
}

// So does its very end, which fills less than a beat.
TEST_F(Playing, ASoundKeepsToItsOwnVolume) {
    // These 1000 samples are no multiple of 320 or 160, so a part of a beat is left over. At a
    // gain of 0.1 they reach about 822; if the rest were played without the gain, it would reach
    // 8224 and spoil the maximum checked at the end.
    std::ofstream(file("short.pcm"), std::ios::binary).write(std::string(2000, '\x20').data(), 2000);
    write_tone(file("ring.wav"), 600, 25);
    PlayRequest soft{.file_name = file("short.pcm"), .gain = 0.1F};
    ASSERT_EQ(play_file(&soft), done);
    EXPECT_EQ(notice<FileEnded>()->value, soft.play_handle);
    ASSERT_EQ(set_speaker_volume(0), done);
    // The ring starts silent and is turned up while it plays. Its peak of 8000 becomes 2000 at
    // volume 50, since half the volume is a quarter of the amplitude; heard at full volume for
    // even a moment, it would raise the maximum to 8000.
    PlayRequest ring{.file_name = file("ring.wav"), .loops = 0, .format = wav, .volume = 0};
    ASSERT_EQ(play_file(&ring), done);
    std::this_thread::sleep_for(300ms);
    ASSERT_EQ(set_volume_of_file(ring.play_handle, 50), done);
    std::this_thread::sleep_for(700ms);
    ASSERT_EQ(set_speaker_volume(100), done);

    // A quarter of what it is at full volume, though the voices are turned off.
    const auto heard = loudspeaker();
    EXPECT_NEAR(heard.empty() ? 0 : std::ranges::max(heard), 2000, 300);
}

TEST_F(Playing, AMissingFileIsAnErrorAndADamagedOneEnds) {
    PlayRequest missing{.file_name = file("nowhere.wav"), .format = wav};
    EXPECT_EQ(play_file(&missing), no_file);
    std::ofstream(file("damaged.wav")) << "RIFF, but nothing that makes a sound";
    // Asked to repeat without end, a file that yields no sound must still end rather than be tried
    // for ever. Unlike the missing file, it is accepted first, and the trouble shows only in the
    // notice.
    PlayRequest damaged{.file_name = file("damaged.wav"), .loops = 0, .format = wav};
    ASSERT_EQ(play_file(&damaged), done);
    EXPECT_EQ(notice<FileEnded>()->value, damaged.play_handle);
}

TEST_F(Playing, TheMicrophoneIsRecordedAndHeardInTheTest) {
    RecordRequest request{.sample_rate = 8000, .file_name = file("microphone.wav")};
    ASSERT_EQ(start_recording(request), done);
    // A recording is known by its session, and both requests carry the same one. That is also why
    // each recording below is stopped before the next begins.
    EXPECT_EQ(start_recording(request), already_running);
    ASSERT_EQ(preview_microphone(true), done);
    std::this_thread::sleep_for(500ms);
    ASSERT_EQ(preview_microphone(false), done);
    ASSERT_EQ(stop_recording(request.session), done);
    EXPECT_EQ(stop_recording(request.session), no_recording);
    // The name says what the file is.
    for (const char* name : {"microphone.mp3", "microphone.amr"}) {
        RecordRequest smaller{.file_name = file(name)};
        ASSERT_EQ(start_recording(smaller), done);
        std::this_thread::sleep_for(250ms);
        ASSERT_EQ(stop_recording(smaller.session), done);
    }
    // Only the preview brings the microphone to the loudspeaker here, so its tone in this file
    // proves the preview.
    EXPECT_GT(tone_in(loudspeaker(), mic_tone), loud);
    for (const char* name : {"microphone.wav", "microphone.mp3", "microphone.amr"})
        EXPECT_GT(tone_in(*read_sound_file(file(name)), mic_tone), loud) << name;
    // For comparison, 250 ms of plain 16-bit samples at 16000 a second would take 8000 bytes.
    for (const char* name : {"microphone.mp3", "microphone.amr"})
        EXPECT_LT(std::filesystem::file_size(file(name)), 8000u) << name;
    // Who else uses the machine hears none of it.
    for (const char* name : {"microphone.wav", "microphone.mp3", "microphone.amr"})
        EXPECT_EQ(std::filesystem::status(file(name)).permissions(),
                  std::filesystem::perms::owner_read | std::filesystem::perms::owner_write)
            << name;
}

TEST_F(Playing, NobodyWaitsForARecordingOnAFullDisk) {
    const RecordRequest recording{.file_name = file("full.mp3")};
    // The device can be opened, but each write to it fails for want of space. So the start
    // succeeds, and the loss is told only by stop_recording.
    std::filesystem::create_symlink("/dev/full", recording.file_name);
    ASSERT_EQ(start_recording(recording), done);
    std::this_thread::sleep_for(1500ms);
    EXPECT_EQ(stop_recording(recording.session), incomplete_recording);
    // Playing must still work after the failed recording.
    write_tone(file("prompt.wav"), 600, 10);
    PlayRequest prompt{.file_name = file("prompt.wav"), .loops = 1, .format = wav};
    ASSERT_EQ(play_file(&prompt), done);
    EXPECT_TRUE(notice<FileEnded>());
}

TEST_F(Playing, ACallIsRecordedWithoutWhatItDoesntHear) {
    FarEnd bob({}, 1000);
    const uint32_t session = call(bob);
    // The order matters: let_pass(session, everything) undoes the first case, but nothing starts
    // the stopped channel again, so that case comes last. Both rounds use the same file, which is
    // read before the next round begins.
    for (const bool is_held_here : {true, false}) {
        RecordRequest request{.session = session, .kind = record_call, .file_name = file("held.wav")};
        ASSERT_EQ(is_held_here ? let_pass(session, {}) : stop_channel(session, media::audio, media::send), done);
        settle();
        ASSERT_EQ(start_recording(request), done);
        std::this_thread::sleep_for(300ms);
        ASSERT_EQ(stop_recording(request.session), done);
        ASSERT_EQ(let_pass(session, everything), done);
        settle();
        const auto recorded = *read_sound_file(file("held.wav"));
        EXPECT_LT(tone_in(recorded, mic_tone), silent) << "what the user says to others";
        EXPECT_GT(tone_in(recorded, 1000), loud);
    }
}

TEST_F(Playing, VolumesMutesAndGainsReachTheEar) {
    FarEnd bob({}, 1000);
    call(bob);
    settle();
    const double full = tone_in(bob.listen(300ms), mic_tone);
    EXPECT_EQ(set_microphone_volume(101), bad_parameter);
    ASSERT_EQ(set_microphone_volume(50), done);
    settle();
    // Accepts 0.15 to 0.35 of the full tone, so a volume that merely halved the amplitude would
    // fail.
    EXPECT_NEAR(tone_in(bob.listen(300ms), mic_tone), full / 4, full / 10);
    ASSERT_EQ(set_microphone_volume(100), done);
    ASSERT_EQ(mute_microphone_device(true), done);
    settle();
    EXPECT_LT(tone_in(bob.listen(300ms), mic_tone), silent);
    mute_microphone_device(false);
}

}  // namespace zan::media
