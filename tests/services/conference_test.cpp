// Three people on this client's conference hear each other, and nobody hears himself.

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

#include "media/far_end.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Gives each person a tone of their own, so that listening for a tone tells who hears whom. One
// SipPhone plays everybody but Alice and tells the calls apart by Call-ID, while Alice is the real
// client with a tone for a microphone. Holding a conference or coming back to it can send new
// INVITEs to the members, so the tests let members_agree answer these before they check events or
// sound. The suite runs once for each way of holding.
constexpr double alice_tone = 440, bob_tone = 700, carol_tone = 1100;

// The first way asks each member to hold, the second sends them nothing and silences the mixer.
// The constructor sets only the second, so the first is what the client does by itself.
constexpr uint32_t held_by_signalling = 3, held_in_the_mixer = 2;

class Conference : public testing::TestWithParam<uint32_t> {
protected:
    // The sound settings must be in the environment before the client exists, which is why it is
    // held in an optional and built here.
    Conference() {
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        alice_.emplace();
        if (GetParam() == held_in_the_mixer) alice_->set(CALL_D_CFG_CONF_TYPE, GetParam());
        EXPECT_TRUE(alice_->registers_at(others_, "1000"));
    }

    struct Person {
        media::FarEnd voice;
        SipLeg leg{};
        uint32_t call = 0;
        // Payload type 8 is G.711 A-law in RTP and has to match the 8 in the description below.
        explicit Person(double tone) : voice({.codec = &codec_named("G711A"), .payload_type = 8}, tone) {}

        // What is on its way when something changes still arrives.
        bool hears(double tone) {
            std::this_thread::sleep_for(200ms);
            return media::tone_in(voice.listen(300ms), tone) > 500;
        }
    };

    // The direction is seen from the person: "recvonly" agrees to be held, "sendonly" puts Alice
    // on hold, and "sendrecv" lets both sides be heard.
    std::string description(const Person& person, const std::string& direction) const {
        return "v=0\r\no=- 1 1 IN IP4 " + others_.host + "\r\ns=-\r\nc=IN IP4 " + others_.host +
               "\r\nt=0 0\r\nm=audio " + std::to_string(person.voice.port()) + " RTP/AVP 8\r\na=" + direction + "\r\n";
    }

    // Doesn't wait for the ACK, because members_agree reads all messages itself and skips that
    // one.
    void agree(Person& person, const SipText& invite, const std::string& direction) {
        others_.send_back(invite,
                          others_.answer_to(invite, 200).with_body("application/sdp", description(person, direction)));
    }
    void answer(Person& person, const SipText& invite, const std::string& direction) {
        agree(person, invite, direction);
        others_.expect("ACK");
    }

    // Starting a call while another is active first puts that one on hold. Its INVITE has to be
    // answered before the new call rings, so the person concerned must be named here.
    void call(Person& person, const char* number, Person* held = nullptr) {
        ASSERT_EQ(zan_call_start_call(&person.call, 0, number), 0U);
        if (held) answer(*held, others_.expect("INVITE"), "recvonly");
        person.leg = others_.rings();
    }
    void is_answered_by(Person& person) {
        const std::string& offer = person.leg.last_invite.body;
        // "m=audio " has 8 characters, so this points at the port. In "m=audio 40000 RTP/AVP 8"
        // the number ends at the next space and gives 40000.
        const size_t port = offer.find("m=audio ") + 8;
        answer(person, person.leg.last_invite, "sendrecv");
        person.voice.speak_from(others_.host);
        person.voice.talk_to(static_cast<uint16_t>(std::stoi(offer.substr(port))), alice_->address.c_str());
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
    }
    void talk_to(Person& person, const char* number, Person* held = nullptr) {
        call(person, number, held);
        is_answered_by(person);
    }

    // Every member that is asked to hold or to come back agrees, but for one who hangs up then. Answers how many were
    // asked.
    size_t members_agree(Person& first, Person& second, const char* direction, const Person* refuses = nullptr) {
        // A set, so that a member who is asked twice counts once.
        std::set<std::string> asked;
        // Goes on until no message has come for 500 ms, so it also ends when nobody is asked.
        while (const auto message = others_.next(500ms)) {
            if (message->method() == "BYE") others_.reply(*message, 200);
            if (message->method() != "INVITE" || !message->is_request()) continue;
            const std::string call = message->header("Call-ID");
            // A call that isn't the first person's is taken for the second's, so an INVITE for
            // anybody else must be taken off before this runs.
            if (refuses && call == refuses->leg.call_id)
                others_.reply(*message, 488);
            else
                agree(call == first.leg.call_id ? first : second, *message, direction);
            asked.insert(call);
        }
        return asked.size();
    }

