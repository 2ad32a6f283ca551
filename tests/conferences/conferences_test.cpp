// Conferences on a server: created, filled, steered and left; and a server that does none of what it should.
#include "conferences/conferences.h"

#include "conferences/conference_test.h"
#include "conferences/notices.h"
#include "conferences/server.h"
#include "platform/timers/timers.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"
#include "zan_call/notifications.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Conferences are only touched on the call thread; this carries a question there and its answer
// back. The result is a local caught by reference, so it relies on on_call_thread returning after
// the work is done.
template <typename Ask>
uint32_t ask(Ask question) {
    uint32_t result = 0;
    on_call_thread([&] { result = question(); });
    return result;
}

size_t conference_count() {
    size_t count = 0;
    on_call_thread([&] { count = conferences::all().size(); });
    return count;
}

class Conferences : public ConferenceTest {
protected:
    // Returns as soon as the request is on its way, without waiting for the server. Tests in which
    // the server refuses or stays silent start from here; the others use running().
    uint32_t create() {
        uint32_t id = 0, call = 0;
        EXPECT_EQ(ask([&] { return conferences::reserve(0, &id, &call); }), 0U);
        EXPECT_EQ(ask([&] { return conferences::create(id, nullptr); }), 0U);
        return id;
    }
    uint32_t running() {
        const uint32_t id = create();
        const auto connected = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
        // In the result events p1 is the conference, and p2 is 0 if it went well.
        EXPECT_TRUE(connected && connected->p1 == id && connected->p2 == 0);
        return id;
    }
    // The far end of a call is heard in a conference through this client.
    uint32_t with_bob_mixed_in(SipLeg& leg) {
        constexpr uint32_t network_with_own_numbers = 8;
        constexpr char own_number[256] = "room7", control[256] = "9000";
        alice_.set(CALL_D_CFG_ENV_SOLUTION, network_with_own_numbers);
        alice_.set(CALL_D_CFG_COMPATIBLE_PARAM_SELFNUM, own_number);
        alice_.set(CALL_D_CFG_SIP_OUT_OF_DIALOG_INFO_CODE, control);
        uint32_t to_bob = 0;
        EXPECT_EQ(zan_call_start_call(&to_bob, 0, bob_.address().c_str()), 0U);
        leg = bob_.takes_call();
        EXPECT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
        const uint32_t id = running();
        EXPECT_EQ(ask([&] { return conferences::move_call(id, to_bob); }), 0U);
        return id;
    }
    uint32_t invite(uint32_t id, const std::string& number) {
        return ask([&] { return conferences::add_members(id, {number.c_str(), 1, 32}); });
    }
};

TEST_F(Conferences, AreCreatedAndEndedByTheirChairman) {
    const uint32_t id = create();
    const std::string request = server_.request("241");
    EXPECT_EQ(line_in(request, "attendee-eid"), "1001");
    EXPECT_EQ(line_in(request, "ip"), alice_.address);
    const auto created = alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT);
    ASSERT_TRUE(created && created->p1 == id && created->p2 == 0);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));

    // A second announcement, under another name, while the conference already has one.
    server_.tells("1001", "service-type=1\r\ncmd-type=216\r\ncall-id=1-another\r\n");
    EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_SERVERCONF_CREATE_RESULT, 200ms)) << "it exists already";
    // Both happen in one visit to the call thread, so no answer of the server can come in between,
    // and the second finds the conference still ending.
    on_call_thread([&] {
        EXPECT_EQ(conferences::end(id), 0U);
        EXPECT_EQ(conferences::end(id), uint32_t{CALL_E_ERR_ERROR}) << "it is ending already";
    });
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_END_RESULT));
    EXPECT_EQ(line_in(server_.request("240"), "call-id"), server_.name);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_EQ(conference_count(), 0U);
}

// Else the server would hold it, and call.
TEST_F(Conferences, GivenUpAtOnceEndAsSoonAsTheyHaveAName) {
    // The server accepts the request but neither names the conference nor calls, so the user gives
    // it up while there is nothing yet by which the server could be told to end it.
    server_.announces = server_.calls_chairman = false;
    const uint32_t id = create();
    ASSERT_FALSE(server_.request("241").empty());
    ASSERT_EQ(zan_call_serverconf_end(id), 0U);
    // The user hears at once that it is over, and his id is no longer good for anything, but the
    // conference is kept inside until its name arrives. Only then can the request 240 go out, with
    // "room7" out of "1-room7".
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_END_RESULT));
    EXPECT_NE(zan_call_serverconf_end(id), 0U) << "it is over for its user";
    server_.tells("1001", "service-type=1\r\ncmd-type=216\r\ncall-id=1-room7\r\n");
    EXPECT_EQ(line_in(server_.request("240"), "call-id"), "room7");
    EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_SERVERCONF_CREATE_RESULT, 200ms));
}

