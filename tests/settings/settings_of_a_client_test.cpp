// Settings as a client makes them: through the C functions, while the service runs.

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <mutex>

#include "config/store.h"
#include "config/video_policy_tables.h"
#include "support/client.h"
#include "support/diary.h"
#include "support/sip_phone.h"
#include "support/tls_door.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/notifications.h"

namespace zan {
namespace {

using test::Client;

// What is set again to the value it has changes nothing, and nobody refuses it.
TEST(ClientSettings, EveryOneCanBeSetToWhatItIs) {
    Client client;
    for (const SettingItem& item : setting_items()) {
        // Other kinds don't fit into the one number that is read and written here.
        if (item.kind() != SettingKind::number && item.kind() != SettingKind::toggle) continue;
        uint32_t value = 0;
        // Settings that can't be read, or whose present value lies outside their own limits, are
        // left out: setting such a value again would rightly be refused.
        if (zan_call_get_cfg(item.id, &value, sizeof(value)) != 0 || value < item.lowest || value > item.highest)
            continue;
        EXPECT_EQ(zan_call_set_cfg(item.id, &value), 0U) << item.name << " " << value;
    }
}

TEST(ClientSettings, RowsMayBeFreedAtOnce) {
    Client client;
    {
        std::vector<CALL_S_CFG_RESOLUTION> rows(1000, {512, 768, 432, 25, 10, 600, 192});
        const CALL_S_CFG_RESOLUTION_TABLE table = {1000, rows.data()};
        EXPECT_EQ(zan_call_set_cfg_asyn(CALL_D_CFG_VIDEO_RESOLUTION_TABLE, &table), 0U);
        // Spoils the rows while the call may still be on its way, and the end of the block frees
        // them. Only a copy made before zan_call_set_cfg_asyn returned can still show 512 below.
        std::memset(rows.data(), 0xFF, rows.size() * sizeof(rows[0]));
    }
    const uint32_t seconds = 30;
    // This one waits for its result, and when it has come, the table that was sent before it is in
    // place.
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL, &seconds), 0U);  // comes behind the rows
    // The table is looked at on the call thread, where it can't change meanwhile. The last of the
    // 1000 rows shows that they arrived to the end.
    test::on_call_thread([] {
        const auto* rows = resolution_table(0);
        ASSERT_EQ(rows->size(), 1000U);
        EXPECT_EQ(rows->back().bandwidth, 512U);
    });
}

TEST(ClientSettings, WrongValuesAreRefusedBeforeTheyTravel) {
    Client client;
    constexpr uint32_t wrong = CALL_E_ERR_PARAM_ERROR;
    uint32_t value = 80;
    // The same 80 is outside what either of these two numbers may be. Then come a text that is too
    // long by its 32 characters and an id that no setting has.
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_PORT, &value), wrong);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_DSCP_ENABLE, &value), wrong);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_LBS_CHASSISID, std::string(32, 'x').c_str()), wrong);
    EXPECT_EQ(zan_call_set_cfg(0x7F010100, &value), wrong);
    // The size claims far more room than the four bytes of value. That the same question is
    // answered with the right size shows that the size was the reason.
    EXPECT_NE(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &value, 1U << 30), 0U);
    EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &value, 4), 0U);
}

TEST(ClientSettings, TheRegistrarSeesThem) {
    test::SipPeer server;
    Client client;
    client.set_up_account(0, "1001", "secret", server.host);
    // Made before the line registers, so that the very first REGISTER has to carry them.
    client.set(CALL_D_CFG_SIP_REGIST_TIMEOUT, 120U);
    zan_call_set_cfg(CALL_D_CFG_ENV_USEAGENT, "Desk 7");
    zan_call_set_cfg(CALL_D_CFG_ACCOUNT_LABEL_NAME, "Alice");
    zan_call_register_for_account(0);

    const test::SipText first = server.expect("REGISTER");
    EXPECT_EQ(first.header("User-Agent"), "Desk 7");
    EXPECT_NE(first.header("From").find("Alice"), std::string::npos);
    // The time may stand in a header of its own or as a parameter of Contact. SIP allows both, so
    // the two are searched together.
    EXPECT_NE((first.header("Expires") + first.header("Contact")).find("120"), std::string::npos);
    server.reply(first, 200);
    ASSERT_TRUE(client.registers());

    // A new name reaches it without being asked.
    zan_call_set_cfg(CALL_D_CFG_ACCOUNT_LABEL_NAME, "Alice Smith");
    EXPECT_NE(server.expect("REGISTER").header("From").find("Alice Smith"), std::string::npos);
}

