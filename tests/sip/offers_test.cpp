// Offers, answers and refreshes, also those that are refused, come late or cross.
#include <gtest/gtest.h>

#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

// Alice is the stack, Bob somebody else's telephone.
struct Offers : testing::Test {
    Telephone alice;
    SipPhone bob;

    // Returns only once Alice has reported the call as connected, so a test can change the call at
    // once. The leg keeps the INVITE she sent, which a test can read back as last_invite.
    SipLeg alice_calls_bob() {
        alice.call(bob.host, CallAim::ip_address);
        SipLeg call = bob.takes_call();
        EXPECT_TRUE(alice.hears("connected 7001"));
        return call;
    }
    // Bob's INVITE has arrived. With a body "" Alice has to make the offer.
    SipLeg bob_calls_alice(const std::string& require = "", const std::string& body = "offer") {
        // The INVITE below is for user 1001, so the account of that name is set before Bob sends
        // it.
        const SipAccount account = alice.account("1001", {});
        sip::set_account(0, &account, false);
        SipText invite = bob.request("INVITE", "sip:1001@" + alice.address);
        if (!require.empty()) invite.add("Require", require);
        // The word "offer" stands for Bob's description as it is at this moment. A test that wants
        // other codecs therefore sets bob.formats and bob.codecs before it calls this. Any other
        // text is sent as it stands.
        if (!body.empty()) invite.with_body("application/sdp", body == "offer" ? bob.description() : body);
        bob.send(invite, alice.address);
        EXPECT_TRUE(alice.hears("incoming_call 7001"));
        // Bob is the caller, so his side is From. To has no tag yet, as Alice has not answered: a
        // test has to take the tag from her 180 or 200 before it sends anything more within the
        // call.
        return leg_of(invite, invite.header("From"), invite.header("To"));
    }
    // Local and remote are meant from Bob's side: From and To of the INVITE when he calls, the
    // other way round when Alice does.
    SipLeg leg_of(const SipText& invite, const std::string& local, const std::string& remote) {
        return {&bob, invite, invite.header("Call-ID"), local, remote, "sip:1001@" + alice.address, 1, alice.address,
                5060, {}};
    }
    // Gives the final status for this request and keeps the whole answer in last_answer. Requests,
    // provisional answers and answers to other methods are taken from Bob's queue and dropped. The
    // five seconds count anew for each message. If nothing more comes, the result is 0 and
    // last_answer is still the one from before.
    int status_of(SipLeg& call, const SipText& request) {
        call.sends(request);
        while (const auto answer = bob.next(5s))
            if (!answer->is_request() && answer->method() == request.method() && answer->status() >= 200) {
                last_answer = *answer;
                return answer->status();
            }
        return 0;
    }
    SipText last_answer;
};

// The refused offer has its sound further down than the one in force.
TEST_F(Offers, ARefusedOneLeavesNoTrace) {
    // Sound is the fourth media line here, but the first in the description in force. Had the
    // refused offer left its order behind, m=audio would no longer be the first m= in what Alice
    // writes next, which is what both comparisons below look for.
    const std::string other_order = "v=0\r\no=bob 1 99 IN IP4 " + bob.host + "\r\ns=-\r\nc=IN IP4 " + bob.host +
                                    "\r\nt=0 0\r\nm=video 4002 RTP/AVP 34\r\nm=application 4004 UDP/BFCP *\r\n"
                                    "m=video 4006 RTP/AVP 34\r\nm=audio 4000 RTP/AVP 3\r\n";
    SipLeg call = alice_calls_bob();
    EXPECT_EQ(call.asks_for(other_order).status(), 488);

    // Whoever makes the next offer, it is about the sound that runs.
    sip::modify_connection(alice.connection, CallChange::hold);
    const SipText offer = call.is_asked();
    EXPECT_EQ(offer.body.find("m=audio"), offer.body.find("m=")) << offer.body;
    // The last figure tells whose change it was: 1 for one that Alice began, 0 for one that came
    // from Bob, as at the end of this test.
    ASSERT_TRUE(alice.hears("change_result 7001 0 1"));
    // An INVITE without a body asks Alice for an offer. It comes in her 200, so last_answer holds
    // an offer, and Bob's answer to it has to travel in the ACK.
    EXPECT_EQ(status_of(call, call.request("INVITE")), 200);
    EXPECT_EQ(last_answer.body.find("m=audio"), last_answer.body.find("m=")) << last_answer.body;
    bob.send(call.request("ACK").with_body("application/sdp", bob.description()), alice.address);
    EXPECT_TRUE(alice.hears("change_result 7001 0 0"));
}