// Its server may call before it has heard that nobody comes, and before it has said the conference's name.
TEST_F(Conferences, GivenUpDontRing) {
    constexpr int no_answer_yet = 100;
    server_.calls_chairman = false;
    // Given up once before the server has named it and once after. In either case the call that
    // comes too late must not ring, neither as a call nor as a conference.
    for (const bool is_named : {false, true}) {
        server_.announces = is_named;
        server_.status = 200;
        const uint32_t id = create();
        ASSERT_FALSE(server_.request("241").empty());
        EXPECT_TRUE(!is_named || alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT));
        // From here on requests get no final answer, so the leaving is still unconfirmed when the
        // server calls. The next round sets 200 again, for its own creation.
        server_.status = no_answer_yet;
        ASSERT_EQ(zan_call_serverconf_leave(id), 0U);
        server_.calls("1001");
        EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_CALL_INCOMING, 200ms)) << is_named;
        // The wait just above has already given the event its time, so 1 ms is enough to look.
        EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_SERVERCONF_INCOMING, 1ms)) << is_named;
    }
    EXPECT_EQ(line_in(server_.request("240"), "call-id"), server_.name) << "nobody is in it";
}

TEST_F(Conferences, GetPicturesWhereTheServerHasThem) {
    const uint32_t id = running();
    // The request itself is taken, and the refusal comes as an event. The conference survives it,
    // so the same id can be tried again once the server has pictures.
    ASSERT_EQ(zan_call_videoconf_voiceconf_tranfto_videoconf(id), 0U);
    const auto refused = alice_.next(CALL_E_EVT_SERVERCONF_VOICECONF_TO_VIDEOCONF_FAILED);
    EXPECT_TRUE(refused && refused->p1 == id);

    server_.has_pictures = true;
    ASSERT_EQ(zan_call_videoconf_voiceconf_tranfto_videoconf(id), 0U);
    const auto added = alice_.next(CALL_E_EVT_SERVERCONF_VOICECONF_TO_VIDEOCONF_SUCCESS);
    EXPECT_TRUE(added && added->p1 == id);
    EXPECT_EQ(zan_call_videoconf_close_self_video(id), 0U);
    EXPECT_EQ(zan_call_videoconf_open_self_video(id), 0U);
}

TEST_F(Conferences, TellWhoComesAndGoes) {
    const uint32_t id = running();
    EXPECT_EQ(invite(id, "1002"), 0U);
    // The server rings Bob for 1002; he counts as a member only once he has answered, and from
    // then on a second invitation is refused.
    bob_.takes_call();
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), "1002");
    EXPECT_EQ(invite(id, "1002"), uint32_t{CALL_E_ERR_ERROR}) << "he is there";

    EXPECT_EQ(ask([&] { return conferences::let_speak(id, 0, "1002"); }), 0U);
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_MODIFYATTENDEE_RESULT), "1002");
    EXPECT_EQ(ask([&] { return conferences::remove_member(id, "1001"); }), uint32_t{CALL_E_ERR_PARAM_ERROR})
        << "the chairman stays";
    EXPECT_EQ(ask([&] { return conferences::remove_member(id, "1002"); }), 0U);
    // Two events for one removal: the result of the request, then the notice that he has gone.
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_DROPATTENDEE_RESULT), "1002");
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEQUIT), "1002");

    // He comes and is removed, and the server forgets to say that he has gone.
    for (int time = 0; time < 2; ++time) {
        server_.tells("1001",
                      "service-type=1\r\ncmd-type=221\r\ncall-id=" + server_.name + "\r\nattendee-eid=1003\r\n");
        EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), "1003");
        EXPECT_EQ(ask([&] { return conferences::remove_member(id, "1003"); }), 0U);
    }
}

