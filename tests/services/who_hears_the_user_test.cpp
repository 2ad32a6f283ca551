// Who hears the user, and who doesn't: what he is told of his calls is true at the other ends.

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <iostream>
#include <numeric>
#include <set>

#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/mutation.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// The user is Alice's client, and bob_ is at once her registrar and the telephone at the other
// end. The tests act through the C functions, read the SIP that reaches bob_, answer it by hand
// where the moment matters, and compare the events Alice gets with the sound that arrives at
// bob_.media.
class WhoHearsTheUser : public testing::Test {
protected:
    WhoHearsTheUser() {
        // These are set before the client is built, so that it finds them from its start. Nobody
        // speaks in these tests, so the voice that bob_ hears has to come from this input.
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        setenv("ZAN_CALL_VIDEO_IN", "test", 1);
        alice_.emplace();
        EXPECT_TRUE(alice_->registers_at(bob_, "1000"));
    }

    // Comes back only when Alice has been told that the call stands, and leaves Bob's side of the
    // dialog in leg. A failure on the way is recorded but doesn't stop the test.
    uint32_t talks_to_bob(SipLeg& leg, uint32_t type = CALL_E_CALL_TYPE_AUDIO) {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, type, "2000"), 0U);
        leg = bob_.takes_call();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
        return call;
    }

    // Waiting for the ACK finishes the refused exchange before the test goes on, as an INVITE
    // refused with 491 is over only when that has come.
    void refuses(const SipText& invite) {
        bob_.reply(invite, 491, "Request Pending");
        bob_.expect("ACK");
    }

    // An emergency call needs a call id made beforehand. This doesn't wait for the other end: the
    // test decides whether bob_ takes the call or lets it ring.
    uint32_t calls_for_help(const char* number) {
        uint32_t help = 0;
        EXPECT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
        EXPECT_EQ(zan_call_emergency_call(help, number), 0U);
        return help;
    }

    // Takes the next such event whichever call it is about, so a hold reported for the wrong call
    // gives false as well as none at all.
    bool is_told_to_hold(uint32_t call) {
        const auto held = alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS);
        return held && held->p1 == call;
    }

    SipPhone bob_;
    // Optional, because the constructor has to set the environment first. It stands behind bob_
    // and so is destroyed before him, while its registrar is still there.
    std::optional<Client> alice_;
};

TEST_F(WhoHearsTheUser, NotWhoIsHeldAndComesBackFromHisOwnHold) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    leg.is_asked("recvonly");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    // Both holds overlap now. The end of Bob's own hold takes back only his, and the user's, which
    // is the older one, still keeps him from hearing.
    leg.holds();
    leg.resumes();
    EXPECT_FALSE(bob_.media.hears_a_voice());

    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    leg.is_asked();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(bob_.media.hears_a_voice());
}

// His ACK may get lost, and comes half a second later then.
TEST_F(WhoHearsTheUser, WhoTakesHimBackAsSoonAsHeIsAnswered) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    leg.holds();
    EXPECT_TRUE(bob_.media.hears_silence());
    // The end of his hold is sent by hand, so that the test keeps the 200 in its hands and can
    // delay the ACK until leg.confirms(answer).
    leg.sends(leg.request("INVITE").with_body("application/sdp", bob_.description()));
    const SipText answer = bob_.expect("200");
    EXPECT_TRUE(bob_.media.hears_a_voice());

    // The client accepts the wish at once, but the INVITE for it has to wait for the ACK, as Bob's
    // own INVITE isn't finished before.
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    EXPECT_TRUE(bob_.hears_nothing_of("INVITE", 100ms)) << "he can't be asked before he has confirmed the answer";
    leg.confirms(answer);
    leg.is_asked("recvonly");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
}

