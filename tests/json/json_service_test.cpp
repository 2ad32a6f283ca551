// Commands and events as texts, with the real C functions behind them and no service.

#include <gtest/gtest.h>
#include <json/reader.h>

#include <sstream>
#include <thread>

#include "common/log.h"
#include "events/accounts.h"
#include "events/calls.h"
#include "json/cmd/config_sections.h"
#include "json/cmd/json_commands.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/json_service.h"
#include "zan_call/notifications.h"

using namespace zan;
using namespace std::chrono_literals;

namespace {

// Takes one waiting text and parses it. A null value means that nothing was waiting, which is how
// the tests below recognise silence.
Json::Value next(JsonService& service) {
    Json::Value answer;
    if (const OwnedText text = service.next_text()) std::istringstream(text.get()) >> answer;
    return answer;
}

// Reads right after handing the request over, which works because handle_message has queued the
// answer by the time it returns. One text is taken; whatever else a command causes stays in the
// queue.
Json::Value ask(JsonCommands& service, const char* request) {
    service.handle_message(request);
    return next(service);
}

}  // namespace

TEST(JsonCommands, AnswerAsClientsExpect) {
    const auto service = std::make_shared<JsonCommands>();
    const Json::Value numbered = ask(*service, R"({"cmd": 134, "sno": 9})");
    EXPECT_EQ(numbered["sno"].asInt64(), 9);
    EXPECT_EQ(numbered["rsp"].asInt64(), 134);
    EXPECT_EQ(numbered["description"], "zan_call_end_allcall");
    // A sequence number is echoed when it is a number; one written as text is left out of the
    // answer.
    EXPECT_FALSE(ask(*service, R"({"cmd": 134, "sno": "9"})").isMember("sno"));

    const Json::Value described = ask(*service, R"({"cmd": 79, "param": {"error_num": 134226178}})");
    EXPECT_EQ(described["param"]["error_desc"], "CALL-parameter error, generally the input pointer is null");

    // A command that fails still answers with its param, but the confid in it is 4294967295 and
    // not the 5 that was sent.
    const Json::Value unasked = ask(*service, R"({"cmd": 162, "param": {"confid": 5, "callid": 6}})");
    EXPECT_NE(unasked["result"], 0);
    EXPECT_EQ(unasked["param"]["confid"].asInt64(), 4294967295);
    // There is no room for windows that aren't there.
    const Json::Value missing =
        ask(*service, R"({"cmd": 330, "param": {"count": 4000000000, "callid": 1, "win": []}})");
    EXPECT_TRUE(missing.isMember("reason"));

    const Json::Value unbuilt = ask(*service, R"({"cmd": 324})");
    EXPECT_NE(unbuilt["result"], 0);
}

TEST(JsonCommands, AnswerBeforeTheEventsOfWhatTheyDo) {
    const auto service = std::make_shared<JsonCommands>();
    // Between hold_events and release_events pushed events wait while answers go through. So the
    // event, although pushed first, is read second.
    service->hold_events();
    service->push_event("an event");
    service->push_response(0, Json::Value(Json::objectValue), "an answer");
    service->release_events();
    EXPECT_EQ(next(*service)["description"], "an answer");
    // This event is a bare string and not an object, so its raw text is compared, with the quotes
    // and the line break that the writer adds.
    EXPECT_STREQ(service->next_text().get(), "\"an event\"\n");
}

TEST(JsonCommands, BadTextsHarmNobody) {
    const auto service = std::make_shared<JsonCommands>();
    // 100000 open brackets: a parser that went one call deeper for each of them without a limit
    // would run out of stack.
    const std::string deep = R"({"cmd": 18, "param": )" + std::string(100000, '[');
    // None of these gets an answer, not even a refusal: broken JSON, values that aren't objects,
    // and cmd values that lead to no command. The one with a comment in front stays silent too,
    // although its cmd 134 is answered elsewhere.
    for (const char* silent :
         {"", "{", "[1, 2]", "17", R"({"cmd": 0})", R"({"cmd": 333})", R"({"cmd": -1})", R"({"cmd": "1"})",
          R"({"cmd": {}})", R"({"cmd": 23})", "/* comment */ {\"cmd\": 134}", deep.c_str()})
        EXPECT_TRUE(ask(*service, silent).isNull()) << std::string_view(silent).substr(0, 40);

    // Here the command is known, so the client hears what is wrong: result 1 and a reason that
    // begins with fixed words. Among the cases are ids of the wrong type or below zero, and a
    // param that is missing or is no object.
    for (const char* refused : {R"({"cmd": 18, "param": {"call_id": "x"}})", R"({"cmd": 18, "param": {"call_id": -1}})",
                                R"({"cmd": 18, "param": 5})", R"({"cmd": 123, "param": {"callid": 5}})",
                                R"({"cmd": 60})", R"({"cmd": 173, "param": {"call_a_conferee_info": {"callid": "x"}}})",
                                R"({"cmd": 61, "param": {"count": 1, "buffer_length": 9, "array": [{}]}})"}) {
        const Json::Value answer = ask(*service, refused);
        EXPECT_EQ(answer["result"].asInt64(), 1) << refused;
        EXPECT_EQ(answer["reason"].asString().find("some param is not correct! "), 0u) << refused;
    }
}