TEST(ClientSettings, NoLogShowsAPassword) {
    // Begun before the client exists, so that nothing it writes from its start on escapes.
    const test::Diary diary(99);
    test::SipPeer server;
    server.add_user("1001", "tiger");
    Client client;
    client.set_up_account(0, "1001", "tiger", server.host);
    // Besides the account's own password, three more settings that hold one get the same word, so
    // that a single search covers them.
    zan_call_set_cfg(CALL_D_CFG_LOGIN_PREPASSWORD, "tiger");
    zan_call_set_cfg(CALL_D_CFG_ACCOUNT_CONFPWD, "tiger");
    zan_call_set_cfg(CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW, "tiger");
    zan_call_register_for_account(0);
    ASSERT_TRUE(client.registers());

    // Shows that the diary does record. Without it, an empty one would pass the check for the
    // password as well.
    EXPECT_TRUE(diary.has("REGISTERED"));
    EXPECT_FALSE(diary.has("tiger"));
}

// The first payload type of the sound that is offered.
std::string first_codec(const test::SipText& invite) {
    // From "m=audio 4000 RTP/AVP 8 0 101" this takes "8": the search for "AVP " begins at the
    // sound's line, 4 skips those characters, and the format ends at the next blank or line end.
    // The offer must contain sound.
    const std::string& offer = invite.body;
    const size_t line = offer.find("m=audio ");
    const size_t formats = offer.find("AVP ", line) + 4;
    return offer.substr(formats, offer.find_first_of(" \r\n", formats) - formats);
}

TEST(ClientSettings, PortsThatAreRefusedAreNotKept) {
    Client client;
    for (const uint32_t id : {CALL_D_CFG_AUDIO_PORT_RANGE, CALL_D_CFG_VIDEO_PORT_RANGE, CALL_D_CFG_DATA_PORT_RANGE}) {
        CALL_S_CFG_PORT_RANGE before{}, after{};
        zan_call_get_cfg(id, &before, sizeof before);
        // The first range runs backwards, the second goes beyond 65535, the highest port there is,
        // and the third begins with 0, which is no port one can listen at.
        for (const CALL_S_CFG_PORT_RANGE wrong : {CALL_S_CFG_PORT_RANGE{20000, 10000}, {60000, 70000}, {0, 10}})
            EXPECT_NE(zan_call_set_cfg(id, &wrong), 0U);
        // Read again and compared with what was there before, since a refusal must leave neither
        // half of the range behind.
        zan_call_get_cfg(id, &after, sizeof after);
        EXPECT_EQ(after.min_port, before.min_port);
        EXPECT_EQ(after.max_port, before.max_port);
    }
}

TEST(ClientSettings, APortThatAnotherProgramHasIsRefused) {
    Client client;
    const int other = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in place{AF_INET, htons(5099), {inet_addr(client.address.c_str())}, {}};
    // The other socket takes the port at the client's own address. At another address both could
    // have it, and there would be nothing to refuse.
    ASSERT_EQ(bind(other, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
    // Turned off, so that a port that is taken counts as an error.
    client.set(CALL_D_CFG_SIP_LISTEN_PORT_ADAPTIVE, 0U);
    const uint32_t taken = 5099, free = 5098;
    EXPECT_NE(zan_call_set_cfg(CALL_D_CFG_SIP_PORT, &taken), 0U);
    // A free port is accepted under the same conditions, so the refusal before was about the port
    // being taken.
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_PORT, &free), 0U);
    close(other);
}

TEST(ClientSettings, ARegisteredLineRefusesWhatItCantDoAndKeepsWhatItDoes) {
    test::SipPeer server, other(test::own_address(1), 5099);  // another program at the client's address
    server.add_user("1001", "secret");
    Client client;
    client.set_up_account(0, "1001", "secret", server.host);
    client.set(CALL_D_CFG_SIP_LISTEN_PORT_ADAPTIVE, 0U);
    zan_call_register_for_account(0);
    ASSERT_TRUE(client.registers());

    const uint32_t taken = 5099, through_vpn = 4;
    // Both wishes concern the way the line is registered now. Each has to be tried out before the
    // present one is given up.
    EXPECT_NE(zan_call_set_cfg(CALL_D_CFG_SIP_PORT, &taken), 0U);
    EXPECT_NE(zan_call_set_cfg(CALL_D_CFG_SIP_TRANS_MODE, &through_vpn), 0U);
    // No news about the account for a while means that the registration wasn't touched by either
    // attempt, and the port read below is still the one it had.
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_SIPACCOUNT_INFO, std::chrono::milliseconds(300)));
    uint32_t port = 0;
    zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port);
    EXPECT_EQ(port, 5060U);
}

