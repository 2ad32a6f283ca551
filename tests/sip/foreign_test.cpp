// Against servers and telephones that others made: kamailio, baresip and sipp, as Debian has them.
#include <gtest/gtest.h>

#include "platform/sip/wire/resolver.h"
#include "sip/name_server.h"
#include "support/foreign_exchange.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

namespace {

const std::string server = own_address(2), bob = own_address(3);

}  // namespace

TEST(Foreign, KamailioConnectsUsWithBaresip) {
    if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
    const ForeignExchange kamailio(server);
    const ForeignPhone baresip("1002", server, bob);
    ASSERT_TRUE(baresip.says("200 OK"));

    Telephone alice;
    alice.register_line(0, "1001", {server});
    ASSERT_TRUE(alice.hears("registered 0 0", 10s));
    alice.call("1002");
    EXPECT_TRUE(baresip.says("Call established"));
    ASSERT_TRUE(alice.hears("connected 7001", 10s));

    alice.offer.streams[0].direction = send_only;
    sip::set_offered_capabilities(alice.connection, alice.offer, false);
    sip::modify_connection(alice.connection, CallChange::hold);
    ASSERT_TRUE(alice.hears("change_result 7001 0 1"));
    sip::hang_up(alice.connection, 486);
    EXPECT_TRUE(baresip.says("session closed"));

    sip::unregister_line(0, false);
    EXPECT_TRUE(alice.hears("deregistered 0 0"));
}

// It has never heard of the right to present, and knows slides only as one picture more.
TEST(Foreign, BaresipTalksWithWhoeverOffersSlides) {
    if (!exchange_is_installed() || !foreign_phones_have_pictures()) GTEST_SKIP() << "needs kamailio and baresip";
    const ForeignExchange kamailio(server);
    const ForeignPhone baresip("1002", server, bob, 440, true);
    ASSERT_TRUE(baresip.says("200 OK"));

    Telephone alice;
    const std::string h264 = "profile-level-id=42c01f;packetization-mode=0";
    for (const media::MediaType kind : {media::main_video, media::presentation})
        alice.offer.streams.push_back({.kind = kind, .formats = {{&codec_named("H264"), 106, h264}}});
    alice.offer.floor = FloorOffer{};
    alice.register_line(0, "1001", {server});
    ASSERT_TRUE(alice.hears("registered 0 0", 10s));
    alice.call("1002");
    ASSERT_TRUE(alice.hears("connected 7001", 10s));
    const auto has = [&](media::MediaType kind) {
        return std::ranges::count(alice.channels, kind, &media::ChannelRecord::media_type) != 0;
    };
    EXPECT_TRUE(has(media::audio));
    EXPECT_TRUE(has(media::main_video));
    EXPECT_FALSE(has(media::presentation));
    EXPECT_NE(sip::request_presentation_token(alice.connection), 0u);
    sip::modify_connection(alice.connection, CallChange::of_media);
    EXPECT_TRUE(alice.hears("change_result 7001 0 1"));
    sip::hang_up(alice.connection, 486);
    EXPECT_TRUE(baresip.says("session closed"));
}

TEST(Foreign, KamailioTakesAProofBySha256) {
    if (!ForeignProgram::is_installed("kamailio")) GTEST_SKIP() << "needs kamailio";
    const ForeignExchange kamailio(server, "SHA-256");
    Telephone alice;
    alice.register_line(0, "1001", {server});
    EXPECT_TRUE(alice.hears("registered 0 0", 10s));
}

TEST(Foreign, SippTakesAndPlacesCalls) {
    if (!ForeignProgram::is_installed("sipp")) GTEST_SKIP() << "needs sip-tester";
    const Folder folder;
    Telephone alice;
    const SipAccount account = alice.account("1001", {});
    sip::set_account(0, &account, false);
    {
        ForeignProgram callee({"sipp", "-sn", "uas", "-i", bob, "-p", "5060", "-m", "3", "-nostdin"},
                              folder.path("uas.log"));
        std::this_thread::sleep_for(500ms);
        for (int i = 0; i < 3; ++i) {
            alice.call(bob, CallAim::ip_address);
            ASSERT_TRUE(alice.hears("connected " + std::to_string(alice.last_call)));
            sip::hang_up(alice.connection, 486);
        }
        EXPECT_EQ(callee.ends(), 0);  // all calls went as its scenario wants
    }
    alice.events.clear();
    ForeignProgram caller({"sipp", "-sn", "uac", "-i", bob, "-p", "5060", "-s", "1001", "-m", "3", "-l", "1", "-d",
                           "100", "-nostdin", alice.address + ":5060"},
                          folder.path("uac.log"));
    for (int i = 0; i < 3; ++i) {
        const std::string call = std::to_string(alice.last_call + 1);
        ASSERT_TRUE(alice.hears("incoming_call " + call));
        sip::answer_connection(alice.connection, alice.last_call);
        ASSERT_TRUE(alice.hears("connected " + call));
        ASSERT_TRUE(alice.hears("ended " + call + " 0"));
    }
    EXPECT_EQ(caller.ends(), 0);
}

// By its number, and by a name of which a telephone with both kinds of address can't know where it leads.
TEST(Foreign, SippIsReachedByIPv6) {
    if (!ForeignProgram::is_installed("sipp")) GTEST_SKIP() << "needs sip-tester";
    const Folder folder;
    NameServer names(own_address(8));
    names.add_address("six.test", "::1");
    constexpr uint16_t own_port = 5099, far_port = 5070;
    const std::string port = std::to_string(far_port + getpid() % 1000);
    for (const bool has_ipv4 : {false, true}) {
        Telephone alice(own_address(1), [&](SipStartSettings& config) {
            config.local_address.has_ipv4 = has_ipv4;
            config.local_address.has_ipv6 = true;
            config.local_address.ipv6[15] = 1;  // ::1
            config.local_address.port = own_port;
            config.local_address.port_adaptive = true;
        });
        if (alice.heard("doesn't start: " + std::to_string(sip::port_in_use))) GTEST_SKIP() << "no IPv6 here";
        sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
        ForeignProgram callee({"sipp", "-sn", "uas", "-i", "[::1]", "-p", port, "-m", "1", "-nostdin"},
                              folder.path("log"));
        std::this_thread::sleep_for(500ms);
        alice.call((has_ipv4 ? "sip:sipp@six.test:" : "sip:sipp@[::1]:") + port);
        ASSERT_TRUE(alice.hears("connected 7001"));
        EXPECT_STREQ(alice.channels.back().audio_parameters.local_address.address.data(), "::1");
        sip::hang_up(alice.connection, 486);
        EXPECT_EQ(callee.ends(), 0);
    }
}

}  // namespace zan::test
