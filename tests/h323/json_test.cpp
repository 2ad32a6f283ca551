// A client that speaks in texts registers over H.323, as the handbook says.

#include <gtest/gtest.h>
#include <json/reader.h>

#include <chrono>
#include <functional>
#include <sstream>
#include <thread>

#include "support/addresses.h"
#include "support/h323_gatekeeper.h"
#include "support/h323_stack.h"
#include "zan_call/json_service.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Speaks to the service in JSON texts alone: says() hands over a command and hears() polls until a
// wanted text comes. Each TextClient spans the service's life, from ServiceStartup to
// ServiceShutDown. The test sets features and network, starts the stack and registers, and from
// the network command on it waits for each outcome before it goes further.
class TextClient {
public:
    TextClient() { EXPECT_EQ(ServiceStartup(), 0); }
    ~TextClient() {
        // The answer to 329 is awaited before the shutdown, for ten seconds at most. Its absence
        // fails nothing, as the result is dropped.
        says(R"({"cmd": 329})");
        hears([](const Json::Value& text) { return text["rsp"] == 329; });
        ServiceShutDown();
    }

    static void says(const std::string& text) { RecvMsgImport(text.c_str(), static_cast<uint32_t>(text.size())); }

    // Texts that are not wanted are thrown away, so a test has to ask for them in the order in
    // which they arrive.
    static bool hears(const std::function<bool(const Json::Value&)>& wanted) {
        for (const auto end = std::chrono::steady_clock::now() + 10s; std::chrono::steady_clock::now() < end;) {
            char* text = nullptr;
            if (!SendMsgExport(&text)) {
                // Nothing is waiting yet; the short sleep keeps the loop from spinning until the
                // deadline.
                std::this_thread::sleep_for(10ms);
                continue;
            }
            Json::Value value;
            std::istringstream(text) >> value;
            // The exported text is the receiver's to free. Value and stream hold their own copies
            // by now.
            free(text);
            if (wanted(value)) return true;
        }
        return false;
    }
    static bool hears(const char* event, const char* member, int value) {
        return hears(
            [=](const Json::Value& text) { return text["description"] == event && text["param"][member] == value; });
    }
};

TEST(H323TextClient, StartsTheStackAndRegisters) {
    const H323Gatekeeper gatekeeper(own_address(3), {{"1001", "secret"}});
    install_h323_stack();
    TextClient alice;
    alice.says(
        R"({"cmd": 331, "param": {"feature": {"audio": true, "video": true, "bfcp": true, "callpolicy": true, "H323": true}}})");
    alice.says(R"({"cmd": 1, "param": {"network": {"local_ipv4": ")" + own_address(1) + R"(", "h323_primary_addr": ")" +
               gatekeeper.address + R"(", "h323_primary_port": 1719}}})");
    ASSERT_TRUE(alice.hears([](const Json::Value& text) { return text["rsp"] == 1; }));
    alice.says(R"({"cmd": 308})");
    EXPECT_TRUE(alice.hears("CALL_E_EVT_START_H323_STACK_RESULT", "ret", 0));
    alice.says(
        R"({"cmd": 309, "param": {"number": "1001", "name": "1001", "password": "secret", "regist_mode": {"protocol": 1, "regist_type": 1}}})");
    EXPECT_TRUE(alice.hears("CALL_E_EVT_H323ACCOUNT_INFO", "regstate", 3));
}

}  // namespace
}  // namespace zan::test