TEST_F(WhoHearsTheUser, NotWhoHasntAnsweredThatHeIsHeld) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    const SipText hold = bob_.expect("INVITE");
    // The voice stops when the hold is asked for, not when he agrees to it. His refusal then
    // undoes that, because the user is told that the hold failed.
    EXPECT_FALSE(bob_.media.hears_a_voice());
    refuses(hold);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_FAILED));
    EXPECT_TRUE(bob_.media.hears_a_voice()) << "the call goes on";

    // The next call doesn't wait for him. He may go on refusing: then he is held here alone.
    uint32_t next = 0;
    ASSERT_EQ(zan_call_start_call(&next, CALL_E_CALL_TYPE_AUDIO, "3000"), 0U);
    const SipText hold_for_next = bob_.expect("INVITE");
    // The empty job lets the call thread finish what it has begun before the clock is moved. The
    // three seconds then pass without real waiting.
    on_call_thread([] {});
    timers::advance(3s);
    const SipLeg other = bob_.rings();
    // The INVITE that arrives belongs to a new dialog, so the second call has gone out while the
    // hold of the first was still unanswered.
    EXPECT_NE(other.call_id, leg.call_id);
    refuses(hold_for_next);
    // The same refusal led to HOLD_FAILED above. Now the user has turned to another call, so the
    // first counts as held whatever its telephone says, and gets no sound.
    const auto held = alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS);
    EXPECT_TRUE(held && held->p1 == call);
    EXPECT_FALSE(bob_.media.hears_a_voice());
}

TEST_F(WhoHearsTheUser, NotWhoIsBeingAskedForPicturesWhenHelpIsCalled) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    ASSERT_EQ(zan_call_add_video(call), 0U);
    // The question about video stays open, and with it the only INVITE that may be under way in
    // this dialog. A hold can't be sent to him until it is answered.
    const SipText question = bob_.expect("INVITE");
    const uint32_t help = calls_for_help("112");
    bob_.takes_call();
    EXPECT_TRUE(is_told_to_hold(call)) << "although he hasn't answered";
    refuses(question);
    // With the question out of the way, the hold that the user was told of long ago is now made
    // known to Bob too.
    leg.is_asked("recvonly");

    // The same once more with the emergency call in the place of the first: it has an open
    // question of its own when the second call for help pushes it aside.
    ASSERT_EQ(zan_call_add_video(help), 0U);
    bob_.expect("INVITE");
    calls_for_help("110");
    bob_.rings();
    EXPECT_TRUE(is_told_to_hold(help)) << "who has helped first waits as well";
    EXPECT_FALSE(bob_.media.hears_a_voice());
}

TEST_F(WhoHearsTheUser, NotWhoThinksAboutPicturesWhileTheUserTurnsToSomebodyElse) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    ASSERT_EQ(zan_call_add_video(call), 0U);
    const SipText question = bob_.expect("INVITE");
    // A provisional answer stops the INVITE from being repeated, and leaves the question open for
    // as long as the test likes.
    bob_.reply(question, 100, "Trying");

    // Hold and unhold are both carried out at this end alone while the question is open: the
    // events come and the sound follows, though Bob isn't asked for either.
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    EXPECT_TRUE(is_told_to_hold(call));
    EXPECT_FALSE(bob_.media.hears_a_voice());
    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(bob_.media.hears_a_voice());

    uint32_t next = 0;
    ASSERT_EQ(zan_call_start_call(&next, CALL_E_CALL_TYPE_AUDIO, "3000"), 0U);
    EXPECT_TRUE(is_told_to_hold(call));
    SipLeg other = bob_.takes_call();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
    // The end of the second call doesn't bring the first one back. It stays held until the user
    // takes it back himself.
    other.hangs_up();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    // The refusal settles the question about video first. Only then can the hold go out that has
    // been in force here since the second call was dialled.
    refuses(question);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
    leg.is_asked("recvonly");
    EXPECT_FALSE(bob_.media.hears_a_voice()) << "he waits until he is taken back";
    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    leg.is_asked();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(bob_.media.hears_a_voice());
}

