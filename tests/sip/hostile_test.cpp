// Broken and hostile messages: nothing crashes, and nobody else has to wait.
#include <gtest/gtest.h>
#include <malloc.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>
#include <set>
#include <thread>

#include "support/diary.h"
#include "support/mutation.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Descriptions that fit the running call, that can't be taken, and that have their lines elsewhere; "": there is none.
std::string some_description(const SipPhone& phone, std::mt19937& chance) {
    constexpr const char* h264 =
        "m=video 4002 RTP/AVP 99 34\r\nb=TIAS:1000000\r\na=rtpmap:99 H264/90000\r\n"
        "a=fmtp:99 profile-level-id=42801f;packetization-mode=1;max-fs=4294967295\r\na=rtcp-fb:* ccm fir\r\n";
    constexpr const char* floor_control =
        "m=application 4004 UDP/BFCP *\r\na=floorctrl:c-s\r\na=confid:1\r\na=userid:99999999999\r\n"
        "a=floorid:1 mstrm:1\r\n";
    constexpr const char* others[] = {h264,
                                      "m=video 4002 RTP/AVP 34\r\na=fmtp:34 CIF=1;QCIF=2\r\n",
                                      "m=application 4004 UDP/BFCP *\r\n",
                                      floor_control,
                                      "m=video 4006 RTP/AVP 34\r\na=content:slides\r\na=label:1\r\n",
                                      "m=audio 0 RTP/AVP 8\r\n",
                                      "m=audio 4008 RTP/AVP 3\r\n"};
    std::string text = phone.description(chance() % 2 ? "sendrecv" : "sendonly");
    for (uint32_t more = chance() % 4; more > 0; --more)
        text.insert(chance() % 2 ? text.find("m=") : text.size(), others[chance() % std::size(others)]);
    if (chance() % 4 == 0) text.replace(text.find("RTP/AVP 8 0"), 11, "RTP/AVP 3");
    return chance() % 4 ? text : "";
}

struct Hostile : testing::Test {
    Telephone alice;
    SipPhone mallory{own_address(6)}, bob;

    void SetUp() override {
        alice.offer.streams.push_back(
            {.kind = media::main_video,
             .formats = {{&codec_named("H264"), 106, "profile-level-id=42c01f;packetization-mode=1", "nack,ccm fir"},
                         {&codec_named("H263"), 34, "CIF4=1;CIF=1;QCIF=1"}}});
        alice.offer.streams.push_back(alice.offer.streams.back());
        alice.offer.streams.back().kind = media::presentation;
        alice.offer.floor = FloorOffer{};
        // Mallory is her server: everything that he sends is looked at.
        ASSERT_TRUE(alice.registers_at(mallory));
        alice.on_transfer = [](uint32_t connection) { return sip::reject_transfer(connection); };
    }

    // A call that stands, with offers of every kind from both ends.
    void change_a_call(std::mt19937& chance) {
        constexpr const char* methods[] = {"INVITE", "INVITE", "UPDATE", "PRACK"};
        const auto maybe_spoilt = [&](const SipText& text) {
            return chance() % 4 ? text.text() : mutated(text.text(), chance);
        };
        while (mallory.next(20ms)) {  // the end of earlier calls
        }
        alice.call(mallory.host, CallAim::ip_address);
        auto invite = mallory.next(1s);
        while (invite && !invite->start.starts_with("INVITE ")) invite = mallory.next(1s);
        if (!invite) return;
        SipLeg leg{&mallory,
                   *invite,
                   invite->header("Call-ID"),
                   invite->header("To") + ";tag=" + mallory.tag,
                   invite->header("From"),
                   uri_in(invite->header("Contact")),
                   1,
                   alice.address,
                   5060,
                   {}};
        const auto ask = [&] {
            SipText request = leg.request(methods[chance() % std::size(methods)]);
            request.set("CSeq", std::to_string(++leg.sequence) + ' ' + request.method()).add("RAck", "1 1 INVITE");
            const std::string body = some_description(mallory, chance);
            if (!body.empty()) request.with_body("application/sdp", body);
            mallory.send_raw(maybe_spoilt(request), alice.address);
        };
        const auto answer = [&](const SipText& request, int status) {
            SipText text = mallory.answer_to(request, status);
            if (status < 200) text.add("Require", "100rel").add("RSeq", "1");
            const std::string body = some_description(mallory, chance);
            if (!body.empty()) text.with_body("application/sdp", body);
            mallory.send_raw(maybe_spoilt(text), alice.address, request.from_port);
        };
        if (chance() % 2) {
            answer(*invite, 183);
            alice.work();
            ask();
        }
        mallory.send_back(*invite, mallory.answer_to(*invite, 200).with_body("application/sdp", mallory.description()));
        for (int step = 0; step < 15; ++step) {
            if (chance() % 2) ask();
            if (chance() % 3 == 0) sip::modify_connection(alice.connection, CallChange::hold);
            while (const auto message = mallory.next(2ms)) {
                constexpr int answers[] = {200, 200, 488, 491};
                if (message->is_request() && message->method() != "ACK")
                    answer(*message, message->method() == "INVITE" ? answers[chance() % std::size(answers)] : 200);
                if (message->is_request() || message->method() != "INVITE" || message->status() < 200) continue;
                SipText ack = leg.request("ACK");  // with the answer, when hers was the offer
                ack.set("CSeq", std::to_string(std::atoi(message->header("CSeq").c_str())) + " ACK");
                const std::string body = some_description(mallory, chance);
                if (!body.empty()) ack.with_body("application/sdp", body);
                mallory.send_raw(maybe_spoilt(ack), alice.address);
            }
        }
    }

