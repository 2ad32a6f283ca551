// A recorder stands in as module "call", so the real C functions run behind the commands.

#include <gtest/gtest.h>
#include <json/reader.h>

#include <mutex>
#include <sstream>
#include <thread>

#include "events/calls.h"
#include "json/cmd/json_commands.h"
#include "messages/message_sending.h"
#include "zan_call/errors.h"
#include "zan_call/json_service.h"
#include "zan_call/notifications.h"

using namespace zan;
using namespace std::chrono_literals;

namespace {

struct Sent {
    uint32_t id = 0, p1 = 0, p2 = 0, p3 = 0;
    std::string text;
};

class CallRecorder {
public:
    CallRecorder() {
        messaging::open(call_module, [this](CallMessage received) {
            const CallMessage message(std::move(received));
            std::lock_guard guard(lock_);
            sent_ = {message.id(), message.p1(), message.p2(), message.p3(),
                     reinterpret_cast<const char*>(message.body().data())};
            answer_message(message, 0, {77, 0, 0});
            return true;
        });
    }
    ~CallRecorder() { messaging::close(call_module); }

    Sent take() {
        std::lock_guard guard(lock_);
        return std::exchange(sent_, {});
    }

private:
    std::mutex lock_;
    Sent sent_;
};

Json::Value next(JsonService& service) {
    Json::Value answer;
    if (const OwnedText text = service.next_text()) std::istringstream(text.get()) >> answer;
    return answer;
}

Json::Value ask(JsonCommands& service, const char* request) {
    service.handle_message(request);
    return next(service);
}

}  // namespace

TEST(JsonCommands, ReachTheCallServiceWithTheirArguments) {
    CallRecorder recorder;
    const auto service = std::make_shared<JsonCommands>();
    const struct {
        const char* request;
        uint32_t id, p1, p2, p3;
        const char* text;
    } cases[] = {
        {R"({"cmd": 5, "param": {"call_id": 9, "is_video": 1}})", CALL_E_MSG_ACCEPT_CALL, 9, 0, 1, ""},
        {R"({"cmd": 7, "param": {"call_id": 9, "dtmf_tone": 5}})", CALL_E_MSG_SEND_DTMF, 9, 5, 0, ""},
        {R"({"cmd": 18, "param": {"call_id": 9}})", CALL_E_MSG_HOLD_CALL, 9, 0, 0, ""},
        {R"({"cmd": 21, "param": {"call_id": 9, "transto_number": "100"}})", CALL_E_MSG_BLD_TRANSFER, 9, 0, 0, "100"},
        {R"({"cmd": 61, "param": {"conference_id": 9, "count": 2, "buffer_length": 32, "array": [{"number": "100"}]}})",
         CALL_E_MSG_SERVERCONF_ADDATTENDEE, 9, 2, 32, "100"},
        {R"({"cmd": 71, "param": {"conference_id": 9, "call_id": 8}})", CALL_E_MSG_SERVERCONF_TRANSFERTOCONF, 9, 8, 0,
         ""},
        {R"({"cmd": 164, "param": {"callid": 9, "groupuri": "sip:g"}})", CALL_E_MSG_SERVERCONF_CREATE, 9, 0, 0,
         "sip:g"},
        {R"({"cmd": 190, "param": {"confid": 9, "keyevt": 11}})", CALL_E_MSG_SERVERCONF_SEND_DTMF, 9, 11, 0, ""},
        {R"({"cmd": 270, "param": {"confid": 5, "zorder": 1, "wndid": 2}})", CALL_E_MSG_VIDEOCONF_CHANGE_WND_Z_ORDER, 5,
         1, 2, ""},
        {R"({"cmd": 332, "param": {"conf_call_id": 5, "call_id": 6}})", CALL_E_MSG_SERVERCONF_TRANSFERTOCONF_EX, 5, 6,
         0, ""},
        {R"({"cmd": 161, "param": {"number": "1001", "name": "", "password": "x"}})", CALL_E_MSG_AUTHORITH_SIPACCOUNT,
         256, 0, 0, "1001"},
        {R"({"cmd": 188})", CALL_E_MSG_CANCELLOGIN, 0, 0, 0, ""},
        {R"({"cmd": 65554, "param": {"call_id": 8}})", CALL_E_MSG_HOLD_CALL, 8, 0, 0, ""},
    };
    for (const auto& expected : cases) {
        const Json::Value answer = ask(*service, expected.request);
        const Sent sent = recorder.take();
        EXPECT_EQ(sent.id, expected.id) << expected.request;
        EXPECT_EQ(sent.p1, expected.p1) << expected.request;
        EXPECT_EQ(sent.p2, expected.p2) << expected.request;
        EXPECT_EQ(sent.p3, expected.p3) << expected.request;
        EXPECT_EQ(sent.text, expected.text) << expected.request;
        EXPECT_EQ(answer["result"].asInt64(), 0) << expected.request;
    }
}

