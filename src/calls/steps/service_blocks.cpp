#include "calls/steps/service_blocks.h"

#include <array>

#include "calls/conference/conference_block.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/conference/local_conference.h"
#include "calls/pickup_and_park/ring_tips.h"
#include "calls/steps/service_kinds.h"
#include "calls/steps/services.h"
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
    reset_endpoint_call_state();
    reset_local_conference();
    forget_ring_tips();
    return 0;
}

void CallServiceDeinit() {
    g_pstCallServiceList.reset();
    reset_endpoint_call_state();
    reset_local_conference();
    forget_ring_tips();
}

uint32_t CallServiceCreateService(CALL_E_SERVICE_TYPE type, CALL_S_CALL_SERVICE** service) {
    if (type >= service_type_count || !service || !g_pstCallServiceList) return CALL_E_ERR_PARAM_ERROR;
    for (uint32_t index = 0; index < block_count; ++index) {
        CALL_S_CALL_SERVICE& block = (*g_pstCallServiceList)[index];
        if (block.in_use) continue;
        block.in_use = true;
        block.ulServiceID = ++last_generation << 8 | index;
        block.enServiceType = type;
        block.created = timers::now();
        *service = &block;
        LOG_DEBUG("Create Service type=0x%x, index=%u", type, index);
        return 0;
    }
    LOG_ERROR("all %u services are in use", block_count);
    return CALL_E_ERR_ERROR;
}

void CallServiceDestroyService(CALL_S_CALL_SERVICE* service) {
    if (!service || !service->in_use) return;
    LOG_DEBUG("Destroy Service type=0x%x, index=%u", service->enServiceType, service->ulServiceID & 0xFF);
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
    if (!g_pstCallServiceList) return;
    for (CALL_S_CALL_SERVICE& service : *g_pstCallServiceList) CallServiceDestroyService(&service);
}

uint32_t CallServiceIsServiceRunning(CALL_S_CALL_SERVICE** running) {
    if (!running || !g_pstCallServiceList) return 0;
    for (CALL_S_CALL_SERVICE& service : *g_pstCallServiceList) {
        if (!service.in_use) continue;
        if (timers::now() - service.created > longest_life) {
            // What it waited for never came.
            LOG_WARNING("service %u is given up after a minute", service.enServiceType);
            expire_service(service);
            continue;
        }
        if (service.enServiceType == CALL_E_SERVICE_BLD_TRANSFER ||
            service.enServiceType == CALL_E_SERVICE_ATD_TRANSFER)
            continue;
        *running = &service;
        return 1;
    }
    return 0;
}

void CallServiceDispatchCallEvt(uint32_t event, uint32_t id) {
    if (event == 0 || event > CALL_E_EVT_CONF_LIST_NOTIFY_INFO) {
        LOG_ERROR("unknown call evt while dispatch!");
        return;
    }
    if (!g_pstCallServiceList) return;
    for (CALL_S_CALL_SERVICE& service : *g_pstCallServiceList)
        if (service.in_use) react(service, event, id);
}

}  // namespace zan