TEST(ClientSettings, AServiceWithoutPicturesOffersNone) {
    CALL_S_FEATURE features{};
    // The rest of the features stay zero. They are set before the client is built, so that the
    // service begins without video.
    features.bEnableAudio = 1;
    zan_call_set_feature(&features);
    test::SipPhone bob;
    bob.add_user("1001", "secret");
    Client client;
    client.set_up_account(0, "1001", "secret", bob.host);
    zan_call_register_for_account(0);
    ASSERT_TRUE(client.registers());
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    // Type 1 is given here, where the plain sound calls of these tests give 0. The call is made
    // nevertheless, only without a video line in its offer.
    ASSERT_EQ(zan_call_start_call_bycallid(call, 1, "2000"), 0U);
    EXPECT_EQ(bob.expect("INVITE").body.find("m=video"), std::string::npos);
}

TEST(ClientSettings, WhatIsNotThereIsNotChosen) {
    Client client;
    constexpr uint32_t nowhere = 77;
    // Begins with the wrong value, so that a getter that reports success but writes nothing is
    // found out too.
    uint32_t chosen = nowhere;
    EXPECT_NE(zan_call_media_set_mic_index(nowhere), 0U);
    EXPECT_EQ(zan_call_media_get_mic_index(&chosen), 0U);
    EXPECT_NE(chosen, nowhere);
    EXPECT_NE(zan_call_media_set_video_index(nowhere), 0U);
    EXPECT_EQ(zan_call_media_get_video_index(&chosen), 0U);
    EXPECT_NE(chosen, nowhere);

    uint32_t cipher = 0x1234;
    const CALL_S_CFG_CIPHER_LIST ciphers{0, 1, &cipher};
    EXPECT_NE(zan_call_set_cfg(CALL_D_CFG_CALLCTRL_CIPHERLIST, &ciphers), 0U);
    // 99999 can't be a port, as these end at 65535. The address is well formed, so only the port
    // can be the reason.
    CALL_S_CFG_SERVER server{"127.0.0.9", 99999};
    EXPECT_NE(zan_call_set_cfg(CALL_D_CFG_SERVER_REG_PRIMARY, &server), 0U);
}

TEST(ClientSettings, OptionsForTheVoiceAreSettings) {
    Client client;
    // The three numbers arrive as the settings ANR, AEC and AGC, in this order: 4, 1, 1.
    EXPECT_EQ(zan_call_set_audio_dev_options(4, 1, 1), 0U);
    for (const auto& [id, expected] :
         {std::pair{CALL_D_CFG_AUDIO_ANR, 4U}, {CALL_D_CFG_AUDIO_AEC, 1U}, {CALL_D_CFG_AUDIO_AGC, 1U}}) {
        // None of the expected values is 99, so a setting that can't be read shows up as a
        // failure.
        uint32_t value = 99;
        zan_call_get_cfg(id, &value, sizeof value);
        EXPECT_EQ(value, expected) << id;
    }
}

// Each test has one registered line, and bob is both its registrar and whoever is called. bob
// stands before the client, so that he is there first and goes last.
struct Caller : testing::Test {
    test::SipPhone bob;
    Client client;

    // Done here and not in a constructor, because a failed ASSERT returns from the function. The
    // test itself isn't run then.
    void SetUp() override { ASSERT_TRUE(client.registers_at(bob, "1001")); }

    test::SipText calls(const std::string& number) {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, 0, number.c_str()), 0U);
        // The call is refused at once: the INVITE is all these tests want to see. It is returned
        // when the call is over.
        return ended(bob.expect("INVITE"));
    }

    test::SipText ended(const test::SipText& invite) {
        bob.reply(invite, 486, "Busy Here");
        bob.expect("ACK");
        // Waits until the call is gone, so that the next one begins with no other beside it.
        client.next(CALL_E_EVT_CALL_DESTROY);
        return invite;
    }
};

