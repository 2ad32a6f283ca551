// Wrong input gets its code, changes nothing, and reads or writes nothing past its place.

#include <gtest/gtest.h>

#include <array>
#include <cstring>

#include "config/config_readers.h"
#include "config/owners.h"
#include "config/store.h"
#include "config/video_policy_tables.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

class Refusals : public testing::Test {
protected:
    void SetUp() override {
        start_settings();
        test::forget_answers();
    }

    // Works for ids that find_setting_item knows, because its result is dereferenced at once. The
    // test with unknown ids therefore calls config::get and config::set.
    template <typename T>
    static uint32_t set(uint32_t id, const T& value) {
        return set_packed_setting(id, pack_setting(*find_setting_item(id), &value));
    }
};

TEST_F(Refusals, AnAccountThatDoesNotExist) {
    const CALL_S_CFG_SERVER server = {"127.0.0.1", 5060};
    const CALL_S_CFG_ACCOUNT_AUTH login = {"1001", "alice", "secret"};
    constexpr uint32_t one = 1;
    constexpr uint32_t wrong = CALL_E_ERR_PARAM_ERROR;
    // The account is or'ed into the low bits of the id. 23 is still accepted elsewhere in these
    // tests, so 24 is the first number past the end.
    EXPECT_EQ(set(CALL_D_CFG_SERVER_REG_PRIMARY | 24, server), wrong);
    EXPECT_EQ(set(CALL_D_CFG_SIP_PORT | 24, uint32_t{5070}), wrong);
    EXPECT_EQ(set(CALL_D_CFG_SIP_PREVENT_ATTACK | 24, one), wrong);
    // These two answer plain 1 instead of the parameter error, so a caller should test for "not 0"
    // and not for one code.
    EXPECT_EQ(set(CALL_D_CFG_ACCOUNT_AUTH_SIP | 24, login), 1U);
    EXPECT_EQ(set(CALL_D_CFG_H323_GK_TTL | 24, one), 1U);
    EXPECT_EQ(set(CALL_D_CFG_SERVPARAM | 24, call_s_service_param{}), wrong);
    EXPECT_EQ(set(CALL_D_CFG_SERVRIGHT_TYPE(53), call_s_service_info{}), wrong);
    EXPECT_EQ(set(CALL_D_CFG_CONF_TYPE | 8, one), wrong);
    // Here the low bits count paging groups. There are ten, 0 to 9, so 10 is the first wrong one.
    EXPECT_EQ(set(CALL_D_CFG_PAGING | 10, CALL_S_CFG_PAGING{}), wrong);
    EXPECT_EQ(set(CALL_D_CFG_SIPGLOBAL_CONTENT_TYPE | 16, CALL_S_CFG_CONTENT_TYPE{}), wrong);
    EXPECT_EQ(test::heard(), "");
}

TEST_F(Refusals, ABufferThatIsTooShort) {
    std::array<char, 8> small;
    // The filler shows which bytes were written: whatever is still 'x' was left alone.
    small.fill('x');
    EXPECT_EQ(config::get(CALL_D_CFG_MEDIA_SDP_OLINE_INFO, small.data(), 4), 0U);
    // All four bytes carry text here and no zero ends it. The user agent below gets the same four
    // bytes but spends the last one on the zero, which leaves "Nor".
    EXPECT_EQ(std::string_view(small.data(), 8), "norlxxxx");
    EXPECT_EQ(config::get(CALL_D_CFG_ENV_USEAGENT, small.data(), 4), 0U);
    EXPECT_STREQ(small.data(), "Nor");
    // Numbers and records can't be cut like a text, so a buffer that is too small for them is an
    // error.
    EXPECT_NE(config::get(CALL_D_CFG_SIP_PORT, small.data(), 2), 0U);
    EXPECT_NE(config::get(CALL_D_CFG_SERVER_REG_PRIMARY, small.data(), 4), 0U);
    EXPECT_NE(config::get(CALL_D_CFG_SERVPARAM, small.data(), 4), 0U);
    EXPECT_EQ(small[4], 'x');
}