// Bob thinks better of it while the answer is on its way: that counts, and he confirms it.
TEST_F(Offers, OneThatWasAcceptedCannotBeTakenBack) {
    SipLeg call = alice_calls_bob();
    SipText hold = call.request("INVITE").with_body("application/sdp", bob.description("sendonly"));
    // The number is set outright, because a CANCEL must carry the same one as the INVITE that it
    // is meant for. As a copy of the INVITE it shares the other headers too; only the method, in
    // the start line and in CSeq, and the body differ.
    hold.set("CSeq", "2 INVITE");
    SipText cancel = hold;
    cancel.start.replace(0, 6, "CANCEL");
    bob.send(hold, call.host);
    bob.send(cancel.set("CSeq", "2 CANCEL").with_body("", ""), call.host);
    for (int i = 0; i < 4; ++i) alice.settle();  // both have come before she reads the first
    // The CANCEL gets its own 200, which says only that it was understood. The INVITE is then
    // still answered with 200 and not with 487, so Bob owes an ACK for it.
    ASSERT_EQ(bob.expect("200").method(), "CANCEL");
    const SipText answer = bob.expect("200");
    ASSERT_EQ(answer.method(), "INVITE");
    call.confirms(answer);
    EXPECT_TRUE(alice.hears("change_result 7001 0 0"));
    // These are 48 seconds, more than the 32 for which SIP lets a 200 wait for its ACK. If Alice
    // had not taken the confirmation, she would have given the call up by now.
    for (int i = 0; i < 12; ++i) alice.pass(4s);
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u);
}

TEST_F(Offers, SoundAndKeysKeepTheNumbersThatTheOtherSideGaveThem) {
    // Alice would number Opus 112 herself, but Bob's offer calls it 96. Her later offer must use
    // his number, and so must the channels in both directions.
    alice.offer.streams[0].formats = {{&codec_named("OPUS"), 112}, digit_events(97)};
    bob.formats = "96 97";
    bob.codecs = "a=rtpmap:96 opus/48000/2\r\na=rtpmap:97 telephone-event/48000\r\n";
    SipLeg call = bob_calls_alice();
    sip::answer_connection(alice.connection, 7001);
    bob.is_answered(call);
    ASSERT_TRUE(alice.hears("connected 7001"));

    sip::modify_connection(alice.connection, CallChange::of_media);
    const std::string offer = call.is_asked().body;
    // The blank after 96 matters: Opus has to be the first format, with at least one more behind
    // it.
    for (const char* kept : {"RTP/AVP 96 ", "a=rtpmap:97 telephone-event/48000\r\n"})
        EXPECT_NE(offer.find(kept), std::string::npos) << offer;
    ASSERT_TRUE(alice.hears("change_result 7001 0 1"));
    for (const media::ChannelRecord& channel : alice.channels)
        EXPECT_EQ(channel.audio_parameters.payload_type, 96u) << "to " << channel.direction;
}

// Some telephones go on speaking in the codec that they have, and the others would sound worse after a hold.
TEST_F(Offers, SoundKeepsItsCodecUntilAnotherOrderIsWanted) {
    const Format g711{&codec_named("G711U"), 0}, opus{&codec_named("OPUS"), 112}, g722{&codec_named("G722_64K"), 9};
    alice.offer.streams[0].formats = {g711, g722, opus};
    bob.formats = "104 0";
    bob.codecs = "a=rtpmap:104 opus/48000/2\r\n";
    SipLeg call = bob_calls_alice();
    sip::answer_connection(alice.connection, 7001);
    bob.is_answered(call);
    ASSERT_TRUE(alice.hears("connected 7001"));

    // The capabilities are handed over again before each change, even where the formats are the
    // same. So it is a different order that moves the codecs, not the mere call.
    const auto offers = [&](CallChange change, const char* order) {
        sip::set_offered_capabilities(alice.connection, alice.offer, false);
        sip::modify_connection(alice.connection, change);
        const std::string offer = call.is_asked().body;
        EXPECT_NE(offer.find(order), std::string::npos) << offer;
        EXPECT_TRUE(alice.hears("change_result 7001 0 1"));
    };
    alice.offer.streams[0].direction = send_only;
    // Bob's offer put Opus (104) before G711U (0), and that order runs, though Alice's own list
    // begins with G711U. G722 (9), which he never named, goes to the end.
    offers(CallChange::hold, "RTP/AVP 104 0 9\r\n");
    alice.offer.streams[0].direction = send_and_receive;
    offers(CallChange::resume, "RTP/AVP 104 0 9\r\n");
    alice.offer.streams[0].formats = {g711, opus, g722};  // as for a narrow line
    // Now Alice's list differs from the one before, so her order wins: 0, 104, 9, still with Bob's
    // number for Opus.
    offers(CallChange::of_media, "RTP/AVP 0 104 9\r\n");
}