TEST_F(Conferences, TellOneWholeListOfTheirMembers) {
    constexpr uint32_t most_in_an_event = 102;
    const uint32_t id = running();
    on_call_thread([&] {
        // 150 members where an event holds 102: the list is cut there and told once, not spread
        // over two events.
        const std::vector<conferences::Member> many(150, conferences::new_member("1", conferences::attendee, {}));
        conferences::tell_members(*conferences::find(id), many);
    });
    const auto list = alice_.next(CALL_E_EVT_SERVERCONF_REFRESHLIST);
    EXPECT_TRUE(list && list->p2 == most_in_an_event);
    EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_SERVERCONF_REFRESHLIST, 100ms));
}

TEST_F(Conferences, ForDocumentsBelongToCallsOfTheirOwnAccount) {
    uint32_t to_bob = 0;
    ASSERT_EQ(zan_call_start_call(&to_bob, 0, bob_.address().c_str()), 0U);
    SipLeg leg = bob_.takes_call();
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
    // The same text comes for both accounts, but the call with Bob belongs to account 0. So
    // account 1 is told no_id, and only account 0 gets the call.
    for (const uint32_t account : {1U, 0U}) {
        on_call_thread([=] {
            conferences::on_server_text(account, "lunqorin", Sender::server,
                                        "cmd-type=261\r\ncall-id=plans\r\nauthkey=k\r\nattendee-eid=1002\r\n");
        });
        const auto data = alice_.next(CALL_E_EVT_SERVERCONF_DATACONF_PARAM);
        ASSERT_TRUE(data);
        EXPECT_EQ(data->as<CALL_S_DATACONF_PARAM>().ulCallID, account == 0 ? to_bob : no_id);
    }
    // When they are put away, the conversation goes on.
    server_.tells("1001", "service-type=3\r\ncmd-type=240\r\ncall-id=plans\r\n");
    ASSERT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_TRUE(bob_.hears_nothing_of("BYE", 200ms));
}

TEST_F(Conferences, ForDocumentsCanBeRefused) {
    server_.tells("1001", "cmd-type=261\r\ncall-id=plans\r\nauthkey=k\r\nattendee-eid=1002\r\n");
    const auto asked = alice_.next(CALL_E_EVT_SERVERCONF_DATACONF_PARAM);
    ASSERT_TRUE(asked);
    EXPECT_EQ(zan_call_serverconf_reject_p2pdataconf(asked->p1), 0U);
    // A conference that another telephone started is named to the server by that one's number and
    // the name, joined by a dash.
    EXPECT_EQ(line_in(server_.request("226"), "call-id"), "1002-plans");
    EXPECT_EQ(conference_count(), 0U);
}

TEST_F(Conferences, FailWithOneWordAndLeaveNothing) {
    // The event depends on how far it had come: a creation that is refused is told as the result
    // of creating, while one that was accepted and then came to nothing is told as the result of
    // connecting.
    const struct {
        const char* name;
        int status;
        bool announces;
        std::chrono::seconds later;
        uint32_t event;
    } cases[] = {
        {"refused", 403, false, 0s, CALL_E_EVT_SERVERCONF_CREATE_RESULT},
        {"accepted, and never heard of again", 200, false, 16s, CALL_E_EVT_SERVERCONF_CONNECT_RESULT},
        {"announced, but the server never calls", 200, true, 16s, CALL_E_EVT_SERVERCONF_CONNECT_RESULT},
    };
    server_.calls_chairman = false;
    for (const auto& failure : cases) {
        server_.status = failure.status;
        server_.announces = failure.announces;
        const uint32_t id = create();
        if (failure.announces) {
            EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT));
        }
        if (failure.later > 0s) {
            // The answer travels in real time, and advancing moves only timers. Done too early, it
            // would pass before the client has begun to wait for what follows the answer.
            std::this_thread::sleep_for(200ms);  // the answer arrives
            timers::advance(failure.later);
        }
        const auto told = alice_.next(failure.event);
        EXPECT_TRUE(told && told->p1 == id && told->p2 != 0) << failure.name;
        EXPECT_EQ(conference_count(), 0U) << failure.name;
        // A conference that never came about doesn't end either: the failure is all that is told.
        EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_SERVERCONF_ENDED, 100ms)) << failure.name;
    }
    server_.status = 200;
    server_.announces = server_.calls_chairman = true;
    const uint32_t id = running();
    // Here the failure concerns only the documents, so the conference they were wanted for is
    // still there.
    server_.status = 403;
    EXPECT_EQ(zan_call_serverconf_transferto_dataconf(id), 0U);
    const auto without_documents = alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT);
    EXPECT_TRUE(without_documents && without_documents->p2 != 0);
    EXPECT_EQ(conference_count(), 1U);
}