    // Alice talks with both, and they hear each other.
    void bring_together(Person& bob, Person& carol) {
        talk_to(bob, "2000");
        talk_to(carol, "3000", &bob);
        ASSERT_EQ(zan_call_localconf_create(bob.call), 0U);
        ASSERT_EQ(zan_call_localconf_join(carol.call), 0U);
        members_agree(bob, carol, "sendrecv");
    }

    // Declared before the client and therefore destroyed after it, so the client still has its
    // server while it shuts down.
    SipPhone others_;
    std::optional<Client> alice_;
};

TEST_P(Conference, MixesEachForTheOthersAndFallsSilentWhileItIsHeld) {
    Person bob(bob_tone), carol(carol_tone);
    talk_to(bob, "2000");
    talk_to(carol, "3000", &bob);
    // Bob was put on hold for Carol's call, so nothing connects the two until the conference is
    // made.
    ASSERT_FALSE(bob.hears(carol_tone));

    ASSERT_EQ(zan_call_localconf_create(bob.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(carol.call), 0U);
    members_agree(bob, carol, "sendrecv");
    EXPECT_TRUE(bob.hears(carol_tone));
    EXPECT_TRUE(bob.hears(alice_tone));
    EXPECT_FALSE(bob.hears(bob_tone));
    EXPECT_TRUE(carol.hears(bob_tone));
    EXPECT_TRUE(carol.hears(alice_tone));
    EXPECT_FALSE(carol.hears(carol_tone));

    // Despite its name this works on one call: Alice falls silent for Bob and is still heard by
    // Carol.
    ASSERT_EQ(zan_call_localconf_mute_self(bob.call), 0U);
    EXPECT_FALSE(bob.hears(alice_tone));
    EXPECT_TRUE(carol.hears(alice_tone)) << "Alice said it to Bob alone";

    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    // Both members are asked when the hold is signalled, and none when the mixer does it.
    EXPECT_EQ(members_agree(bob, carol, "recvonly"), GetParam() == held_by_signalling ? 2U : 0U);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
    EXPECT_FALSE(bob.hears(carol_tone));
    EXPECT_FALSE(carol.hears(alice_tone));

    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    members_agree(bob, carol, "sendrecv");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));
    EXPECT_TRUE(bob.hears(carol_tone));
    EXPECT_FALSE(bob.hears(alice_tone)) << "to come back is no wish to be heard";
    ASSERT_EQ(zan_call_localconf_unmute_self(bob.call), 0U);
    EXPECT_TRUE(bob.hears(alice_tone));

    ASSERT_EQ(zan_call_localconf_mute_conferee(carol.call), 0U);
    call_s_confer_local_info conference{};
    ASSERT_EQ(zan_call_localconf_get_conferstate(&conference), 0U);
    // The members stand in the order in which they came in: Bob, whose call began the conference,
    // then Carol.
    EXPECT_EQ(conference.conferees[0].is_mute, 0U);
    EXPECT_EQ(conference.conferees[1].is_mute, 1U);
    EXPECT_FALSE(bob.hears(carol_tone));
    EXPECT_TRUE(bob.hears(alice_tone));
    ASSERT_EQ(zan_call_localconf_unmute_conferee(carol.call), 0U);
    EXPECT_TRUE(bob.hears(carol_tone));
}

TEST_P(Conference, HearsAMemberAgainWhoHeldItMeanwhile) {
    Person bob(bob_tone), carol(carol_tone);
    bring_together(bob, carol);

    // Bob holds Alice himself, and then the conference is held as well. He comes back during that
    // time, so the return of the conference must not leave him on his own old hold.
    bob.leg.asks_for(description(bob, "sendonly"));
    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    members_agree(bob, carol, "recvonly");
    bob.leg.asks_for(description(bob, "sendrecv"));
    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    members_agree(bob, carol, "sendrecv");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));
    EXPECT_TRUE(carol.hears(bob_tone));
    EXPECT_TRUE(bob.hears(carol_tone));
}

