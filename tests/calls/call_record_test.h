// A table of calls without a telephone around it.
#pragma once

#include <gtest/gtest.h>

#include "calls/call_table.h"
#include "config/store.h"

namespace zan::test {

class CallRecords : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(start_settings(), 0u);
        ASSERT_EQ(start_call_table(), 0u);
    }
    void TearDown() override { stop_call_table(); }

    static uint32_t new_call(uint32_t account = 0) {
        const FoundCall call = open_call(account);
        EXPECT_TRUE(call);
        return call ? call->id : no_id;
    }
};

}  // namespace zan::test