TEST(JsonSettings, NeverPassOverWhatProtectsConversations) {
    // Applies a section with a single key whose value is text. That "60" is accepted below shows
    // that numbers may also be written as text.
    const auto result_of = [](std::span<const SectionRow> rows, const char* key, const char* value) {
        Json::Value section;
        section[key] = value;
        return uint32_t{apply_section(rows, section)};
    };
    // Both of these must come back as errors. If they were passed over with a 0, a client would
    // believe in a protection that isn't set.
    EXPECT_EQ(result_of(media_settings, "srtp_mode", "2"), CALL_E_ERR_PARAM_ERROR);
    EXPECT_EQ(result_of(sip_settings, "trans_mode", "tls"), CALL_E_ERR_PARAM_ERROR);
    EXPECT_EQ(result_of(sip_settings, "regist_timeout", "60"), 0U);
}

TEST(JsonSettings, NameWhatIsMisspeltOrSetsNothingInTheLog) {
    // The sink is a plain function pointer and its lambda can't capture anything, so what it hears
    // goes into a static. Each message replaces the one before.
    static std::string told;
    log::set_highest_level(log::warning);
    log::set_sink([](const char*, uint32_t, const char*, const char*, uint32_t, const char* text) { told = text; });
    const struct {
        std::span<const SectionRow> rows;
        const char* name;
        bool is_wrong;
    } cases[] = {
        {network_settings, "local_ip", true},       {call_settings, "call_callwait_enabled", true},
        {network_settings, "local_port", false},    {sip_settings, "white_list_count", false},
        {h323_settings, "public_ipaddress", false},
    };
    for (const auto& [rows, name, is_wrong] : cases) {
        // Otherwise a warning from the case before could count for this one.
        told.clear();
        Json::Value section;
        section[name] = Json::Value(Json::objectValue);
        apply_section(rows, section);
        // The complaint has to appear for a misspelt name and stay away for a known one, whatever
        // the empty object given as its value leads to.
        EXPECT_EQ(told.find('"' + std::string(name) + "\" is no setting") != told.npos, is_wrong) << name;
    }

    Json::Value list_without_count;
    list_without_count["white_list"][0]["server_address"] = "10.0.0.9";
    // A list without its count is no error, so the result is 0, and the log is the only place that
    // tells of it.
    EXPECT_EQ(apply_section(sip_settings, list_without_count), 0U);
    EXPECT_EQ(told.find("\"white_list\" sets nothing"), 0U) << told;

    Json::Value name_in_place_of_address;
    name_in_place_of_address["local_ipv4"] = "localhost";
    // A wrong value, in contrast, fails the section, and the message begins by naming the key.
    EXPECT_NE(apply_section(network_settings, name_in_place_of_address), 0U);
    EXPECT_EQ(told.find("the value of \"local_ipv4\""), 0U) << told;
    // The sink belongs to the whole process, so it is taken away before other tests log.
    log::set_sink(nullptr);
}

TEST(JsonService, TakesNoMoreThanItCanHold) {
    char* text = nullptr;
    // Before ServiceStartup there is nothing to read, and the call must say so.
    EXPECT_FALSE(SendMsgExport(&text));
    ASSERT_EQ(ServiceStartup(), 0);
    // Nobody reads the answers meanwhile, and the service lives on.
    const std::string request = R"({"cmd": 79, "param": {"error_num": 1}})";
    // The return values don't matter here: however many requests are taken, the process has to
    // survive while the answers pile up.
    for (int i = 0; i < 10000; ++i) RecvMsgImport(request.data(), request.size());
    int answers = 0;
    // Reads until about 200 ms pass without an answer, that is 20 rounds of 10 ms. Each answer
    // sets the count back, so a slow service isn't cut short.
    for (int idle = 0; idle < 20; ++idle) {
        while (SendMsgExport(&text)) {
            // An exported text belongs to the caller, who releases it with free.
            free(text);
            ++answers;
            idle = 0;
        }
        std::this_thread::sleep_for(10ms);
    }
    // Answers may be lost when too many wait, but at least 1024 of the 10000 must arrive.
    EXPECT_GE(answers, 1024);
    ServiceShutDown();
    // The service may still take messages for a moment after ServiceShutDown, so this tries for up
    // to a second until one is refused.
    for (int tries = 0; tries < 100 && RecvMsgImport("{}", 2); ++tries) std::this_thread::sleep_for(10ms);
    EXPECT_FALSE(RecvMsgImport("{}", 2));
    EXPECT_EQ(ServiceStartup(), 0);
    // A service that is started again begins with an empty queue and doesn't hand out texts of the
    // one before.
    EXPECT_FALSE(SendMsgExport(&text));
}

