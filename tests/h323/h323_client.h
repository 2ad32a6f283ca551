// A client that uses H.323: the same functions as over SIP, with the protocol's number.
#pragma once

#include "support/client.h"
#include "support/h323_gatekeeper.h"
#include "support/h323_module/wire.h"
#include "support/h323_stack.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/notifications.h"

namespace zan::test {

using namespace std::chrono_literals;

// Drives the service's C interface the way an H.323 application does. The feature is switched on,
// the gatekeeper is set, the stack is started, a number is registered, and each outcome is read
// from the events that Client collects. registers() runs these steps in order and stops at the
// first that fails. What a test does over SIP comes from the Client base.
constexpr uint32_t over_h323 = 1;

// Before the service starts.
struct WantsH323 {
    WantsH323() {
        const CALL_S_FEATURE feature{.bEnableAudio = 1,
                                     .bEnableVideo = 1,
                                     .bSupportCloudVideo = 0,
                                     .bEnableBfcp = 1,
                                     .bEnableH323 = 1,
                                     .bEnableCallPolicy = 1,
                                     .bEnableHttpClt = 0,
                                     .bEnableTunl = 0};
        zan_call_set_feature(&feature);
    }
};

// WantsH323 stands first among the bases, so its constructor sets the feature before Client's
// constructor runs. Swapping the two would set it afterwards.
class H323Client : WantsH323, public Client {
public:
    using Client::Client;

    // The result that the client is told.
    uint32_t starts_stack(const std::string& gatekeeper) {
        set_server(CALL_D_CFG_SERVER_H323_PRIMARY, gatekeeper, H323Gatekeeper::port);
        set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
        zan_call_start_H323_stack();
        const auto started = next(CALL_E_EVT_START_H323_STACK_RESULT);
        // Without an event the result is ~0u, so silence is not taken for success, which is 0.
        return started ? started->p1 : ~0u;
    }

    uint32_t asks_to_register(const std::string& number, const std::string& password) {
        const CALL_S_REGISTER_MODE by_name{over_h323, 1};
        return zan_call_register_with_protocol(number.c_str(), number.c_str(), password.c_str(), &by_name);
    }

    // What the gatekeeper says: registered, or the reason.
    Registration gatekeeper_says() {
        // REGISTERING is only a step on the way and is passed over. The first other state is the
        // answer; if the events run out before it, an empty Registration is returned.
        while (const auto event = next(CALL_E_EVT_H323ACCOUNT_INFO)) {
            const auto info = event->as<CALL_S_SIPACCOUNT_INFO>();
            if (info.enRegState != CALL_E_REG_STATE_REGISTERING) return {info.enRegState, info.ulReasonCode};
        }
        return {};
    }

    bool registers(const std::string& gatekeeper, const std::string& number, const std::string& password) {
        return starts_stack(gatekeeper) == 0 && asks_to_register(number, password) == 0 &&
               gatekeeper_says() == Registration{CALL_E_REG_STATE_REGISTERED, 0};
    }

    uint32_t calls(const std::string& number, uint32_t type = CALL_E_CALL_TYPE_AUDIO,
                   uint32_t protocol = over_h323) const {
        uint32_t call = CALL_D_INVALID_ID;
        // A failed check here does not end the test, so the number returned can still be
        // CALL_D_INVALID_ID.
        EXPECT_EQ(zan_call_create_callid_with_protocol(protocol, &type, &call), 0u);
        EXPECT_EQ(zan_call_start_call_advance(call, number.c_str()), 0u);
        return call;
    }
};

}  // namespace zan::test