// Who has Opus alone understands keys of no other clock.
TEST_F(Offers, KeysMayBeInTheTimeOfEachCodec) {
    alice.offer.streams[0].formats = {{&codec_named("OPUS"), 112}, {&codec_named("G711A"), 8}, digit_events(97)};
    bob.formats = "112 127";
    bob.codecs = "a=rtpmap:112 opus/48000/2\r\na=rtpmap:127 telephone-event/48000\r\n";
    const SipLeg call = alice_calls_bob();
    // One entry for digits in her list becomes two in the offer: 97 at 8000 for G711A, and 127 at
    // 48000 for Opus. Bob takes only the second, so the channel must end up with 127 and 48000.
    for (const char* keys : {"a=rtpmap:97 telephone-event/8000\r\n", "a=rtpmap:127 telephone-event/48000\r\n"})
        EXPECT_NE(call.last_invite.body.find(keys), std::string::npos) << call.last_invite.body;
    EXPECT_EQ(alice.channels.back().audio_parameters.telephone_event_payload_type, 127U);
    EXPECT_EQ(alice.channels.back().audio_parameters.telephone_event_clock, 48000U);
}

TEST_F(Offers, SoundIsSentAsWideAsTheOtherSideHearsIt) {
    Format opus{&codec_named("OPUS"), 112, "useinbandfec=1"};
    // This is how wide Alice's own sound is. The name in the description stays opus/48000/2
    // whatever the rate, so narrower sound can be told only by the parameters.
    opus.sample_rate = 24000;
    alice.offer.streams[0].formats = {opus};
    bob.formats = "96";
    const std::string name = "a=rtpmap:96 opus/48000/2\r\n";
    bob.codecs = name + "a=fmtp:96 maxplaybackrate=16000; maxaveragebitrate=20000\r\n";
    SipLeg call = bob_calls_alice();
    sip::answer_connection(alice.connection, 7001);
    bob.is_answered(call);
    ASSERT_TRUE(alice.hears("connected 7001"));
    // The smaller of the two rates counts: Bob hears 16000, Alice has 24000. Once he names no
    // limit, her 24000 remains, and a most_bit_rate of 0 means that he set none.
    EXPECT_EQ(alice.channels.back().audio_parameters.heard_rate, 16000U);
    EXPECT_EQ(alice.channels.back().audio_parameters.most_bit_rate, 20000U);

    // Who says nothing hears all, but we have said how much we send.
    bob.codecs = name;
    const SipText answer = call.asks_for(bob.description());
    EXPECT_NE(answer.body.find(" useinbandfec=1;maxplaybackrate=24000;sprop-maxcapturerate=24000\r\n"),
              std::string::npos)
        << answer.body;
    ASSERT_TRUE(alice.hears("change_result 7001 0 0"));
    EXPECT_EQ(alice.channels.back().audio_parameters.heard_rate, 24000U);
    EXPECT_EQ(alice.channels.back().audio_parameters.most_bit_rate, 0U);
}

TEST_F(Offers, WithoutAPortForSoundTheChangeIsRefused) {
    SipLeg call = alice_calls_bob();
    // Without ports all three ways to a change must fail: Bob's offer, his wish for an offer from
    // Alice, and her own hold, which is refused by the return value itself. The call must outlive
    // them, as the last offer shows.
    alice.has_ports = false;
    EXPECT_EQ(call.asks_for(bob.description("sendonly")).status(), 488);
    EXPECT_EQ(status_of(call, call.request("INVITE")), 488);
    EXPECT_EQ(sip::modify_connection(alice.connection, CallChange::hold), sip::no_common_media);
    alice.has_ports = true;
    EXPECT_EQ(call.asks_for(bob.description()).status(), 200);
}