TEST_F(Conferences, FollowTheServersNoticesAndNoStrangers) {
    const uint32_t id = running();
    const std::string about = "call-id=" + server_.name + "\r\n";
    // One notice leads to two events, the state of the muting and the list of members, whose data
    // is one record for each of the two lines.
    server_.tells(
        "1001", "service-type=1\r\ncmd-type=290\r\nconf-state=1\r\nconfirm=0\r\ncreatetime=1\r\nisMute=1\r\n" + about +
                    "number=1002 role=0 state=2\r\nnumber=1003 role=0 state=3\r\n");
    const auto muted = alice_.next(CALL_E_EVT_SERVERCONF_MUTE_STATUS_CHANGE);
    EXPECT_TRUE(muted && muted->p1 == id && muted->p2 == 1);
    const auto list = alice_.next(CALL_E_EVT_SERVERCONF_REFRESHLIST);
    ASSERT_TRUE(list && list->p2 == 2 && list->data.size() == 2 * sizeof(CALL_S_CONF_MEMBER));

    // The speakers are parted by '#', and the second of them has a field of its own in the record.
    // The quality is the number followed by its values, so 1002/1/2/3 puts 3 at index 2.
    server_.tells("1001", "service-type=1\r\ncmd-type=260\r\n" + about +
                              "attendee-eid=1002#1003#\r\nnetwork-quality=1002/1/2/3\r\n");
    const auto speakers = alice_.next(CALL_E_EVT_SERVERCONF_ADDRESSOR);
    ASSERT_TRUE(speakers);
    const auto record = speakers->as<CALL_S_CONF_SPEAKER>();
    EXPECT_STREQ(record.acSecondText, "1003");
    EXPECT_EQ(record.astSpeaker[0].alValue[2], 3);

    // The stranger knows the right contact and the right name of the conference and writes a
    // well-formed notice. Only where it comes from is wrong, and that must be enough to ignore it.
    SipPeer stranger(own_address(9));
    SipText lie = stranger.request("INFO", server_.sip.binding("1001").contact);
    stranger.send(lie.with_body("application/conference-control",
                                "service-type=1\r\ncmd-type=223\r\n" + about + "attendee-eid=1002\r\n"),
                  alice_.address);
    EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_SERVERCONF_ATTENDEEQUIT, 300ms));
}

TEST_F(Conferences, TakeInALiveCall) {
    const uint32_t id = running();
    uint32_t to_bob = 0;
    ASSERT_EQ(zan_call_start_call(&to_bob, 0, bob_.address().c_str()), 0U);
    SipLeg leg = bob_.takes_call();
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));

    EXPECT_EQ(ask([&] { return conferences::move_call(id, to_bob); }), 0U);
    // Without mixing, Bob's telephone is asked to call the conference itself. His 202 only says
    // that he will try; the NOTIFY with 200 says that he got there, and only then is the move
    // reported and his old call hung up.
    const SipText refer = bob_.expect("REFER");
    EXPECT_EQ(uri_in(refer.header("Refer-To")), "sip:conf_" + server_.name + '@' + server_.sip.host);
    bob_.reply(refer, 202);
    leg.sends(leg.request("NOTIFY")
                  .add("Event", "refer")
                  .add("Subscription-State", "terminated")
                  .with_body("message/sipfrag", "SIP/2.0 200 OK\r\n"));
    const auto moved = alice_.next(CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS);
    EXPECT_TRUE(moved && moved->p1 == id && moved->p2 == to_bob);
    leg.is_hung_up_on();
    EXPECT_EQ(conference_count(), 1U);
}

