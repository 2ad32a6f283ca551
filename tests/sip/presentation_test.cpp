// Slides beside the picture, and the right to show them, with somebody else's telephone.
#include <gtest/gtest.h>

#include "platform/bfcp/floor.h"
#include "platform/sip/wire/floor_link.h"
#include "support/foreign_floor.h"
#include "support/mutation.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

namespace {

// Alice's offer and Bob's descriptions share this text, so their formats always fit and a test can
// fail for the floor alone.
constexpr const char* h264 = "profile-level-id=42c01f;packetization-mode=1";

// A stream of pictures as Bob writes it.
std::string pictures(int port, const std::string& more = "") {
    // `more` comes last, because attributes belong to the m= line above them: slides and label
    // then mark this stream and no other.
    return "m=video " + std::to_string(port) + " RTP/AVP 106\r\na=rtpmap:106 H264/90000\r\na=fmtp:106 " + h264 +
           "\r\n" + more;
}
// The label is what the floor line refers to with "mstrm:10". Alice names her own slides 11.
const std::string slides = "a=content:slides\r\na=label:10\r\n";

bool contains(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

}  // namespace

// Alice offers a main picture, slides and the floor beside the streams that her telephone has
// anyway, and Bob answers from the text in bob.picture. A test that wants another offer changes
// alice.offer before she calls.
struct Presentation : testing::Test {
    Telephone alice;
    SipPhone bob;
    ForeignFloor bobs_floor{bob.host};

    void SetUp() override {
        for (const media::MediaType kind : {media::main_video, media::presentation})
            alice.offer.streams.push_back({.kind = kind, .formats = {{&codec_named("H264"), 106, h264}}});
        alice.offer.floor = FloorOffer{};
    }

    // Alice offers; Bob answers with his role, or refuses that line.
    SipLeg alice_calls_bob(const std::string& role) {
        // An answer has its lines in the order of the offer: picture, slides, floor. Port 0
        // refuses a line without leaving it out, so the others keep their places.
        bob.picture = pictures(4002) + pictures(4004, slides) +
                      (role.empty() ? "m=application 0 UDP/BFCP *\r\n" : bobs_floor.line(role));
        alice.call(bob.host, CallAim::ip_address);
        SipLeg call = bob.takes_call();
        EXPECT_TRUE(alice.hears("connected 7001"));
        // The foreign floor takes from alice's offer what it needs to talk to her, so this has to
        // come before it asks for anything.
        bobs_floor.reads(call.last_invite.body);
        return call;
    }

