// Settings as a client makes them: through the C functions, while the service runs.

#include <gtest/gtest.h>

#include <cstring>

#include "config/store.h"
#include "config/video_policy_tables.h"
#include "support/client.h"
#include "zan_call/config.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

using test::Client;

// What is set again to the value it has changes nothing, and nobody refuses it.
TEST(ClientSettings, EveryOneCanBeSetToWhatItIs) {
    Client client;
    for (const CALL_S_CFG_ITEM& item : setting_items()) {
        if (item.kind() != SettingKind::number && item.kind() != SettingKind::toggle) continue;
        uint32_t value = 0;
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
        std::memset(rows.data(), 0xFF, rows.size() * sizeof(rows[0]));
    }
    test::on_call_thread([] {
        const auto* rows = CallConfigGetVideoResolutionTable(0);
        ASSERT_EQ(rows->size(), 1000U);
        EXPECT_EQ(rows->back().bandwidth, 512U);
    });
}

TEST(ClientSettings, WrongValuesAreRefusedBeforeTheyTravel) {
    Client client;
    constexpr uint32_t wrong = CALL_E_ERR_PARAM_ERROR;
    uint32_t value = 80;
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_PORT, &value), wrong);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_DSCP_ENABLE, &value), wrong);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_LBS_CHASSISID, std::string(32, 'x').c_str()), wrong);
    EXPECT_EQ(zan_call_set_cfg(0x7F010100, &value), wrong);
    EXPECT_NE(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &value, 1U << 30), 0U);
    EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &value, 4), 0U);
}

}  // namespace
}  // namespace zan
