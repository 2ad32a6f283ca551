// What is said outside of calls: subscriptions, messages, and who may send them.
#include <gtest/gtest.h>

#include <sstream>

#include "platform/sip/registrations/registration.h"
#include "support/sip_peer.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

struct Events : testing::Test {
    SipPeer server, stranger{own_address(5)};
    Telephone phone;
    const std::string line = "sip:1001@" + phone.address;

    void SetUp() override { ASSERT_TRUE(phone.registers_at(server)); }
    // What the server tells by a subscription; its answer to that may still be on the way.
    SipText news(const SipText& subscribe, const std::string& state = "active;expires=300") const {
        SipText notify = server.request("NOTIFY", line);
        // A notice runs the other way, so From and To change places and the server adds its own
        // tag. This needs a SUBSCRIBE that began the subscription, whose To has no tag yet.
        notify.set("To", subscribe.header("From")).set("From", subscribe.header("To") + ";tag=" + server.tag);
        // Call-ID and tags tie the notice to its subscription, and the number must rise each time,
        // or the telephone takes the notice for an old one.
        notify.set("Call-ID", subscribe.header("Call-ID")).set("CSeq", std::to_string(++last_news) + " NOTIFY");
        return notify.add("Event", subscribe.header("Event")).add("Subscription-State", state);
    }
    // Mutable because news is const and still has to count its notices. The first one has the
    // number 1.
    mutable int last_news = 0;
    SipText watches_colleague() {
        // An EXPECT, since the ASSERT macros of GoogleTest return without a value and can't stand
        // in a function that has a result.
        EXPECT_EQ(sip::subscribe(0, event_contact, "8"), 0u);
        return server.expect("SUBSCRIBE");
    }
};

TEST_F(Events, TellOfWaitingMessages) {
    ASSERT_EQ(sip::subscribe(0, event_message_summary), 0u);
    const SipText subscribe = server.expect("SUBSCRIBE");
    EXPECT_EQ(subscribe.header("Event"), "message-summary");
    server.send_back(subscribe, server.answer_to(subscribe, 200).add("Expires", "300"));
    // The last number is 0 for success, or else the status with which the server refused.
    ASSERT_TRUE(phone.hears("messages_subscribed 0 0"));

    SipText notify = news(subscribe);
    // In "2/8 (0/2)" the first pair counts new and old messages and the one in brackets the urgent
    // ones among them. The event tells the first pair.
    notify.with_body("application/simple-message-summary", "Messages-Waiting: yes\r\nVoice-Message: 2/8 (0/2)\r\n");
    server.send(notify, phone.address);
    server.expect("200");
    ASSERT_TRUE(phone.hears("messages_waiting 0 2 8"));

    // An older one, which was lost on its way and comes again.
    notify.set("CSeq", "0 NOTIFY").set("Via", server.request("NOTIFY", line).header("Via"));
    // Its number 0 lies below the 1 of the notice before. The fresh Via makes it a request of its
    // own, where a mere repetition would just get the former answer again. It is still answered
    // with 200, but changes nothing.
    server.send(notify, phone.address);
    server.expect("200");
    // Gives the telephone the chance to act on it, so that the silence checked next means
    // something.
    phone.work();
    EXPECT_FALSE(phone.heard("messages_waiting 0 2 8"));

    phone.pass(271s);  // renewed before it ends
    EXPECT_EQ(server.expect("SUBSCRIBE").header("Expires"), "300");
    // Giving up is a SUBSCRIBE too, with an Expires of 0.
    sip::unsubscribe(0, event_message_summary, false);
    EXPECT_EQ(server.expect("SUBSCRIBE").header("Expires"), "0");
}

TEST_F(Events, AreRefusedWhenTheServerDoesntKnowThem) {
    sip::subscribe(0, event_message_summary);
    server.reply(server.expect("SUBSCRIBE"), 489, "Bad Event");
    EXPECT_TRUE(phone.hears("messages_subscribed 0 489"));
    // Begins with a value other than the expected one, so that a call which leaves it untouched
    // fails the test.
    RegistrationState state = RegistrationState::unknown;
    sip::get_subscription_state(0, event_message_summary, &state);
    EXPECT_EQ(state, RegistrationState::unregistered);
}