TEST_F(WhoHearsTheUser, WhoHasntAnsweredAHoldThatIsTakenBack) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    const SipText hold = bob_.expect("INVITE");
    bob_.reply(hold, 100, "Trying");
    EXPECT_FALSE(bob_.media.hears_a_voice());
    // Time passes and the call thread works off what has become due, so that the hold is taken
    // back well after it was asked for and still without an answer.
    timers::advance(3s);
    on_call_thread([] {});
    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    EXPECT_TRUE(bob_.media.hears_a_voice());

    // Says yes with Bob's usual description, whatever was offered, and doesn't wait for the ACK.
    const auto agrees = [&](const SipText& invite) {
        bob_.send_back(invite, bob_.answer_to(invite, 200).with_body("application/sdp", bob_.description()));
    };
    agrees(hold);
    // Bob has just agreed to a hold that no longer holds, so he must be told of its end by a
    // second INVITE. The voice has been back since the unhold and mustn't stop for either answer.
    const SipText resume = bob_.expect("INVITE");
    EXPECT_TRUE(bob_.media.hears_a_voice()) << "without a break";
    agrees(resume);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(bob_.media.hears_a_voice());
}

TEST_F(WhoHearsTheUser, NotWhoAgreesToAHoldButNotToItsEnd) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    const SipText hold = bob_.expect("INVITE");
    // Taken back while the hold is still unanswered, so its end can go out only after Bob's 200.
    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    bob_.send_back(hold, bob_.answer_to(hold, 200).with_body("application/sdp", bob_.description("recvonly")));
    refuses(bob_.expect("INVITE"));
    // The user hears of both outcomes: the hold took effect, its end didn't. The sound has to
    // agree with the last state both sides share, which is held.
    EXPECT_TRUE(is_told_to_hold(call));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_FAILED));
    EXPECT_TRUE(bob_.media.hears_silence());
}