TEST_P(Conference, IsComeBackToAlone) {
    // Dave can share Bob's tone, since no check here has to tell the two apart.
    Person bob(bob_tone), carol(carol_tone), dave(bob_tone);
    bring_together(bob, carol);
    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    members_agree(bob, carol, "recvonly");
    talk_to(dave, "4000");
    EXPECT_TRUE(dave.hears(alice_tone));

    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    // Coming back to the conference first holds the call outside it. This request must be answered
    // before the members are dealt with, or it would be answered in Carol's name.
    const SipText hold = others_.expect("INVITE");
    EXPECT_EQ(hold.header("Call-ID"), dave.leg.call_id);
    answer(dave, hold, "recvonly");
    members_agree(bob, carol, "sendrecv");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));
    EXPECT_TRUE(carol.hears(alice_tone));
    EXPECT_FALSE(dave.hears(alice_tone));

    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    members_agree(bob, carol, "recvonly");
    // This call is still ringing, so there is nothing to hold yet, and coming back cancels it.
    uint32_t called = 0;
    ASSERT_EQ(zan_call_start_call(&called, 0, "5000"), 0U);
    others_.rings();
    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    others_.expect("CANCEL");
}

TEST_P(Conference, IsntHeardByWhoAnswersWhileItWaits) {
    Person bob(bob_tone), carol(carol_tone);
    talk_to(bob, "2000");
    // Carol's call only rings when it joins; she answers later, when the conference is already
    // held.
    call(carol, "3000", &bob);
    ASSERT_EQ(zan_call_localconf_create(bob.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(carol.call), 0U);
    members_agree(bob, carol, "sendrecv");

    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    members_agree(bob, carol, "recvonly");
    is_answered_by(carol);
    // Carol answers a request to hold with 488, so her telephone goes on listening and the silence
    // has to come from Alice's side.
    members_agree(bob, carol, "recvonly", &carol);
    EXPECT_FALSE(carol.hears(alice_tone)) << "though her telephone takes no hold";

    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    members_agree(bob, carol, "sendrecv");
    EXPECT_TRUE(carol.hears(alice_tone));
}

TEST_P(Conference, BeginsWithoutWhoTalksWithTheUserButDoesntBelongToIt) {
    constexpr double dave_tone = 1300;
    Person bob(bob_tone), carol(carol_tone), dave(dave_tone);
    talk_to(bob, "2000");
    talk_to(carol, "3000", &bob);
    // Each new call holds the one before it, so Dave is the one talking with Alice when a
    // conference of the other two begins.
    talk_to(dave, "4000", &carol);

    ASSERT_EQ(zan_call_localconf_create(bob.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(carol.call), 0U);
    const SipText hold = others_.expect("INVITE");
    EXPECT_EQ(hold.header("Call-ID"), dave.leg.call_id);
    answer(dave, hold, "recvonly");
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_LCONF_HOLD_SUCESS, 200ms)) << "it only begins";
    members_agree(bob, carol, "sendrecv");
    EXPECT_TRUE(carol.hears(alice_tone));
    EXPECT_TRUE(carol.hears(bob_tone));
    EXPECT_FALSE(carol.hears(dave_tone));
    EXPECT_FALSE(dave.hears(alice_tone));
    EXPECT_FALSE(dave.hears(bob_tone));
}

using ConferenceHeldByRequest = Conference;

// The alias makes a suite of its own from the same fixture, which is run only with the signalled
// hold, as these tests count on members being asked.
TEST_P(ConferenceHeldByRequest, IsOverWhenItsOnlyCallEndsBeforeAnybodyJoins) {
    Person bob(bob_tone), carol(carol_tone), dave(bob_tone);
    talk_to(dave, "4000");
    ASSERT_EQ(zan_call_localconf_create(dave.call), 0U);
    dave.leg.hangs_up();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_LCONF_CONFER_ENDED));

    talk_to(bob, "2000");
    talk_to(carol, "3000", &bob);
    // Begun from Carol's call and joined by Bob, to show that nothing of the conference that ended
    // stands in the way.
    ASSERT_EQ(zan_call_localconf_create(carol.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(bob.call), 0U);
    members_agree(bob, carol, "sendrecv");
    EXPECT_TRUE(bob.hears(carol_tone));
}

TEST_P(ConferenceHeldByRequest, GoesOnWithWhoeverComesBackAndCanBeHeldAgain) {
    Person bob(bob_tone), carol(carol_tone);
    bring_together(bob, carol);
    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    members_agree(bob, carol, "recvonly");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));

    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    // Both are asked to come back, and Bob refuses. He is out of the conference after that, so the
    // next hold asks one member and still succeeds.
    EXPECT_EQ(members_agree(bob, carol, "sendrecv", &bob), 2U);
    EXPECT_TRUE(carol.hears(alice_tone));

    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    EXPECT_EQ(members_agree(bob, carol, "recvonly"), 1U);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
}

INSTANTIATE_TEST_SUITE_P(Held, ConferenceHeldByRequest, testing::Values(held_by_signalling));
INSTANTIATE_TEST_SUITE_P(Held, Conference, testing::Values(held_by_signalling, held_in_the_mixer));

}  // namespace
}  // namespace zan::test
