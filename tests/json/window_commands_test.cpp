// A client's windows reach the call service as they stand in its request.

#include <gtest/gtest.h>
#include <json/reader.h>

#include <sstream>

#include "json/cmd/json_commands.h"
#include "messages/call_message.h"
#include "messages/message_sending.h"
#include "zan_call/event_ids.h"
#include "zan_call/video.h"

namespace zan {
namespace {

struct Sent {
    uint32_t id = 0, p1 = 0, p2 = 0;
    std::vector<call_s_videownd_info> windows;
};

TEST(WindowCommands, CarryEachWindowWithItsPlace) {
    Sent sent;
    messaging::open(call_module, [&](CallMessage message) {
        sent = {message.id(), message.p1(), message.p2(), {}};
        sent.windows.resize(message.body().size() / sizeof(call_s_videownd_info));
        std::memcpy(sent.windows.data(), message.body().data(), sent.windows.size() * sizeof(call_s_videownd_info));
        answer_message(message, 0, {0, 0, 0});
        return true;
    });
    const auto service = std::make_shared<JsonCommands>();
    const auto result_of = [&](const char* request) {
        service->handle_message(request);
        Json::Value answer;
        if (const OwnedText text = service->next_text()) std::istringstream(text.get()) >> answer;
        return answer["result"].asInt();
    };

    EXPECT_EQ(result_of(R"({"cmd": 205, "param": {"count": 1, "call_s_videownd_info":
        {"videowndtype": 1, "coordinate": [5, 6, 640, 360, 0], "render": 77, "startimage": "a.png"}}})"),
              0);
    EXPECT_EQ(sent.id, uint32_t{CALL_E_MSG_CALL_CREATE_VIDEOWND});
    ASSERT_EQ(sent.windows.size(), 1U);
    EXPECT_EQ(sent.windows[0].coordinate[CALL_E_COORDINATE_W], 640U);
    EXPECT_EQ(sent.windows[0].render, 77U);
    EXPECT_STREQ(sent.windows[0].startimage, "a.png");

    EXPECT_EQ(result_of(R"({"cmd": 330, "param": {"count": 2, "callid": 9, "win":
        [{"video_wnd_type": 3, "index": -1, "startimage": ""}, {"video_wnd_type": 1, "startimage": ""}]}})"),
              0);
    EXPECT_EQ(std::tuple(sent.p1, sent.p2), std::tuple(2U, 9U));
    ASSERT_EQ(sent.windows.size(), 2U);
    EXPECT_EQ(sent.windows[0].index, -1);
    EXPECT_EQ(sent.windows[1].videowndtype, 1U);

    sent = {};
    EXPECT_NE(result_of(R"({"cmd": 330, "param": {"count": 4000000000, "callid": 1, "win": []}})"), 0);
    EXPECT_NE(result_of(R"({"cmd": 205, "param": {"count": 2, "call_s_videownd_info": {"startimage": ""}}})"), 0);
    EXPECT_EQ(sent.id, 0U) << "there is no room for windows that aren't there";
    messaging::close(call_module);
}

}  // namespace
}  // namespace zan