// His ACK got lost, or comes by satellite: until then he can't be asked for anything.
TEST_F(WhoHearsTheUser, NotACallerWhoIsPutOnHoldBeforeHeConfirmsTheAnswer) {
    // Bob calls Alice and she accepts, but the ACK is left to the test. The tag in To and the
    // address in Contact are taken from the 200, since an ACK sent within the dialog needs both.
    // The result is the call's id, or 0 if no call came in, and the answer to confirm.
    const auto is_answered_in = [&](SipLeg& leg) {
        leg = bob_.begins_call("sip:1000@" + alice_->address, alice_->address);
        const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
        EXPECT_TRUE(incoming && zan_call_accept_call(incoming->p1, 0) == 0);
        const SipText answer = bob_.expect("200");
        leg.remote = answer.header("To");
        leg.target = uri_in(answer.header("Contact"));
        // The sound flows from the answer on, without waiting for the ACK. Otherwise the silence
        // looked for later would prove nothing.
        EXPECT_TRUE(bob_.media.hears_a_voice());
        return std::pair(incoming ? incoming->p1 : 0, answer);
    };
    enum { holds, holds_and_resumes, dials };
    for (const int wish : {holds, holds_and_resumes, dials}) {
        SCOPED_TRACE(wish);
        SipLeg leg, other;
        const auto [call, answer] = is_answered_in(leg);
        uint32_t next = 0;
        // Dialling a second number holds the first call without being asked to, so that all three
        // wishes begin with the caller losing the voice.
        ASSERT_EQ(wish == dials ? zan_call_start_call(&next, CALL_E_CALL_TYPE_AUDIO, "3000") : zan_call_hold_call(call),
                  0U);
        EXPECT_FALSE(bob_.media.hears_a_voice());
        timers::advance(3s);
        on_call_thread([] {});
        // A new call doesn't wait for the missing ACK: its INVITE is there although the caller
        // can't be asked to hold yet.
        if (wish == dials) other = bob_.rings();
        if (wish == holds_and_resumes) {
            ASSERT_EQ(zan_call_unhold_call(call), 0U);
            EXPECT_TRUE(bob_.media.hears_a_voice());
        }

        leg.confirms(answer);
        if (wish == holds_and_resumes) {
            // Hold and unhold have cancelled each other before Bob could be told of either.
            // Success is reported once he confirms, and no INVITE is sent, as nothing has changed
            // for him.
            EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
            EXPECT_TRUE(bob_.hears_nothing_of("INVITE", 200ms));
            EXPECT_TRUE(bob_.media.hears_a_voice());
        } else {
            // In the round that dials, two dialogs are open, so the Call-ID shows that it is the
            // first caller who is asked.
            EXPECT_EQ(leg.is_asked("recvonly").header("Call-ID"), leg.call_id);
            EXPECT_TRUE(is_told_to_hold(call));
        }
        ASSERT_EQ(zan_call_end_allcall(), 0U);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        // One such event comes for each call, so the round that dialled has two to collect. What
        // is left of events or messages would otherwise be taken for those of the next round.
        if (wish == dials) {
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
        while (bob_.next(100ms)) continue;
    }
}

TEST_F(WhoHearsTheUser, NotWhoTakesHisTimeToComeBackWhileHelpIsCalled) {
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    leg.is_asked("recvonly");
    ASSERT_TRUE(is_told_to_hold(call));
    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    // This INVITE would bring him back, and is left unanswered while help is called. The emergency
    // call rings without waiting for it.
    const SipText resume = bob_.expect("INVITE");
    calls_for_help("112");
    bob_.rings();
    // His late yes completes the unhold, so success is reported for it. But the emergency call has
    // the user by now, and the hold follows at once without a moment of sound.
    bob_.send_back(resume, bob_.answer_to(resume, 200).with_body("application/sdp", bob_.description()));
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(is_told_to_hold(call));
    EXPECT_FALSE(bob_.media.hears_a_voice());
}

TEST_F(WhoHearsTheUser, NorSeesHimWhoTakesPicturesThatWerentOffered) {
    // Video goes to a counter of its own at Bob's address. The picture lines have to be set before
    // the call, as his answer to it names the counter's port.
    const RtpCounter screen(bob_.host);
    bob_.picture = "m=video " + std::to_string(screen.port()) +
                   " RTP/AVP 106\r\na=rtpmap:106 H264/90000\r\na=fmtp:106 profile-level-id=42c01f\r\n";
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg, CALL_E_CALL_TYPE_VIDEO);
    // Without this the silence at the end could just mean that no video ever came.
    EXPECT_TRUE(screen.hears(5));
    ASSERT_EQ(zan_call_del_video(call), 0U);
    // Port 0 in an offer means that the stream is given up. bob_.picture still names the counter's
    // port at this moment, and nothing may be sent there all the same.
    EXPECT_NE(leg.is_asked().body.find("m=video 0 "), std::string::npos);
    EXPECT_TRUE(screen.hears_silence());
}

// Three others talk with the user in turn, and take holds as people do. Everything that can happen does so once in a
// round, always in another order, and after each step it is listened who hears him.
//
// ZAN_WALK_ROUNDS makes it longer, ZAN_WALK_SEED repeats one.
class HearingWalk : public WhoHearsTheUser {
protected:
    // What he does with the next INVITE of the user's: answer 200, answer 491, or keep it. It
    // holds for one INVITE, after which on_message sets it back to agrees.
    enum Mood { agrees, refuses, thinks };

    struct Other {
        SipLeg leg;
        // All of them live in the one telephone bob_, so each needs a port of his own to tell who
        // hears what. The pointer lets others_ grow and move its elements while the counter stays
        // where it is.
        std::unique_ptr<RtpCounter> ear;
        uint32_t call = 0;
        bool talks = false, is_muted = false;  // as the user knows it
        // Whether he holds the user. It is changed when his INVITE is sent, and changed back by
        // on_message if that is refused.
        bool holds = false;
        std::set<std::string> refused;  // changes of his own; a refusal may come again
        Mood mood = agrees;
        std::optional<SipText> unanswered;  // a change of the user's that he still thinks about

        // Somebody who hasn't answered yet isn't to hear the user even where talks is still true,
        // since a hold silences him before he agrees to it.
        bool hears() const { return talks && !is_muted && !unanswered; }
    };

