/*
 * Dials a list of feature codes one after another, each in its own call. The operation owns the
 * series, whose place marks the switch now being dialled; the destruction of its call moves the
 * place on, and past the last one the results are told.
 */
#include "calls/feature_codes/code_series.h"

#include "calls/feature_codes/code_call.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

void dial_next(Operation& operation) {
    CodeSeries& series = *operation.series;
    for (; series.place < series.switches.size(); ++series.place) {
        const FeatureSwitch& feature = series.switches[series.place];
        uint32_t call_id = 0;
        // A code that can't be dialled is passed over with its result untouched, and the loop
        // tries the next.
        if (dial_feature_code(feature.account, feature.request, series.code_of(feature), &call_id)) continue;
        operation.main_call = call_id;
        return;
    }
    end_code_series(operation);
}

void code_accepted(Operation& operation, uint32_t) { operation.series->switches[operation.series->place].result = 0; }

void code_call_gone(Operation& operation, uint32_t) {
    // Its record is free only after this event; with several users there may be just one call at a time.
    call_thread::post([operation_id = operation.id] {
        // Looked up by id, since the operation may have ended before this runs.
        if (Operation* left = find_operation(operation_id)) {
            ++left->series->place;
            dial_next(*left);
        }
    });
}

}  // namespace

Result start_code_series(const OperationKind& kind, CodeSeries series) {
    Operation* operation = nullptr;
    if (const uint32_t result = create_operation(kind, &operation)) return result;
    operation->series = std::make_shared<CodeSeries>(std::move(series));
    // If no code can be dialled, the series ends and tells its results before this function
    // returns 0.
    dial_next(*operation);
    return 0;
}

void end_code_series(Operation& operation) {
    // This copy keeps the series alive once the operation is destroyed.
    const std::shared_ptr<const CodeSeries> series = operation.series;
    destroy_operation(&operation);
    series->tell(*series);
}

constinit const OperationRow code_series_rows[2] = {
    {CALL_E_EVT_SET_IPT_SERVICE_SUCCESS, Party::main_call, code_accepted},
    {CALL_E_EVT_CALL_DESTROY, Party::main_call, code_call_gone},
};

}  // namespace zan