TEST_F(Events, GoOnBehindAProxyWhenTheyOvertookTheAnswer) {
    SipPeer proxy(own_address(4));
    const std::string way = "<sip:" + proxy.host + ";lr>";
    const SipText subscribe = watches_colleague();
    // Sent before the SUBSCRIBE has its answer. The subscription and its route through the proxy
    // must already be taken from this notice.
    server.send(news(subscribe).add("Record-Route", way), phone.address);
    server.expect("200");
    server.send_back(subscribe, server.answer_to(subscribe, 200).add("Record-Route", way).add("Expires", "300"));
    server.next(50ms);
    phone.pass(271s);
    // The renewal arrives at the proxy and not at the server, as the recorded route demands.
    EXPECT_EQ(proxy.expect("SUBSCRIBE").header("Route"), way);
}

TEST_F(Events, TellThatAColleagueStillHasAnotherCall) {
    const SipText subscribe = watches_colleague();
    server.reply(subscribe, 200);
    // A partial notice names just what has changed, so the telephone must remember the calls by
    // their id. After "b terminated" a is still there, after "a terminated" c is, and only when c
    // ends too does the state go from 2 to 1. A full notice replaces the whole list, and an empty
    // one leaves no call.
    const struct {
        std::string kind, calls, state;
    } all[] = {{"full", "a confirmed b confirmed", "2"}, {"partial", "b terminated", "2"}, {"partial", "c early", "2"},
               {"partial", "a terminated", "2"},         {"partial", "c terminated", "1"}, {"full", "", "1"}};
    for (const auto& [kind, calls, state] : all) {
        // He may write whatever he likes: the lamp is the one of whom he was asked about.
        std::string text = "<dialog-info entity=\"sip:9@x\" state=\"" + kind + "\">", id, now;
        // Reads the words in pairs of id and state; an empty text gives no dialog at all.
        for (std::istringstream words(calls); words >> id >> now;)
            text.append("<dialog id='").append(id).append("'><state>").append(now).append("</state></dialog>");
        server.send(news(subscribe).with_body("application/dialog-info+xml", text + "</dialog-info>"), phone.address);
        EXPECT_TRUE(phone.hears("presence 0 8 " + state)) << kind << ' ' << calls;
    }
}

// His call has ended while nobody told the telephone anything.
TEST_F(Events, BeginWithoutAWordForAColleagueWhoHasNoCall) {
    const auto busy = [&](const SipText& subscribe) {
        return news(subscribe).with_body("application/dialog-info+xml",
                                         "<dialog-info><dialog><state>confirmed</state></dialog></dialog-info>");
    };
    const SipText subscribe = watches_colleague();
    server.reply(subscribe, 200);
    server.send(busy(subscribe), phone.address);
    ASSERT_TRUE(phone.hears("presence 0 8 2"));
    // Neither notice has a body. They say something about the subscription and nothing about his
    // calls, so the lamp must stay as it is.
    for (const char* state : {"active", "terminated;reason=deactivated;retry-after=1"}) {
        server.send(news(subscribe, state), phone.address);
        server.expect("200");
    }
    // The server has ended the subscription with retry-after=1, so a new one is due after this
    // second.
    phone.pass(1s);
    const SipText again = server.expect("SUBSCRIBE");
    server.reply(again, 200);
    // While a subscription is pending the server hasn't decided yet whether to tell anything, so
    // an empty notice doesn't mean that he is free.
    server.send(news(again, "pending"), phone.address);
    server.expect("200");
    phone.work();
    EXPECT_FALSE(phone.heard("presence 0 8 1")) << "some servers renew without a word, too";
    // The new subscription is active and its notice still names no call: now the lamp must go out.
    server.send(news(again), phone.address);
    EXPECT_TRUE(phone.hears("presence 0 8 1"));
}

