/*
 * Keeps the operations in a fixed array of places, which exists from start_operations to
 * stop_operations; outside that time searches find nothing and creating fails. An id joins the
 * place with a running number, so an id kept from an ended operation doesn't find its successor in
 * the same place. Asking for a running operation also clears away those that have waited too long.
 */
#include "calls/steps/operations.h"

#include <algorithm>
#include <array>

#include "calls/feature_codes/code_series.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/steps/operation_kinds.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The place has to fit into the low 8 bits of an id, so there can't be more than 256.
constexpr uint32_t block_count = 96;
constexpr std::chrono::seconds longest_way{60};

std::unique_ptr<std::array<Operation, block_count>> operations;
uint32_t last_generation = 0;

// Its own work is done. The outcome is told however long somebody rings, and until then nobody needs to wait for it.
bool waits_for_outcome(const Operation& operation) {
    // An empty list means that the step was taken, because it follows as soon as nobody is waited
    // for.
    return operation.kind->step && !operation.kind->ends_with_step && operation.holding.empty();
}

// Whom the user takes back keeps him from nothing else, however long the far end takes to answer.
bool waits_for_return(const Operation& operation) {
    const auto is_returning = [](uint32_t call_id) {
        const Call* call = find_call(call_id);
        return call && is_taken_back(*call);
    };
    if (!operation.modifying.empty()) return false;
    // Without a list the main call decides. With one, a single call that is being held, and not
    // taken back, is enough to make this false.
    return operation.holding.empty() ? is_returning(operation.main_call)
                                     : std::ranges::all_of(operation.holding, is_returning);
}

template <typename Condition>
Operation* first_running(Condition condition) {
    for (Operation& operation : all_operations()) {
        if (!operation.in_use || waits_for_outcome(operation)) continue;
        // The age is looked at before the condition, so an old operation expires even if the one
        // who asks wouldn't count it. Those waiting for their outcome were passed over above and
        // don't expire here.
        if (timers::now() - operation.created > longest_way) {
            // What it waited for never came.
            LOG_WARNING("operation %u is given up after a minute", operation.kind->number);
            expire_operation(operation);
            continue;
        }
        if (condition(operation)) return &operation;
    }
    return nullptr;
}

}  // namespace

Result start_operations() {
    // A second start is refused, as a new array would drop the operations that are running.
    if (operations) return CALL_E_ERR_ERROR;
    operations = std::make_unique<std::array<Operation, block_count>>();
    return 0;
}

void stop_operations() { operations.reset(); }

std::span<Operation> all_operations() {
    return operations ? std::span<Operation>(*operations) : std::span<Operation>();
}

Result create_operation(const OperationKind& kind, Operation** operation) {
    if (!operation || !operations) return CALL_E_ERR_PARAM_ERROR;
    for (uint32_t index = 0; index < block_count; ++index) {
        Operation& block = (*operations)[index];
        if (block.in_use) continue;
        block.in_use = true;
        // The first operation, in place 0, gets 0x100; if the third takes place 2, it gets 0x302.
        block.id = ++last_generation << 8 | index;
        block.kind = &kind;
        block.created = timers::now();
        *operation = &block;
        LOG_DEBUG("Create operation type=0x%x, index=%u", kind.number, index);
        return 0;
    }
    LOG_ERROR("all %u operations are in use", block_count);
    return CALL_E_ERR_ERROR;
}

void destroy_operation(Operation* operation) {
    // Null and free places are accepted, so the result of find_operation can be passed on
    // unchecked.
    if (!operation || !operation->in_use) return;
    LOG_DEBUG("Destroy operation type=0x%x, index=%u", operation->kind->number, operation->id & 0xFF);
    *operation = {};
}

Operation* find_operation(uint32_t operation_id) {
    const uint32_t index = operation_id & 0xFF;
    // The low byte can be as high as 255, beyond the last place.
    if (!operations || index >= block_count) return nullptr;
    Operation& block = (*operations)[index];
    return block.in_use && block.id == operation_id ? &block : nullptr;
}

void destroy_all_operations() {
    give_up_waiting_batches();
    for (Operation& operation : all_operations())
        if (operation.in_use) expire_operation(operation);
}

Operation* running_operation() {
    // A code series is left to running_code_series, so it doesn't stop other operations from
    // starting.
    return first_running([](const Operation& operation) {
        return !operation.series && !operation.kind->lets_others_start && !waits_for_return(operation);
    });
}

Operation* running_code_series() {
    return first_running([](const Operation& operation) { return operation.series != nullptr; });
}

}  // namespace zan