TEST_F(Offers, AnOldConfirmationIsNoAnswerToALateOffer) {
    SipLeg call = alice_calls_bob();
    call.asks_for(bob.description("sendonly"));
    // Built before the next INVITE, this ACK carries the number of the change that is already
    // confirmed. It has no body: taken for the confirmation of the INVITE below, it would look
    // like a missing answer, and Alice might hang up.
    const SipText old = call.request("ACK");
    EXPECT_EQ(status_of(call, call.request("INVITE")), 200);
    bob.send(old, alice.address);  // the network has sent it twice
    EXPECT_TRUE(bob.hears_nothing_of("BYE", 100ms));
    bob.send(call.request("ACK").with_body("application/sdp", bob.description()), alice.address);
    EXPECT_TRUE(alice.hears("change_result 7001 0 0"));
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u);
}

TEST_F(Offers, LinesThatAreSwitchedOffAreLeftOutWhenThatIsSet) {
    SipLeg call = bob_calls_alice("", sdp(bob.host, 4000, "m=video 4002 RTP/AVP 34\r\n"));
    sip::answer_connection(alice.connection, 7001);
    bob.is_answered(call);
    ASSERT_TRUE(alice.hears("connected 7001"));
    for (const bool drops : {false, true}) {
        sip::drop_unused_media_lines(drops);
        sip::modify_connection(alice.connection, CallChange::of_media);
        // Bob's call had a video line. An unused line normally keeps its place with port 0, so the
        // search finds it while drops is false and must fail once it is true.
        EXPECT_EQ(call.is_asked().body.find("m=video 0") == std::string::npos, drops);
        ASSERT_TRUE(alice.hears("change_result 7001 0 1"));
    }
}

TEST_F(Offers, AConfirmationOfTheRingingMayCrossTheAnswer) {
    SipLeg call = bob_calls_alice("100rel");
    sip::alert_connection(alice.connection, 7001, false, nullptr);
    const SipText ringing = bob.expect("180");
    sip::answer_connection(alice.connection, 7001);
    const SipText answer = bob.expect("200");
    call.remote = answer.header("To");
    // RAck names the RSeq of the 180, then the number and method of the INVITE. The 200 is already
    // out when this comes.
    EXPECT_EQ(status_of(call, call.request("PRACK").add("RAck", ringing.header("RSeq") + " 1 INVITE")), 200);
    // A 200 without its ACK is first repeated after 500 ms. That it comes again shows that the
    // PRACK was not taken for the confirmation of the answer.
    alice.pass(600ms);
    EXPECT_EQ(bob.expect("200").method(), "INVITE");  // that one still has to be confirmed
    call.confirms(answer);
    EXPECT_TRUE(alice.hears("connected 7001"));
}

// The exchange plays a tone, and then the ringing telephone itself.
TEST_F(Offers, TheFarEndMayChangeWhatItPlaysWhileItRings) {
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    // Alice's INVITE has no tag for Bob, so his own is added here; his answers to it and his
    // requests must belong to the same dialog.
    SipLeg call = leg_of(invite, invite.header("To") + ";tag=" + bob.tag, invite.header("From"));
    // With a number the 183 is a reliable one, which Alice has to confirm with PRACK; only then
    // does its description settle her offer. Without one it may get lost and settles nothing.
    const auto ring = [&](const std::string& number) {
        SipText answer = bob.answer_to(invite, 183).with_body("application/sdp", sdp(bob.host, 4000));
        if (!number.empty()) answer.add("Require", "100rel").add("RSeq", number);
        bob.send_back(invite, answer);
        EXPECT_TRUE(alice.hears("ringing 7001 183"));
    };
    const auto update = [&](int port) {
        return status_of(call, call.request("UPDATE").with_body("application/sdp", sdp(bob.host, port)));
    };
    ring("");
    EXPECT_EQ(update(4100), 491);  // her offer has no certain answer yet
    EXPECT_EQ(status_of(call, call.request("UPDATE")), 200);
    ring("1");
    bob.reply(bob.expect("PRACK"), 200);
    EXPECT_EQ(update(4100), 200);
    // A port that begins with 1 cannot be 0, so she has accepted the sound and not switched it
    // off.
    EXPECT_NE(last_answer.body.find("m=audio 1"), std::string::npos) << last_answer.body;
    EXPECT_EQ(alice.channels.back().audio_parameters.remote_address.rtp_port, 4100);

    // What was agreed last holds, though the answer repeats the first description.
    bob.send_back(invite, bob.answer_to(invite, 200).with_body("application/sdp", sdp(bob.host, 4000)));
    bob.expect("ACK");
    ASSERT_TRUE(alice.hears("connected 7001"));
    EXPECT_EQ(alice.channels.back().audio_parameters.remote_address.rtp_port, 4100);
}