TEST_F(Conferences, HearACallThatRunsBesideThem) {
    SipLeg leg;
    const uint32_t id = with_bob_mixed_in(leg);
    const auto bob = alice_.next(CALL_E_EVT_SERVERCONF_REFRESHLIST);
    ASSERT_TRUE(bob);
    EXPECT_EQ(bob->as<CALL_S_CONF_MEMBER>().enState, conferences::present);
    // He is addressed by the number that the list gives him, which need not be the one he was
    // called at.
    const std::string number = bob->as<CALL_S_CONF_MEMBER>().acNum;
    EXPECT_EQ(ask([&] { return conferences::let_speak(id, 0, number.c_str()); }), 0U);
    const auto muted = alice_.next(CALL_E_EVT_SERVERCONF_REFRESHLIST);
    EXPECT_TRUE(muted && muted->as<CALL_S_CONF_MEMBER>().ulRight == 0);

    // His call is not one of the server's, so no notice of its leaving comes from there. The
    // client has to see it from the call and tell it in a list of its own.
    leg.hangs_up();
    const auto gone = alice_.next(CALL_E_EVT_SERVERCONF_REFRESHLIST);
    EXPECT_TRUE(gone && gone->as<CALL_S_CONF_MEMBER>().enState == conferences::gone);
    EXPECT_EQ(ask([&] { return conferences::end(id); }), 0U);
    EXPECT_EQ(line_in(server_.request("240"), "call-id"), "room7-room7") << "the chairman's number, and its name";
}

TEST_F(Conferences, MuteAndRemoveWhoIsMixedIn) {
    constexpr uint8_t noise = 0x2A;
    SipLeg leg;
    const uint32_t id = with_bob_mixed_in(leg);
    const auto member = alice_.next(CALL_E_EVT_SERVERCONF_REFRESHLIST);
    ASSERT_TRUE(member);
    const std::string bob = member->as<CALL_S_CONF_MEMBER>().acNum;
    const std::string& offer = leg.last_invite.body;
    // "m=audio " has eight characters, so the number starts 8 behind its beginning, and stoi stops
    // at the blank after it: "m=audio 40000 RTP/AVP 8" gives 40000.
    bob_.media.talk_to(alice_.address, static_cast<uint16_t>(std::stoi(offer.substr(offer.find("m=audio ") + 8))), 8,
                       noise);
    // Waits up to five seconds, 100 times 50 ms, for the expected state, but returns what is
    // really there. Silence is therefore checked with EXPECT_FALSE(is_heard(false)).
    const auto is_heard = [&](bool expected) {
        for (int tries = 0; tries < 100 && server_.hears("1001") != expected; ++tries)
            std::this_thread::sleep_for(50ms);
        return server_.hears("1001");
    };
    EXPECT_TRUE(is_heard(true));
    // A right of 0 takes his voice out of what the server hears, and 1 lets it back in; the call
    // itself stays up all the while.
    EXPECT_EQ(zan_call_serverconf_modify_right(id, bob.c_str(), 0), 0U);
    EXPECT_FALSE(is_heard(false));
    EXPECT_EQ(zan_call_serverconf_modify_right(id, bob.c_str(), 1), 0U);
    EXPECT_TRUE(is_heard(true));

    EXPECT_EQ(zan_call_serverconf_kick_attendee(id, bob.c_str()), 0U);
    leg.is_hung_up_on();
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_DROPATTENDEE_RESULT), bob);
    EXPECT_EQ(conference_count(), 1U);
}

TEST_F(Conferences, MixInOneAfterTheOther) {
    SipLeg to_bob;
    const uint32_t id = with_bob_mixed_in(to_bob);
    SipPhone carol(own_address(4));
    uint32_t call = 0;
    alice_.set(CALL_D_CFG_ENV_PRODUCT_TYPE, 0U);  // on a desk phone there may be several calls
    ASSERT_EQ(zan_call_start_call(&call, 0, carol.address().c_str()), 0U);
    // Calling Carol puts Bob on hold, though he is in the conference. Once she is moved in as well
    // he has to be taken back, which the offer with sendrecv shows.
    to_bob.is_asked("recvonly");
    SipLeg to_carol = carol.takes_call();
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));

    ASSERT_EQ(zan_call_serverconf_transferto_conf(id, call), 0U);
    EXPECT_NE(to_bob.is_asked().body.find("a=sendrecv"), std::string::npos);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS));
    EXPECT_TRUE(carol.hears_nothing_of("INVITE", 300ms)) << "she isn't held for him";

    // Holding the conference concerns the leg to the server only; the calls mixed in get no new
    // offer.
    EXPECT_EQ(zan_call_serverconf_hold(id), 0U);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_HOLD_SUCESS));
    EXPECT_EQ(zan_call_serverconf_unhold(id), 0U);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS));
    EXPECT_TRUE(bob_.hears_nothing_of("INVITE", 300ms)) << "neither is he for the conference";

    std::vector<conferences::FarEnd> both;
    // Copied on the call thread and gone through afterwards, since each removal changes the list
    // it was taken from.
    on_call_thread([&] { both = conferences::find(id)->beside; });
    for (const auto& far_end : both) EXPECT_EQ(zan_call_serverconf_kick_attendee(id, far_end.number.c_str()), 0U);
    to_bob.is_hung_up_on();
    to_carol.is_hung_up_on();
    EXPECT_EQ(conference_count(), 1U);
}

