#include "calls/steps/service_blocks.h"

#include <array>

#include "calls/conference/local_conference.h"
#include "calls/steps/service_kinds.h"
#include "common/log.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr uint32_t block_count = 96;
constexpr std::chrono::seconds longest_life{60};

std::unique_ptr<std::array<CALL_S_CALL_SERVICE, block_count>> g_pstCallServiceList;
uint32_t last_generation = 0;

}  // namespace

uint32_t CallServiceInit() {
    if (g_pstCallServiceList) return CALL_E_ERR_ERROR;
    g_pstCallServiceList = std::make_unique<std::array<CALL_S_CALL_SERVICE, block_count>>();
    return 0;
}

void CallServiceDeinit() { g_pstCallServiceList.reset(); }

std::span<CALL_S_CALL_SERVICE> all_services() {
    return g_pstCallServiceList ? std::span<CALL_S_CALL_SERVICE>(*g_pstCallServiceList)
                                : std::span<CALL_S_CALL_SERVICE>();
}

uint32_t CallServiceCreateService(const ServiceKind& kind, CALL_S_CALL_SERVICE** service) {
    if (!service || !g_pstCallServiceList) return CALL_E_ERR_PARAM_ERROR;
    for (uint32_t index = 0; index < block_count; ++index) {
        CALL_S_CALL_SERVICE& block = (*g_pstCallServiceList)[index];
        if (block.in_use) continue;
        block.in_use = true;
        block.ulServiceID = ++last_generation << 8 | index;
        block.kind = &kind;
        block.created = timers::now();
        *service = &block;
        LOG_DEBUG("Create Service type=0x%x, index=%u", kind.number, index);
        return 0;
    }
    LOG_ERROR("all %u services are in use", block_count);
    return CALL_E_ERR_ERROR;
}

void CallServiceDestroyService(CALL_S_CALL_SERVICE* service) {
    if (!service || !service->in_use) return;
    LOG_DEBUG("Destroy Service type=0x%x, index=%u", service->kind->number, service->ulServiceID & 0xFF);
    const ServiceTarget target = *service;
    *service = {};
    if (target.replaces_conferee) CallBasicLocalConfReplaceFinish(target.ulMainCallID, target.ulSecondCallID);
}

CALL_S_CALL_SERVICE* find_service(uint32_t service_id) {
    const uint32_t index = service_id & 0xFF;
    if (!g_pstCallServiceList || index >= block_count) return nullptr;
    CALL_S_CALL_SERVICE& block = (*g_pstCallServiceList)[index];
    return block.in_use && block.ulServiceID == service_id ? &block : nullptr;
}

void CallServiceDestroyAllService() {
    for (CALL_S_CALL_SERVICE& service : all_services()) CallServiceDestroyService(&service);
}

uint32_t CallServiceIsServiceRunning(CALL_S_CALL_SERVICE** running) {
    if (!running) return 0;
    for (CALL_S_CALL_SERVICE& service : all_services()) {
        if (!service.in_use) continue;
        if (timers::now() - service.created > longest_life) {
            // What it waited for never came.
            LOG_WARNING("service %u is given up after a minute", service.kind->number);
            expire_service(service);
            continue;
        }
        if (service.kind->lets_others_start) continue;
        *running = &service;
        return 1;
    }
    return 0;
}

}  // namespace zan