TEST_F(Offers, ACallerMayNotChangeAnOfferWithoutAnAnswer) {
    SipLeg call = bob_calls_alice();
    sip::alert_connection(alice.connection, 7001, false, nullptr);
    call.remote = bob.expect("180").header("To");
    // Here it is Bob's own first offer that is open, so a second one gets 500 and a time to try
    // again, where an open offer of Alice's gave 491 above. An UPDATE without a description
    // touches no offer and passes.
    EXPECT_EQ(status_of(call, call.request("UPDATE").with_body("application/sdp", bob.description())), 500);
    EXPECT_NE(last_answer.header("Retry-After"), "");
    EXPECT_EQ(status_of(call, call.request("UPDATE")), 200);
    sip::answer_connection(alice.connection, 7001);
    bob.is_answered(call);
    EXPECT_TRUE(alice.hears("connected 7001"));
}

// Servers that work on several messages at once change their order.
TEST_F(Offers, AChangeMayOvertakeTheConfirmationOfTheOneBefore) {
    SipLeg call = bob_calls_alice();
    sip::answer_connection(alice.connection, 7001);
    // Only the tag is taken here, and no ACK goes out: the one for the call itself is the first to
    // come late.
    call.remote = bob.expect("200").header("To");
    for (const char* direction : {"sendonly", "sendrecv", "sendrecv", "sendonly"}) {
        // The ACK is built before the INVITE, so it has the number of the one before, but it is
        // sent after the new change has been answered. The last change is confirmed after the
        // loop.
        const SipText late = call.request("ACK");
        const SipText wish = call.request("INVITE").with_body("application/sdp", bob.description(direction));
        EXPECT_EQ(status_of(call, wish), 200) << direction;
        bob.send(late, alice.address);
    }
    ASSERT_TRUE(alice.hears("connected 7001"));
    bob.send(call.request("ACK"), alice.address);
    EXPECT_TRUE(alice.hears("change_result 7001 0 0"));
    // An unconfirmed 200 would be repeated after 500 ms, so silence shows that each late ACK found
    // its INVITE.
    EXPECT_TRUE(bob.hears_nothing_of("200", 600ms));
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u);
}

// Sessions here last 120 seconds, and Alice refreshes at half time, which is why the tests let 61
// pass. Bob's 200 settles who does it: "uac" is Alice, as she made the call, "uas" is Bob. Alice
// uses UPDATE if his Allow names it, otherwise INVITE.
struct Refreshes : Offers {
    void SetUp() override { sip::set_session_timer({.is_on = true, .expires = 120}); }
    SipLeg call_refreshed_by(const std::string& refresher, const std::string& methods = "INVITE, BYE, UPDATE") {
        alice.call(bob.host, CallAim::ip_address);
        SipLeg call = bob.rings();
        answer(call.last_invite, refresher, methods);
        EXPECT_TRUE(alice.hears("connected 7001"));
        return call;
    }
    // Only for an INVITE, since it waits for the ACK. Without methods no Allow is sent.
    void answer(const SipText& invite, const std::string& refresher, const std::string& methods = "", int port = 4000) {
        SipText answer = bob.answer_to(invite, 200).add("Session-Expires", "120;refresher=" + refresher);
        if (!methods.empty()) answer.add("Allow", methods);
        bob.send_back(invite, answer.with_body("application/sdp", sdp(bob.host, port)));
        bob.expect("ACK");
    }
};

TEST_F(Refreshes, ARefusedOneIsTriedAgainBeforeTheSessionIsOver) {
    call_refreshed_by("uac");
    alice.pass(61s);
    bob.reply(bob.expect("UPDATE"), 491, "Request Pending");
    ASSERT_TRUE(bob.hears_nothing_of("UPDATE", 100ms));
    // After a 491 the caller waits a random time of up to 4 seconds, after the 503 the 5 that it
    // names. All this ends some 70 seconds into the session, well before 120.
    alice.pass(4100ms);
    const SipText second = bob.expect("UPDATE");
    bob.send_back(second, bob.answer_to(second, 503, "Busy").add("Retry-After", "5"));
    ASSERT_TRUE(bob.hears_nothing_of("UPDATE", 100ms));
    alice.pass(5100ms);
    bob.reply(bob.expect("UPDATE"), 200);
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u);
}