TEST_F(Conferences, HoldTheOtherCallWhileTheServerBringsTheClientIn) {
    uint32_t to_bob = 0;
    ASSERT_EQ(zan_call_start_call(&to_bob, 0, bob_.address().c_str()), 0U);
    SipLeg leg = bob_.takes_call();
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
    create();
    // Bob refuses to be held, so the client must not enter the conference. The attempt fails and
    // leaves nothing behind, and the second one, in which he agrees, gets in.
    bob_.reply(bob_.expect("INVITE"), 488);
    const auto stays_out = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
    EXPECT_TRUE(stays_out && stays_out->p2 != 0) << "bob would listen";
    EXPECT_EQ(conference_count(), 0U);

    create();
    EXPECT_NE(leg.is_asked("recvonly").body.find("a=sendonly"), std::string::npos);
    const auto connected = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
    EXPECT_TRUE(connected && connected->p2 == 0);
}

TEST_F(Conferences, StayTheirChairmansWhenTheServerTellsOfThemFirst) {
    server_.calls_chairman = false;
    const uint32_t id = create();
    ASSERT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT));
    // The notice names the user himself as chairman and arrives before the server's call. It has
    // to be matched to the conference he created, and not open a second one, so the connection is
    // reported under the id he already has.
    server_.tells("1001", "service-type=1\r\ncmd-type=292\r\nauthkey=k\r\nchairman=1001\r\nsbj=plans\r\ncall-id=" +
                              server_.name + "\r\n");
    ASSERT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_SUBJECT));
    server_.calls("1001");
    const auto connected = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
    EXPECT_TRUE(connected && connected->p1 == id && connected->p2 == 0);
}

// Whoever talks with the user can tell his telephone of conferences, too.
TEST_F(Conferences, ThatOthersOnlyTellOfLeaveRoomForTheUsersOwn) {
    // 24 notices of conferences that nobody here has asked for. They may fill 11 places and no
    // more, and the one that running() creates at the end must still find room.
    for (int i = 0; i < 12; ++i)
        for (const std::string command : {"261", "292"})
            server_.tells("1001", "service-type=1\r\ncmd-type=" + command +
                                      "\r\nauthkey=k\r\nattendee-eid=1009\r\ncall-id=nowhere" + std::to_string(i) +
                                      "\r\n");
    // Waits up to two seconds for the count to come up to 11; the check after it also catches a
    // count that goes beyond.
    for (int tries = 0; tries < 100 && conference_count() < 11; ++tries) std::this_thread::sleep_for(20ms);
    EXPECT_EQ(conference_count(), 11U);
    EXPECT_EQ(ask([] { return conferences::any_is_active(); }), 0U) << "of some kinds there can be one at a time";
    running();
}

TEST_F(Conferences, ForDocumentsThatAreNeverCreatedBlockNoOthers) {
    server_.announces = server_.calls_chairman = false;
    // The request is accepted and then forgotten, and it ends once by the timer and once because
    // the call it was made for is over. Either way the user is told that it failed, and the place
    // is free.
    for (const bool call_ends : {false, true}) {
        uint32_t to_bob = 0, id = 0, call = 0;
        ASSERT_EQ(zan_call_start_call(&to_bob, 0, bob_.address().c_str()), 0U);
        SipLeg leg = bob_.takes_call();
        ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
        ASSERT_EQ(zan_call_serverconf_p2p_transferto_dataconf(&id, &call, to_bob, "sip:team@company"), 0U);
        std::this_thread::sleep_for(200ms);  // the server accepts
        if (call_ends)
            leg.hangs_up();
        else
            timers::advance(16s);
        const auto told = alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT);
        EXPECT_TRUE(told && told->p1 == id && told->p2 != 0);
        EXPECT_EQ(conference_count(), 0U);
        // The first round's call is still up and is ended here, so that the second starts without
        // one.
        if (!call_ends) leg.hangs_up();
        ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_DESTROY));
    }
}