TEST(JsonCommands, AnswerAsClientsExpect) {
    const auto service = std::make_shared<JsonCommands>();
    const Json::Value numbered = ask(*service, R"({"cmd": 134, "sno": 9})");
    EXPECT_EQ(numbered["sno"].asInt64(), 9);
    EXPECT_EQ(numbered["rsp"].asInt64(), 134);
    EXPECT_EQ(numbered["description"], "zan_call_end_allcall");
    EXPECT_FALSE(ask(*service, R"({"cmd": 134, "sno": "9"})").isMember("sno"));

    const Json::Value described = ask(*service, R"({"cmd": 79, "param": {"error_num": 134226178}})");
    EXPECT_EQ(described["param"]["error_desc"], "CALL-parameter error, generally the input pointer is null");

    const Json::Value unasked = ask(*service, R"({"cmd": 162, "param": {"confid": 5, "callid": 6}})");
    EXPECT_NE(unasked["result"], 0);
    EXPECT_EQ(unasked["param"]["confid"].asInt64(), 4294967295);

    const Json::Value unbuilt = ask(*service, R"({"cmd": 321})");
    EXPECT_NE(unbuilt["result"], 0);
}

TEST(JsonCommands, BadTextsHarmNobody) {
    const auto service = std::make_shared<JsonCommands>();
    const std::string deep = R"({"cmd": 18, "param": )" + std::string(100000, '[');
    for (const char* silent :
         {"", "{", "[1, 2]", "17", R"({"cmd": 0})", R"({"cmd": 333})", R"({"cmd": -1})", R"({"cmd": "1"})",
          R"({"cmd": {}})", R"({"cmd": 23})", "/* comment */ {\"cmd\": 134}", deep.c_str()})
        EXPECT_TRUE(ask(*service, silent).isNull()) << std::string_view(silent).substr(0, 40);

    for (const char* refused : {R"({"cmd": 18, "param": {"call_id": "x"}})", R"({"cmd": 18, "param": {"call_id": -1}})",
                                R"({"cmd": 18, "param": 5})", R"({"cmd": 123, "param": {"callid": 5}})",
                                R"({"cmd": 60})", R"({"cmd": 173, "param": {"call_a_conferee_info": {"callid": "x"}}})",
                                R"({"cmd": 61, "param": {"count": 1, "buffer_length": 9, "array": [{}]}})"}) {
        const Json::Value answer = ask(*service, refused);
        EXPECT_EQ(answer["result"].asInt64(), 1) << refused;
        EXPECT_EQ(answer["reason"].asString().find("some param is not correct! "), 0u) << refused;
    }
}

TEST(JsonService, TakesNoMoreThanItCanHold) {
    char* text = nullptr;
    EXPECT_FALSE(SendMsgExport(&text));
    ASSERT_EQ(ServiceStartup(), 0);
    // Nobody reads the answers meanwhile, and the service lives on.
    const std::string request = R"({"cmd": 79, "param": {"error_num": 1}})";
    for (int i = 0; i < 10000; ++i) RecvMsgImport(request.data(), request.size());
    int answers = 0;
    for (int idle = 0; idle < 20; ++idle) {
        while (SendMsgExport(&text)) {
            free(text);
            ++answers;
            idle = 0;
        }
        std::this_thread::sleep_for(10ms);
    }
    EXPECT_GE(answers, 1024);
    ServiceShutDown();
    for (int tries = 0; tries < 100 && RecvMsgImport("{}", 2); ++tries) std::this_thread::sleep_for(10ms);
    EXPECT_FALSE(RecvMsgImport("{}", 2));
    EXPECT_EQ(ServiceStartup(), 0);
    EXPECT_FALSE(SendMsgExport(&text));
}

TEST(JsonEvents, DescribeWhatTheCallServiceReports) {
    CallRecorder recorder;
    const auto service = std::make_shared<JsonCommands>();
    set_notify_instance(service);
    ASSERT_EQ(zan_call_register_process_notifiy(DispatchCallEvent), 0u);
    const auto next_event = [&] {
        Json::Value event;
        for (int tries = 0; tries < 500 && event.isNull(); ++tries) {
            std::this_thread::sleep_for(2ms);
            event = next(*service);
        }
        return event;
    };

    CALL_S_CALL_INFO info{};
    info.stCallStateInfo.ulCallID = 0xFFFFFFFF;
    info.stCallStateInfo.enCallType = 0xFFFFFFFF;
    strcpy(info.stCallStateInfo.acTelNum, "1001");
    info.aulSvcLable[6] = 7;
    tell(events::call_incoming, 5, info);
    const Json::Value incoming = next_event();
    EXPECT_EQ(recorder.take().id, CALL_E_MSG_ALERTING_CALL);
    EXPECT_EQ(incoming["description"], "CALL_E_EVT_CALL_INCOMMING");
    EXPECT_EQ(incoming["notify"].asInt64(), 98307);
    EXPECT_EQ(incoming["param"].size(), 51u);
    EXPECT_EQ(incoming["param"]["call_id"].asInt64(), 4294967295);
    EXPECT_EQ(incoming["param"]["call_type"], -1);
    EXPECT_EQ(incoming["param"]["tel_num"], "1001");
    EXPECT_EQ(incoming["param"]["aulSvcLable"][6].asInt64(), 7);

    tell(events::call_start_result, 7, CALL_E_ERR_CALLID_NOEXIT_ERROR);
    const Json::Value started = next_event();
    EXPECT_EQ(started["param"]["call_id"].asInt64(), 7);
    EXPECT_EQ(started["param"]["result"].asInt64(), 134226195);
    set_notify_instance(nullptr);
    zan_call_uninit();
}