    const struct {
        const char* name;
        // Begins something and needn't wait for its outcome, as the walk calls settle() after each
        // step. The array's size has to match its entries: a surplus one would have an empty
        // function, which throws when called.
        std::function<void()> happens;
    } steps_[12] = {
        {"is held", [this] { is_held(agrees); }},
        {"refuses to be held", [this] { is_held(refuses); }},
        {"doesn't say whether he is held", [this] { is_held(thinks); }},
        {"gives way", [this] { gives_way(agrees); }},
        {"gives way, or not", [this] { gives_way(refuses); }},
        {"gives way, or thinks about it", [this] { gives_way(thinks); }},
        {"holds the user, or not any more", [this] { holds_or_resumes(anybody()); }},
        {"comes back from his own hold, and is held",
         [this] {
             // settle() completes his first change before the second is sent. If he was holding
             // the user already, the two come in the other order: he resumes, then holds again.
             Other& other = somebody([](const Other& other) { return !other.talks && !other.unanswered; });
             holds_or_resumes(other), settle();
             holds_or_resumes(other);
         }},
        {"answers at last", [this] { answer_what_is_left(); }},
        {"isn't to hear the user", [this] { mute(somebody(&Other::hears)); }},
        {"is muted, or not any more", [this] { mute(anybody()); }},
        {"holds the user just as he is held",
         [this] {
             // Nothing is settled in between, so that the two INVITEs can cross. Either side may
             // then refuse the other's.
             Other& other = somebody(&Other::hears);
             holds_or_resumes(other);
             zan_call_hold_call(other.call);
         }},
    };

    void is_held(Mood mood) {
        Other& other = somebody(&Other::hears);
        // The mood has to be set before the hold, since it decides how the INVITE is answered when
        // settle() reads it.
        other.mood = mood;
        zan_call_hold_call(other.call);
    }

    void gives_way(Mood mood) {
        // Taking next back makes the client hold whoever talks now, so two of them may be asked.
        // The dice choose which of the two gets the mood: 1 the one who gives way, 0 the one who
        // comes back.
        Other& other = somebody(&Other::hears);
        Other& next = somebody([](const Other& other) { return !other.talks; });
        (roll(2) ? other : next).mood = mood;
        zan_call_unhold_call(next.call);
    }

    void mute(Other& other) {
        // Muting is between the user and his client, so nothing is sent to the other end. listen()
        // alone finds out whether it works.
        other.is_muted = !other.is_muted;
        EXPECT_EQ(zan_call_media_mute_mic(other.call, other.is_muted), 0U);
    }

    void holds_or_resumes(Other& other) {
        // The new state is noted before he knows whether it is accepted. From false it becomes
        // true and "sendonly" is sent; a refusal makes it false again.
        other.holds = !other.holds;
        other.leg.sends(other.leg.request("INVITE").with_body(
            "application/sdp", description(other, other.holds ? "sendonly" : "sendrecv")));
    }

    void answer_what_is_left() {
        for (Other& other : others_)
            if (other.unanswered) answer(other, *std::exchange(other.unanswered, {}));
    }

    // Needs at least one side. Steps and people are chosen with dice_ alone, so that a seed
    // repeats the choices.
    size_t roll(size_t sides) { return dice_() % sides; }
    Other& anybody() { return others_[roll(others_.size())]; }

    // Picks at random among those who meet the condition, which may be a lambda or a member such
    // as &Other::hears. If nobody does, talk_plainly() brings about a simple state first. If that
    // doesn't help either, the failure is recorded and anybody is returned, so that the caller has
    // a valid reference still.
    template <typename Condition>
    Other& somebody(Condition condition) {
        const auto fits = [&](const Other& other) { return std::invoke(condition, other); };
        if (std::ranges::none_of(others_, fits)) talk_plainly();
        if (std::ranges::none_of(others_, fits)) ADD_FAILURE() << "the user talks with nobody any more";
        std::vector<Other*> those;
        for (Other& other : others_)
            if (fits(other)) those.push_back(&other);
        return those.empty() ? anybody() : *those[roll(those.size())];
    }

