// Two telephones that see each other: the second one has a process of its own.
#pragma once

#include "media/picture_test.h"
#include "support/other_process.h"

namespace zan::test {

using namespace std::chrono_literals;
using media::Colour;
using media::Shown;

constexpr uint32_t with_picture = 1;
constexpr Colour red{81, 90, 240}, green{145, 54, 34}, blue{41, 240, 110};

// What the far end presents beside its picture
inline Shown newest_slide;

inline void take_slide(uint32_t width, uint32_t height, const uint8_t* i420, uint32_t length) {
    const std::lock_guard lock(media::shown_mutex);
    newest_slide = {width, height, {i420, i420 + length}};
}

// What the latest picture shows, and whether it does so in time.
inline bool sees(const std::function<bool(const Shown&)>& what, std::chrono::seconds limit = 40s,
                 const Shown& newest = media::newest) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (std::chrono::steady_clock::now() < end) {
        {
            const std::lock_guard lock(media::shown_mutex);
            if (newest.width && what(newest)) return true;
        }
        std::this_thread::sleep_for(50ms);
    }
    const std::lock_guard lock(media::shown_mutex);
    if (newest.width) {
        const Colour middle = newest.at(newest.width / 2, newest.height / 2);
        std::fprintf(stderr, "%ux%u, in the middle %d %d %d\n", newest.width, newest.height, middle.y, middle.u,
                     middle.v);
    }
    return false;
}

// Some sizes have bars at the sides.
inline bool is_test_picture(const Shown& shown) {
    return shown.mark().first >= 0 && shown.share_of(media::background) > 0.85;
}
inline bool is_all(const Shown& shown, Colour colour) { return shown.share_of(colour) > 0.95; }

// What was seen before doesn't count.
inline void sees_nothing() {
    const std::lock_guard lock(media::shown_mutex);
    media::newest = newest_slide = {};
}

inline void uses_camera(const std::string& source) {
    setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
    setenv("ZAN_CALL_VIDEO_IN", source.c_str(), 1);
}

// Once the service runs.
inline void looks_at_screen() { media::set_frame_callbacks(nullptr, media::take_frame, take_slide); }

}  // namespace zan::test
