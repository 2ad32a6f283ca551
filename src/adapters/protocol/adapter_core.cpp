// Starts and stops the signalling stacks.

#include <array>

#include "adapters/protocol/by_protocol.h"
#include "adapters/protocol/callback_table.h"
#include "adapters/protocol/protocol_adapter.h"
#include "adapters/protocol/sip_events.h"
#include "common/log.h"

namespace zan {

uint32_t PA_RegCallbacks(const PaCallbackTable* table) {
    if (const uint32_t result = PaRegCallbacks(table); result != 0) {
        LOG_ERROR("PaRegCallbacks fail: %u", result);
        return refused;
    }
    if (const uint32_t result = SIP_RegSipCallFnS(&sip_events()); result != 0) {
        LOG_ERROR("PaSipRegCallbacks fail: %u", result);
        return refused;
    }
    return 0;
}

uint32_t PA_Init(const PA_S_CONFIG* config) {
    const uint32_t result = config ? SIP_Init(config) : refused;
    if (result != 0) {
        LOG_ERROR("sip init fail: %#x", result);
        return refused;
    }
    return 0;
}

uint32_t PA_DeInit() { return SIP_DeInit(); }

bool PA_WaitsForAnswers() { return SIP_WaitsForAnswers(); }

uint32_t PA_ReConfigSipCfg(const PA_S_CONFIG* config) { return config ? SIP_ReConfigSipCfg(config) : refused; }

}  // namespace zan