TEST_F(Caller, HidesTheNumberFromEverybodyButHelpers) {
    EXPECT_NE(calls("2000").header("From").find("1001"), std::string::npos);
    client.set(CALL_D_CFG_CALL_ANONYMOUS_ENABLE, 1U);
    for (const char* callee : {"2000", "carol@example.org"}) {
        const test::SipText invite = calls(callee);
        EXPECT_EQ(invite.header("From").find("1001"), std::string::npos) << invite.header("From");
        // The number is taken out of From, and Privacy asks the servers on the way to withhold it
        // as well.
        EXPECT_EQ(invite.header("Privacy"), "id");
    }
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    ASSERT_EQ(zan_call_emergency_call(call, "112"), 0U);
    // The setting is still on, but whoever is called for help must be able to see who calls.
    EXPECT_NE(ended(bob.expect("INVITE")).header("From").find("1001"), std::string::npos);
}

TEST_F(Caller, MarksNumbersAndWantsToHearTheRinging) {
    test::SipText invite = calls("2000");
    EXPECT_EQ(invite.uri().find("user=phone"), std::string::npos);
    EXPECT_EQ(invite.header("Require"), "");
    client.set(CALL_D_CFG_SIP_USER_TYPE, 1U);
    client.set(CALL_D_CFG_SIP_REQUIRE_100REL, 1U);
    invite = calls("2000");
    EXPECT_TRUE(invite.uri().ends_with(";user=phone")) << invite.uri();
    EXPECT_EQ(invite.header("Require"), "100rel");
    // Both settings are still on, but a name isn't a telephone number and must not be marked as
    // one.
    EXPECT_EQ(calls("carol").uri().find("user=phone"), std::string::npos);
}

TEST(ClientSettings, TheSessionTimerLeavesTheTrustedCertificateAlone) {
    test::SipPeer server;
    server.add_user("1001", "secret");
    const test::Certificates certificates(server.host);
    test::TlsDoor door(server.host, certificates.server);
    Client client;
    client.set_up_account(0, "1001", "secret", server.host);
    // Comes after set_up_account, so that the registrar is reached at the port of the TLS door.
    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, server.host, 5061);
    client.set(CALL_D_CFG_SIP_TRANS_MODE, 1U);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_TLS_ROOTCERTPATH, certificates.authority.c_str()), 0U);
    // Set after the certificate. The registration below can succeed only if the client still knows
    // whom to trust.
    client.set(CALL_D_CFG_SIP_SESSIONTIMER_ENABLE, 1U);
    zan_call_register_for_account(0);
    EXPECT_TRUE(client.registers());
}

TEST(ClientSettings, AFurtherLineSpeaksOverTlsAsTheFirstOneDoes) {
    test::SipPeer server;
    const test::Certificates certificates(server.host);
    test::TlsDoor door(server.host, certificates.server);
    Client client;
    // Set for the first line alone. The second is never given a way of its own before it
    // registers, and has to take over this one.
    client.set(CALL_D_CFG_SIP_TRANS_MODE, 1U);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_TLS_ROOTCERTPATH, certificates.authority.c_str()), 0U);
    for (uint32_t line : {0, 1}) {
        const std::string number = "100" + std::to_string(line);
        server.add_user(number, "secret");
        client.set_up_account(line, number, "secret", server.host);
        client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY + line, server.host, 5061);
        zan_call_register_for_account(line);
        EXPECT_TRUE(client.registers(line)) << line;
        EXPECT_TRUE(server.binding(number).contact.starts_with("sips:")) << line;
    }

    // The user changes his mind; the second line has its own way by then.
    const uint32_t over_tls = 1;
    // The value is the one it has been using already, but now it is the line's own. So it stays 1
    // when the first line goes to 0, while the third line, which has none, follows.
    client.set(CALL_D_CFG_SIP_TRANS_MODE + 1, over_tls);
    client.set(CALL_D_CFG_SIP_TRANS_MODE, 0U);
    uint32_t now = 0;
    zan_call_get_cfg(CALL_D_CFG_SIP_TRANS_MODE + 1, &now, sizeof now);
    EXPECT_EQ(now, over_tls);
    zan_call_get_cfg(CALL_D_CFG_SIP_TRANS_MODE + 2, &now, sizeof now);
    EXPECT_EQ(now, 0U);
}

