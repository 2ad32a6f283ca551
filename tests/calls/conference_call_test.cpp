// Alice's call leads to a conference: what the server says of it reaches her, and what she asks reaches the server.
#include "calls/call_conference_state.h"
#include "calls/conference/conference_texts.h"
#include "calls/exchange_test.h"
#include "common/bytes_of.h"
#include "common/text.h"
#include "messages/message_sending.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

// Bodies of this type are lines of key=value, each ended by CR LF.
constexpr char conference_lines[] = "application/conference-control";

// Each test starts with Alice and Bob talking. Bob then acts as the conference server within that
// same call, through leg, so no second call is set up.
class ConferenceCall : public Exchange {
protected:
    void SetUp() override {
        // Registers Alice, without which the call below couldn't be made.
        Exchange::SetUp();
        call = alice_reaches(leg);
    }

    // What the far end says of itself from now on.
    void becomes_conference(const std::string& id, const std::string& words) {
        std::string description = bob.description();
        const std::string port = std::to_string(bob.media.port());
        // Only the port changes, so her sound should move from bob.media to room. The first place
        // where the old port's digits occur is replaced, and the description has to contain them:
        // replace() throws when find() gives npos.
        description.replace(description.find(port), port.size(), std::to_string(room.port()));
        SipText invite = leg.request("INVITE").with_body("application/sdp", description);
        invite.set("Contact", "<sip:" + id + '@' + bob.host + ">;isfocus").add("Conference-Type", "00000011");
        leg.sends(invite.add("Conference-Info", words));
        // The new INVITE isn't finished until her 200 is confirmed.
        leg.confirms(bob.expect("200"));
    }

    // Sends an INFO in the call and gives the status of its answer. Other messages that arrive
    // first are dropped; 0 means that none came within 5 s of the last.
    int answer_to_info(const std::string& type, const std::string& body) {
        leg.sends(leg.request("INFO").with_body(type, body));
        while (const auto answer = bob.next(5s))
            if (!answer->is_request() && answer->method() == "INFO") return answer->status();
        return 0;
    }

    SipLeg leg;
    uint32_t call = CALL_D_INVALID_ID;
    RtpCounter room{bob.host};  // where the conference hears its members
};

TEST_F(ConferenceCall, GoesOnWhereAServerHasTakenItOver) {
    // Shows that sound reached Bob before, so that hearing it in room afterwards proves a move.
    ASSERT_TRUE(bob.media.hears(10));
    // With these words it goes on as the same call and the event carries the call's id. The
    // subject is base64 for Daily. The media come from Voice.Data, hence sound and data.
    becomes_conference("room7", "Conf-serv/1 (MediaTypes/Voice.Data Subject/RGFpbHk= groupuri/sip:team@company)");
    EXPECT_TRUE(room.hears(10, 1s));
    const auto event = alice.next(CALL_E_EVT_BETRANSFERTOPRERECECONF);
    ASSERT_TRUE(event && event->p1 == call);
    const auto info = event->as<CALL_S_CALL_INFO>();
    EXPECT_EQ(info.bIsFocus, 1u);
    EXPECT_STREQ(info.acServerConfType, "00000011");
    EXPECT_STREQ(info.acConfText, "Daily");
    EXPECT_EQ(info.ulConfMediaType, uint32_t{conference_sound | conference_data});
}

// The same change without words ends differently: the client gets a conference with an id of its
// own, and it is that id which can then be put on hold.
TEST_F(ConferenceCall, BecomesAConferenceThatTheClientSteers) {
    becomes_conference("room7", "");
    const auto event = alice.next(CALL_E_EVT_SERVERCONF_BETRANSFERTOCONF);
    ASSERT_TRUE(event);
    const auto moved = event->as<CALL_S_BETRANSFER_TO_CONF>();
    EXPECT_EQ(moved.ulCallID, call);
    // The index is the user part of the Contact, before the @.
    EXPECT_STREQ(moved.acConfIndex, "room7");
    EXPECT_EQ(zan_call_serverconf_hold(moved.ulConfID), 0u);
}