TEST_F(Events, OfAWatchedColleagueMayNameThousandsOfCalls) {
    const SipText subscribe = watches_colleague();
    server.reply(subscribe, 200);
    // The loop below adds 8 characters at a time to these 13 until there are 60,000, which takes
    // 7,499 dialogs. None of them is closed, so to a reader of XML each lies inside the one
    // before, and none has a state. He still counts as busy.
    std::string text = "<dialog-info>";
    while (text.size() < 60'000) text += "<dialog>";
    server.send(news(subscribe).with_body("application/dialog-info+xml", text), phone.address);
    EXPECT_TRUE(phone.hears("presence 0 8 2"));
}

// Another program of the user's may be registered from the same machine, or his telephone elsewhere.
TEST_F(Events, OfAnotherTelephonesRegistrationLogNobodyOutHere) {
    const std::string own = phone.address + ":5060";
    // The first two addresses contain the telephone's own one, with a port of 50601 or a further
    // digit in front. Only a comparison of the whole address tells them apart from the third.
    for (const auto& [address, is_own] : {std::pair(own + '1', false), {'1' + own, false}, {own, true}}) {
        const std::string contact =
            "<contact state='terminated' event='rejected'><uri>sip:1001@" + address + ";transport=udp</uri></contact>";
        const SipText notice = server.request("NOTIFY", line).add("Event", "reg");
        server.send(SipText(notice).with_body("application/reginfo+xml", "<reginfo>" + contact + "</reginfo>"),
                    phone.address);
        server.expect("200");
        // Needed for the two addresses that must cause nothing: the notice has to be worked on
        // before the absence of the event is checked.
        phone.work();
        EXPECT_EQ(phone.heard("logged_out 0"), is_own) << address;
    }
}

// A server that has too much to do isn't asked every second for each lamp.
TEST_F(Events, ArentAskedForAgainAtOnceWhenTheServerEndsThem) {
    // The end may overtake the answer to the SUBSCRIBE, and the pause must be kept in both orders.
    // In the second round the late 200 mustn't bring the ended subscription back.
    for (const bool ends_before_it_answers : {false, true}) {
        const SipText subscribe = watches_colleague();
        if (!ends_before_it_answers) server.reply(subscribe, 200);
        server.next(50ms);
        server.send(news(subscribe, "terminated;reason=giveup"), phone.address);
        server.expect("200");
        if (ends_before_it_answers) server.reply(subscribe, 200);
        server.next(50ms);
        // After 59 seconds there must be silence, and one second later the question: the pause is
        // a minute.
        phone.pass(59s);
        EXPECT_TRUE(server.hears_nothing_of("SUBSCRIBE", 50ms));
        phone.pass(1s);
        server.reply(server.expect("SUBSCRIBE"), 200);
    }
}

TEST_F(Events, BeginAnewWhenTheServerHasForgottenThem) {
    const SipText subscribe = watches_colleague();
    server.send_back(subscribe, server.answer_to(subscribe, 200).add("Expires", "20"));
    server.next(50ms);
    // Half of the 20 seconds granted, by which the renewal must have gone out.
    phone.pass(10s);
    server.reply(server.expect("SUBSCRIBE"), 481, "Gone");
    server.next(50ms);
    phone.pass(1s);
    // No tag in To means a new subscription. With the old tag the server would answer 481 again.
    EXPECT_EQ(value_in(server.expect("SUBSCRIBE").header("To"), "tag"), "");
}

// It has started again within seconds. Nobody would be called or told of anything until the next refresh.
TEST_F(Events, AllBeginAnewSoonWhenTheServerHasForgottenOne) {
    const auto answer = [&](const SipText& subscribe, int status) {
        // Sets both Expires and SIP-ETag, so that the same answer serves a SUBSCRIBE and a
        // PUBLISH.
        server.send_back(subscribe, server.answer_to(subscribe, status).set("Expires", "300").set("SIP-ETag", "1"));
        server.next(50ms);
    };
    const auto is_new = [](const SipText& subscribe) { return value_in(subscribe.header("To"), "tag").empty(); };
    for (const char* colleague : {"8", "9"}) {
        sip::subscribe(0, event_contact, colleague);
        answer(server.expect("SUBSCRIBE"), 200);
    }
    sip::publish_activity(0, 1);
    answer(server.expect("PUBLISH"), 200);
    // In the first round the server still knows the subscription and nothing else may happen; in
    // the second it has forgotten it.
    for (const bool has_forgotten : {false, true}) {
        const int registrations = server.binding("1001").accepted;
        phone.pass(60s);
        const SipText question = server.expect("SUBSCRIBE");
        // The question after a minute belongs to an existing subscription, although 300 seconds
        // were granted. That is how a restart of the server is noticed early.
        EXPECT_FALSE(is_new(question));
        answer(question, has_forgotten ? 481 : 200);
        server.next(50ms);
        // The bool counts as 0 or 1: a forgotten subscription must bring exactly one more
        // registration, and an ordinary answer none.
        EXPECT_EQ(server.binding("1001").accepted, registrations + has_forgotten);
    }
    phone.pass(1s);
    std::vector<std::string> begun;
    while (const auto request = server.next(100ms)) {
        // What still carries an old tag is refused as well, and the clock moves on a second so
        // that its successor can come. Requests with an Expires of 0 only end something and aren't
        // counted.
        if (request->method() == "SUBSCRIBE" && !is_new(*request)) {
            answer(*request, 481);
            phone.pass(1s);
        } else if (request->header("Expires") != "0") {
            begun.push_back(request->method());
        }
    }
    // Sorted because the order in which they begin anew doesn't matter, just that both colleagues
    // and the user's own state are there.
    std::ranges::sort(begun);
    EXPECT_EQ(begun, (std::vector<std::string>{"PUBLISH", "SUBSCRIBE", "SUBSCRIBE"}));
}

// What the server has told while the machine slept went nowhere.
TEST_F(Events, AreAllAskedForAfterAGap) {
    std::vector<std::string> watched;
    for (const char* colleague : {"7", "8", "9"}) {
        sip::subscribe(0, event_contact, colleague);
        const SipText subscribe = server.expect("SUBSCRIBE");
        server.reply(subscribe, 200);
        server.next(50ms);
        watched.push_back(subscribe.header("Call-ID"));
    }
    sip::register_again();
    // The first question must come without moving the clock; the others follow within the next
    // second.
    std::vector<std::string> asked{server.expect("SUBSCRIBE").header("Call-ID")};
    // Taken back between the first question and the rest. Number 9 must then be left out, though
    // it was waiting for its turn.
    sip::unsubscribe(0, event_contact, false, "9");  // nobody wants to know any more
    watched.pop_back();
    phone.pass(1s);
    // The SUBSCRIBE that ends number 9 has an Expires of 0 and is passed over.
    while (const auto request = server.next(50ms))
        if (request->method() == "SUBSCRIBE" && request->header("Expires") != "0")
            asked.push_back(request->header("Call-ID"));
    // The same Call-IDs in the same order: the subscriptions are renewed and not replaced by new
    // ones.
    EXPECT_EQ(asked, watched);
}

TEST_F(Events, ShowThatTheServerHasForgottenTheUserHoweverItSaysSo) {
    server.reply(watches_colleague(), 200);
    for (const int refusal : {403, 404, 480}) {
        // Counted anew in each round, because every refusal is to cause one registration of its
        // own.
        const int registrations = server.binding("1001").accepted;
        server.next(50ms);
        phone.pass(60s);
        server.reply(server.expect("SUBSCRIBE"), refusal, "Who?");
        server.next(50ms);
        EXPECT_EQ(server.binding("1001").accepted, registrations + 1);
        phone.pass(1s);
        const SipText anew = server.expect("SUBSCRIBE");
        EXPECT_EQ(value_in(anew.header("To"), "tag"), "");
        // Leaves a working subscription behind, which the next refusal needs.
        server.reply(anew, 200);
    }
}

// Some servers know no renewal. What else they know is none of its business.
TEST_F(Events, ArentAllAskedForAgainAndAgainWhenTheServerWantsNewOnes) {
    server.reply(watches_colleague(), 200);
    for (int minutes = 0; minutes < 15; ++minutes) {
        // The minute brings the question about an existing subscription, the second whatever is
        // begun anew after a refusal.
        for (const auto pause : {60s, 1s}) {
            phone.pass(pause);
            // This server takes each new subscription and refuses each renewal with 481, just as
            // one that has started again would.
            while (const auto request = server.next(20ms))
                if (request->method() == "SUBSCRIBE")
                    server.reply(*request, value_in(request->header("To"), "tag").empty() ? 200 : 481);
        }
    }
    // The test runs for 15 times 61 seconds. One registration for each refused renewal would come
    // to about 15, well above this limit.
    EXPECT_LE(server.binding("1001").accepted, 8);  // with 4 refreshes
}

TEST_F(Events, LastAsLongAsTheServerWants) {
    const SipText subscribe = watches_colleague();
    // Refuses the interval and names the least it takes. The telephone must ask again by itself
    // with just that value.
    server.send_back(subscribe, server.answer_to(subscribe, 423, "Interval Too Brief").add("Min-Expires", "3600"));
    EXPECT_EQ(server.expect("SUBSCRIBE").header("Expires"), "3600");
}

TEST_F(Events, ArentAskedForWithoutEndByWhoeverWantsThemLongerEachTime) {
    SipText subscribe = watches_colleague();
    int wishes = 0;
    // Each refusal wants a second more than the last, 401, then 402. The loop ends when nothing
    // comes for 200 ms, and the limit of 20 stops it if the telephone never gives in.
    for (std::optional<SipText> next = subscribe; next && wishes < 20; next = server.next(200ms))
        server.send_back(*next, server.answer_to(*next, 423).add("Min-Expires", std::to_string(400 + ++wishes)));
    // The first question and one more try with the longer time; the second refusal is final.
    EXPECT_EQ(wishes, 2);
}

// A server that gets two questions before it has answered one keeps both subscriptions, and the old list wins.
TEST_F(Events, FollowTheLatestListOfColleagues) {
    const auto watch = [this](const char* numbers) {
        EXPECT_EQ(sip::subscribe(0, event_contacts, numbers), 0u);
        return server.expect("SUBSCRIBE");
    };
    // Both lists are asked for before either has an answer, and in this order.
    const SipText first = watch("2001"), latest = watch("2002");
    server.reply(first, 200);
    server.send(news(first), phone.address);
    // A 481 tells the server that this subscription no longer exists, although it has just been
    // accepted. Otherwise the list with 2001 would go on beside the new one.
    server.expect("481");
    server.reply(latest, 200);
    server.send(news(latest), phone.address);
    server.expect("200");
    EXPECT_NE(latest.body.find("2002"), std::string::npos);
}

TEST_F(Events, AreAskedForAtTheAddressOfAColleagueWhoHasOne) {
    ASSERT_EQ(sip::subscribe(0, event_contact, "ann@office.example"), 0U);
    // The address is asked for as it stands, without the server's name, yet the request still goes
    // to the server.
    EXPECT_EQ(server.expect("SUBSCRIBE").uri(), "sip:ann@office.example");
    ASSERT_EQ(sip::subscribe(0, event_contacts, "8,ann@office.example"), 0U);
    // In a list, too, the entry with an address must be kept whole beside the plain number 8.
    EXPECT_NE(server.expect("SUBSCRIBE").body.find("\"sip:ann@office.example\""), std::string::npos);
}

TEST_F(Events, AreOverForWhoeverHasGivenThemUp) {
    const SipText subscribe = watches_colleague();
    server.reply(subscribe, 200);
    server.next(50ms);
    sip::unsubscribe(0, event_contact, false, "8");
    const std::string talks = "<dialog-info><dialog><state>confirmed</state></dialog></dialog-info>";
    server.send(news(subscribe).with_body("application/dialog-info+xml", talks), phone.address);
    // The notice was on its way when the user gave up. It is answered properly, but the lamp
    // mustn't light up.
    server.expect("200");
    phone.work();
    EXPECT_FALSE(phone.heard("presence 0 8 2"));
}

// The same for what the user's own telephone tells.
TEST_F(Events, ArePublishedForAsLongAsTheServerWants) {
    constexpr uint32_t busy = 2;
    ASSERT_EQ(sip::publish_activity(0, busy), 0u);
    SipText publish = server.expect("PUBLISH");
    server.send_back(publish, server.answer_to(publish, 423, "Interval Too Brief").add("Min-Expires", "7200"));
    publish = server.expect("PUBLISH");
    EXPECT_EQ(publish.header("Expires"), "7200");
    // The repeated PUBLISH must carry the state again, since the refused one has left nothing at
    // the server.
    EXPECT_NE(publish.body.find("busy"), std::string::npos);
    // An Expires of 0 would make the renewal due at once. The telephone must wait a minute
    // instead, 59 seconds of silence and one more.
    server.send_back(publish, server.answer_to(publish, 200).add("SIP-ETag", "1").add("Expires", "0"));
    server.next(50ms);
    phone.pass(59s);
    EXPECT_TRUE(server.hears_nothing_of("PUBLISH", 50ms));  // it isn't asked every second
    phone.pass(1s);
    server.expect("PUBLISH");
}

// Each publication has a name that only the server's answer tells. One without it would stand beside the others until
// it runs out, and colleagues would see somebody busy who isn't.
TEST_F(Events, ArePublishedInPlaceOfTheFormerOnes) {
    constexpr uint32_t busy = 2, away = 3, in_meeting = 7;
    const auto accept = [this](const SipText& publish, const char* tag) {
        server.send_back(publish, server.answer_to(publish, 200).add("SIP-ETag", tag).add("Expires", "600"));
    };
    // Only the first of the three can go out, as the name that the next one has to refer to comes
    // with the answer.
    for (const uint32_t activity : {busy, away, in_meeting}) ASSERT_EQ(sip::publish_activity(0, activity), 0u);
    accept(server.expect("PUBLISH"), "1");
    const SipText latest = server.expect("PUBLISH");
    EXPECT_EQ(latest.header("SIP-If-Match"), "1");
    // The middle one, away, is skipped: by the time the first is answered, just the latest state
    // matters.
    EXPECT_NE(latest.body.find("meeting"), std::string::npos);

    // Comes while the second publication is still unanswered. The withdrawal has to wait for its
    // name, which is 2, or it would leave that one standing.
    sip::unregister_line(0, false);
    accept(latest, "2");
    const SipText last = server.expect("PUBLISH");
    EXPECT_EQ(last.header("SIP-If-Match"), "2");
    EXPECT_EQ(last.header("Expires"), "0");
}

// The answer that tells its name may come when somebody else has the line.
TEST_F(Events, AreWithdrawnByWhoPublishedThem) {
    constexpr uint32_t busy = 2;
    ASSERT_EQ(sip::publish_activity(0, busy), 0u);
    const SipText slow = server.expect("PUBLISH");
    // The line is given up while the PUBLISH is open, so there is no name yet by which it could be
    // withdrawn.
    sip::unregister_line(0, false);
    ASSERT_TRUE(phone.hears("deregistered 0 0"));
    const SipAccount next = phone.account("1002", {server.host});
    ASSERT_EQ(sip::set_account(0, &next, false), 0u);
    server.send_back(slow, server.answer_to(slow, 200).add("SIP-ETag", "1"));
    const SipText last = server.expect("PUBLISH");
    EXPECT_EQ(last.header("Expires"), "0");
    // Asks for a login, to see whose it is. It must be that of 1001, who published, though the
    // line has the account of 1002 by now.
    server.send_back(last, server.answer_to(last, 401).add("WWW-Authenticate", "Digest realm=\"a\", nonce=\"1\""));
    EXPECT_NE(server.expect("PUBLISH").header("Authorization").find("username=\"1001\""), std::string::npos);
}

// Adds nothing to the registered telephone and its server; it just gives the following test a
// suite name of its own.
struct ConferenceServer : Events {};

// What is lost on its way comes again. A conference that has just been unlocked would be locked by that.
TEST_F(ConferenceServer, HearsTheLatestWishLast) {
    std::string answered;
    for (const std::string wish : {"unknown", "lock", "unlock"}) {
        // The wish is copied because the answers come when the loop is long over, while answered
        // lives until the end of the test and can be referred to.
        const auto hear = [&answered, wish](uint32_t refusal, const std::string&) {
            answered += wish + ' ' + std::to_string(refusal) + ' ';
        };
        ASSERT_EQ(sip::ask_conference_server(0, "meeting", wish, hear), 0u);
    }
    // All three wishes were accepted, but only the first is on its way. The others wait in line.
    EXPECT_EQ(server.expect("INFO").body, "unknown");
    phone.pass(4s);  // not every server answers that
    // The unanswered "unknown" may have been repeated in the meantime, so its copies are skipped
    // until the next wish appears.
    SipText lock = server.expect("INFO");
    while (lock.body == "unknown") lock = server.expect("INFO");
    EXPECT_EQ(lock.body, "lock");
    // The unlock must be held back until the lock is answered; otherwise a repeated lock could
    // arrive after it.
    EXPECT_TRUE(server.hears_nothing_of("INFO", 100ms));
    server.reply(lock, 200);
    const SipText unlock = server.expect("INFO");
    EXPECT_EQ(unlock.body, "unlock");
    server.reply(unlock, 403, "Forbidden");
    server.next(100ms);
    // A 200 is told as 0 and a refusal by its status, in the order of the wishes. The one that got
    // no answer isn't told at all.
    EXPECT_EQ(answered, "lock 0 unlock 403 ");
}

TEST_F(Events, ComeOnlyFromTheServer) {
    const SipText message = SipText(stranger.request("MESSAGE", line)).with_body("text/plain", "hello");
    stranger.send(message, phone.address);
    stranger.expect("403");
    // From the server this notice would mean changed settings and a restart, so a stranger must be
    // refused.
    const SipText notice = SipText(stranger.request("NOTIFY", line)).add("Event", "check-sync;reboot=true");
    stranger.send(notice, phone.address);
    stranger.expect("403");
    // The 403 alone isn't enough: nothing of either message may have reached the user.
    EXPECT_TRUE(phone.events.empty());

    server.send(SipText(server.request("MESSAGE", line)).with_body("text/plain", "hello"), phone.address);
    server.expect("200");
    EXPECT_TRUE(phone.hears("text_message 0 peer"));

    // Unless the user trusts the sender.
    IpAddress trusted;
    // Reads the four numbers of the address straight into its bytes. The result 4 says that all of
    // them were found.
    ASSERT_EQ(sscanf(stranger.host.c_str(), "%hhu.%hhu.%hhu.%hhu", &trusted.address[0], &trusted.address[1],
                     &trusted.address[2], &trusted.address[3]),
              4);
    sip::set_trusted_addresses(&trusted, 1);
    // The same message as the refused one at the start; just the list of trusted addresses has
    // changed.
    stranger.send(SipText(stranger.request("MESSAGE", line)).with_body("text/plain", "hello"), phone.address);
    stranger.expect("200");
    EXPECT_TRUE(phone.hears("text_message 0 peer"));
}

TEST_F(Events, ReachWhoeverTheyAreFor) {
    // The last field is the event that must come of it. The content type decides, not the look of
    // the body: "<relogin/>" as text/plain is an ordinary message. Prefixes such as i: and both
    // kinds of quotes are read alike, as are sip: and pres: addresses. Of several tuples one that
    // is open is enough for 1, and a "yes" without numbers counts as one new message.
    const struct {
        std::string method, event, type, body, told;
    } events[] = {
        {"MESSAGE", "", "application/xml", "<inf><DND>1</DND></inf>", "service_rights_message 0"},
        {"MESSAGE", "", "application/xml", "<relogin/>", "must_register_again 0"},
        {"MESSAGE", "", "application/xml", "<group-pickup caller=\"7\" ringing=\"8\" type=\"1\"/>",
         "group_rings 0 7 8 1"},
        {"NOTIFY", "check-sync;reboot=true", "", "", "settings_changed 0 1"},
        {"NOTIFY", "dialog", "application/dialog-info+xml",
         "<dialog-info entity=\"sip:8@x\"><dialog id=\"1\"><state>confirmed</state></dialog></dialog-info>",
         "presence 0 8 2"},
        {"NOTIFY", "dialog", "application/dialog-info+xml",
         "<i:dialog-info entity='sip:8@x'><i:dialog><i:state>terminated</i:state></i:dialog></i:dialog-info>",
         "presence 0 8 1"},
        {"NOTIFY", "presence", "application/pidf+xml",
         "<presence entity=\"sip:9@x\"><tuple><status><basic>closed</basic></status></tuple></presence>",
         "presence 0 9 0"},
        {"NOTIFY", "presence", "application/pidf+xml",
         "<presence entity=\"pres:9@x\"><tuple><status><basic>closed</basic></status></tuple></presence>",
         "presence 0 9 0"},
        {"NOTIFY", "presence", "application/pidf+xml",
         "<p:presence entity='sip:9@x'><p:tuple><p:status><p:basic>closed</p:basic></p:status></p:tuple>"
         "<p:tuple><p:status><p:basic>open</p:basic></p:status></p:tuple></p:presence>",
         "presence 0 9 1"},
        {"NOTIFY", "message-summary", "application/simple-message-summary", "Messages-Waiting: yes\r\n",
         "messages_waiting 0 1 0"},
        {"NOTIFY", "message-summary", "application/simple-message-summary", "Messages-Waiting: no\r\n",
         "messages_waiting 0 0 0"},
        {"MESSAGE", "", "text/plain", "<relogin/>", "text_message 0 peer"},
    };
    for (const auto& event : events) {
        SipText message = server.request(event.method, line).with_body(event.type, event.body);
        // Only the notices have an event. They belong to no subscription of the telephone's, and
        // are taken because they come from its server.
        if (!event.event.empty()) message.add("Event", event.event).add("Subscription-State", "active");
        server.send(message, phone.address);
        server.expect("200");
        EXPECT_TRUE(phone.hears(event.told));
    }
    server.send(server.request("NOTIFY", line).add("Event", "unheard-of").with_body("text/plain", "?"), phone.address);
    // An event that the telephone doesn't know is refused by its proper status, so the server
    // learns that there is no use in going on.
    server.expect("489");
}

TEST_F(Events, AnybodyMayAskForOurAbilities) {
    // Unlike a message or a notice, this changes nothing at the telephone, so the stranger gets
    // his answer, including what is allowed in calls.
    stranger.send(stranger.request("OPTIONS", line), phone.address);
    EXPECT_NE(stranger.expect("200").header("Allow").find("REFER"), std::string::npos);
    stranger.send(stranger.request("OPTIONS", line), phone.address, 5060, true);
    stranger.expect("200");
}

TEST_F(Events, ServersAreProbedOneByOne) {
    ASSERT_EQ(sip::register_to_test_server_link(0), 0u);
    EXPECT_TRUE(phone.hears("server_answers 0"));
    EXPECT_EQ(sip::register_to_test_server_link(1), sip::no_server);
}

}  // namespace zan::test
