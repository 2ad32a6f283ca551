// Alice is registered at a conference server; Bob is reached through it.
#pragma once

#include <gtest/gtest.h>

#include "conferences/conference.h"
#include "support/client.h"
#include "support/conference_server.h"
#include "zan_call/accounts.h"

namespace zan::test {

class ConferenceTest : public testing::Test {
protected:
    ConferenceTest() { EXPECT_TRUE(alice_.registers_at(server_.sip, "1001")); }

    // Who the next such event is about
    std::string next_number(uint32_t event) {
        const auto heard = alice_.next(event);
        return heard ? reinterpret_cast<const char*>(heard->data.data()) : "nothing";
    }

    SipPhone bob_;
    ConferenceServer server_{bob_.host};
    Client alice_;
};

}  // namespace zan::test
