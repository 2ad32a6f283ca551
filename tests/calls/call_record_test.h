// A table of calls without a telephone around it.
#pragma once

#include <gtest/gtest.h>

#include "calls/call_table.h"
#include "config/store.h"

namespace zan::test {

class CallRecords : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(ACallConfigInit(), 0u);
        ASSERT_EQ(CallBasicInit(), 0u);
    }
    void TearDown() override { CallBasicUninit(); }

    static uint32_t new_call(uint32_t account = 0) {
        const FoundCall call = create_call(account);
        EXPECT_TRUE(call);
        return call ? call->ulCallID : no_id;
    }
};

}  // namespace zan::test