    void expect_a_good_call() {
        alice.work();
        alice.events.clear();
        const uint32_t connection = alice.call(bob.host, CallAim::ip_address);
        const std::string number = std::to_string(alice.last_call);  // others may still be calling
        SipLeg call = bob.takes_call();
        EXPECT_TRUE(alice.hears("connected " + number));
        sip::hang_up(connection, 486);
        call.is_hung_up_on();
    }
};

TEST_F(Hostile, MessagesHarmNobody) {
    const auto seed = from_environment("ZAN_HOSTILE_SEED", static_cast<uint32_t>(time(nullptr)));
    SCOPED_TRACE("ZAN_HOSTILE_SEED=" + std::to_string(seed));
    std::mt19937 chance(seed);
    const std::string line = "sip:1001@" + alice.address;
    const char* const methods[] = {"INVITE", "OPTIONS", "MESSAGE", "NOTIFY", "SUBSCRIBE", "REFER",
                                   "CANCEL", "INFO",    "BYE",     "UPDATE", "PRACK",     "ACK"};
    const auto end = Clock::now() + std::chrono::seconds(from_environment("ZAN_HOSTILE_SECONDS", 3));
    int messages = 0;
    while (Clock::now() < end) {
        // Requests out of the blue.
        for (int i = 0; i < 40; ++i) {
            SipText request = mallory.request(methods[chance() % std::size(methods)], line);
            request.add("Event", "reg").add("Refer-To", "<sip:x@y?Replaces=a%3Bto-tag%3Db>");
            request.with_body("application/sdp", mallory.description());
            mallory.send_raw(mutated(request.text(), chance), alice.address);
            ++messages;
        }
        // Answers to a call of hers, and requests in it.
        alice.call(mallory.host, CallAim::ip_address);
        const auto invite = mallory.next(1s);
        if (invite && invite->method() == "INVITE" && invite->is_request()) {
            for (const int status : {180, 183, 200, 200}) {
                const SipText answer =
                    mallory.answer_to(*invite, status).with_body("application/sdp", mallory.description());
                const bool spoilt = chance() % 3 != 0;
                mallory.send_raw(spoilt ? mutated(answer.text(), chance) : answer.text(), alice.address,
                                 invite->from_port);
            }
            SipLeg leg{&mallory,
                       *invite,
                       invite->header("Call-ID"),
                       invite->header("To") + ";tag=" + mallory.tag,
                       invite->header("From"),
                       line,
                       1,
                       alice.address,
                       5060,
                       {}};
            for (int i = 0; i < 10; ++i) {
                ++leg.sequence;
                SipText request = leg.request(methods[chance() % std::size(methods)]);
                request.add("Refer-To", "<sip:x@y>").with_body("application/sdp", mallory.description());
                mallory.send_raw(mutated(request.text(), chance), alice.address);
                ++messages;
            }
        }
        alice.work();
        sip::alert_connection(alice.connection, 1, false, nullptr);
        sip::answer_connection(alice.connection, alice.last_call);
        sip::modify_connection(alice.connection, CallChange::of_media);
        alice.work();
        for (uint32_t id = alice.connection > 60 ? alice.connection - 60 : 1; id <= alice.connection; ++id)
            sip::hang_up(id, 486);
        change_a_call(chance);
        alice.pass(33s);  // what waited for an answer is over
        alice.events.clear();
        while (mallory.next(0ms)) {
        }
    }
    EXPECT_GT(messages, 100);
    expect_a_good_call();
}

