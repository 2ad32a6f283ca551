// Two ends that pass the right to present back and forth, over a line that may lose something.
#include "platform/bfcp/floor.h"

#include <gtest/gtest.h>

#include "support/call_thread_pump.h"

namespace zan::bfcp {

using namespace std::chrono_literals;
using test::pass;

namespace {

void settle() { pass(1ms); }

const Seat bobs_seat{77, 5, 1}, alices_seat{88, 6, 2};

// A telephone whose user always agrees, unless told otherwise.
struct End {
    std::string heard;
    std::optional<bool> says = true;  // nothing: thinks about it
    End* other = nullptr;
    std::unique_ptr<Floor> floor;
    std::vector<std::string> sent;
    int losses = 0;

    End(const Roles& roles, bool over_datagrams) {
        Floor::Listener listener;
        listener.answered = [this](bool granted) { heard += granted ? "granted " : "refused "; };
        listener.wanted = [this](bool has_priority) {
            heard += has_priority ? "taken " : "wanted ";
            if (says) floor->answer(*says || has_priority);
        };
        listener.released = [this](bool was_ours) { heard += was_ours ? "lost " : "free "; };
        listener.conference_control = [this](const std::string& data) { heard += data + ' '; };
        listener.understands_conference_control = [] {};
        const auto send = [this](const std::string& bytes) {
            sent.push_back(bytes);
            if (losses > 0) {
                --losses;
                return;
            }
            call_thread::post([this, bytes] {
                if (other) other->floor->take(bytes);
            });
        };
        floor = std::make_unique<Floor>(roles, over_datagrams, send, std::move(listener));
    }

    std::string hears() { return std::exchange(heard, {}); }
};

struct Line {
    End alice, bob;

