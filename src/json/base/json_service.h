// What every reply and event goes through on its way to the client.
#pragma once

#include <json/value.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>
#include <vector>

#include "json/base/message_ring.h"
#include "platform/call_thread/place.h"

namespace zan {

class JsonService {
public:
    virtual ~JsonService() = default;

    virtual void handle_message(const char* text) = 0;
    virtual uint32_t notify_id(uint32_t event) = 0;

    // The answer of most commands: {"description", "result", "rsp"}, "sno" when the request has one, and "param" when
    // there is more to tell.
    void push_response(uint32_t result, const Json::Value& request, const char* description, Json::Value param = {});

    // A reply that carries values of its own.
    void push_data(uint32_t result, const Json::Value& request, const char* description, Json::Value param);

    // A request whose members can't be read.
    void push_parameter_error(const std::exception& error, const Json::Value& request, const char* description);

    bool push_to_out_queue(const Json::Value& text);

    // An event. While a request is handled it waits, so that the answer with a new call's id comes before its events.
    bool push_event(const Json::Value& text);
    void hold_events();
    void release_events();

    bool push_request(std::string_view text);
    OwnedText next_text();

    // Waits for a request until stop() was called; then there is none.
    OwnedText next_request();
    void stop();

private:
    std::mutex lock_;
    std::condition_variable arrived_;
    bool stopped_ = false;
    bool events_wait_ = false;
    std::vector<std::string> waiting_events_;
    MessageRings rings_;
    std::deque<call_thread::PlacePointer> places_;  // of the requests
};

}  // namespace zan
