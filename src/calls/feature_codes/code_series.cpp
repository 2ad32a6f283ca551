#include "calls/feature_codes/code_series.h"

#include "calls/feature_codes/access_code_call.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

void dial_next(CallService& service) {
    CodeSeries& series = *service.series;
    for (; series.place < series.switches.size(); ++series.place) {
        const FeatureSwitch& feature = series.switches[series.place];
        uint32_t call_id = 0;
        if (dial_feature_code(feature.account, feature.request, series.code_of(feature), &call_id)) continue;
        service.main_call = call_id;
        return;
    }
    end_code_series(service);
}

void code_accepted(CallService& service, uint32_t) { service.series->switches[service.series->place].result = 0; }

void code_call_gone(CallService& service, uint32_t) {
    // Its record is free only after this event; with several users there may be just one call at a time.
    call_thread::post([service_id = service.id] {
        if (CallService* left = find_service(service_id)) {
            ++left->series->place;
            dial_next(*left);
        }
    });
}

}  // namespace

Result start_code_series(const ServiceKind& kind, CodeSeries series) {
    CallService* service = nullptr;
    if (const uint32_t result = create_service(kind, &service)) return result;
    service->series = std::make_shared<CodeSeries>(std::move(series));
    dial_next(*service);
    return 0;
}

void end_code_series(CallService& service) {
    const std::shared_ptr<const CodeSeries> series = service.series;
    destroy_service(&service);
    series->tell(*series);
}

constinit const ServiceRow code_series_rows[2] = {
    {CALL_E_EVT_SET_IPT_SERVICE_SUCCESS, Party::main_call, code_accepted},
    {CALL_E_EVT_CALL_DESTROY, Party::main_call, code_call_gone},
};

}  // namespace zan