// The server tells at once that it can't reach him. He may only have lost his connection to it.
TEST_F(Refreshes, TheyEndTheCallWhenTheFarEndStaysAwayForAWholeSession) {
    call_refreshed_by("uac");
    // Goes in steps of 5 seconds and refuses each refresh that came meanwhile: with 477 at 0, 10,
    // 20 and so on, with 408 at 5, 15, 25.
    const auto is_away = [&](std::chrono::seconds time) {
        for (auto passed = 0s; passed < time; passed += 5s) {
            alice.pass(5s);
            while (const auto refresh = bob.next(20ms))
                if (refresh->method() == "UPDATE") bob.reply(*refresh, passed % 2s == 0s ? 477 : 408, "Away");
            alice.settle();
        }
        alice.work();
    };
    // The refreshes fail from 60 seconds on, yet the call lives at 90. The one accepted at 105
    // starts a new session up to 225: at 215 the call is still there, at 230 it is over.
    is_away(90s);
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u);
    alice.pass(15s);
    bob.reply(bob.expect("UPDATE"), 200);
    alice.settle();
    is_away(110s);
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u) << "he was back meanwhile";
    is_away(15s);
    EXPECT_TRUE(alice.hears("ended 7001 408"));
}

// All that is heard is the server before him, which says that it tries, and that it has given up.
TEST_F(Refreshes, TheyEndTheCallWhenOnlyAServerOnTheWayAnswers) {
    call_refreshed_by("uac", "INVITE, BYE");
    for (int tries = 0; tries < 3; ++tries) {
        alice.pass(tries ? 16s : 61s);
        const SipText refresh = bob.expect("INVITE");
        bob.reply(refresh, 100, "Trying");
        ASSERT_TRUE(bob.hears_nothing_of("CANCEL", 200ms));
        // After a 100 an INVITE has no time limit of its own, so Alice cancels it herself. The
        // third one is cancelled at about 141 seconds, past the 120 of the session, and only then
        // does the call end.
        alice.pass(16s);
        bob.reply(bob.expect("CANCEL"), 200);
        bob.reply(refresh, 487, "Request Terminated");
        bob.expect("ACK");
        alice.settle();
        alice.work();
    }
    EXPECT_TRUE(alice.hears("ended 7001 408"));
}

TEST_F(Refreshes, TheirAnswerMayMoveTheSound) {
    call_refreshed_by("uac", "INVITE, BYE");
    alice.pass(61s);
    answer(bob.expect("INVITE"), "uac", "", 4200);
    ASSERT_TRUE(alice.hears("channel_changed 0 1"));
    EXPECT_EQ(alice.channels.back().audio_parameters.remote_address.rtp_port, 4200);
}

// A server says that it tries, and then nothing more.
TEST_F(Refreshes, OneThatIsNeverAnsweredDoesNotKeepTheUserFromHolding) {
    call_refreshed_by("uac", "INVITE, BYE");
    alice.pass(61s);
    const SipText refresh = bob.expect("INVITE");
    bob.reply(refresh, 100, "Trying");
    // Only one INVITE may be under way in a call, so the hold has to wait. It goes out as soon as
    // the refresh has been cancelled and closed with 487.
    sip::modify_connection(alice.connection, CallChange::hold);
    ASSERT_TRUE(bob.hears_nothing_of("CANCEL", 200ms));
    alice.pass(16s);
    bob.reply(bob.expect("CANCEL"), 200);
    bob.reply(refresh, 487, "Request Terminated");
    bob.expect("ACK");
    answer(bob.expect("INVITE"), "uac");
    EXPECT_TRUE(alice.hears("change_result 7001 0 1"));
}

// Holding refreshes the session too: Bob counts his time from there.
TEST_F(Refreshes, AChangeOfTheCallCountsAsOne) {
    call_refreshed_by("uas");
    alice.pass(50s);
    sip::modify_connection(alice.connection, CallChange::of_media);
    answer(bob.expect("INVITE"), "uas");
    ASSERT_TRUE(alice.hears("change_result 7001 0 1"));
    // Bob should refresh, and Alice hangs up a little before the session runs out: by the usual
    // rule 32 seconds, so after 88. Counted from the start, the call would be gone at 110. Counted
    // from the change at 50 it lasts until 138, so it is there at 110 and over at 150.
    alice.pass(60s);
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u);
    alice.pass(40s);
    EXPECT_TRUE(alice.hears("ended 7001 408"));
}

}  // namespace zan::test
