#include "calls/services/code_series.h"

#include "calls/services/access_code_call.h"
#include "platform/call_thread/call_thread.h"

namespace zan {

namespace {

void dial_next(CALL_S_CALL_SERVICE& service) {
    CodeSeries& series = *service.series;
    for (; series.place < series.switches.size(); ++series.place) {
        const FeatureSwitch& feature = series.switches[series.place];
        uint32_t call_id = 0;
        if (dial_feature_code(feature.account, feature.request, series.code_of(feature), &call_id)) continue;
        service.ulMainCallID = call_id;
        return;
    }
    end_code_series(service);
}

}  // namespace

uint32_t start_code_series(CALL_E_SERVICE_TYPE type, CodeSeries series) {
    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(type, &service)) return result;
    service->series = std::make_shared<CodeSeries>(std::move(series));
    dial_next(*service);
    return 0;
}

void end_code_series(CALL_S_CALL_SERVICE& service) {
    const std::shared_ptr<const CodeSeries> series = service.series;
    CallServiceDestroyService(&service);
    series->tell(*series);
}

void code_accepted(CALL_S_CALL_SERVICE& service, uint32_t) {
    service.series->switches[service.series->place].result = 0;
}

void code_call_gone(CALL_S_CALL_SERVICE& service, uint32_t) {
    // Its record is free only after this event; with several users there may be just one call at a time.
    call_thread::post([service_id = service.ulServiceID] {
        if (CALL_S_CALL_SERVICE* left = find_service(service_id)) {
            ++left->series->place;
            dial_next(*left);
        }
    });
}

}  // namespace zan
