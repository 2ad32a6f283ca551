// One feature is switched on every account. Batches that switch forwarding wait for their turn.

#include <algorithm>
#include <array>
#include <deque>
#include <utility>

#include "calls/feature_codes/code_series.h"
#include "calls/feature_codes/codes.h"
#include "calls/feature_codes/features.h"
#include "calls/steps/refusals.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/telephone_services.h"
#include "platform/call_thread/call_thread.h"

namespace zan {

namespace {

constexpr std::chrono::milliseconds pause_between_batches{300};

using Results = std::array<uint32_t, account_count>;

// Batches that came while another was running, oldest first. switch_feature_everywhere puts them
// in; start_next, cancel_next and give_up_waiting_batches take them out.
DuringRun<std::deque<call_s_ipt_data>> waiting;

void report(const call_s_ipt_data& request, const Results& results) {
    tell_batch_result(request, results);
    const Feature feature{request.enIPTServiceType};
    // Do-not-disturb can have a second listener, named in its own data, who is told besides the
    // client that asked for the batch.
    if (feature != Feature::do_not_disturb_on && feature != Feature::do_not_disturb_off) return;
    const auto& dnd = request.data.dnd;
    if (dnd.switch_type != 1) return;
    // One account that was switched is enough: 1, 0, 1 counts as done.
    const bool done = std::ranges::count(results, 0U) > 0;
    const auto event = done ? events::switch_dnd_success : events::switch_dnd_failed;
    tell_only(text_or_empty(dnd.receiver), event, 2, done ? 2 : 0, done ? dnd.local_type : 0);
}

void report_failed(const call_s_ipt_data& request) {
    Results results;
    // The array starts uninitialised, and 0 would mean success, so all accounts are set to failed.
    results.fill(1);
    report(request, results);
}

// A client can chain its requests: when one fails altogether, the next isn't even tried.
void cancel_next() {
    bool cancels = true;
    while (cancels && !waiting->empty()) {
        const call_s_ipt_data request = waiting->front();
        waiting->pop_front();
        report_failed(request);
        // The flag of the request just dropped decides about the one behind it. With A (flag set),
        // B (not set) and C waiting, A and B are reported as failed and C stays.
        cancels = request.cancel_next_if_failed != 0;
    }
}

void start_next() {
    while (!waiting->empty()) {
        const call_s_ipt_data request = waiting->front();
        waiting->pop_front();
        const uint32_t result = services::switch_feature_everywhere(request);
        // The batch is under way, or it went to the back of the queue because another one got in
        // during the pause. Either way batch_done sets off the next.
        if (result == 0) return;
        LOG_ERROR("callserviceIPTCallBatchNextIPTCall FAIL: %d, process next ipt call", result);
        report_failed(request);
    }
}

void batch_done(const CodeSeries& series) {
    // All switches of a batch carry the same request, and there is one per account, so the first
    // always exists.
    const call_s_ipt_data& request = series.switches.front().request;
    Results results;
    // The switches were added in order of account, so the place in results is the account's
    // number.
    std::ranges::transform(series.switches, results.begin(), &FeatureSwitch::result);
    report(request, results);
    if (request.cancel_next_if_failed && std::ranges::count(results, 0u) == 0) cancel_next();
    // Asked after cancel_next, which may have emptied the queue.
    if (!waiting->empty()) call_thread::after(pause_between_batches, start_next);
}

std::string code_of(const FeatureSwitch& feature) { return feature_code(feature.account, feature.request); }

// The local setting is all there is to it while no server is asked.
Result switch_call_waiting_here(const call_s_ipt_data& request) {
    const bool on = Feature{request.enIPTServiceType} == Feature::call_waiting_on;
    for (uint32_t account = 0; account < account_count; ++account) config::set_call_waiting(account, on);
    // Results{} is all zeros, which reports success for every account.
    tell_batch_result(request, Results{});
    return 0;
}

// A running batch is recognised by the address of this object, not by its number.
const OperationKind switching_everywhere{.number = 15, .rows = code_series_rows};

}  // namespace

void give_up_waiting_batches() {
    // The queue is emptied before anyone is told, so the loop walks a list that nothing else can
    // change.
    const std::deque<call_s_ipt_data> given_up = std::exchange(*waiting, {});
    for (const call_s_ipt_data& request : given_up) report_failed(request);
}

void tell_batch_result(const call_s_ipt_data& request, std::span<const uint32_t> results) {
    const bool any_done = std::ranges::count(results, 0u) > 0;
    tell_only(text_of(request.acRecvNotifyApp), any_done ? events::ipt_batch_success : events::ipt_batch_failed,
              request.enIPTServiceType, results.size(), results);
}

Result services::switch_feature_everywhere(const call_s_ipt_data& request) {
    const Feature feature{request.enIPTServiceType};
    // Only forwarding waits, and only behind another batch of this kind. Otherwise
    // refuse_another_code_series decides whether it may start.
    const Operation* running = is_forwarding(feature) ? running_code_series() : nullptr;
    if (running && running->kind == &switching_everywhere) {
        // The 0 only says that the request was taken; how it went is told later through
        // tell_batch_result.
        waiting->push_back(request);
        return 0;
    }
    if (const uint32_t refused = refuse_another_code_series()) return refused;
    const bool is_call_waiting = feature == Feature::call_waiting_on || feature == Feature::call_waiting_off;
    // The main account's telephone system decides for all accounts.
    if (is_call_waiting && !config::telephone_system(main_account).switches_call_waiting)
        return switch_call_waiting_here(request);

    CodeSeries series;
    series.code_of = code_of;
    series.tell = batch_done;
    // Accounts that can't be switched are included as well: their code is "", so they count as
    // failed, and results keeps one place per account.
    for (uint32_t account = 0; account < account_count; ++account) series.switches.push_back({account, request});
    return start_code_series(switching_everywhere, std::move(series));
}

}  // namespace zan
