// Starts and stops the SIP stack.

#include <algorithm>

#include "common/text.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/server_news.h"
#include "platform/sip/calls/way_to_help.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/messages/publication.h"
#include "platform/sip/messages/subscription.h"
#include "platform/sip/registrations/deregistration.h"
#include "platform/sip/registrations/local_address.h"
#include "platform/sip/registrations/registration.h"
#include "platform/sip/stack/requests.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/settings.h"
#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

bool running = false;
// Kept so that stop can cancel the callback that start has set.
timers::Id after_sleep = 0;

// Shared by start and restart, so it may run while lines are registered. It copies the records;
// learning senders and listening anew is left to the caller.
void take_over(const SipStartSettings& config) {
    settings.session_timer = config.session_timer;
    set_repetition(config.repetition);
    settings.dscp = config.dscp;
    // One user without a certificate of his own doesn't take away another one's.
    if (config.tls_root_certificate[0]) settings.tls.root_certificate = text_of(config.tls_root_certificate);
    settings.opens_channels_early = config.opens_channels_early;
    for (uint32_t id = 0; id < sip_line_count; ++id) {
        Line& line = lines[id];
        line.id = id;
        line.account = config.accounts[id];
        line.signalling = config.abilities[id];
        line.manner = config.manners[id];
        line.service = config.server_choices[id];
    }
    // Taken from the first line, and just while none is set: one that came through set_user_agent
    // survives a restart.
    if (settings.user_agent.empty()) settings.user_agent = text_of(config.abilities[0].user_agent);
    settings.local_address = config.local_address;
}

}  // namespace

bool is_running() { return running; }

Result start(const SipStartSettings* config) {
    if (!config) return no_record;
    if (running || !engine::start()) return not_running;
    listen_for_requests();
    server_news = {leave_silent_server, leave_server, return_to_server};
    // Needed before listen_again: if that fails, stop has to get past its own test of running to
    // take down the engine and the timer.
    running = true;
    // Connections may be gone, and servers and translators of addresses may have forgotten us.
    after_sleep = timers::after_sleep([] { call_thread::post(register_again); });
    take_over(*config);
    // Without a network yet there is no address to listen on; it comes with set_local_address.
    if (const uint32_t error = listen_again()) {
        // The caller gets the error of listening, while the result of stop goes to the log.
        logged(stop());
        return error;
    }
    return done;
}

Result stop() {
    if (!running) return not_running;
    // Set first, so that whatever asks is_running during the clearing already sees a stopped
    // stack.
    running = false;
    // Cancelled before the lines are cleared, so that a later wake from sleep doesn't post
    // register_again.
    timers::cancel(after_sleep);
    for (Line& line : lines) forget_registration(line);
    forget_farewells();
    forget_subscriptions();
    forget_publications();
    forget_all_calls();
    forget_calls_for_help();
    // Comes after registrations, subscriptions and calls are forgotten, so the engine is still
    // there while they are taken down.
    engine::stop();
    for (Line& line : lines) line.known_senders.clear();
    listening = {};
    settings = {};
    return done;
}

// Takes new settings without stopping the engine or calling any of the forget functions. The
// callbacks and the timer from start stay in place.
Result restart(const SipStartSettings* config) {
    if (!config) return no_record;
    if (!running) return not_running;
    take_over(*config);
    // Lines without a registration dialog are passed over; the others learn their senders from the
    // accounts just taken over.
    for (Line& line : lines)
        if (line.registration.dialog) learn_known_senders(line);
    return listen_again();
}

// True while an answer or a farewell is awaited or some call still owes its BYE. A stopped stack
// waits for nothing, and its calls aren't looked at.
bool waits_for_others() {
    const auto owes_bye = [](const CallPtr& call) { return call->owes_bye; };
    return running && (waits_for_answers() || waits_for_farewells() || std::ranges::any_of(all_calls(), owes_bye));
}

}  // namespace zan::sip