// One endless header on one connection used to cost the parser seconds for each further byte.
TEST_F(Hostile, EndlessHeadersDelayNobody) {
    SipText endless = mallory.request("OPTIONS", "sip:1001@" + alice.address);
    std::string text = endless.text();
    text.resize(text.size() - 4);
    const std::string bytes = text + "\r\nX-Long: " + std::string(60000, '7');
    endless.start = bytes;
    const auto begin = Clock::now();
    for (int i = 0; i < 5; ++i) mallory.send_raw(bytes.substr(0, 60000), alice.address);
    for (const char* name : {"To", "f", "Content-Type", "lij"})
        for (int i = 0; i < 5; ++i)
            mallory.send_raw(text + "\r\n" + name + ": 1 " + std::string(15000, 'x') + " INVITE\r\n\r\n",
                             alice.address);
    mallory.send(endless, alice.address, 5060, true);
    expect_a_good_call();
    EXPECT_LT(Clock::now() - begin, 2s);
}

// Their words end otherwise than the library expects. It would look again from each of their letters on.
TEST_F(Hostile, LongWordsDelayNobody) {
    SipText question = mallory.request("OPTIONS", "sip:1001@" + alice.address);
    const std::string word(900, '1'), begin = "MESSAGE sip:1001@" + alice.address + " SIP/2.0\r\n";
    std::string many_numbers, messages;
    for (int i = 0; i < 15; ++i) many_numbers += "CSeq: " + word + "\r\n";
    for (int i = 0; i < 500; ++i)
        for (const std::string& head :
             {"CSeq: " + word + "\r\n", "To: " + word + " 1 <sip:1@a>\r\n", "From: <" + word + ": @>\r\n",
              "Content-Type: " + word + " 1\r\n", many_numbers})
            messages += begin + head + "l: 0\r\n\r\n";
    question.start.insert(0, messages);
    const auto start = Clock::now();
    mallory.send(question, alice.address, 5060, true);
    mallory.expect("200");
    EXPECT_LT(Clock::now() - start, 2s);
}