    // With one of them, and nothing is left open.
    void talk_plainly() {
        // Open questions come first, because a dialog with an unfinished INVITE can't take
        // another. settle() then brings talks up to date, on which the choice below depends.
        answer_what_is_left();
        settle();
        for (Other& other : others_) {
            if (other.holds) holds_or_resumes(other);
            if (other.is_muted) mute(other);
        }
        if (std::ranges::none_of(others_, &Other::talks)) zan_call_unhold_call(anybody().call);
        settle();
    }

    std::string description(const Other& other, const std::string& direction) const {
        // Bob's description names his own port; this puts the ear's in its place, so "m=audio
        // 4000" becomes "m=audio 4010" if those are the two. The text must be found, or replace()
        // would throw.
        std::string text = bob_.description(direction);
        const std::string port = "m=audio " + std::to_string(bob_.media.port());
        return text.replace(text.find(port), port.size(), "m=audio " + std::to_string(other.ear->port()));
    }

    void answer(Other& other, const SipText& invite) {
        // The answer mirrors the offer and adds his own hold. Offered "sendonly", he says
        // "recvonly", but "inactive" if he holds the user too. Offered neither of these, he says
        // "sendonly" if he holds and "sendrecv" if not.
        const bool is_held = invite.body.find("a=sendonly") != std::string::npos;
        const bool is_silent = invite.body.find("a=inactive") != std::string::npos;
        const std::string direction = is_silent || (is_held && other.holds) ? "inactive"
                                      : is_held                             ? "recvonly"
                                      : other.holds                         ? "sendonly"
                                                                            : "sendrecv";
        bob_.send_back(invite, bob_.answer_to(invite, 200).with_body("application/sdp", description(other, direction)));
    }

    void hear_of(const Event& event) {
        const auto found = std::ranges::find(others_, event.p1, &Other::call);
        if (found == others_.end()) return;
        // talks follows only what the user is told. Failures change nothing, so after one of them
        // he is expected to hear the user, or not, just as before.
        if (event.id == CALL_E_EVT_CALL_CONNECTED || event.id == CALL_E_EVT_CALL_UNHOLD_SUCCESS) found->talks = true;
        if (event.id == CALL_E_EVT_CALL_HOLD_SUCCESS) found->talks = false;
    }

    void on_message(const SipText& message) {
        const auto found =
            std::ranges::find(others_, message.header("Call-ID"), [](const Other& other) { return other.leg.call_id; });
        if (found == others_.end()) return;
        if (!message.is_request()) {
            if (message.method() != "INVITE" || message.status() < 200) return;
            // Each final answer is confirmed, repeated ones too. But his change is undone only
            // when a refusal is seen for the first time: a second 491 with the same CSeq would
            // otherwise turn holds round again.
            const bool is_refused = message.status() >= 300;
            if (is_refused && found->refused.insert(message.header("CSeq")).second) found->holds = !found->holds;
            return found->leg.confirms(message);
        }
        if (message.method() != "INVITE") return;
        // The same INVITE comes again while he thinks about it. Without this line it would be met
        // with the mood agrees, and he would have answered after all.
        if (found->unanswered && found->unanswered->header("CSeq") == message.header("CSeq")) return;
        const Mood mood = std::exchange(found->mood, agrees);
        if (mood == refuses) return bob_.reply(message, 491, "Request Pending");
        if (mood == thinks)
            found->unanswered = message;
        else
            answer(*found, message);
    }

    // Until neither side has anything new for a while.
    void settle() {
        // One answer can bring forth the next INVITE or event, so a single look that finds nothing
        // isn't enough. Three passes in a row must stay empty, and anything new starts the count
        // again.
        for (int quiet = 0; quiet < 3;) {
            bool is_new = false;
            while (const auto message = bob_.next(50ms)) {
                on_message(*message);
                is_new = true;
            }
            for (const Event& event : alice_->all_until(0, 50ms)) {
                hear_of(event);
                is_new = true;
            }
            quiet = is_new ? 0 : quiet + 1;
        }
    }