TEST(ClientSettings, NumbersStandInTheLogAsTheClientWishes) {
    test::Diary diary(99);
    test::SipPeer server;
    server.add_user("1001", "secret");
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1001"));
    // Dials the number and looks whether it stands in the log in clear. Reading the setting makes
    // sure that the call thread has dealt with the call before the diary is searched.
    const auto is_shown = [&](const char* number) {
        uint32_t call = 0;
        zan_call_start_call(&call, 0, number);
        uint32_t rule = 0;
        zan_call_get_cfg(CALL_D_CFG_CALLOUT_NUMBER_PRINT_RULE, &rule, sizeof rule);  // comes after it
        return diary.has("number[" + std::string(number) + "]");
    };
    EXPECT_FALSE(is_shown("5550100"));
    client.set(CALL_D_CFG_CALLOUT_NUMBER_PRINT_RULE, 0U);
    EXPECT_TRUE(is_shown("5550100"));
    // Numbers are shown by now, yet digits behind a star stay hidden: the rule for printing covers
    // telephone numbers only.
    EXPECT_FALSE(is_shown("*33*4711#")) << "it may hold a password";

    uint32_t call = 0;
    zan_call_start_call(&call, 0, "5550100100*4711#");
    zan_call_serverconf_access_reservedconf(&call, "778899");
    // Both calls were made while numbers were still shown. Setting the rule comes behind them, so
    // their lines are written when the diary is searched.
    client.set(CALL_D_CFG_CALLOUT_NUMBER_PRINT_RULE, 1U);
    // The search leaves out the first digit of 4711, so that a log which hides only the beginning
    // is noticed too.
    for (const char* secret : {"711#", "778899"}) EXPECT_FALSE(diary.has(secret)) << secret;
}

TEST(ClientSettings, SeveralUsersListenAtAnAddressThatComesLater) {
    test::SipPeer server;
    Client client;
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0U);
    // The client has already been told that several users share it when its address changes, so it
    // has to move to the new one. The contact at the registrar shows whether it did.
    client.change_network(test::own_address(9));
    ASSERT_TRUE(client.registers_at(server, "1001"));
    EXPECT_NE(server.binding("1001").contact.find(test::own_address(9)), std::string::npos);
}

TEST(ClientSettings, AUsersOwnCallIsNoReasonToWithholdHisSettings) {
    Client client;
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0U);
    client.set(CALL_D_CFG_ACCOUNT_ENABLE_SIP, 1U);
    // Begun only now, so that what was written while setting up doesn't count.
    const test::Diary diary;
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    // Compared with an empty list, so that a failure prints the lines that were found.
    EXPECT_EQ(diary.lines_with("error!"), std::vector<std::string>());
}

TEST(ClientSettings, TwoUsersOfferWhatTheyChose) {
    test::SipPhone bob;
    bob.add_user("1001", "secret");
    bob.add_user("1002", "secret");
    Client client;
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0U);
    // The same two formats in opposite order, so that the first one offered tells whose choice was
    // used.
    const char* const codecs[] = {"8,0", "0,8"};
    const char* const numbers[] = {"1001", "1002"};
    for (uint32_t user : {0, 1}) {
        client.set_up_account(user, numbers[user], "secret", bob.host);
        client.set_server(CALL_D_CFG_SERVER_PROXY_PRIMARY + user, bob.host);
        zan_call_set_cfg(CALL_D_CFG_AUDIO_CODEC + user, codecs[user]);
        zan_call_register_for_account(user);
        ASSERT_TRUE(client.registers(user));
    }
    // The first user calls again after the second, which shows that the second one's choice hasn't
    // stayed behind for the next call.
    for (uint32_t user : {0, 1, 0}) {
        uint32_t call = 0;
        ASSERT_EQ(zan_call_create_callid(user, 0, 0, &call), 0U);
        ASSERT_EQ(zan_call_start_call_bycallid(call, 0, "2000"), 0U);
        test::SipLeg leg = bob.takes_call();
        // The first character of "8,0" is "8", which is enough as both formats have a single
        // digit.
        EXPECT_EQ(first_codec(leg.last_invite), std::string(codecs[user], 1));
        leg.hangs_up();
        // The call must be over before the next user begins his, or the two would meet.
        ASSERT_TRUE(client.next(CALL_E_EVT_CALL_ENDED));
    }
}

}  // namespace
}  // namespace zan
