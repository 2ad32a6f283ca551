// The pictures appear in the windows that a client's texts name.

#include <gtest/gtest.h>
#include <json/reader.h>

#include <sstream>

#include "calls/windows/windows.h"
#include "json/cmd/json_commands.h"
#include "support/client.h"

namespace zan::test {

TEST(WindowCommands, KeepEachWindow) {
    Client client;
    const auto service = std::make_shared<JsonCommands>();
    // Sends a request and reads its answer at once. The rest of the test needs no more than the
    // result.
    const auto result_of = [&](const char* request) {
        service->handle_message(request);
        Json::Value answer;
        if (const OwnedText text = service->next_text()) std::istringstream(text.get()) >> answer;
        return answer["result"].asInt();
    };
    // Looks at both windows on the call thread. The numbers are captured by value.
    const auto expect_renderers = [](uint32_t remote, uint32_t local) {
        on_call_thread([=] {
            EXPECT_EQ(window_renderer(CALL_E_VIDEOWND_CALLREMOTE), remote);
            EXPECT_EQ(window_renderer(CALL_E_VIDEOWND_CALLLOCAL), local);
        });
    };

    EXPECT_EQ(result_of(R"({"cmd": 205, "param": {"count": 1, "call_s_videownd_info":
        {"videowndtype": 0, "coordinate": [5, 6, 640, 360, 0], "render": 77, "startimage": "a.png"}}})"),
              0);
    // The request named the remote window alone, so the local one has no renderer yet.
    expect_renderers(77, 0);
    EXPECT_NE(result_of(R"({"cmd": 330, "param": {"count": 2, "callid": 9, "win":
        [{"video_wnd_type": 0, "render": 78, "startimage": ""}, {"video_wnd_type": 1, "render": 79, "startimage": ""}]}})"),
              0)
        << "there is no such call, but from now on there are the windows";
    // Both windows are replaced although the command failed: they are stored apart from the call,
    // which is looked for separately.
    expect_renderers(78, 79);

    // A count far beyond the empty list must be refused before room is made for it, and so must a
    // count of 2 with a single incomplete window. Neither may touch the windows that are set, as
    // the last check shows.
    EXPECT_NE(result_of(R"({"cmd": 330, "param": {"count": 4000000000, "callid": 1, "win": []}})"), 0);
    EXPECT_NE(result_of(R"({"cmd": 205, "param": {"count": 2, "call_s_videownd_info": {"startimage": ""}}})"), 0);
    expect_renderers(78, 79);
}

}  // namespace zan::test