    // The right is granted first and the stream follows. The last number in "channel_opened 2 0"
    // tells the direction: 0 for slides that come from Bob, 1 for those that alice sends.
    void bob_presents(const std::string& has_priority) {
        bobs_floor.asks();
        EXPECT_TRUE(bobs_floor.hears("Granted"));
        EXPECT_TRUE(alice.hears("presentation_requested 7001 " + has_priority));
        EXPECT_TRUE(alice.hears("channel_opened 2 0"));
    }
};

// The label of the slides and the "mstrm" of the floor must be the same number, 11, or Bob
// couldn't tell which stream the right is for. With the right to be asked for, connecting alone
// opens no slides in either direction.
TEST_F(Presentation, IsOfferedWithTheRightToIt) {
    const std::string offer = alice_calls_bob("c-s").last_invite.body;
    EXPECT_TRUE(contains(offer, "a=content:slides\r\na=label:11\r\n")) << offer;
    EXPECT_TRUE(contains(offer, " UDP/BFCP *\r\na=floorctrl:c-s\r\na=confid:")) << offer;
    EXPECT_TRUE(contains(offer, "a=floorid:1 mstrm:11\r\n")) << offer;
    EXPECT_EQ(std::ranges::count(alice.channels, media::presentation, &media::ChannelRecord::media_type), 0);
}

TEST_F(Presentation, ChangesSidesWhenEachDecidesForTheOther) {
    SipLeg call = alice_calls_bob("c-s");
    // Three rounds show that nothing of a former turn is left over: with "c-s" alice asks Bob's
    // side and Bob asks hers, so two separate rights have to be given back every time.
    for (int i = 0; i < 3; ++i) {
        ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
        ASSERT_TRUE(alice.hears("presentation_answered 7001 0"));
        // The answer gives the right but opens nothing; alice opens her stream herself. It must
        // have the 300 asked for here, and go to port 4004, where Bob's slides line is, not to
        // 4002.
        EXPECT_EQ(sip::open_presentation_channel(alice.connection, 300), 0u);
        EXPECT_TRUE(alice.hears("channel_opened 2 1"));
        EXPECT_EQ(alice.channels.back().bandwidth, 300u);
        EXPECT_EQ(alice.channels.back().video_parameters.remote_address.rtp_port, 4004);

        bobs_floor.asks();
        EXPECT_TRUE(alice.hears("presentation_requested 7001 0"));
        EXPECT_TRUE(alice.hears("channel_closed 2 1")) << "hers end before his come";
        EXPECT_TRUE(alice.hears("channel_opened 2 0"));
        EXPECT_TRUE(bobs_floor.hears("Granted"));
        EXPECT_TRUE(bobs_floor.hears("FloorRelease"));  // what she had is his again
        bobs_floor.gives_back();
        EXPECT_TRUE(alice.hears("channel_closed 2 0"));
        EXPECT_TRUE(alice.hears("presentation_released 7001 0"));
    }
    call.hangs_up();
    EXPECT_TRUE(alice.hears("ended 7001 0"));
}

// With "s-only" Bob alone decides. The request itself succeeds, as it was sent, and his refusal
// comes later as an event that ends in 1.
TEST_F(Presentation, IsRefusedByAFarEndThatDecides) {
    alice_calls_bob("s-only");
    bobs_floor.lets_present = false;
    ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_TRUE(alice.hears("presentation_answered 7001 1"));
}

// With "c-only" alice decides, and whoever asks last has the right: Bob gets it after her, and her
// second request takes it from him. He must be told "Revoked" and his stream must end.
TEST_F(Presentation, IsDecidedHereWhereTheFarEndOnlyAsks) {
    alice_calls_bob("c-only");
    ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_TRUE(alice.hears("presentation_answered 7001 0"));
    bob_presents("0");
    ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_TRUE(bobs_floor.hears("Revoked"));
    EXPECT_TRUE(alice.hears("channel_closed 2 0"));
    EXPECT_TRUE(alice.hears("presentation_answered 7001 0"));
}

// Whoever sends slides without asking is seen; nobody can ask for what isn't passed.
TEST_F(Presentation, NeedsAFarEndThatPassesTheRight) {
    alice_calls_bob("");
    // This fails at once, with no event to wait for, as there is no link to ask over. The slides
    // stream is open from the start instead, unlike in a call with a floor.
    EXPECT_NE(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_EQ(std::ranges::count(alice.channels, media::presentation, &media::ChannelRecord::media_type), 1);
}

TEST_F(Presentation, OfTheFarEndIsAnswered) {
    // The roles are mirrored: who only decides meets one who only asks. Without the attribute the
    // standard takes the offering side for the one that asks, so alice decides. "a=confid" is
    // expected wherever she decides, since that side gives out the numbers.
    const struct {
        std::string offered, answered;
    } cases[] = {
        {"a=floorctrl:c-s\r\n", "a=floorctrl:c-s\r\na=confid:"},
        {"a=floorctrl:s-only\r\n", "a=floorctrl:c-only\r\n"},
        {"a=floorctrl:c-only s-only\r\n", "a=floorctrl:c-s\r\na=confid:"},
        {"", "a=floorctrl:s-only\r\na=confid:"},
    };
    // This account has no server, so Bob calls 1001 at her address directly.
    const SipAccount account = alice.account("1001", {});
    sip::set_account(0, &account, false);
    for (const auto& one : cases) {
        std::string line = bobs_floor.line("s-only");
        // "a=floorctrl:s-only\r\n" has 12 + 6 + 2 = 20 characters, so the whole line goes, and
        // with the empty case nothing is left in its place.
        line.replace(line.find("a=floorctrl:s-only\r\n"), 20, one.offered);
        // Here the floor stands before the slides. Only the label ties them together, not their
        // order.
        bob.picture = pictures(4002) + line + pictures(4004, slides);
        SipLeg call = bob.begins_call("sip:1001@" + alice.address, alice.address);
        const std::string number = std::to_string(alice.last_call + 1);
        ASSERT_TRUE(alice.hears("incoming_call " + number));
        ASSERT_EQ(sip::answer_connection(alice.connection, alice.last_call), 0u);
        const SipText answer = bob.expect("200");
        EXPECT_TRUE(contains(answer.body, " UDP/BFCP *\r\n" + one.answered)) << answer.body;
        EXPECT_TRUE(contains(answer.body, "a=content:slides\r\na=label:10\r\n")) << answer.body;
        // Alice's tag is in the To of her answer. Without it the ACK and what follows wouldn't
        // belong to this call.
        call.remote = answer.header("To");
        call.confirms(answer);
        EXPECT_TRUE(alice.hears("connected " + number));
        sip::hang_up(alice.connection, 486);
        call.is_hung_up_on();
    }
}

TEST_F(Presentation, ComesAndGoesWhileTheCallRuns) {
    alice.offer.floor.reset();
    SipLeg call = alice_calls_bob("");
    EXPECT_FALSE(contains(call.last_invite.body, "BFCP"));

    alice.offer.floor = FloorOffer{};
    // The new offer has to be in place before modify_connection, which sends it. Bob's text is
    // changed before that too, because he answers from it.
    sip::set_offered_capabilities(alice.connection, alice.offer, false);
    bob.picture = pictures(4002) + pictures(4004, slides) + bobs_floor.line("c-s");
    ASSERT_EQ(sip::modify_connection(alice.connection, CallChange::of_media), 0u);
    bobs_floor.reads(call.is_asked().body);
    ASSERT_TRUE(alice.hears("change_result 7001 0 1"));
    bob_presents("0");

    // A hold keeps the line as it is, and who has the right.
    bobs_floor.heard("Hello");
    ASSERT_EQ(call.holds().status(), 200);
    std::string old_hold = bob.description();
    old_hold.replace(old_hold.find("c=IN IP4 ") + 9, bob.host.size(), "0.0.0.0");
    ASSERT_EQ(call.asks_for(old_hold).status(), 200);
    ASSERT_EQ(call.resumes().status(), 200);
    EXPECT_FALSE(bobs_floor.heard("Hello"));

    // His new offer has neither slides nor floor, so the stream that was open must end and the
    // right can't be asked for any more.
    bob.picture = pictures(4002);
    ASSERT_EQ(call.asks_for(bob.description()).status(), 200);
    EXPECT_TRUE(alice.hears("channel_closed 2 0"));
    EXPECT_NE(sip::request_presentation_token(alice.connection), 0u);
}

// Bob's end of a stream; he lets everybody present.
struct BobsStream {
    const bool is_encrypted;
    // It must stand before `floor`: members are destroyed in reverse order, so the floor, which
    // sends through the link, goes first.
    const std::unique_ptr<sip::FloorLink> link;
    std::unique_ptr<bfcp::Floor> floor;

    BobsStream(const std::string& host, bool encrypted)
        : is_encrypted(encrypted), link(sip::listen_for_stream(host, {}, encrypted)) {
        // These are the numbers that line() writes as confid, userid and floorid. Messages with
        // others wouldn't be for this seat, so both places must change together.
        const bfcp::Seat seat{4321, 1234, 2};
        bfcp::Floor::Listener listener;
        listener.wanted = [this](bool) { floor->answer(true); };
        listener.released = [](bool) {};
        // The floor is made in the body because its callbacks use `this`, and its first role stays
        // empty since Bob decides and never asks, as "s-only" says.
        floor = std::make_unique<bfcp::Floor>(
            bfcp::Roles{std::nullopt, seat}, false, [this](const std::string& bytes) { link->send(bytes); }, listener);
    }
    std::string line(const std::string& setup) const {
        return "m=application " + std::to_string(link->port()) + (is_encrypted ? " TCP/TLS/BFCP" : " TCP/BFCP") +
               " *\r\na=floorctrl:s-only\r\na=confid:4321\r\na=userid:1234\r\na=floorid:2 mstrm:10\r\n" +
               "a=connection:new\r\na=setup:" + setup + "\r\n" +
               (is_encrypted ? "a=fingerprint:" + sip::floor_fingerprint() + "\r\n" : "");
    }
    void meets(const std::string& description, const std::string& host, bool connects) {
        // "m=application " has 14 characters, so the number begins right behind it, and stoi stops
        // at the blank after the port.
        const size_t port = description.find("m=application ") + 14;
        // Both ends run in this process, so the fingerprint that Bob expects of alice is the same
        // one that he writes in his own line.
        link->meet({host, static_cast<uint16_t>(std::stoi(description.substr(port))), connects,
                    is_encrypted ? sip::floor_fingerprint() : ""},
                   {[] {}, [this](const std::string& bytes) { floor->take(bytes); }, [] {}});
    }
};

TEST_F(Presentation, IsPassedOverStreamsToo) {
    for (const bool encrypted : {false, true})
        for (const char* const setup : {"active", "passive"}) {
            BobsStream stream(bob.host, encrypted);
            // The transport is part of alice's offer and must be chosen before she calls.
            alice.offer.floor->transport = encrypted ? FloorOffer::tls : FloorOffer::stream;
            bob.picture = pictures(4002) + pictures(4004, slides) + stream.line(setup);
            alice.call(bob.host, CallAim::ip_address);
            const std::string number = std::to_string(alice.last_call);
            SipLeg call = bob.takes_call();
            ASSERT_TRUE(alice.hears("connected " + number));
            const std::string& offer = call.last_invite.body;
            // She leaves it to Bob who opens the connection: with "active" he does, and with
            // "passive" he waits for her.
            EXPECT_TRUE(contains(offer, "a=setup:actpass\r\na=connection:new\r\n")) << offer;
            stream.meets(offer, alice.address, std::string(setup) == "active");
            ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
            EXPECT_TRUE(alice.hears("presentation_answered " + number + " 0")) << encrypted << ' ' << setup;
            call.hangs_up();
            EXPECT_TRUE(alice.hears("ended " + number + " 0"));
        }
}

TEST_F(Presentation, ConnectsToAFarEndThatWaits) {
    const SipAccount account = alice.account("1001", {});
    sip::set_account(0, &account, false);
    BobsStream stream(bob.host, false);
    bob.picture = pictures(4002) + pictures(4004, slides) + stream.line("passive");
    SipLeg call = bob.begins_call("sip:1001@" + alice.address, alice.address);
    ASSERT_TRUE(alice.hears("incoming_call 7001"));
    ASSERT_EQ(sip::answer_connection(alice.connection, alice.last_call), 0u);
    const SipText answer = bob.expect("200");
    // Alice answers here and is the one who connects. Nobody can connect to her, so the standard
    // has her write port 9 in place of a real one.
    EXPECT_TRUE(contains(answer.body, "m=application 9 TCP/BFCP *\r\n")) << answer.body;
    EXPECT_TRUE(contains(answer.body, "a=setup:active\r\n")) << answer.body;
    call.remote = answer.header("To");
    call.confirms(answer);
    ASSERT_TRUE(alice.hears("connected 7001"));
    // Bob waits, so he opens nothing; a connection can come from alice alone.
    stream.meets(answer.body, alice.address, false);
    ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_TRUE(alice.hears("presentation_answered 7001 0"));
}

// What was offered as datagrams can't be answered as a stream.
TEST_F(Presentation, HasNoRightWhenTheAnswerDoesntFit) {
    std::string line = bobs_floor.line("c-s");
    // Both words have three letters, so the rest of the line stays right. The call must connect
    // with its pictures even so, and lack nothing but the right.
    line.replace(line.find("UDP"), 3, "TCP");
    bob.picture = pictures(4002) + pictures(4004, slides) + line;
    alice.call(bob.host, CallAim::ip_address);
    SipLeg call = bob.takes_call();
    EXPECT_TRUE(alice.hears("connected 7001"));
    EXPECT_NE(sip::request_presentation_token(alice.connection), 0u);
}

TEST_F(Presentation, SurvivesSpoiltMessages) {
    // The seed is shown with each failure, and the same one can be given again by the environment
    // to repeat the messages.
    const auto seed = from_environment("ZAN_HOSTILE_SEED", static_cast<uint32_t>(time(nullptr)));
    SCOPED_TRACE("ZAN_HOSTILE_SEED=" + std::to_string(seed));
    std::mt19937 chance(seed);
    SipLeg call = alice_calls_bob("c-s");
    const bfcp::Seat seat = bobs_floor.seat();
    const auto end =
        std::chrono::steady_clock::now() + std::chrono::seconds(from_environment("ZAN_HOSTILE_SECONDS", 2));
    while (std::chrono::steady_clock::now() < end) {
        // Conference and user are the right ones, so that a message isn't dropped for them at once
        // and gets as far as the code that reads the rest. Transaction, request and state are left
        // to chance.
        bfcp::Message message{.primitive = static_cast<bfcp::Primitive>(chance() % 18),
                              .version = bfcp::for_datagrams,
                              .is_answer = chance() % 4 == 0,
                              .conference = seat.conference,
                              .transaction = static_cast<uint16_t>(chance()),
                              .user = seat.user};
        if (chance() % 2) message.floors = {seat.floor};
        if (chance() % 2) message.request = static_cast<uint16_t>(chance() % 100);
        if (chance() % 2)
            message.requests = {{static_cast<uint16_t>(chance() % 100),
                                 static_cast<bfcp::RequestStatus>(chance() % 9),
                                 {seat.floor},
                                 static_cast<uint16_t>(chance() % 3)}};
        if (chance() % 4 == 0) message.data = "x";
        const std::string bytes = bfcp::write(message);
        // Three out of four are spoilt as bytes. The others are well formed, but come at moments
        // when they make no sense.
        bobs_floor.says(chance() % 4 ? mutated(bytes, chance) : bytes);
        // Alice asks and gives back at random too, so the messages meet her in different states.
        if (chance() % 10 == 0) sip::request_presentation_token(alice.connection);
        if (chance() % 10 == 0) sip::release_presentation_token(alice.connection);
        alice.lets_present = chance() % 2;
        alice.work();
    }
    alice.lets_present = true;
    // Ten seconds let what is still under way come to its end. Then the events are cleared, or an
    // old "presentation_requested" would pass for the new one below.
    alice.pass(10s);
    alice.events.clear();
    bobs_floor.asks();
    EXPECT_TRUE(bobs_floor.hears("Granted"));
    EXPECT_TRUE(alice.hears("presentation_requested 7001 0"));
    call.hangs_up();
    EXPECT_TRUE(alice.hears("ended 7001 0"));
}

TEST_F(Presentation, HearsNobodyElse) {
    SipLeg call = alice_calls_bob("c-s");
    ForeignFloor stranger(own_address(7));
    // The stranger has read the same description, so he knows the port and the numbers; what he
    // has wrong is the address he sends from. Afterwards Bob must still get the right, so the
    // attempt has changed nothing.
    stranger.reads(call.last_invite.body);
    stranger.asks();
    EXPECT_FALSE(stranger.hears("Granted", 300ms));
    EXPECT_FALSE(alice.heard("presentation_requested 7001 0"));
    bob_presents("0");
}

}  // namespace zan::test