TEST_F(ConferenceCall, HearsWhoSpeaksAndWhereDocumentsAreShown) {
    const char speakers[] =
        "<NorlayTAS><service>9</service><cmd-type>260</cmd-type>"
        "<network-quality>2001/1/2/3#2002/4/5/6#2003/7/8/9</network-quality></NorlayTAS>";
    EXPECT_EQ(answer_to_info("application/DuzazIroziv+xml", speakers), 200);
    const auto heard = alice.next(CALL_E_EVT_CONF_SPEAKER_IND);
    ASSERT_TRUE(heard);
    EXPECT_EQ(heard->p1, call);
    EXPECT_STREQ(heard->as<CALL_S_CONF_SPEAKER>().acSpeakerNum, "2001");
    EXPECT_STREQ(heard->as<CALL_S_CONF_SPEAKER>().acSecondText, "2002");

    EXPECT_EQ(answer_to_info(conference_lines, "event=data\r\nconference=d9\r\npasscode=4711\r\n"), 200);
    const auto data = alice.next(CALL_E_EVT_SERVERCONF_DATACONF_PARAM);
    ASSERT_TRUE(data);
    // conference becomes data_conf_id and passcode becomes pass_code.
    EXPECT_STREQ(data->as<CALL_S_DATACONF_PARAM>().data_conf_id, "d9");
    EXPECT_STREQ(data->as<CALL_S_DATACONF_PARAM>().pass_code, "4711");
    EXPECT_EQ(data->as<CALL_S_DATACONF_PARAM>().ulCallID, call);
}

TEST_F(ConferenceCall, IsNotMisledByWhatIsNoNotice) {
    // The answers aren't checked here, only that no speaker event follows. The last body has the
    // right service and command under the wrong root element.
    for (const char* body : {"", "no xml", "<NorlayTAS/>", "<NorlayTAS><service>9</service></NorlayTAS>",
                             "<Other><service>9</service><cmd-type>260</cmd-type><network-quality/></Other>"})
        answer_to_info("application/DuzazIroziv+xml", body);
    EXPECT_EQ(answer_to_info(conference_lines, "event=unheard-of\r\n"), 415);
    // 3000 equals signs are lines without a key, and long ones at that; they are turned down like
    // an unheard-of event.
    EXPECT_EQ(answer_to_info(conference_lines, std::string(3000, '=')), 415);
    EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_CONF_SPEAKER_IND, 100ms));
}

// Three outcomes in turn: an answer with an address, a refusal, and a success that says nothing.
// Each event is awaited before the next question, so that the results can't be mixed up.
TEST_F(ConferenceCall, AsksTheServerHowToComeIn) {
    ASSERT_EQ(zan_call_request_ims_confinfo(call), 0u);
    const SipText question = bob.expect("INFO");
    bob.send_back(question,
                  bob.answer_to(question, 200)
                      .with_body(conference_lines, "address=https://meet/7\r\nconference=7\r\npassword=x\r\n"));
    const auto answer = alice.next(CALL_E_EVT_IMS_CONFINFO_NOITFY);
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->as<CALL_S_IMS_CONF_INFO>().ulResult, 0u);
    EXPECT_STREQ(answer->as<CALL_S_IMS_CONF_INFO>().acConfUrl, "https://meet/7");
    EXPECT_STREQ(answer->as<CALL_S_IMS_CONF_INFO>().acConfPwd, "x");

    ASSERT_EQ(zan_call_request_ims_confinfo(call), 0u);
    bob.reply(bob.expect("INFO"), 403, "Forbidden");
    const auto refusal = alice.next(CALL_E_EVT_IMS_CONFINFO_NOITFY);
    ASSERT_TRUE(refusal);
    // A refusal passes on the SIP status as the result and its reason phrase as the text.
    EXPECT_EQ(refusal->as<CALL_S_IMS_CONF_INFO>().ulResult, 403u);
    EXPECT_STREQ(refusal->as<CALL_S_IMS_CONF_INFO>().acErrorText, "Forbidden");

    ASSERT_EQ(zan_call_request_ims_confinfo(call), 0u);
    bob.reply(bob.expect("INFO"), 200);
    const auto nothing = alice.next(CALL_E_EVT_IMS_CONFINFO_NOITFY);
    // A 200 without a body must not look like success, or the program would take an empty address
    // for a conference.
    EXPECT_TRUE(nothing && nothing->as<CALL_S_IMS_CONF_INFO>().ulResult != 0) << "there is no conference";
}

// Alice is registered but in no call, unlike in ConferenceCall.
class NewConference : public Exchange {};

