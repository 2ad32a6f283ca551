// The connections on which the right to present is passed, one end against the other.
#include "platform/sip/wire/floor_link.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "platform/bfcp/message.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

namespace {

struct End {
    std::unique_ptr<sip::FloorLink> link;
    std::string heard;

    void meets(const sip::FloorFarEnd& far_end) {
        sip::FloorLink::Listener listener;
        listener.open = [this] { heard += "open "; };
        listener.broken = [this] { heard += "broken "; };
        listener.message = [this](const std::string& bytes) {
            bfcp::Message message;
            read(bytes, message);
            heard += std::to_string(message.transaction) + ' ';
        };
        link->meet(far_end, std::move(listener));
    }
    void says(uint16_t number) {
        link->send(write(bfcp::Message{.primitive = bfcp::Primitive::hello, .transaction = number}));
    }
};

struct FloorLinks : testing::Test {
    Telephone alice;  // with whom the library's thread runs
    const std::string here = own_address(1), there = own_address(2);
    End a, b;

    void listen(bool encrypted) {
        a.link = sip::listen_for_stream(here, {}, encrypted);
        b.link = sip::listen_for_stream(there, {}, encrypted);
    }
    bool hears(End& end, const std::string& text) {
        for (const auto limit = std::chrono::steady_clock::now() + 5s; std::chrono::steady_clock::now() < limit;) {
            alice.work();
            if (end.heard == text) return true;
            std::this_thread::sleep_for(1ms);
        }
        std::fprintf(stderr, "heard: %s\n", end.heard.c_str());
        return false;
    }
};

TEST_F(FloorLinks, CarryWholeMessagesInBothDirections) {
    for (const bool encrypted : {false, true}) {
        listen(encrypted);
        const std::string proof = encrypted ? sip::floor_fingerprint() : "";
        b.meets({here, a.link->port(), true, proof});  // and is there before its description
        alice.settle();
        a.meets({there, 9, false, proof});
        ASSERT_TRUE(hears(a, "open ") && hears(b, "open "));
        for (const uint16_t number : {1, 2, 3}) a.says(number);
        b.says(4);
        EXPECT_TRUE(hears(b, "open 1 2 3 "));
        EXPECT_TRUE(hears(a, "open 4 "));

        a.link.reset();
        EXPECT_TRUE(hears(b, "open 1 2 3 broken "));
        b.link.reset();
        a.heard = b.heard = "";
    }
}

TEST_F(FloorLinks, AreOpenedAgainWhenTheyBreak) {
    listen(false);
    const uint16_t port = a.link->port();
    b.meets({here, port, true, {}});
    a.meets({there, 9, false, {}});
    ASSERT_TRUE(hears(b, "open "));
    a.link.reset();
    ASSERT_TRUE(hears(b, "open broken "));
    a.link = sip::listen_for_stream(here, {port, port}, false);
    a.meets({there, 9, false, {}});
    a.heard = "";
    alice.pass(1s);
    EXPECT_TRUE(hears(b, "open broken open "));
}

TEST_F(FloorLinks, TrustOnlyTheCertificateOfTheDescription) {
    listen(true);
    const std::string other = "SHA-256 00:01:02";
    b.meets({here, a.link->port(), true, sip::floor_fingerprint()});
    a.meets({there, 9, false, other});
    EXPECT_TRUE(hears(a, "broken "));
    listen(true);
    a.heard = b.heard = "";
    b.meets({here, a.link->port(), true, {}});  // nobody vouches for it
    a.meets({there, 9, false, sip::floor_fingerprint()});
    EXPECT_TRUE(hears(b, "broken "));
}

// Else the far end's next word would end at the firewall.
TEST_F(FloorLinks, KeepTheWayOpen) {
    const int far_end = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in place = address_of(there, 0);
    socklen_t size = sizeof place;
    ASSERT_EQ(bind(far_end, reinterpret_cast<sockaddr*>(&place), size), 0);
    getsockname(far_end, reinterpret_cast<sockaddr*>(&place), &size);

    a.link = sip::listen_for_datagrams(here, {}, 0);
    a.meets({there, ntohs(place.sin_port), false, {}});
    alice.pass(15s);
    char bytes[100];
    EXPECT_EQ(recv(far_end, bytes, sizeof bytes, MSG_DONTWAIT), 20);
    EXPECT_EQ(bytes[1], 0x11);
    close(far_end);
}

TEST_F(FloorLinks, TakeNobodyElse) {
    listen(false);
    a.meets({own_address(3), 9, false, {}});
    b.meets({here, a.link->port(), true, {}});
    EXPECT_TRUE(hears(b, "open broken "));
    EXPECT_EQ(a.heard, "");
}

}  // namespace
}  // namespace zan::test