// It moves the call by itself, and calls nobody for it.
TEST_F(Conferences, MadeOfACallAreEnteredByNoOther) {
    server_.calls_chairman = false;
    uint32_t to_bob = 0, id = 0;
    ASSERT_EQ(zan_call_start_call(&to_bob, 0, bob_.address().c_str()), 0U);
    SipLeg leg = bob_.takes_call();
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
    ASSERT_EQ(zan_call_serverconf_transferto_conf_non_refer(to_bob, &id, nullptr), 0U);
    ASSERT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT));

    // The server now calls under another name, while the conference made of Bob's call is still
    // waiting. That call must not be answered by itself as if it were the one awaited.
    server_.name = "elsewhere";
    server_.calls("1001");
    EXPECT_TRUE(alice_.hears_nothing_of(CALL_E_EVT_CALL_CONNECTED, 500ms));
    EXPECT_EQ(server_.talking(), 0);
    ASSERT_EQ(zan_call_end_call(to_bob), 0U);
    leg.is_hung_up_on();
}

TEST_F(Conferences, MadeOfACallThatNeverComeAboutLeaveItAsItWas) {
    server_.announces = server_.calls_chairman = false;
    uint32_t to_bob = 0, id = 0;
    ASSERT_EQ(zan_call_start_call(&to_bob, 0, bob_.address().c_str()), 0U);
    SipLeg leg = bob_.takes_call();
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
    ASSERT_EQ(zan_call_serverconf_transferto_conf_non_refer(to_bob, &id, nullptr), 0U);
    std::this_thread::sleep_for(200ms);  // the server accepts
    timers::advance(16s);
    const auto told = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
    EXPECT_TRUE(told && told->p1 == id && told->p2 != 0);
    // A call that still counted as being moved couldn't be steered. That hold works again shows
    // that it has been let go.
    EXPECT_EQ(zan_call_hold_call(to_bob), 0U);
    leg.is_asked("recvonly");
    EXPECT_TRUE(alice_.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
}

TEST_F(Conferences, AreMadeOfCallsByTheirServer) {
    server_.calls("1001");
    // Nobody here has asked for a conference, so the server's call rings like any other. Only the
    // notice that follows turns it into one.
    const auto incoming = alice_.next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(incoming);
    ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
    server_.tells("1001",
                  "service-type=3\r\ncmd-type=292\r\nauthkey=k\r\ncm-address=10.0.0.9\r\nsbj=plans\r\ncall-id=" +
                      server_.name + "\r\nchairman=" + server_.name + "\r\n");
    const auto became = alice_.next(CALL_E_EVT_SERVERCONF_BETRANSFERTOCONF);
    // The conference is new, and p2 names the call it was made of, so that a client can join the
    // two.
    ASSERT_TRUE(became && became->p2 == incoming->p1);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_SUBJECT));
    const auto data = alice_.next(CALL_E_EVT_SERVERCONF_DATACONF_PARAM);
    ASSERT_TRUE(data);
    EXPECT_STREQ(data->as<CALL_S_DATACONF_PARAM>().cm_addr, "10.0.0.9");
    // The client answers the notice by telling the server its own address.
    EXPECT_EQ(line_in(server_.request("285"), "ip"), alice_.address);

    // The call has become the leg to the conference, so its end is the end of the conference too.
    server_.hangs_up_on("1001");
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_EQ(conference_count(), 0U);
}

