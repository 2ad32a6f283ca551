// Two telephones see and hear each other, encrypted, past the places where their packets' numbers begin anew: the
// figures of the last minute must be those of the first.
//   bench_hours [minutes]
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "measuring.h"
#include "platform/media/engine.h"
#include "support/client.h"
#include "support/other_process.h"
#include "zan_call/calls.h"

using namespace zan;
using namespace zan::test;
using namespace std::chrono_literals;

namespace {

// Holds one encrypted call with pictures between two clients, Bob's in a process of its own, and
// compares the figures of Alice's side in the last minute with those in the first. Bob accepts the
// call and waits for its end, while Alice places it, wakes once a minute to print, and hangs up.
// The result is 0 only if loss is at most 1 %, the picture rate fell by no more than two a second,
// threads and descriptors didn't grow, and Bob's process ended with 0. Memory and bit rate are
// printed but not judged.
struct Figures {
    uint32_t sound_loss, picture_loss, pictures_a_second, picture_kbits;
    long threads, descriptors, memory;
};

Figures figures_now() {
    // Takes the engine's first session, so a call has to stand when this is called; an empty list
    // would have none to read.
    const uint32_t session = media::Access().engine->sessions.begin()->first;
    media::AudioStatistic sound;
    media::VideoStatistics pictures;
    media::get_audio_statistic(session, &sound);
    media::get_video_statistics(session, &pictures);
    // The worse direction counts: 0 % lost in receiving and 3 % in sending gives 3.
    return {std::max(sound.receive.loss, sound.send.loss),
            std::max(pictures[0].receive.loss, pictures[0].send.loss),
            pictures[0].receive_frame_rate,
            pictures[0].receive.bit_rate,
            entries("/proc/self/task"),
            entries("/proc/self/fd"),
            resident_kb()};
}

void begin(Client& client, const char* number) {
    client.set(CALL_D_CFG_MEDIA_SRTP_MODE, 2u);
    client.set_up_account(0, number, "secret", own_address(9));
    client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
}

}  // namespace

int main(int count, char** arguments) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const int minutes = count > 1 ? std::atoi(arguments[1]) : 30;
    // The 0 at the end leaves a value that the environment already has, so other devices can be
    // chosen from outside.
    setenv("ZAN_CALL_VIDEO_IN", "test", 0);
    setenv("ZAN_CALL_AUDIO_IN", "tone:440", 0);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 0);
    const std::string alices = own_address(1), bobs = own_address(2);
    constexpr auto with_pictures = CALL_E_CALL_TYPE_VIDEO;
    OtherProcess bob([&] {
        Client client(bobs);
        begin(client, "1002");
        const auto call = client.next(CALL_E_EVT_CALL_INCOMING, 30s);
        if (!call || zan_call_accept_call(call->p1, with_pictures) != 0) return 1;
        // Waits a minute longer than the call is to last, so that it is Alice who ends it.
        client.next(CALL_E_EVT_CALL_ENDED, std::chrono::minutes(minutes + 1));
        return 0;
    });
    Client alice(alices);
    begin(alice, "1001");
    std::this_thread::sleep_for(1s);  // Bob has to be there
    uint32_t call = 0;
    if (zan_call_start_call(&call, with_pictures, bobs.c_str()) != 0 || !alice.next(CALL_E_EVT_CALL_CONNECTED))
        return 1;

    Figures first{}, last{};
    for (int minute = 1; minute <= minutes; ++minute) {
        std::this_thread::sleep_for(1min);
        last = figures_now();
        if (minute == 1) first = last;
        std::printf(
            "%2d min: lost %u %% of the sound, %u %% of the pictures; %u pictures/s, %u kbit/s; %ld threads, "
            "%ld descriptors, %ld kB\n",
            minute, last.sound_loss, last.picture_loss, last.pictures_a_second, last.picture_kbits, last.threads,
            last.descriptors, last.memory);
    }
    zan_call_end_call(call);
    // With 30 pictures a second in the first minute, 28 will still do in the last. Adding 2 on the
    // left, rather than subtracting it on the right, keeps the unsigned numbers from wrapping
    // below zero.
    const bool is_same = last.sound_loss <= 1 && last.picture_loss <= 1 &&
                         last.pictures_a_second + 2 >= first.pictures_a_second &&
                         last.descriptors <= first.descriptors && last.threads <= first.threads;
    std::puts(is_same ? "As good as in the beginning." : "WORSE than in the beginning.");
    return bob.ends() == 0 && is_same ? 0 : 1;
}
