// Starts and stops the SIP stack.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/local_address.h"
#include "platform/sip/messages/requests.h"
#include "platform/sip/messages/subscription.h"
#include "platform/sip/registration.h"
#include "platform/sip/sender_check.h"
#include "platform/sip/settings.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/exchange.h"

namespace zan::sip {

namespace {

bool running = false;

// Overwrites the configured part of the settings and of each line, at the start and again in
// SIP_ReConfigSipCfg. What a line has learnt while running, such as its server, isn't touched.
void take_over(const SIP_S_CONFIG& config) {
    settings.stack = config.SipStackCfg;
    settings.tls.root_certificate = text_of(config.SipStackCfg.acTLSRootCertPath);
    settings.opens_channels_early = config.bIsPreOpenChan != 0;
    settings.tells_location = config.bIsTakeLBS != 0;
    settings.location = std::string(text_of(config.acChassisID)) + ':' + std::string(text_of(config.acPortID));
    for (uint32_t id = 0; id < sip_line_count; ++id) {
        Line& line = lines[id];
        line.id = id;
        line.account = config.astAccount[id];
        line.signalling = config.astSgnInfo[id];
        line.manner = config.astSgnMnr[id];
        line.service = config.astSrvMnr[id];
    }
    if (settings.user_agent.empty()) settings.user_agent = text_of(config.astSgnInfo[0].aszUserAgent);
    settings.local_address = config.stLocalAddr;
}

}  // namespace

bool is_running() { return running; }

}  // namespace zan::sip

namespace zan {

using namespace sip;

uint32_t SIP_Init(const SIP_S_CONFIG* config) {
    if (!config) return no_record;
    // With a running stack the test ends at its first half, so the engine isn't started twice.
    if (running || !engine::start()) return not_running;
    listen_for_requests();
    // Must be set before listen_again can fail: SIP_DeInit returns at once while it is false, and
    // the engine would stay up.
    running = true;
    take_over(*config);
    // Without a network yet there is no address to listen on; it comes with SIP_SetLocalAddr.
    if (const uint32_t error = listen_again()) {
        SIP_DeInit();
        return error;
    }
    return done;
}

uint32_t SIP_DeInit() {
    if (!running) return not_running;
    running = false;
    for (Line& line : lines) forget_registration(line);
    forget_subscriptions();
    forget_all_calls();
    engine::stop();
    // Clears what was learnt about the servers. Account, signalling, manner and service stay in
    // the line until take_over replaces them.
    for (Line& line : lines) {
        line.known_senders.clear();
        line.server = {};
        line.service_route.clear();
    }
    listening = {};
    settings = {};
    return done;
}

uint32_t SIP_ReConfigSipCfg(const SIP_S_CONFIG* config) {
    if (!config) return no_record;
    if (!running) return not_running;
    take_over(*config);
    // The accounts may have changed under a living registration, so its known senders are learnt
    // anew.
    for (Line& line : lines)
        if (line.registration.dialog) learn_known_senders(line);
    return listen_again();
}

bool SIP_WaitsForAnswers() {
    const auto owes_bye = [](const CallPtr& call) { return call->owes_bye; };
    return running && (waits_for_answers() || std::ranges::any_of(all_calls(), owes_bye));
}

// Ends the work of one line. The engine and the other lines go on, and running stays true.
uint32_t SIP_Shutdown(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    forget_registration(lines[account]);
    forget_subscriptions(&lines[account]);
    close_connections_of(lines[account]);
    return done;
}

}  // namespace zan