// Both ends are in this process, so it would run out of descriptors when the phone takes them all.
TEST(Strangers, DontTakeTheLastDescriptors) {
    rlimit few{};
    getrlimit(RLIMIT_NOFILE, &few);
    few.rlim_cur = 400;
    ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &few), 0);
    Telephone alice;
    const sockaddr_in address = address_of(alice.address, 5060);
    std::vector<int> connections;
    for (int i = 0; i < 200; ++i) {
        connections.push_back(socket(AF_INET, SOCK_STREAM, 0));
        ASSERT_GE(connections.back(), 0) << i;
        ASSERT_EQ(connect(connections.back(), reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
        alice.settle();
    }
    for (const int connection : connections) close(connection);
}

// How many of the connections from there the phone keeps open.
static int connections_kept(const Telephone& phone, const std::string& from, int tries) {
    const sockaddr_in own = address_of(from, 0), address = address_of(phone.address, 5060);
    std::vector<pollfd> connections;
    for (int i = 0; i < tries; ++i) {
        const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        EXPECT_EQ(bind(connection, reinterpret_cast<const sockaddr*>(&own), sizeof own), 0);
        EXPECT_EQ(connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
        connections.push_back({connection, POLLIN, 0});
    }
    std::this_thread::sleep_for(100ms);
    poll(connections.data(), connections.size(), 0);
    for (const pollfd& connection : connections) close(connection.fd);
    return static_cast<int>(std::ranges::count(connections, 0, &pollfd::revents));
}

TEST_F(Hostile, AStrangerHasFewConnectionsAndTheServerWhatItNeeds) {
    EXPECT_EQ(connections_kept(alice, own_address(7), 30), 20);
    EXPECT_EQ(connections_kept(alice, own_address(7), 30), 20) << "the first ones are closed again";
    EXPECT_EQ(connections_kept(alice, own_address(8), 10), 10);
    EXPECT_EQ(connections_kept(alice, mallory.host, 30), 30);
}

// Each header takes many times the memory of its text.
TEST_F(Hostile, LongHeadsAreRefused) {
    SipPeer stranger(own_address(7));
    const auto call_with = [&](SipPeer& caller, int headers) {
        SipText invite = caller.request("INVITE", "sip:1001@" + alice.address);
        for (int i = 0; i < headers; ++i) invite.add("X-Note", "a");
        caller.send(invite, alice.address);
    };
    call_with(stranger, 150);
    stranger.expect("513");
    call_with(mallory, 150);
    mallory.expect("100");
    call_with(mallory, 250);
    EXPECT_FALSE(mallory.next(200ms));
}

// Whoever writes to the user could else cut the way on which the server reaches her, or speak in its place. Servers
// pass such messages on as they are.
TEST_F(Hostile, OddMessagesHideNeitherTheirEndNorWhatTheServerSaysNext) {
    const auto question = [&] { return mallory.request("OPTIONS", "sip:1001@" + alice.address); };
    const std::string smuggled = question().text(), length = std::to_string(smuggled.size()), empty_line = "\r\n\r\n";
    std::string notes, long_notes;
    for (int i = 0; i < 250; ++i) notes += "X-Note: a\r\n";
    for (int i = 0; i < 70; ++i) long_notes += "X-Note: " + std::string(1000, 'a') + "\r\n";
    const std::string odd_name = "\\\nl: 0\\\n\" <sip:1001@a>\r\nl: " + length;  // jumped over by the server
    const struct {
        const char* name;
        std::string begin, head, end;
    } cases[] = {
        {"many lines", "", notes + "Content-Length:\r\n " + length, empty_line},
        {"more than the library keeps", "", long_notes + "l: " + length, empty_line},
        {"lines that end with LF", "", "Content-Length: " + length, "\n\n"},
        {"CR alone", "", "X-Note: a\r\rl: 0\r\nl : " + length, empty_line},
        {"CR alone where some read on at once", "", "To: <sip:1001@a>\rl: " + length + "\r\nX-Note: a", empty_line},
        {"NUL", "", std::string("X-Note: \0\r\nl: ", 14) + length, empty_line},
        {"a length in the callee's name", "", "To: \"a" + odd_name, empty_line},
        {"the same in a long one", "", "t : \"" + std::string(40'000, '\\') + odd_name, empty_line},
        {"two lengths", "", "l: " + length + "\r\nContent-Length: 0", empty_line},
        {"empty lines before it", "\n\r\n \n", "X-Note: \r\r\nl: " + length, empty_line},
    };
    for (const auto& [name, begin, head, end] : cases) {
        SCOPED_TRACE(name);
        SipText next = question();
        next.start = smuggled + next.start;
        for (const std::string& before : {end, head, "MESSAGE sip:1001@" + alice.address + " SIP/2.0\r\n", begin})
            next.start.insert(0, before);
        mallory.send(next, alice.address, 5060, true);
        EXPECT_EQ(mallory.expect("200").header("Call-ID"), next.header("Call-ID"));
    }
}

TEST_F(Hostile, OddMessagesPushNothingOutOfTheLog) {
    const test::Diary diary;
    for (int i = 0; i < 500; ++i) mallory.send_raw("HELLO sip:alice SIP/2.0\r\nl: 0\r\n\r\n", alice.address);
    expect_a_good_call();
    EXPECT_EQ(diary.lines_with("a message isn't read").size(), 1U);
}

// Each answer is kept for half a minute.
TEST_F(Hostile, AFarEndGetsNoMoreAnswersThanACallNeeds) {
    alice.call(bob.host, CallAim::ip_address);
    SipLeg call = bob.takes_call();
    const auto begin = Clock::now();
    for (int i = 0; i < 1000; ++i) call.sends(call.request("OPTIONS"));
    const auto seconds = std::chrono::ceil<std::chrono::seconds>(Clock::now() - begin).count();
    int answers = 0;
    while (bob.next(200ms)) ++answers;
    EXPECT_GE(answers, 50);
    EXPECT_LE(answers, 100 * (seconds + 1));
    std::this_thread::sleep_for(1s);
    call.hangs_up();
}

TEST_F(Hostile, ACalleeTakesNoMoreMemoryWithEachTelephoneThatHeInvents) {
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    const auto ring = [&](int telephones) {
        for (int i = 0; i < telephones; ++i) {
            SipText ringing = bob.answer_to(invite, 180, "Ringing");
            bob.send_back(invite, ringing.set("To", invite.header("To") + ";tag=" + random_text()));
            if (i % 20 == 0) alice.work();
        }
        alice.work();
        alice.events.clear();
    };
    ring(200);
    const size_t before = mallinfo2().uordblks;
    ring(2000);
    EXPECT_LT(mallinfo2().uordblks, before + 500'000);
}

// He says that all these telephones are at Carol's.
TEST_F(Hostile, ACalleeHasNobodyElseFlooded) {
    SipPeer carol(own_address(7));
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    const auto answer = [&](int status, const std::string& telephone, int sequence = 0) {
        SipText text = bob.answer_to(invite, status);
        text.set("To", invite.header("To") + ";tag=" + telephone).set("Contact", "<sip:x@" + carol.host + '>');
        if (sequence) text.add("Require", "100rel").add("RSeq", std::to_string(sequence));
        bob.send_back(invite, text.with_body("application/sdp", bob.description()));
        alice.work();
    };
    const auto asked = [&](const std::string& method) {
        std::set<std::string> requests;
        while (const auto request = carol.next(300ms))
            if (request->method() == method) requests.insert(request->header("To") + request->header("CSeq"));
        return requests.size();
    };
    for (int i = 1; i <= 100; ++i) answer(183, "one", i);
    EXPECT_LE(asked("PRACK"), 2u) << "she has taken none";
    for (int i = 1; i <= 100; ++i) answer(200, std::to_string(i));
    EXPECT_LE(asked("BYE"), 32u);
    for (int i = 1; i <= 100; ++i) answer(200, "1");
    int confirmations = 0;
    while (const auto request = carol.next(300ms)) confirmations += request->method() == "ACK";
    EXPECT_LE(confirmations, 20);
}

// By TCP nobody repeats what was dropped: a server whose notices are lost would stop telling who is in a conference.
TEST_F(Hostile, LongNoticesInACallAllArriveByTcp) {
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    alice.call("1002");
    SipLeg call = mallory.takes_call();
    constexpr int notices = 40;
    for (int i = 0; i < notices; ++i) {
        SipText notice = call.request("OPTIONS").with_body("text/plain", std::string(40'000, 'x'));
        notice.set("CSeq", std::to_string(++call.sequence) + " OPTIONS");
        mallory.send_back(call.last_invite, notice);  // over its connection
    }
    int answers = 0;
    while (answers < notices && mallory.next(patience)) ++answers;
    EXPECT_EQ(answers, notices);
    call.hangs_up();
}

TEST_F(Hostile, FloodsOfStrangersLeaveRoomForTheServer) {
    SipPeer stranger(own_address(7));
    for (int i = 0; i < 1000; ++i)
        stranger.send(stranger.request("INVITE", "sip:1001@" + alice.address), alice.address);
    alice.work();
    EXPECT_LE(std::ranges::count_if(alice.events,
                                    [](const std::string& event) { return event.starts_with("incoming_call "); }),
              40);
    alice.events.clear();
    const std::string call = "incoming_call " + std::to_string(alice.last_call + 1);
    const SipLeg leg = mallory.begins_call("sip:1001@" + alice.address, alice.address);
    for (int i = 0; i < 10 && !alice.heard(call); ++i) {  // datagrams get lost in a flood, and are sent again
        mallory.next(200ms);
        mallory.send(leg.last_invite, alice.address);
    }
    EXPECT_TRUE(alice.hears(call));
}

// Reading a message takes time, also when nothing comes of it.
TEST_F(Hostile, HugeMessagesOfAStrangerArentAllRead) {
    SipPeer stranger(own_address(7));
    const auto answers_to = [&](SipPeer& sender, int questions) {
        const SipText question =
            sender.request("OPTIONS", "sip:" + alice.address).add("Subject", std::string(10'000, 'a'));
        int answers = 0;
        for (int i = 0; i < questions; ++i) {
            sender.send(question, alice.address);
            if (sender.next(5ms)) ++answers;
        }
        while (sender.next(100ms)) ++answers;
        return answers;
    };
    EXPECT_EQ(answers_to(stranger, 5), 5);
    EXPECT_LT(answers_to(stranger, 200), 150);
    EXPECT_GE(answers_to(mallory, 200), 150);  // her server
}

}  // namespace zan::test
