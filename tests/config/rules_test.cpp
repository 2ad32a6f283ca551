// The settings that do more than keep a value.

#include <gtest/gtest.h>

#include <cstring>

#include "accounts/account_rights.h"
#include "accounts/account_settings.h"
#include "calls/diagnosis/settings_pages.h"
#include "common/text_page.h"
#include "config/codec_settings.h"
#include "config/config_readers.h"
#include "config/owners.h"
#include "config/store.h"
#include "config/video_policy_tables.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/config_ids.h"
#include "zan_call/service_rights.h"

namespace zan {
namespace {

class Rules : public testing::Test {
protected:
    void SetUp() override {
        start_settings();
        test::forget_answers();
    }

    // Drops the result of config::set and returns everything heard since the last look, so calls
    // caused by an earlier bare config::set show up here too.
    static std::string effect(uint32_t id, uint32_t value) {
        config::set(id, &value);
        return test::heard();
    }
};

TEST_F(Rules, CodecTexts) {
    struct Case {
        const char* text;
        std::vector<const Codec*> codecs;
    };
    // The place in the text becomes the rank. An unknown part takes no place: in "8,abc,0" G711U
    // gets rank 1, not 2. A comma at the end adds nothing.
    const Case cases[] = {
        {"8,0,18", {&codec_named("G711A"), &codec_named("G711U"), &codec_named("G729AB")}},
        {"8,abc,0", {&codec_named("G711A"), &codec_named("G711U")}},
        {"97", {&codec_named("G722_64K")}},
        {"112,98,99", {&codec_named("OPUS"), &codec_named("ILBC"), &codec_named("AACLD")}},
        {"0,", {&codec_named("G711U")}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        // Each case starts from a fresh list, otherwise codecs enabled by the case before would
        // spoil the count.
        CodecSettings settings = fresh_sound_codecs();
        EXPECT_TRUE(choose_sound_codecs(settings, c.text, bandwidth_normal));
        uint32_t enabled = 0;
        for (const CodecSetting& setting : settings) enabled += setting.enabled;
        // The count catches codecs that the text doesn't name but that are still switched on. The
        // loop below alone would miss them.
        EXPECT_EQ(enabled, c.codecs.size());
        for (uint32_t i = 0; i < c.codecs.size(); ++i) EXPECT_EQ(settings[*c.codecs[i]].order[0], i);
    }
}

TEST_F(Rules, PortsMoveOnlyWhenTheyChange) {
    // 5060 is already the port at the start, so nothing has to be opened again.
    EXPECT_EQ(effect(CALL_D_CFG_SIP_PORT, 5060), "");
    EXPECT_EQ(effect(CALL_D_CFG_SIP_PORT, 5062), "listen_on_local_address 0 0");
    // The dump test shows 5061 as the TLS port before anybody sets it. Setting that same number
    // for the first time must still cause listening; comparing old and new number alone would miss
    // it.
    EXPECT_EQ(effect(CALL_D_CFG_SIP_TLS_PORT, 5061), "listen_on_local_address 0 0") << "set for the first time";
    EXPECT_EQ(effect(CALL_D_CFG_SIP_TLS_PORT, 5061), "");
}

TEST_F(Rules, WhoWantsAVpnGatewayIsRefusedInsteadOfSpeakingInTheClear) {
    constexpr uint32_t tls = 1, through_vpn_gateway = 4;
    effect(CALL_D_CFG_SIP_TRANS_MODE, tls);
    // The refusal must leave the earlier choice in place. If it fell back to another transport,
    // signalling that was to be protected could go out unprotected.
    EXPECT_NE(config::set(CALL_D_CFG_SIP_TRANS_MODE, &through_vpn_gateway), 0u);
    EXPECT_EQ(config::setting_number(CALL_D_CFG_SIP_TRANS_MODE), tls);
}

TEST_F(Rules, ATurnedCameraIsTheOneThatWasChosen) {
    // The camera is chosen first and the rotation call has to carry its number: the 2 in the
    // middle of "0 2 1".
    config::choose_device(0, &ChosenDevices::camera, DeviceNumber{2});
    EXPECT_EQ(effect(CALL_D_CFG_VIDEO_CAPTURE_ROTATION, 1), "engine::set_capture_rotation 0 2 1");
}

TEST_F(Rules, DscpMarksFollowTheirSwitch) {
    effect(CALL_D_CFG_DSCP_ENABLE, 0);
    // While the switch is off, the engine gets 0 but 46 is kept. Switching on then sends the kept
    // mark without anybody setting it again.
    EXPECT_EQ(effect(CALL_D_CFG_DSCP_AUDIO, 46), "engine::set_audio_dscp 0");
    EXPECT_NE(effect(CALL_D_CFG_DSCP_ENABLE, 1).find("engine::set_audio_dscp 46"), std::string::npos);
}

TEST_F(Rules, ARenamedAccountRegistersAgain) {
    test::set_registration(RegistrationState::registered);
    config::set(CALL_D_CFG_ACCOUNT_LABEL_NAME, "Alice");
    // The order matters: the stack must know that the next registration is a refresh before
    // register_again starts it.
    EXPECT_EQ(test::heard(), "sip::take_next_registration_as_refresh 0; register_again 0 0");
    config::set(CALL_D_CFG_ACCOUNT_LABEL_NAME, "Alice");
    EXPECT_EQ(test::heard(), "");
}

TEST_F(Rules, SubscriptionsFollowTheirSwitchesWhileRegistered) {
    // Without a registration there is nothing to subscribe with, so the switch is only stored.
    EXPECT_EQ(effect(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT, 1), "");
    test::set_registration(RegistrationState::registered);
    // Switching off acts at once, while switching on goes through subscribe_later. The numbers
    // after the account are the event and the force flag or method, as shown() prints them.
    EXPECT_EQ(effect(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT, 0), "sip::unsubscribe 0 7 1");
    EXPECT_EQ(effect(CALL_D_CFG_SIP_SUB_UAPROFILE, 1), "subscribe_later 0 14 1");
}

TEST_F(Rules, WhatARegistrationDependsOnWaitsForItsEnd) {
    // Without a registration the new time is handed to SIP at once. The next two sets, made while
    // registered, tell nobody.
    EXPECT_EQ(effect(CALL_D_CFG_SIP_REGIST_TIMEOUT, 60), "hand_over_to_sip 0 0");
    test::set_registration(RegistrationState::registered);
    EXPECT_EQ(effect(CALL_D_CFG_SIP_REGIST_TIMEOUT, 90), "");
    EXPECT_EQ(effect(CALL_D_CFG_SIP_PORT, 5064), "");
    // Waiting concerns the effect, not the value: a reader already sees 5064 while the stack still
    // uses the old port.
    EXPECT_EQ(config::setting_number(CALL_D_CFG_SIP_PORT), 5064u);
}

TEST_F(Rules, PolicyTablesAreSorted) {
    const CALL_S_CFG_VIDEO_PARAM params[] = {{512, 0, 0, 0, 0}, {64, 0, 0, 0, 0}, {256, 0, 0, 0, 0}};
    const CALL_S_CFG_VIDEO_PARAM_TABLE clarity = {params, 3, 0, 1, 66};
    config::set(CALL_D_CFG_DATA_PARAM_TABLE, &clarity);
    // Given as 512, 64, 256, the rows are kept as 64, 256, 512. Code that searches them can rely
    // on rising bandwidth.
    const VideoParamRows& rows = (*clarity_fluency_tables(0))[9];
    EXPECT_EQ(rows[0].bandwidth, 64U);
    EXPECT_EQ(rows[2].bandwidth, 512U);

    // Resolutions go the other way, with the highest bandwidth first: 64, 2048 becomes 2048, 64.
    const CALL_S_CFG_RESOLUTION resolutions[] = {{64, 0, 0, 0, 0, 0, 0}, {2048, 0, 0, 0, 0, 0, 0}};
    const CALL_S_CFG_RESOLUTION_TABLE table = {2, resolutions};
    config::set(CALL_D_CFG_VIDEO_RESOLUTION_TABLE, &table);
    EXPECT_EQ(resolution_table(0)->front().bandwidth, 2048U);
}

TEST_F(Rules, ValuesAreHeldInTheirLimits) {
    // Too much is reduced and not refused: 13 video calls become 12, while 5 audio calls are
    // within the limit and stay.
    const CALL_S_CFG_MAX_CALL_NUM calls = {20, 5, 13};
    config::set(CALL_D_CFG_MAX_CALL_NUM, &calls);
    EXPECT_EQ(config::max_calls(0)->video, 12U);
    EXPECT_EQ(config::max_calls(0)->audio, 5U);

    // Neither 109 nor 31 was in the record, so whoever reads back must not expect the numbers that
    // were set.
    const CALL_S_CFG_SVC_CAP svc = {90, 0, 60, 1, 1};
    config::set(CALL_D_CFG_VIDEO_SVC_CAP, &svc);
    EXPECT_EQ(config::media_settings_of(0)->svc.pay_load, 109);
    EXPECT_EQ(config::media_settings_of(0)->svc.level, 31);

    // Blanks are taken out everywhere, also in the middle: " reg.  example " becomes
    // "reg.example".
    const CALL_S_CFG_SERVER server = {" reg.  example ", 5060};
    config::set(CALL_D_CFG_SERVER_REG_PRIMARY, &server);
    EXPECT_STREQ(config::sip_account(0)->registrar.address, "reg.example");
}

TEST_F(Rules, PagingGroupsFollowTheServer) {
    // Two groups are named; the other eight entries are zero and mean "no group".
    CALL_S_PAGING_GROUP named[10] = {{"yard", "1", "224.0.1.1", "PCMU", 20, 5000, 0, 0, 0},
                                     {"hall", "2", "224.0.1.2", "PCMU", 20, 5000, 0, 0, 0}};
    config::save_paging_groups(2, &named);
    config::save_paging_groups(5, &named);
    const PagingSettings& paging = *paging_settings();
    EXPECT_EQ(paging.enabled, 1U);
    // ulAccountSet has one bit per account. Both accounts named the yard, so it stands once, with
    // 4 + 32 = 36, and not twice.
    EXPECT_EQ(paging.groups[0].ulAccountSet, 1U << 2 | 1U << 5);

    // Account 2 has left the yard; account 5 still hears it.
    std::memset(&named[0], 0, sizeof(named[0]));
    config::save_paging_groups(2, &named);
    EXPECT_EQ(paging.groups[0].ulAccountSet, 1U << 5);
    // This takes away the last bit of the yard, and a group without accounts is emptied.
    config::clear_paging_groups(5);
    EXPECT_STREQ(paging.groups[0].aszPagingIP, "") << "nobody hears it any more";
    // Account 2 still names the hall, so this group outlives account 5.
    EXPECT_STREQ(paging.groups[1].aszGroupName, "hall");

    // What the client has set up itself stays, whatever the server says, and when the user logs out.
    CALL_S_CFG_PAGING canteen{};
    std::strcpy(canteen.aszPagingIP, "224.0.1.3");
    // The canteen belongs to the account that logs out below, so that its bit alone can't be what
    // saves or removes the group.
    canteen.ulAccountSet = 1U << 2;
    config::set(CALL_D_CFG_PAGING | 7, &canteen);
    // The value lies in the settings' own table. As it equals what the server said, it doesn't
    // count as the client's own group and goes with account 2, unlike the canteen.
    config::set(CALL_D_CFG_PAGING | 1, &paging.groups[1]);  // it repeats what it was told
    config::save_paging_groups(2, &named);
    config::clear_paging_groups(2);
    EXPECT_STREQ(paging.groups[7].aszPagingIP, "224.0.1.3");
    EXPECT_STREQ(paging.groups[1].aszPagingIP, "");
}

TEST_F(Rules, AnEmergencyCallFindsAnAccount) {
    uint32_t account = 0;
    // A check_server that answers 1 has failed, so account 5 has neither a registration nor a
    // server to call through.
    test::answer("check_server", 1);
    EXPECT_NE(select_emergency_account(5, &account), 0U);
    test::set_registration(RegistrationState::registered);
    // check_server still answers 1. The registration alone is enough now, and the wanted account 5
    // is the one chosen.
    EXPECT_EQ(select_emergency_account(5, &account), 0U);
    EXPECT_EQ(account, 5U);
}

TEST_F(Rules, ForwardingSaysWhoForwardsAndWhereTo) {
    test::set_registration(RegistrationState::registered);
    const call_s_service_info on_busy = {1, 1, "*67", "#67"};
    config::set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY), &on_busy);
    call_s_service_param numbers{};
    std::strcpy(numbers.callforwardonbusynum, "1002");
    config::set(CALL_D_CFG_SERVPARAM, &numbers);

