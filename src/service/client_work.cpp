#include "service/client_work.h"

#include <cstring>
#include <future>
#include <mutex>

#include "common/log.h"
#include "log/log_routing.h"
#include "platform/call_thread/call_queue.h"
#include "platform/call_thread/call_thread.h"

namespace zan {

namespace {

// A client sends faster than anybody could handle.
constexpr size_t most_waiting = 65535;
constexpr uint32_t queue_full = 0x80168017;

std::mutex door;  // nothing is posted any more once it has been closed
bool is_open = false;

uint32_t post(std::function<void()> errand, const char* function) {
    auto work = [errand = std::move(errand), function] {
        log::client_function = function;
        errand();
        log::client_function = nullptr;
    };
    std::unique_lock guard(door);
    const uint32_t refusal = !is_open ? static_cast<uint32_t>(ZAN_MSG_ERR_NO_RECEIVER)
                             : call_queue::waiting_requests() >= most_waiting ? queue_full
                                                                              : 0;
    if (refusal == 0) call_thread::post_request(std::move(work));
    guard.unlock();
    if (refusal != 0) LOG_ERROR("%s: nobody serves it, 0x%x", function, refusal);
    return refusal;
}

bool opened() {
    std::lock_guard guard(door);
    return is_open;
}

}  // namespace

void open_to_clients() {
    std::lock_guard guard(door);
    is_open = true;
}

void close_to_clients() {
    std::lock_guard guard(door);
    is_open = false;
}

call_thread::PlacePointer place_for_text() {
    std::lock_guard guard(door);
    return is_open ? call_thread::keep_place() : call_thread::PlacePointer();
}

uint32_t do_and_wait(std::function<void()> work, std::chrono::milliseconds limit, const char* function) {
    auto task = std::make_shared<std::packaged_task<void()>>(std::move(work));
    std::future<void> done = task->get_future();
    // The service may have closed meanwhile. A task that is dropped breaks its promise, and nobody waits for it.
    const uint32_t refusal = post(
        [task = std::move(task)] {
            if (opened()) (*task)();
        },
        function);
    if (refusal != 0) return refusal;
    if (done.wait_for(limit) != std::future_status::ready) {
        LOG_ERROR("%s: no answer in %d ms", function, static_cast<int>(limit.count()));
        return static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT);
    }
    try {
        done.get();
    } catch (const std::future_error&) {
        return static_cast<uint32_t>(ZAN_MSG_ERR_NO_RECEIVER);
    }
    return 0;
}

uint32_t do_later(std::function<void()> work, const char* function) { return post(std::move(work), function); }

void log_request(const char* function, uint32_t number) {
    if (log::log_files().api)
        log::write("api", log::api_level, function, "client_work.cpp", __LINE__, "%s 0x%x", function, number);
    // Clients put some questions every second, and a setting says itself what it is set to.
    if (!std::strstr(function, "_get_") && !std::strstr(function, "_cfg")) LOG_INFO("%s 0x%x", function, number);
}

uint32_t not_built(const char* function) {
    LOG_WARNING("%s is not served", function);
    return CALL_E_ERR_OPERATION_ERROR;
}

uint32_t refuse_missing_argument(const char* function) {
    LOG_ERROR("%s: Invalid param, NULL !", function);
    return CALL_E_ERR_PARAM_ERROR;
}

}  // namespace zan