TEST_F(Refusals, AValueThatIsTooShort) {
    const std::array<std::byte, 3> three{};
    // Three bytes don't even hold one uint32_t. The body goes in directly, since set would pack a
    // complete value.
    for (uint32_t id : {CALL_D_CFG_SIP_PORT, CALL_D_CFG_SERVER_REG_PRIMARY, CALL_D_CFG_DATA_CAPTURE_FUNC,
                        CALL_D_CFG_VIDEO_PARAM_TABLE})
        EXPECT_EQ(set_packed_setting(id, three), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(config::setting_number(CALL_D_CFG_SIP_PORT), 5060U);
}

// Sound would have no port, and nobody would hear anything.
TEST_F(Refusals, PortsWithoutAnEvenOneAndTheNext) {
    // A range needs an even port and the one after it. 10501 to 10502 has the even 10502, but
    // 10503 lies outside. 0 to 9 does hold pairs, such as 2 and 3, and is refused all the same.
    for (const CALL_S_CFG_PORT_RANGE none : {CALL_S_CFG_PORT_RANGE{10501, 10502}, {10500, 10500}, {10501, 0}, {0, 9}})
        EXPECT_EQ(set(CALL_D_CFG_AUDIO_PORT_RANGE, none), uint32_t{CALL_E_ERR_PARAM_ERROR}) << none.min_port;
    // 10501 to 10503 passes because of 10502 and 10503. 65534 and 65535 are the last pair there
    // is, so the check must not overflow there.
    for (const CALL_S_CFG_PORT_RANGE one : {CALL_S_CFG_PORT_RANGE{10500, 10501}, {10501, 10503}, {65534, 65535}})
        EXPECT_EQ(set(CALL_D_CFG_AUDIO_PORT_RANGE, one), 0U) << one.min_port;
}

TEST_F(Refusals, TablesWithImpossibleCounts) {
    const CALL_S_CFG_VIDEO_PARAM row = {512, 768, 432, 30, 768};
    const SettingItem& item = *find_setting_item(CALL_D_CFG_VIDEO_PARAM_TABLE);

    CALL_S_CFG_VIDEO_PARAM_TABLE table = {&row, 0, 1, 0, 66};
    EXPECT_EQ(set(item.id, table), 1U);
    table = {nullptr, 3, 1, 0, 66};
    EXPECT_EQ(set(item.id, table), 1U);
    table = {&row, 1, 1, 0, 77};
    EXPECT_EQ(set(item.id, table), 1U);
    // The rows from the start are still there: a refused table must not empty or replace the old
    // one.
    EXPECT_EQ((*clarity_fluency_tables(0))[0].size(), 12U);

    // More rows than any message can carry, and fewer than the record promises.
    table = {&row, 0xFFFFFFFF, 1, 0, 66};
    // Only one row stands behind the pointer, so the count has to be checked before any row is
    // copied. The sign of refusal is an empty body.
    EXPECT_TRUE(pack_setting(item, &table).empty());
    table.ulTableLineNum = 1;
    auto body = pack_setting(item, &table);
    table.ulTableLineNum = 1000;
    // The body begins with the record, so this makes a message that promises 1000 rows and carries
    // one. The reader has to measure the body instead of believing the count.
    std::memcpy(body.data(), &table, sizeof(table));
    EXPECT_EQ(set_packed_setting(item.id, body), uint32_t{CALL_E_ERR_PARAM_ERROR});
}

TEST_F(Refusals, ACodecTextWithoutACodecLeavesTheOldOnes) {
    // An unknown part alone is skipped, as "8,abc,0" shows in the rules test. The text is refused
    // when nothing in it names a codec, and the old choice is then kept.
    EXPECT_EQ(config::set(CALL_D_CFG_AUDIO_CODEC, "abc,5"), 1U);
    EXPECT_EQ(config::media_settings_of(0)->codecs[codec_named("G711U")].enabled, 1U);
}

TEST_F(Refusals, ATextWithoutItsEnd) {
    CALL_S_CFG_SDP_ORIGIN origin;
    // This overwrites the closing zeros of all the texts in the record, so a plain string copy
    // would run past the field.
    std::memset(&origin, 'x', sizeof(origin));
    EXPECT_EQ(set(CALL_D_CFG_MEDIA_SDP_OLINE_INFO, origin), 0U);
    // The text is accepted but cut to 255 characters and closed with a zero.
    EXPECT_EQ(std::strlen(config::media_settings_of(0)->sdp_origin.user_name), 255U);
}

TEST_F(Refusals, AnUnknownIdIsZeroedAndRefused) {
    uint32_t value = 7;
    // The value is cleared even though the call fails, so a caller who ignores the code doesn't go
    // on with an old 7.
    EXPECT_EQ(config::get(0x18010100, &value), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(value, 0U);
    EXPECT_EQ(config::set(0x0F011F00, &value), uint32_t{CALL_E_ERR_CONFIG_ERROR});
}

}  // namespace
}  // namespace zan
