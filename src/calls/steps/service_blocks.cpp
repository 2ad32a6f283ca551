/*
 * Keeps the services in a fixed array of places between start_services and stop_services. Creating
 * one takes the first free place, destroying it clears the place, and an id names both the place
 * and the running number of its use. service_is_running looks for one that blocks others and on
 * its way ends those that have waited for more than a minute.
 */
#include "calls/steps/service_blocks.h"

#include <array>

#include "calls/conference/local_conference.h"
#include "calls/feature_codes/code_series.h"
#include "calls/steps/service_kinds.h"
#include "common/log.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

// No more than 256, because an id has only its low 8 bits for the place.
constexpr uint32_t block_count = 96;
constexpr std::chrono::seconds longest_way{60};

std::unique_ptr<std::array<CallService, block_count>> service_blocks;
uint32_t last_generation = 0;

// Its own work is done. The outcome is told however long somebody rings, and until then nobody needs to wait for it.
bool waits_for_outcome(const CallService& service) {
    return service.kind->step && !service.kind->ends_with_step && service.holding.empty();
}

}  // namespace

Result start_services() {
    // Starting twice is refused, which keeps the services that are already there.
    if (service_blocks) return CALL_E_ERR_ERROR;
    service_blocks = std::make_unique<std::array<CallService, block_count>>();
    return 0;
}

void stop_services() { service_blocks.reset(); }

std::span<CallService> all_services() {
    return service_blocks ? std::span<CallService>(*service_blocks) : std::span<CallService>();
}

Result create_service(const ServiceKind& kind, CallService** service) {
    if (!service || !service_blocks) return CALL_E_ERR_PARAM_ERROR;
    for (uint32_t index = 0; index < block_count; ++index) {
        CallService& block = (*service_blocks)[index];
        if (block.in_use) continue;
        block.in_use = true;
        // The seventh service, if put in place 5, gets 0x705. The next one in that place has
        // another number, so the old id no longer finds anything.
        block.id = ++last_generation << 8 | index;
        block.kind = &kind;
        block.created = timers::now();
        *service = &block;
        LOG_DEBUG("Create Service type=0x%x, index=%u", kind.number, index);
        return 0;
    }
    LOG_ERROR("all %u services are in use", block_count);
    return CALL_E_ERR_ERROR;
}

void destroy_service(CallService* service) {
    if (!service || !service->in_use) return;
    LOG_DEBUG("Destroy Service type=0x%x, index=%u", service->kind->number, service->id & 0xFF);
    // Saved because clearing the record loses whom the conference expects. The conference is told
    // last, when the service can't be found any more.
    const ServiceTarget target = *service;
    *service = {};
    if (target.replaces_conferee) logged(stop_expecting_conferee(target.second_call));
}

CallService* find_service(uint32_t service_id) {
    // A low byte from 96 to 255 names no place and is refused below.
    const uint32_t index = service_id & 0xFF;
    if (!service_blocks || index >= block_count) return nullptr;
    CallService& block = (*service_blocks)[index];
    return block.in_use && block.id == service_id ? &block : nullptr;
}

void destroy_all_services() {
    give_up_waiting_batches();
    for (CallService& service : all_services())
        if (service.in_use) expire_service(service);
}

bool service_is_running(CallService** running) {
    if (!running) return false;
    // running is written only when the answer is true.
    for (CallService& service : all_services()) {
        if (!service.in_use) continue;
        if (timers::now() - service.created > longest_way) {
            // Asked only of old services: one that waits for its outcome still blocks others
            // during its first minute; after that it is passed over but stays.
            if (waits_for_outcome(service)) continue;
            // What it waited for never came.
            LOG_WARNING("service %u is given up after a minute", service.kind->number);
            expire_service(service);
            continue;
        }
        // The age was looked at first, so services that block nobody expire here as well.
        if (service.kind->lets_others_start) continue;
        *running = &service;
        return true;
    }
    return false;
}

}  // namespace zan