    Line(const Roles& alices, const Roles& bobs, bool over_datagrams = true)
        : alice(alices, over_datagrams), bob(bobs, over_datagrams) {
        alice.other = &bob;
        bob.other = &alice;
        alice.floor->start();
        bob.floor->start();
        settle();
    }
};

// Each decides on what the other asks for.
Line equals(bool over_datagrams = true) { return {{bobs_seat, alices_seat}, {alices_seat, bobs_seat}, over_datagrams}; }

// Alice decides for both.
Line server_and_client(bool over_datagrams = true) {
    return {{std::nullopt, bobs_seat}, {bobs_seat, std::nullopt}, over_datagrams};
}

}  // namespace

TEST(Floor, PassesBackAndForth) {
    for (const bool over_datagrams : {true, false})
        for (auto* const line : {equals, server_and_client}) {
            auto [alice, bob] = line(over_datagrams);
            for (int i = 0; i < 10; ++i) {
                alice.floor->ask();
                EXPECT_EQ(alice.hears(), "");  // not from inside
                settle();
                EXPECT_EQ(alice.hears(), "granted ");
                const std::string bob_heard = bob.hears();
                EXPECT_TRUE(bob_heard == (i ? "lost taken " : "taken ") || bob_heard == "wanted ") << bob_heard;
                EXPECT_TRUE(bob.floor->is_far_ends());
                EXPECT_FALSE(alice.floor->is_far_ends());

                bob.floor->ask();
                settle();
                EXPECT_EQ(bob.hears(), "granted ");
                EXPECT_EQ(alice.hears(), "wanted ");
                EXPECT_TRUE(alice.floor->is_far_ends());
                EXPECT_FALSE(bob.floor->is_far_ends());
            }
            bob.floor->give_back();
            settle();
            EXPECT_EQ(alice.hears(), "free ");
            EXPECT_FALSE(alice.floor->is_far_ends());
            EXPECT_EQ(bob.hears(), "");
        }
}

TEST(Floor, IsRefusedWhenTheOtherSideSaysNo) {
    auto [alice, bob] = equals();
    bob.says = false;
    alice.floor->ask();
    settle();
    EXPECT_EQ(alice.hears(), "refused ");
    EXPECT_EQ(bob.hears(), "wanted ");

    bob.says.reset();  // thinks about it
    alice.floor->ask();
    settle();
    EXPECT_EQ(alice.hears(), "");
    bob.floor->answer(true);
    settle();
    EXPECT_EQ(alice.hears(), "granted ");
}

// The user gives up while the other side still thinks: a late yes isn't kept.
TEST(Floor, IsGivenBackWhenNobodyWantsItAnyMore) {
    auto [alice, bob] = equals();
    bob.says.reset();
    alice.floor->ask();
    settle();
    alice.floor->give_back();
    settle();
    bob.floor->answer(true);
    settle();
    EXPECT_EQ(alice.hears(), "");
    EXPECT_FALSE(bob.floor->is_far_ends());
}

// Some servers say who has it only to those who haven't.
TEST(Floor, OfOthersIsSeenAgainAfterOnesOwn) {
    End alice({alices_seat, std::nullopt}, false);
    alice.floor->start();
    const auto server_says = [&](Message message) {
        message.conference = alices_seat.conference;
        message.user = alices_seat.user;
        alice.floor->take(write(message));
        settle();
        return alice.hears();
    };
    const Message carol_presents{.primitive = Primitive::floor_status,
                                 .requests = {{7, RequestStatus::granted, {alices_seat.floor}, 99}}};
    EXPECT_EQ(server_says(carol_presents), "taken ");

    alice.floor->ask();
    settle();
    Message request;
    ASSERT_EQ(read(alice.sent.back(), request), Error::none);
    EXPECT_EQ(server_says({.primitive = Primitive::floor_request_status,
                           .transaction = request.transaction,
                           .requests = {{8, RequestStatus::granted, {alices_seat.floor}, alices_seat.user}}}),
              "granted ");
    EXPECT_EQ(server_says(carol_presents), "lost taken ");
}

TEST(Floor, GoesToOneSideWhenBothAskAtOnce) {
    for (auto* const line : {equals, server_and_client}) {
        auto [alice, bob] = line(true);
        // Who waits for an answer of its own lets only those go first who have to.
        alice.says = bob.says = false;
        alice.floor->ask();
        bob.floor->ask();
        settle();
        EXPECT_NE(alice.hears().find("granted "), std::string::npos);
        const std::string bob_heard = bob.hears();
        EXPECT_NE(bob_heard.find("taken "), std::string::npos) << bob_heard;
        EXPECT_NE(bob_heard.find("refused "), std::string::npos) << bob_heard;
        EXPECT_TRUE(bob.floor->is_far_ends());
        EXPECT_FALSE(alice.floor->is_far_ends());
    }
}

TEST(Floor, SurvivesLostDatagrams) {
    auto [alice, bob] = equals();
    alice.losses = 2;
    bob.losses = 1;
    alice.floor->ask();
    for (int i = 0; i < 7; ++i) pass(500ms);
    EXPECT_EQ(alice.hears(), "granted ");
    EXPECT_EQ(bob.hears(), "wanted ");  // once, though it came twice
}

TEST(Floor, IsRefusedWhenNobodyAnswers) {
    auto [alice, bob] = equals();
    alice.other = nullptr;
    alice.sent.clear();
    alice.floor->ask();
    for (int i = 0; i < 20; ++i) pass(500ms);
    EXPECT_EQ(alice.hears(), "refused ");
    EXPECT_EQ(alice.sent.size(), 4U);
    alice.floor->ask();
    pass(1ms);
    EXPECT_EQ(alice.hears(), "");  // tries again
}

TEST(Floor, IsFreeWhenTheConnectionBreaks) {
    auto [alice, bob] = equals(false);
    alice.floor->ask();
    settle();
    alice.hears();
    bob.hears();
    alice.floor->lose();
    bob.floor->lose();
    EXPECT_EQ(alice.hears(), "lost ");
    EXPECT_EQ(bob.hears(), "free ");
}

TEST(Floor, CanBeAskedForAgainAfterTheConnectionBroke) {
    auto [alice, bob] = equals(false);
    bob.says.reset();  // thinks about it
    alice.floor->ask();
    settle();
    alice.floor->lose();
    bob.floor->lose();
    EXPECT_EQ(alice.hears(), "refused ");
    bob.floor->answer(true);  // too late
    EXPECT_FALSE(bob.floor->is_far_ends());
    bob.says = true;
    alice.floor->ask();
    settle();
    EXPECT_EQ(alice.hears(), "granted ");
}

TEST(Floor, CarriesWordsOfTheConferenceControl) {
    auto [alice, bob] = equals();
    EXPECT_TRUE(alice.floor->send_conference_control("mute"));
    settle();
    EXPECT_EQ(bob.hears(), "mute ");

    const std::string long_one(50000, 'x');  // in many datagrams, of which one is lost
    alice.losses = 1;
    EXPECT_TRUE(alice.floor->send_conference_control(long_one));
    pass(500ms);
    EXPECT_EQ(bob.hears(), long_one + ' ');
    EXPECT_FALSE(alice.floor->send_conference_control(std::string(70000, 'x')));
}

TEST(Floor, ServesOnlyWhoSitsWhereItSays) {
    auto [alice, bob] = equals();
    const auto answer_to = [&](const Message& request) {
        alice.sent.clear();
        alice.floor->take(write(request));
        Message answer;
        return alice.sent.empty() ? Error::none : (read(alice.sent.back(), answer), answer.error);
    };
    Message request{.primitive = Primitive::floor_request,
                    .version = for_datagrams,
                    .conference = alices_seat.conference,
                    .transaction = 1,
                    .user = alices_seat.user,
                    .floors = {9}};
    EXPECT_EQ(answer_to(request), Error::no_such_floor);
    ++request.transaction;
    request.user = 99;
    EXPECT_EQ(answer_to(request), Error::no_such_user);
    ++request.transaction;
    request.conference = 99;
    EXPECT_EQ(answer_to(request), Error::no_such_conference);
    ++request.transaction;
    request.primitive = static_cast<Primitive>(99);
    EXPECT_EQ(answer_to(request), Error::unknown_primitive);
    ++request.transaction;
    request.version = 5;
    EXPECT_EQ(answer_to(request), Error::unsupported_version);
    EXPECT_EQ(alice.hears(), "");
}

}  // namespace zan::bfcp
