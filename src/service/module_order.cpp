/*
 * Starts the parts of the service from one table and stops them from the same table backwards.
 * start_modules() counts each part that came up, and stop_modules() counts down from that number,
 * so a start that broke off can be followed by a stop with the same record. The place of a row
 * therefore decides both when its part starts and when it stops.
 */
#include "service/module_order.h"

#include <memory>

#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "calls/call_table.h"
#include "calls/media/engine.h"
#include "calls/media/who_hears_whom.h"
#include "calls/outgoing/special_calls.h"
#include "calls/steps/operations.h"
#include "common/log.h"
#include "conferences/other_telephone.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "linkage/linked_conference.h"
#include "platform/call_thread/call_thread.h"
#include "platform/h323/h323_api.h"
#include "platform/sip/sip_api.h"
#include "platform/timers/timers.h"
#include "portal/portal.h"
#include "service/callback_registration.h"
#include "service/service_life.h"
#include "service/stage_order.h"

namespace zan {

namespace {

timers::Id after_sleep = 0;

Result start_stacks() {
    const auto config = std::make_unique<SipStartSettings>();
    if (const uint32_t result = get_sip_start_settings(config.get(), 0); result != 0) return result;
    // The listeners are set before the stack starts, so that its first reports already find them.
    listen_to_signalling();
    listen_to_accounts();
    if (const Result failed = sip::start(config.get())) return failed;
    // Without its library the service goes on with SIP alone.
    if (features().bEnableH323) logged(h323::start());
    // Gatekeepers may have forgotten us. The SIP stack looks after its servers by itself.
    after_sleep = timers::after_sleep([] { call_thread::post([] { register_h323_again(false); }); });
    return 0;
}

void stop_stacks() {
    // Cancelled first, so that no new registering is posted for an H.323 stack that is stopping.
    timers::cancel(after_sleep);
    h323::stop();
    logged(sip::stop());
}

Result start_media_settings() {
    // A failure here is only logged; this part never keeps the service from starting.
    logged(config::take_over_media_abilities(main_account));
    hand_over_media_settings(0);
    return 0;
}

Result start_calls() {
    put_stages_in_order();
    conferences::other_telephone = linkage::paired_telephone;
    call_thread::conclude_with([] {
        keep_others_waiting();
        follow_calls();
    });
    return start_call_table();
}

void stop_calls() {
    // Taken back before the call table stops, so that the closure from start_calls() is no longer
    // set when the table goes.
    call_thread::conclude_with(nullptr);
    stop_call_table();
}

struct Module {
    const char* name;
    Result (*start)();
    void (*stop)();  // may be null
};

constexpr Module modules[] = {
    {"media engine", [] { return start_media(features().bEnableVideo); }, [] { logged(stop_media()); }},
    {"configuration", start_settings, stop_settings},
    {"portal", portal::start, portal::stop},
    {"call services", start_operations, stop_operations},
    {"basic calls", start_calls, stop_calls},
    {"signalling stacks", start_stacks, stop_stacks},
    {"media settings", start_media_settings, nullptr},
};

}  // namespace

Result start_modules(StartedModules& started) {
    for (const Module& module : modules) {
        // A part that fails isn't counted. If the fifth row fails, count is 4, and stop_modules()
        // stops rows 4 to 1.
        if (const uint32_t result = module.start(); result != 0) {
            LOG_ERROR("Init %s failed:0x%x!", module.name, result);
            return result;
        }
        LOG_DEBUG("%s init ok!", module.name);
        ++started.count;
    }
    return 0;
}

void stop_modules(StartedModules& started) {
    // The count ends at zero, so a second call stops nothing. A part with a null stop is still
    // counted down.
    for (; started.count > 0; --started.count)
        if (const Module& module = modules[started.count - 1]; module.stop) module.stop();
}

}  // namespace zan
