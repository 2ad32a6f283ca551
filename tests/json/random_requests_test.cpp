// Whatever a client writes, every request ends and the service lives on.

#include <gtest/gtest.h>

#include <random>
#include <set>

#include "json/cmd/json_commands.h"
#include "support/client.h"
#include "support/json_requests.h"
#include "zan_call/config.h"

namespace zan::test {
namespace {

// They end the service or its events, wait for long, or write log files where the text says.
const std::set<uint32_t> left_out = {1, 76, 77, 78, 290, 292, 301, 329, 331};

class Chance {
public:
    uint32_t below(uint32_t limit) { return static_cast<uint32_t>(random_() % limit); }

    Json::Value value(As as) {
        if (below(12) == 0) return wrong();
        switch (as) {
            case As::text:
            case As::decimals:
                return std::string(std::array{0, 3, 11, 255, 256, 4000}[below(6)], static_cast<char>('0' + below(10)));
            case As::flag:
                return below(2) == 1;
            case As::real:
                return below(1000) / 10.0;
            default:
                return std::array{0U, 1U, 2U, 23U, 24U, 255U, 5060U, 0xFFFFFFFFU}[below(8)];
        }
    }

private:
    Json::Value wrong() {
        const Json::Value values[] = {
            {}, -1, 1e300, "text", true, Json::Value(Json::arrayValue), Json::Value(Json::objectValue)};
        return values[below(std::size(values))];
    }

    std::mt19937 random_{7};
};

}  // namespace

TEST(JsonCommands, TenThousandRandomRequestsHarmNobody) {
    Client client;
    const auto service = std::make_shared<JsonCommands>();
    Chance chance;
    for (int i = 0; i < 10000; ++i) {
        const JsonCmdEntry* entry = find_command(1 + chance.below(highest_command));
        if (!entry || left_out.contains(entry->cmd)) continue;
        std::string text =
            request_for(*entry, [&](const std::string&, As as) { return chance.value(as); }).toStyledString();
        if (chance.below(20) == 0) text.resize(chance.below(static_cast<uint32_t>(text.size())));
        if (chance.below(20) == 0 && !text.empty()) text[chance.below(static_cast<uint32_t>(text.size()))] ^= 5;
        service->handle_message(text.c_str());
        while (service->next_text()) {
        }
    }
    uint32_t port = 0;
    EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port), 0u);
}

}  // namespace zan::test
