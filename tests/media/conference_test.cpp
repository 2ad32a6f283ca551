// Who hears whom.

#include "media/engine_test.h"

namespace zan::media {

using namespace std::chrono_literals;

class Conference : public EngineTest {
protected:
    // What an end hears of the microphone and of two others.
    struct Heard {
        bool mic, first, second;
        bool operator==(const Heard&) const = default;
    };
    // Measures three tones in the same 300 ms. A level between silent and loud counts as a
    // failure, so that half a tone is never taken for a yes or a no.
    static Heard ear(FarEnd& end, double first, double second) {
        const auto sound = end.listen(300ms);
        const auto hears = [&](double tone) {
            const double level = tone_in(sound, tone);
            EXPECT_TRUE(level > loud || level < silent) << tone << " Hz at " << level;
            return level > loud;
        };
        return {hears(mic_tone), hears(first), hears(second)};
    }
};

// Each end has its own codec and its own tone, so a mix has to pass between codecs, and a tone
// tells whose voice it is.
TEST_F(Conference, EveryoneHearsAllOthersAndNeverThemselves) {
    const AudioParams a_law{.codec = &codec_named("G711A"), .payload_type = 8},
        wide{.codec = &codec_named("G722_64K"), .payload_type = 9};
    FarEnd ann(a_law, 700), ben(wide, 1000), cleo({}, 1500);
    const uint32_t with_ann = call(ann, a_law), with_ben = call(ben, wide), with_cleo = call(cleo);
    settle();
    EXPECT_EQ(ear(ann, 1000, 1500), (Heard{true, false, false})) << "three calls are no conference yet";

    // Being mixed is what makes a conference: each call needs it for itself, on top of letting
    // everything pass.
    Passage member = everything;
    member.is_mixed = true;
    for (const uint32_t session : {with_ann, with_ben, with_cleo}) ASSERT_EQ(let_pass(session, member), done);
    settle();
    EXPECT_EQ(ear(ann, 1000, 1500), (Heard{true, true, true}));
    EXPECT_EQ(ear(ben, 700, 1500), (Heard{true, true, true}));
    EXPECT_EQ(ear(cleo, 700, 1000), (Heard{true, true, true}));
    // ear() was asked for the others' tones only, so Ben's own 1000 Hz are looked for separately.
    EXPECT_LT(tone_in(ben.listen(300ms), 1000), silent) << "nobody hears himself";

    Passage muted = member;
    // Ben falls silent for the user and for the other members. What he hears himself is left as it
    // was.
    muted.is_heard = muted.is_heard_by_others = false;
    ASSERT_EQ(let_pass(with_ben, muted), done);
    settle();
    EXPECT_EQ(ear(ann, 1000, 1500), (Heard{true, false, true}));
    EXPECT_EQ(ear(ben, 700, 1500), (Heard{true, true, true})) << "a muted member still listens";
    ASSERT_EQ(let_pass(with_ben, member), done);

    // The user mutes himself towards one member, then puts that member on hold.
    Passage keeps_quiet = member;
    // The microphone is kept from Ann alone; she still gets the voices of the others.
    keeps_quiet.hears_user = false;
    ASSERT_EQ(let_pass(with_ann, keeps_quiet), done);
    settle();
    EXPECT_EQ(ear(ann, 1000, 1500), (Heard{false, true, true}));
    // An empty Passage lets nothing through in either direction, which is what holding means. Cleo
    // below loses Ann's tone and keeps Ben's.
    ASSERT_EQ(let_pass(with_ann, {}), done);
    settle();
    EXPECT_EQ(ear(ann, 1000, 1500), (Heard{false, false, false}));
    EXPECT_EQ(ear(cleo, 700, 1000), (Heard{true, false, true}));
    ASSERT_EQ(let_pass(with_ann, member), done);
    settle();
    EXPECT_EQ(ear(ann, 1000, 1500), (Heard{true, true, true}));
}

// After a transfer two may have a second call with each other, and both have a conference.
TEST_F(Conference, NothingGoesRoundBetweenTwoMembersAtOneTelephone) {
    const uint32_t there = new_session(), back = new_session();
    // Each of the two sessions sends to the other's port, so the engine has a call with itself.
    for (const auto& [session, other] : {std::pair{there, back}, {back, there}}) {
        ASSERT_EQ(open_channel(session, channel_to(port_of(other))), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
    }
    FarEnd ann({}, 700), ben({}, 1000);
    const uint32_t with_ann = call(ann), with_ben = call(ben);
    Passage member = everything;
    member.is_mixed = true;
    // The microphone would come on both ways. Without it, the two far ends are the only sources.
    member.hears_user = false;
    for (const uint32_t session : {there, back, with_ann, with_ben}) ASSERT_EQ(let_pass(session, member), done);
    settle();
    // Ben's tone goes from with_ben into the mix for one of the two sessions, arrives at the other
    // and is mixed for him there. That's the way by which he hears himself here.
    EXPECT_EQ(ear(ben, 700, 1000), (Heard{false, true, true})) << "the other conference hears him, and he hears it";

    ann.hang_up();
    std::this_thread::sleep_for(500ms);  // her last word takes its way
    // If sound circled between there and back, Ann's 700 Hz would still be heard after she has
    // hung up.
    EXPECT_EQ(ear(ben, 700, 1000), (Heard{false, false, true})) << "she is gone";
}

// Three who have each other in conferences send on whatever comes.
TEST_F(Conference, WhatGoesRoundDiesAway) {
    FarEnd ann({}, 700), ben({}, 1000);
    const uint32_t with_ann = call(ann), with_ben = call(ben);
    Passage member = everything;
    member.is_mixed = true;
    for (const uint32_t session : {with_ann, with_ben}) ASSERT_EQ(let_pass(session, member), done);
    settle();
    const double before = tone_in(ben.listen(300ms), 700);
    ann.sound().mix_in(std::array{7U});  // she has others in her conference
    settle();
    const double after = tone_in(ben.listen(300ms), 700);
    // What was mixed before is passed on weaker, but must still be heard well. At 0.7 a round, ten
    // rounds leave 0.7^10, less than 3 percent, so a circle falls silent.
    EXPECT_TRUE(after > loud && after < 0.7 * before) << after << " of " << before;
}

TEST_F(Conference, ShowsWhoTalks) {
    FarEnd ann({}, 700);
    const uint32_t with_ann = call(ann);
    Passage member = everything;
    member.is_mixed = true;
    ASSERT_EQ(let_pass(with_ann, member), done);
    // Nobody asks who talks: Ann's tone alone has to cause the notice. It is empty if none came,
    // which the next line checks before it is used.
    const auto talks = notice<AttenderStatus>();
    ASSERT_TRUE(talks);
    EXPECT_EQ(talks->session, with_ann);
    EXPECT_EQ(talks->status, 1u);
}

TEST_F(Conference, MutesAndLoopsConcernOneCall) {
    FarEnd ann({}, 700), ben({}, 1000);
    const uint32_t with_ann = call(ann);
    call(ben);
    Passage muted = everything;
    // The calls aren't mixed here, so Ann and Ben can't hear each other, and the mute may change
    // Ann's call alone.
    muted.hears_user = false;
    ASSERT_EQ(let_pass(with_ann, muted), done);
    settle();
    EXPECT_EQ(ear(ann, 700, 1000), (Heard{false, false, false}));
    EXPECT_EQ(ear(ben, 700, 1000), (Heard{true, false, false}));

    // The mute is still on. So Ann gets her own 700 Hz back, but no microphone.
    ASSERT_EQ(set_remote_audio_loop(with_ann, 1), done);
    settle();
    EXPECT_EQ(ear(ann, 700, 1000), (Heard{false, true, false})) << "the far end asked to hear itself";
}

}  // namespace zan::media