    void meets_another() {
        Other& other = others_.emplace_back();
        // The ear comes before the call, because the offer already names its port.
        other.ear = std::make_unique<RtpCounter>(bob_.host);
        other.leg =
            bob_.begins_call("sip:1000@" + alice_->address, alice_->address, 5060, description(other, "sendrecv"));
        std::optional<Event> event = alice_->next(CALL_E_EVT_CALL_INCOMING);
        ASSERT_TRUE(event);
        other.call = event->p1;
        ASSERT_EQ(zan_call_accept_call(other.call, 0), 0U);
        for (bool is_answered = false; !is_answered;) {  // the others are held first
            const auto message = bob_.next(5s);
            ASSERT_TRUE(message);
            // The tag and the address from this 200 must be in the leg before on_message confirms
            // it. The INVITEs that hold the others come earlier in the same loop, and have to be
            // answered there for the new call to get on.
            is_answered =
                !message->is_request() && message->status() == 200 && message->header("Call-ID") == other.leg.call_id;
            if (is_answered)
                other.leg.remote = message->header("To"), other.leg.target = uri_in(message->header("Contact"));
            on_message(*message);
        }
        settle();
    }

    void listen() {
        // Counted before listening, so that only what arrives from now on matters. Packets from
        // before the step are no evidence against anybody.
        std::vector<int> before;
        for (const Other& other : others_) before.push_back(other.ear->voiced_packets());
        // Whether somebody listens who holds the user is his telephone's affair.
        const auto listens = [](const Other& other) { return other.hears() && !other.holds; };
        // Listening to the one who should hear also gives the others time to receive what they
        // shouldn't. If nobody should, a pause takes its place.
        if (const auto talks = std::ranges::find_if(others_, listens); talks != others_.end())
            EXPECT_TRUE(talks->ear->hears_a_voice()) << talks - others_.begin() << " doesn't hear him";
        else
            std::this_thread::sleep_for(250ms);
        for (size_t number = 0; number < others_.size(); ++number) {
            // A count that was 12 must still be 12: one voiced packet more is a failure. Whoever
            // hears the user but holds him is passed over by both checks.
            if (others_[number].hears()) continue;
            EXPECT_EQ(others_[number].ear->voiced_packets(), before[number]) << number << " hears him";
        }
    }

    // Declared before dice_, which is made from it: members are initialised in the order in which
    // they stand here.
    const uint32_t seed_ = from_environment("ZAN_WALK_SEED", std::random_device()());
    std::mt19937 dice_{seed_};
    std::vector<Other> others_;
};

TEST_F(HearingWalk, WhomTheUserIsToldToTalkWithHearsHimAndNobodyElse) {
    // Printed and flushed before anything happens, so that the seed is known even if the walk
    // breaks off.
    std::cout << "ZAN_WALK_SEED=" << seed_ << std::endl;
    // The second and the third call come in while the user is already talking.
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    // A fatal failure only leaves meets_another(), so it has to be passed on here. Otherwise the
    // walk would begin with somebody who has no call.
    for (int number = 0; number < 3; ++number) ASSERT_NO_FATAL_FAILURE(meets_another());
    std::string story;
    std::vector<size_t> round(std::size(steps_));
    std::iota(round.begin(), round.end(), 0);
    for (uint32_t rounds = from_environment("ZAN_WALK_ROUNDS", 1); rounds > 0; --rounds) {
        std::ranges::shuffle(round, dice_);
        for (const size_t step : round) {
            // The story grows with each step and is never cut, so a failure shows the whole way
            // that led to it.
            SCOPED_TRACE(story += std::string("; ") + steps_[step].name);
            steps_[step].happens();
            settle();
            listen();
            // After a failure the others no longer stand as is noted about them, and further
            // findings would only follow from the first.
            if (HasFailure()) return;
        }
    }
}

}  // namespace
}  // namespace zan::test