TEST(JsonService, SharesOneOrderWithTheFunctionsInC) {
    ASSERT_EQ(zan_call_init(), 0u);
    ASSERT_EQ(ServiceStartup(), 0);
    // Each round sets 600 through the C function without waiting, then the wanted value through a
    // text, then reads it back. If the two ways had separate queues, the 600 could be carried out
    // last. It lies outside 300 to 399, so it can't pass for a wanted value, and a hundred rounds
    // give a wrong order many chances to show.
    for (uint32_t wanted = 300; wanted < 400; ++wanted) {
        const uint32_t first = 600;
        ASSERT_EQ(zan_call_set_cfg_asyn(CALL_D_CFG_SIP_REGIST_TIMEOUT, &first), 0u);
        const std::string text = R"({"cmd": 1, "param": {"sip": {"regist_timeout": )" + std::to_string(wanted) + "}}}";
        ASSERT_TRUE(RecvMsgImport(text.data(), static_cast<uint32_t>(text.size())));
        uint32_t found = 0;
        ASSERT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_REGIST_TIMEOUT, &found, sizeof found), 0u);
        ASSERT_EQ(found, wanted);
    }
    ServiceShutDown();
    EXPECT_EQ(zan_call_uninit(), 0u);
}

// A client that reads texts is told what the service tells.
class JsonEvents : public testing::Test {
protected:
    // The instance is set before the callback is registered, so that the first event already finds
    // where to go.
    JsonEvents() {
        set_notify_instance(service_);
        EXPECT_EQ(zan_call_register_process_notifiy(DispatchCallEvent), 0u);
    }
    ~JsonEvents() override {
        set_notify_instance(nullptr);
        zan_call_uninit();
    }

    // Events come from another thread, so this asks again every 2 ms, for about a second at most.
    // A null value means that none came.
    Json::Value next_event() {
        Json::Value event;
        for (int tries = 0; tries < 500 && event.isNull(); ++tries) {
            std::this_thread::sleep_for(2ms);
            event = next(*service_);
        }
        return event;
    }

private:
    const std::shared_ptr<JsonCommands> service_ = std::make_shared<JsonCommands>();
};

TEST_F(JsonEvents, DescribeWhatTheCallServiceReports) {
    CALL_S_CALL_INFO info{};
    // The same bits are used twice: the id must be shown unsigned as 4294967295, the call type
    // signed as -1.
    info.stCallStateInfo.ulCallID = 0xFFFFFFFF;
    info.stCallStateInfo.enCallType = 0xFFFFFFFF;
    strcpy(info.stCallStateInfo.acTelNum, "1001");
    info.aulSvcLable[6] = 7;
    tell(events::call_incoming, 5, info);
    const Json::Value incoming = next_event();
    EXPECT_EQ(incoming["description"], "CALL_E_EVT_CALL_INCOMMING");
    // 98307 is 0x18003, the event's number with 0x18000 set in it.
    EXPECT_EQ(incoming["notify"].asInt64(), 98307);
    // The exact count makes the test fail when a member is dropped from the text or added to it.
    EXPECT_EQ(incoming["param"].size(), 51u);
    EXPECT_EQ(incoming["param"]["call_id"].asInt64(), 4294967295);
    EXPECT_EQ(incoming["param"]["call_type"], -1);
    EXPECT_EQ(incoming["param"]["tel_num"], "1001");
    EXPECT_EQ(incoming["param"]["aulSvcLable"][6].asInt64(), 7);

    // An event without a record: its two parameters alone become call_id and result.
    tell(events::call_start_result, 7, CALL_E_ERR_CALLID_NOEXIT_ERROR);
    const Json::Value started = next_event();
    EXPECT_EQ(started["param"]["call_id"].asInt64(), 7);
    EXPECT_EQ(started["param"]["result"].asInt64(), 134226195);
}

TEST_F(JsonEvents, BringWhatSomebodyHasWritten) {
    CALL_S_UM_MSG message{};
    strcpy(message.acFromUserNum, "1002");
    // The line break in front of the message isn't part of what somebody wrote and must not be
    // shown.
    strcpy(message.acContent, "\r\nLunch at 12?");
    tell(events::unified_message, 0, message);
    const Json::Value plain = next_event()["param"];
    EXPECT_EQ(plain["from_num"], "1002");
    EXPECT_EQ(plain["content"], "Lunch at 12?");

    // The space before the name of the encoding must not keep it from being recognised, and the
    // line break must be gone before the content is decoded.
    strcpy(message.acContentTransferEncoding, " base64");
    strcpy(message.acContent, "\r\nTHVuY2g/");
    tell(events::unified_message, 0, message);
    EXPECT_EQ(next_event()["param"]["content"], "Lunch?");
}