TEST_F(Conferences, ProveTheirPasswordToAServerThatWantsOne) {
    constexpr uint32_t with_password = 1;
    alice_.set(CALL_D_CFG_CONF_TYPE, with_password);
    const uint32_t id = create();
    const auto created = alice_.next(CALL_E_EVT_SERVERCONF_CREATE_RESULT);
    ASSERT_TRUE(created && created->p1 == id && created->p2 == 0);
    EXPECT_STREQ(created->as<CALL_S_SERVERCONF_CREATE_RESULT>().acPassCode, "4711");
    // In this mode the requests have names instead of numbers, and the proof is sent as a digest
    // of 32 characters.
    EXPECT_EQ(line_in(server_.request("create"), "digest").size(), 32U);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));

    EXPECT_EQ(invite(id, "1002"), 0U);
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), "1002");
    EXPECT_EQ(ask([&] { return conferences::remove_member(id, "1002"); }), 0U);
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEKICKED), "1002");

    // Such a server has no request for these, so they are refused at once and nothing is sent. The
    // search through all requests below makes sure that none in the other form went out.
    for (const auto only_others_can : {zan_call_serverconf_mute, zan_call_serverconf_lock})
        EXPECT_EQ(only_others_can(id, 1), uint32_t{CALL_E_ERR_OPERATION_ERROR});
    EXPECT_NE(zan_call_serverconf_add_extra_num(id, "2002"), 0U);
    EXPECT_TRUE(std::ranges::none_of(server_.requests(),
                                     [](const std::string& text) { return text.find("cmd-type") != text.npos; }));

    server_.status = 403;
    EXPECT_EQ(invite(id, "1003"), 0U);
    const auto refused = alice_.next(CALL_E_EVT_SERVERCONF_ADDATTENDEE_RESULT);
    EXPECT_TRUE(refused && refused->p2 == 1 && refused->data.size() == 32);
    // Ending is taken here, but the server still answers 403. The result tells of the failure with
    // p2 = 1, and yet the conference is over for this user and its place is free.
    EXPECT_EQ(ask([&] { return conferences::end(id); }), 0U);
    const auto goes_on = alice_.next(CALL_E_EVT_SERVERCONF_END_RESULT);
    EXPECT_TRUE(goes_on && goes_on->p2 == 1) << "the others may still talk there";
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
    EXPECT_EQ(conference_count(), 0U);
}

// Some servers go on listing whoever has left.
TEST_F(Conferences, MayInviteAgainWhoHasLeft) {
    constexpr uint32_t with_password = 1;
    alice_.set(CALL_D_CFG_CONF_TYPE, with_password);
    const uint32_t id = running();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(invite(id, "1002"), 0U);
        EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), "1002");
        // State 4 tells that he has left, although he is still in the list. The second invitation
        // must go by the state, for somebody who is merely listed would be refused as being there.
        server_.tells("1001", "event=8\r\nconference=" + server_.name + "\r\nnumber=1002 state=4\r\n");
        EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_REFRESHLIST));
    }
}

// They would go on without anybody who could end them.
TEST_F(Conferences, EndWhenTheirChairmanStopsTheService) {
    running();
    zan_call_uninit();
    // The request has to leave before the service is down, so the stop can't simply drop its
    // conferences.
    EXPECT_EQ(line_in(server_.request("240"), "call-id"), server_.name);
}

TEST_F(Conferences, EndWhenTheirChairmanIsOutBeforeTheServerWantsAProof) {
    constexpr uint32_t with_password = 1;
    alice_.set(CALL_D_CFG_CONF_TYPE, with_password);
    const uint32_t id = running();
    // The user leaves in the same visit to the call thread, before any answer to the first end can
    // be handled. The conference must outlive his leaving long enough to send the end with its
    // proof.
    on_call_thread([&] {
        EXPECT_EQ(conferences::end(id), 0U);
        EXPECT_EQ(conferences::leave(id), 0U);
    });
    EXPECT_EQ(line_in(server_.request("end"), "conference"), server_.name);
}

TEST_F(Conferences, KeepWhoWasInvitedTwiceWhenTheSecondTimeIsRefused) {
    const uint32_t id = running();
    EXPECT_EQ(invite(id, "1002"), 0U);
    bob_.takes_call();
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), "1002");
    // The late refusal is handed in directly, as a second invitation would not even be sent while
    // he is there. It must not strike out the member whom the first one brought in.
    on_call_thread(
        [&] { conferences::on_invitation_result(*conferences::find(id), 403, conferences::KeptNumbers::one("1002")); });
    EXPECT_EQ(ask([&] { return conferences::let_speak(id, 0, "1002"); }), 0U) << "he is there";
}

TEST_F(Conferences, OneAfterTheOtherFreesItsPlace) {
    // Each round waits for the end before the next begins, so at most one place should be taken at
    // a time, and the count shows that none is left over.
    for (int i = 0; i < 12; ++i) {
        const uint32_t id = running();
        EXPECT_EQ(ask([&] { return conferences::leave(id); }), 0U);
        EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
    }
    EXPECT_EQ(conference_count(), 0U);
}

}  // namespace
}  // namespace zan::test