    // A number and an active service aren't enough: the target stays empty until local forwarding
    // is switched on, or else both the server and the client would forward.
    EXPECT_EQ(local_forward_target(0, DivertReason::busy), "") << "the server forwards";
    effect(CALL_D_CFG_CALL_LOCAL_FORWARD_ENABLE, 1);
    EXPECT_EQ(local_forward_target(0, DivertReason::busy), "1002");
    // Each reason has a number of its own. Only the one for busy is filled in, and it must not
    // serve for others.
    EXPECT_EQ(local_forward_target(0, DivertReason::always), "");
}

TEST_F(Rules, TheEngineSaysWhatCanBeOffered) {
    // Ten devices for a list that keeps eight: the count must be cut as well, or readers would run
    // past the last entry, number 7.
    test::sound.inputs.assign(10, {DeviceNumber{3}, 0, "microphone"});
    // G722 at 56K is offered and at 64K is not, so the two must be told apart although they share
    // a name.
    test::sound.codecs = {&codec_named("G711U"), &codec_named("G722_56K")};
    test::video.codecs = {{&codec_named("H264"), false, false}};
    ASSERT_EQ(config::take_over_media_abilities(0), 0U);

    const MediaSettings& media = *config::media_settings_of(0);
    EXPECT_EQ(media.microphones.count, 8U);
    EXPECT_EQ(media.microphones.devices[7].index, 3U);
    EXPECT_EQ(media.codecs[codec_named("G711U")].supported, 1U);
    EXPECT_EQ(media.codecs[codec_named("G722_56K")].supported, 1U);
    EXPECT_EQ(media.codecs[codec_named("G722_64K")].supported, 0U);
    EXPECT_EQ(media.video.codecs[codec_named("H264")].enabled, 1U);

    // Somebody plugs in a headset: what the client chose stays.
    config::set(CALL_D_CFG_VIDEO_CODEC, "34");
    // The first take-over switched H264 on by itself. The second must not do so again, since "34"
    // has left it out.
    config::take_over_media_abilities(0);
    EXPECT_EQ(media.video.codecs[codec_named("H264")].enabled, 0U);
}

TEST_F(Rules, TheDumpFitsItsPage) {
    // short_page takes 99 characters at most. The settings are longer, so a size of exactly 99
    // shows that the text is cut at the limit and not dropped.
    TextPage accounts, short_page(99), none;
    print_settings(1, accounts);
    EXPECT_TRUE(accounts.text().starts_with(
        "==================SIP==================\r\nLocalPort = 5060, TLSLocalPort = 5061"));
    print_settings(0, short_page);
    EXPECT_EQ(short_page.text().size(), 99U);
    // There is nothing to print for number 2, and the page stays empty.
    print_settings(2, none);
    EXPECT_EQ(none.text(), "");
}

}  // namespace
}  // namespace zan
