/*
 * Carries JSON texts both ways between the client and the thread that handles requests. Requests
 * enter one ring through push_request and are taken by next_request, which sleeps until one
 * arrives or stop is called; replies and events enter the other ring and leave through next_text.
 * One lock guards the rings, the waiting events, the places and both flags. Events can be held
 * back while a request is handled, and release_events then sends them after the reply.
 */
#include "json/base/json_service.h"

#include "common/log.h"
#include "json/base/record_members.h"
#include "service/client_work.h"

namespace zan {

namespace {

Json::Value reply(uint32_t result, const Json::Value& request, const char* description) {
    Json::Value answer(Json::objectValue);
    answer["description"] = description;
    answer["rsp"] = request["cmd"].asUInt();
    // Shown signed, so a result of 0xFFFFFFFF reaches the client as -1.
    answer["result"] = static_cast<int32_t>(result);
    return answer;
}

}  // namespace

void JsonService::push_response(uint32_t result, const Json::Value& request, const char* description,
                                Json::Value param) {
    Json::Value answer = reply(result, request, description);
    if (!param.isNull()) answer["param"] = std::move(param);
    // Echoed only when it is an unsigned number; a text or a negative number is left out.
    if (const Json::Value& number = request["sno"]; number.isUInt()) answer["sno"] = number.asUInt();
    push_to_out_queue(answer);
}

void JsonService::push_data(uint32_t result, const Json::Value& request, const char* description, Json::Value param) {
    Json::Value answer = reply(result, request, description);
    answer["param"] = std::move(param);
    push_to_out_queue(answer);
}

void JsonService::push_parameter_error(const std::exception& error, const Json::Value& request,
                                       const char* description) {
    // A request may bring its own name for what it asks.
    const Json::Value& given = request["description"];
    const std::string name = given.isString() ? given.asString() : description;
    // last_member belongs to the calling thread, so this has to run on the thread that read the
    // request, before it looks up another member. That is why "description" is read above without
    // member_of.
    LOG_ERROR("%s: member \"%s\" is missing or wrong: %s", name.c_str(), last_member(), error.what());
    Json::Value answer = reply(1, request, name.c_str());
    answer["reason"] = std::string("some param is not correct! ") + error.what();
    if (*last_member()) answer["reason"] = answer["reason"].asString() + ": " + last_member();
    push_to_out_queue(answer);
}

bool JsonService::push_to_out_queue(const Json::Value& text) {
    // The text is built before the lock is taken, so other threads don't wait for the formatting.
    const std::string styled = text.toStyledString();
    std::lock_guard guard(lock_);
    return rings_.push(MessageRings::texts, styled);
}

bool JsonService::push_event(const Json::Value& text) {
    std::string styled = text.toStyledString();
    std::lock_guard guard(lock_);
    if (!events_wait_) return rings_.push(MessageRings::texts, styled);
    // The list is bounded like a ring: with 1024 events waiting, the next one is refused.
    if (waiting_events_.size() >= MessageRings::capacity) return false;
    waiting_events_.push_back(std::move(styled));
    return true;
}

void JsonService::hold_events() {
    std::lock_guard guard(lock_);
    events_wait_ = true;
}

void JsonService::release_events() {
    std::lock_guard guard(lock_);
    events_wait_ = false;
    // The lock is kept throughout, so a new event can't get into the ring ahead of the older ones.
    for (const std::string& event : waiting_events_) rings_.push(MessageRings::texts, event);
    waiting_events_.clear();
}

bool JsonService::push_request(std::string_view text) {
    {
        std::lock_guard guard(lock_);
        if (stopped_ || !rings_.push(MessageRings::requests, text)) return false;
        // Each accepted request gets one place, added under the same lock, so both queues keep the
        // same order and next_request can pair their fronts.
        places_.push_back(place_for_text());
    }
    arrived_.notify_one();
    return true;
}

OwnedText JsonService::next_text() {
    std::lock_guard guard(lock_);
    return rings_.pop(MessageRings::texts);
}

OwnedText JsonService::next_request() {
    call_thread::take_place({});  // the last one is handled
    std::unique_lock guard(lock_);
    OwnedText request;
    // The condition itself takes the request out of the ring; an empty ring yields null and the
    // wait goes on. stopped_ is tested first, so nothing is taken once it is set.
    arrived_.wait(guard, [&] { return stopped_ || (request = rings_.pop(MessageRings::requests)); });
    if (stopped_) {
        // Nobody waits for texts that nobody handles.
        for (const call_thread::PlacePointer& place : places_) call_thread::take_place(place);
        call_thread::take_place({});
        return nullptr;
    }
    call_thread::take_place(std::move(places_.front()));
    places_.pop_front();
    return request;
}

void JsonService::stop() {
    {
        // Without the lock, the flag could change between a waiter's test and its sleep, and the
        // wake-up would be missed.
        std::lock_guard guard(lock_);
        stopped_ = true;
    }
    arrived_.notify_all();
}

}  // namespace zan