TEST_F(NewConference, IsCalledForWithTheListOfItsMembers) {
    uint32_t call = 0;
    // The id is made first because the conference is described for an id before that id is
    // dialled.
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0u);
    // The first member has everything, the second only a number. So the second entry below has
    // neither name nor bandwidth, and 2003 gets the exchange's host while bob@company keeps its
    // own.
    const CALL_S_IMS_CONF_MEMBER members[] = {{512, 0, "Bob & Co", "bob@company"}, {0, 0, "", "2003"}};
    CALL_S_IMS_CONF_PARAM wanted{};
    wanted.ulMediaType = 2;
    wanted.lDuration = 60;
    wanted.ulDate = 99;  // not scheduled: says nothing
    copy_text(wanted.acName, "Daily");
    copy_text(wanted.acGuestPwd, "12");
    // Each anonymous member becomes an entry ahead of the named ones.
    wanted.ulAnonymousNum = 1;
    wanted.ulMemberNum = 2;
    wanted.pstMembers = members;
    ASSERT_EQ(zan_call_serverconf_set_imsconf(call, &wanted), 0u);
    ASSERT_EQ(zan_call_start_call_bycallid(call, CALL_E_CALL_TYPE_AUDIO, "conference-factory"), 0u);

    const std::string body = bob.expect("INVITE").body;
    const std::string expected =
        "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n"
        "<conf version=\"1.0\" xmlns=\"urn:ietf:params:xml:ns:conf-params\"><resource-lists><list>"
        "<entry uri=\"sip:anonymous@anonymous.invalid\"><display-name>Anon Sip site</display-name></entry>"
        "<entry uri=\"sip:bob@company\"><display-name>Bob &amp; Co</display-name><bandwidth>512</bandwidth></entry>"
        "<entry uri=\"sip:2003@" +
        bob.host +
        "\"/></list></resource-lists>"
        "<confparams name=\"Daily\"><encrypt-policy>forbidden</encrypt-policy><media-type>Video</media-type>"
        "<duration>60</duration><guest-password>12</guest-password></confparams></conf>";
    // Looks for the list within the body, which may hold other parts such as the session
    // description.
    EXPECT_NE(body.find(expected), body.npos) << body;

    // An encrypt policy of 3 is out of range and refused as a parameter.
    wanted.ulEncryptPolicy = 3;
    EXPECT_EQ(zan_call_serverconf_set_imsconf(call, &wanted), CALL_E_ERR_PARAM_ERROR);
}

// Another program on this machine may steer the conferences, and has the client call where the portal has made one.
TEST_F(NewConference, IsCalledForAnotherProgramThatHasBookedIt) {
    // Atomic, since the handler that writes it may run on another thread than the test.
    std::atomic<uint32_t> told = 0;
    messaging::open("confctrl", [&](const CallMessage& message) {
        told = message.p1();
        return true;
    });
    // Sent as raw bytes, so the order and sizes of the fields are the message format: moving or
    // resizing one shifts all that follow.
    struct {
        char id[16], access_number[128], pass_code[192];
        uint32_t account, call_type, places_call, operation, asks_by_key, needs_hold;
        char name[256];
    } booked{"7", "9000", "1234", 0, 0, 1, 42, 1, 1, "Alice"};
    constexpr uint32_t operation = 10500, enter_booked = 10, access_result = 12;
    send_message(CallMessage(operation, {enter_booked, 0, 1}, bytes_of(booked)), {"confctrl"}, {call_module});
    const auto dialled = bob.expect("INVITE");
    // The access number and the pass code are dialled as one, joined by a star.
    EXPECT_NE(dialled.uri().find("9000*1234"), std::string::npos) << dialled.uri();
    on_call_thread([&] { EXPECT_EQ(told, access_result); });
    // The handler refers to told, a local variable, and must be gone before the test returns.
    messaging::close("confctrl");
}

TEST(ConferenceTexts, SayWhatAConferenceIsLike) {
    // Stands for media known earlier. The rows that expect it show that unreadable digits or words
    // leave the old value alone.
    constexpr uint32_t before = conference_desktop;
    const struct {
        const char *digits, *words;
        uint32_t media, topology;
        const char *subject, *group;
    } cases[] = {
        {"00000110", "", 3, 0, "", ""},
        {"12345101", "", 5, 1, "", ""},
        {"0000011", "", before, unknown_topology, "", ""},
        {"", "(MediaTypes/Voice.HDVideo Subject/RGFpbHk= groupuri/sip:team@company)", 3, 2, "Daily",
         "sip:team@company"},
        {"", "Conf-serv/1 (MediaTypes/Audio)", before, 2, "", ""},
        {"", "Subject/no*base64 groupuri/", before, 2, "", ""},
        {"00000111", "(MediaTypes/DesktopSharing)", 8, 2, "", ""},
    };
    for (const auto& expected : cases) {
        CallConferenceState conference;
        conference.media = before;
        // Digits come first and words second, so words win: 00000111 followed by DesktopSharing
        // gives 8. Each row with words ends with topology 2, whatever the digits said. Seven
        // digits instead of eight count as unreadable.
        if (*expected.digits) read_conference_type(expected.digits, conference);
        read_conference_words(expected.words, conference);
        EXPECT_EQ(conference.media, expected.media) << expected.digits << expected.words;
        EXPECT_EQ(conference.topology, expected.topology) << expected.digits << expected.words;
        EXPECT_EQ(conference.text, expected.subject) << expected.words;
        EXPECT_EQ(conference.group_uri, expected.group) << expected.words;
    }
}

}  // namespace
}  // namespace zan::test
