/*
 * Holds back calls that the server offers to this PC while the paired phone may ring for them.
 * leave_to_other_telephone parks such a call in offers; leave_to_phone ties it to the phone's call
 * once that rings. If the phone stays silent for three seconds, or goes away, the parked call is
 * delivered here after all; if the user refuses it on the phone, its connection here is ended.
 */
#include "linkage/ringing_on_both.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "common/during_run.h"
#include "common/text.h"
#include "config/pairings.h"
#include "linkage/phone_calls.h"
#include "linkage/stage_tables.h"
#include "linkage/voice.h"

namespace zan::linkage {

namespace {

constexpr std::chrono::seconds phone_first{3};

struct Offer {
    ConnectionInfo caller;
    uint32_t call = 0;  // the phone's; 0: it hasn't rung yet
};
// An offer stays here after the phone rings, too, so that a refusal there can still end the
// connection here.
DuringRun<std::vector<Offer>> offers;

// Unless the caller has given up meanwhile.
void take_here(ConnectionInfo caller) {
    // Without this mark leave_to_other_telephone would park the same call again.
    caller.redelivered = true;
    if (sip::connection_exists(caller.connection)) logged(on_incoming_call(caller));
}

// Nobody needs to care for this offer any more, or not before the phone had time to ring.
bool is_left_to_phone(const ConnectionInfo& caller) {
    // A call that brings the voice from the phone must be taken here, so it isn't parked.
    const bool concerns_phone = caller.protocol == Protocol::sip && caller.account == 0;
    if (!concerns_phone || !config::is_paired_with_phone() || is_voice_awaited(caller)) return false;
    const std::string_view number = text_of(caller.number);
    // The phone may have said that it rings before the server's offer came here.
    const Call* ringing = first_call([=](const Call& call) {
        return is_phones(call) && call.state == CallState::incoming && call.remote.number == number;
    });
    offers->push_back({caller, ringing ? ringing->id : 0});
    // The timer keeps only the connection and looks for the offer again, because the list may have
    // changed meanwhile.
    call_thread::after(phone_first, [connection = caller.connection] {
        const auto offer =
            std::ranges::find(*offers, connection, [](const Offer& one) { return one.caller.connection; });
        if (offer == offers->end() || offer->call != 0) return;
        // Copied first, since erasing destroys the offer.
        const ConnectionInfo unanswered = offer->caller;
        offers->erase(offer);
        take_here(unanswered);
    });
    return true;
}

}  // namespace

// An empty result means that the call is to be taken here; any other ends its way here. A
// telephone that has given the voice away refuses with 480, so that the other one gets the call.
std::optional<Result> leave_to_other_telephone(ConnectionInfo& caller) {
    constexpr uint32_t not_here = 480;
    if (caller.redelivered) return {};
    if (is_left_to_phone(caller)) return 0;
    if (has_given_voice_away(caller))
        return logged(signalling::end_connection(caller.connection, caller.protocol, not_here));
    return {};
}

void leave_to_phone(const Call& ringing) {
    for (Offer& offer : *offers)
        if (offer.call == 0 && text_of(offer.caller.number) == ringing.remote.number) offer.call = ringing.id;
}

// Ends the connections here that belong to the refused call with 486; one that is gone already is
// only struck off the list.
void stop_offering_here(uint32_t ringing_call) {
    std::erase_if(*offers, [=](const Offer& offer) {
        if (offer.call != ringing_call) return false;
        constexpr uint32_t busy = 486;
        if (sip::connection_exists(offer.caller.connection))
            logged(signalling::end_connection(offer.caller.connection, offer.caller.protocol, busy));
        return true;
    });
}

void offer_rest_here() {
    // The list is emptied before the calls are delivered, so timers that are still running find
    // nothing, and a change to offers doesn't disturb the loop.
    for (const Offer& offer : std::exchange(*offers, {})) take_here(offer.caller);
}

}  // namespace zan::linkage
