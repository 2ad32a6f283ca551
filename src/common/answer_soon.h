// What may wait for a network drive that stands still, asked by somebody who can't.
#pragma once

#include <chrono>
#include <future>
#include <optional>
#include <thread>
#include <type_traits>
#include <utility>

namespace zan {

// Nothing: no answer comes within a second. The work goes on, and what it takes along lives on with it.
template <class Work>
std::optional<std::invoke_result_t<Work>> answer_soon(Work work) {
    std::packaged_task<std::invoke_result_t<Work>()> task(std::move(work));
    auto answer = task.get_future();
    std::thread(std::move(task)).detach();
    if (answer.wait_for(std::chrono::seconds(1)) != std::future_status::ready) return std::nullopt;
    return answer.get();
}

}  // namespace zan
