/*
 * Checks which streams passage_of lets through between the user and one call, and whether
 * shown_user covers the user's camera, both worked out from the state of all calls together. Calls
 * sets up a live call beside a held one; each row of the table changes that start in one way, and
 * passes() folds the answer into bits that are compared with the row. The camera test instead
 * leads a single set of calls through several states, so each of its steps builds on those before
 * it.
 */
#include "calls/media/who_hears_whom.h"

#include <gtest/gtest.h>

namespace zan::test {

namespace {

// The user talks with somebody by sound and picture, and has another call.
struct Calls {
    // The references below point into this vector, so it has to be declared first and must not
    // grow. A copy of Calls would still refer to the places of the original; build a new one
    // instead.
    std::vector<Call> places = std::vector<Call>(3);
    Call& call = places[0];
    Call& other = places[1];

    Calls() {
        for (Call* one : {&call, &other}) {
            one->in_use = true;
            // The ids follow the places: 0x100 for call and 0x101 for other. The third place stays
            // unused.
            one->id = 0x100 + static_cast<uint32_t>(one - places.data());
            one->state = CallState::held;
            one->media.channels[media::main_video][media::send].open = true;
        }
        call.state = CallState::live;
    }
};

// One bit for each answer, so that a row can say "all but the voice" as all & ~voice. Note that
// all leaves out from_others, which only holds for calls that are mixed.
enum Passes : uint32_t {
    nothing = 0,
    voice = 1,        // the user's
    picture = 2,      // likewise
    far_voice = 4,    // to the user
    far_picture = 8,  // likewise
    to_others = 16,   // the far voice to the others that are mixed
    from_others = 32,
    all = voice | picture | far_voice | far_picture | to_others,
};

uint32_t passes(const Calls& calls) {
    const media::Passage passage = passage_of(calls.call, calls.places);
    // A bool times a flag is the flag or 0, so a call that is only heard and seen gives 4 + 8 =
    // 12.
    return passage.hears_user * voice | passage.sees_user * picture | passage.is_heard * far_voice |
           passage.is_seen * far_picture | passage.is_heard_by_others * to_others | passage.is_mixed * from_others;
}

struct Case {
    const char* name;
    uint32_t passes;
    // Only a lambda without captures turns into a plain function pointer, which also lets the
    // table be constexpr. A case can therefore change nothing but the two calls it is handed.
    void (*happens)(Call& call, Call& other);
};

constexpr Case cases[] = {
    {"a conversation", all, [](Call&, Call&) {}},

    {"rings here", nothing, [](Call& call, Call&) { call.state = CallState::incoming; }},
    {"was answered just now", all,
     [](Call& call, Call&) {
         call.state = CallState::incoming;
         call.answered = true;
     }},
    {"was answered just now, and the user has gone on to somebody else", nothing,
     [](Call& call, Call&) {
         call.state = CallState::incoming;
         call.answered = true;
         // A hold that is merely queued silences the call already, although the state is still
         // incoming and the answer was given.
         call.hold.next = Pending::hold;
     }},
    {"is answered on hold", nothing,
     [](Call& call, Call&) {
         call.state = CallState::incoming;
         call.answered = true;
         // Same outcome as with hold.next above, this time because the hold is already under way.
         call.pending = Pending::hold;
     }},
    {"rings there, and is heard already", all, [](Call& call, Call&) { call.state = CallState::outgoing; }},
    {"is over", nothing, [](Call& call, Call&) { call.state = CallState::ended; }},

    {"is held", nothing, [](Call& call, Call&) { call.state = CallState::held; }},
    {"hasn't answered that it is held", nothing, [](Call& call, Call&) { call.pending = Pending::hold; }},
    {"hasn't answered that it is held, and isn't to be any more", all,
     [](Call& call, Call&) {
         call.pending = Pending::hold;
         // The latest wish decides: a pending hold alone silences a live call, but a resume queued
         // behind it lets everything through again.
         call.hold.next = Pending::resume;
     }},
    {"hasn't answered that it is taken back", nothing,
     [](Call& call, Call&) {
         call.state = CallState::held;
         // Taking back a held call is different from holding one: silence begins with the request,
         // but sound returns only when the state has changed.
         call.pending = Pending::resume;
     }},
    {"is held by the far end, whose music is heard", all & ~picture,
     [](Call& call, Call&) { call.hold.by_peer = true; }},

    {"speaks by intercom", all & ~voice,
     [](Call& call, Call&) {
         call.uri_type = UriType::intercom;
         // Only the user's voice stops; the picture still goes out although the directions say
         // receive only.
         call.hold.directions = MediaDirections::all(receive_only);
     }},

    {"microphone muted", all & ~voice, [](Call& call, Call&) { call.media.mutes.microphone = true; }},
    {"loudspeaker muted", all & ~far_voice, [](Call& call, Call&) { call.media.mutes.loudspeaker = true; }},
    {"own picture stopped", all & ~picture, [](Call& call, Call&) { call.media.mutes.pictures_stopped = true; }},
    {"without a picture", all & ~picture,
     [](Call& call, Call&) { call.media.channels[media::main_video][media::send].open = false; }},

    {"in a conference", all | from_others, [](Call& call, Call&) { call.media.is_mixed = true; }},
    {"muted member", (all | from_others) & ~(far_voice | to_others),
     [](Call& call, Call&) { call.media.is_mixed = call.conference.muted = true; }},
    {"member that plays music", (all | from_others) & ~(far_voice | to_others | picture),
     [](Call& call, Call&) { call.media.is_mixed = call.hold.by_peer = true; }},
    {"held member", nothing,
     [](Call& call, Call&) {
         call.media.is_mixed = true;
         // Being held outweighs being mixed, so even from_others is gone.
         call.state = CallState::held;
     }},

    {"beside a call for help", nothing,
     [](Call&, Call& other) {
         other.emergency = true;
         // Another call for help silences this one while it is outgoing, not just once it is live.
         // The next cases list what lifts that: the call for help is held, both are mixed, or this
         // call is one for help itself.
         other.state = CallState::outgoing;
     }},
    {"beside a call for help that is held", all, [](Call&, Call& other) { other.emergency = true; }},
    {"in one conference with a call for help", all | from_others,
     [](Call& call, Call& other) {
         call.media.is_mixed = other.media.is_mixed = other.emergency = true;
         other.state = CallState::live;
     }},
    {"a call for help", all,
     [](Call& call, Call& other) {
         call.emergency = other.emergency = true;
         other.state = CallState::live;
     }},
    {"gives way to a call that the far end wants", all & ~(picture | far_picture),
     [](Call& call, Call& other) {
         other.state = CallState::outgoing;
         other.is_replacing = true;
         // The id ties the new call to the one it replaces. Only the pictures are given up, in
         // both directions; the voices go on meanwhile.
         other.replaced_call = call.id;
     }},
};

TEST(WhoHearsWhom, FollowsFromTheStateOfAllCalls) {
    for (const Case& one : cases) {
        // Every row gets calls of its own, otherwise the changes of one would show in the next.
        Calls calls;
        one.happens(calls.call, calls.other);
        EXPECT_EQ(passes(calls), one.passes) << one.name;
    }
}

TEST(WhoHearsWhom, CameraStaysCoveredUntilItIsUncoveredInTheCallThatGoesOn) {
    Calls calls;
    EXPECT_EQ(shown_user(calls.places, "holiday.png"), (media::ShownUser{false, "holiday.png"}));
    // This call is held and the live one has no mute, yet the camera is covered: the wish carries
    // over from a call that waits.
    calls.other.media.mutes.camera = true;
    EXPECT_TRUE(shown_user(calls.places, {}).is_covered) << "though for another call, which waits";
    // Uncovering it in the live call outweighs the cover set in the waiting one.
    calls.call.media.mutes.camera_uncovered = true;
    EXPECT_FALSE(shown_user(calls.places, {}).is_covered);
    calls.call.state = CallState::held;
    // Now the roles are exchanged, so the cover set in this call counts and the uncovering in the
    // held one doesn't.
    calls.other.state = CallState::live;
    EXPECT_TRUE(shown_user(calls.places, {}).is_covered) << "where it was covered";
    // With no channel open for pictures, the cover has no effect, though mutes.camera is still
    // set.
    calls.other.media.channels = {};
    EXPECT_FALSE(shown_user(calls.places, {}).is_covered) << "no pictures";
    calls.other.state = CallState::held;
    // The channels are still closed; the promise that the pictures return is enough to make this
    // call's cover count again.
    calls.other.hold.back_to_video = true;
    calls.call.state = CallState::live;
    // Without this reset the live call would uncover the camera, as it did above, and the check
    // would say nothing about back_to_video.
    calls.call.media.mutes.camera_uncovered = false;
    EXPECT_TRUE(shown_user(calls.places, {}).is_covered) << "they come back with the call";
}

}  // namespace

}  // namespace zan::test
