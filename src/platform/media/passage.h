// What passes between the far end of a call and this side, whichever channels are open beneath.
#pragma once

namespace zan::media {

struct alignas(8) Passage {
    bool is_open = false;  // else silence goes out, and nothing of the other is heard or seen on either side
    bool hears_user = false;
    bool is_heard = false;  // by the user
    // Where several calls are mixed:
    bool is_mixed = false;            // it hears the others
    bool is_heard_by_others = false;  // and they hear it
    bool sees_user = false;
    bool is_seen = false;

    bool operator==(const Passage&) const = default;
};

// A call in which nobody keeps anything from the other.
constexpr Passage everything{.is_open = true,
                             .hears_user = true,
                             .is_heard = true,
                             .is_heard_by_others = true,
                             .sees_user = true,
                             .is_seen = true};

}  // namespace zan::media
