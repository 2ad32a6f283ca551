/*
 * Keeps the list of colleagues' telephones that are shown as ringing and tells the client when one
 * starts or stops. on_group_ring adds an entry or removes all those of a telephone; an entry
 * nobody removes expires by its own timer.
 */
#include "calls/pickup_and_park/ring_tips.h"

#include <algorithm>
#include <string>
#include <vector>

#include "common/during_run.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/telephone_services.h"
#include "platform/call_thread/call_thread.h"

namespace zan {

namespace {

enum Indication : uint32_t { stopped = 0, rings = 1 };

constexpr std::chrono::seconds shown_for{60};
constexpr size_t most_tips = 24;

struct Tip {
    uint32_t id;
    uint32_t account;
    std::string caller, ringing;
    call_thread::TimerId timer;
};
DuringRun<std::vector<Tip>> tips;
// Each entry gets a fresh id, so a timer finds its own entry or none, even if the same caller
// rings again.
uint32_t last_id = 0;

// The number is held by reference and must outlive the returned test.
auto for_telephone(uint32_t account, const std::string& ringing) {
    return [account, &ringing](const Tip& tip) { return tip.account == account && tip.ringing == ringing; };
}

void tell_ring(uint32_t account, const char* caller, const char* ringing, uint32_t indication) {
    CALL_S_GROUP_RING ring{};
    copy_text(ring.caller, caller);
    copy_text(ring.ring, ringing);
    tell(events::group_ring, indication, account, ring);
}

// Several calls may ring at one telephone: only the last one takes it from the screen.
void expire(uint32_t id) {
    const auto place = std::ranges::find(*tips, id, &Tip::id);
    if (place == tips->end()) return;
    // A copy, since the entry is erased before its texts are used.
    const Tip tip = *place;
    tips->erase(place);
    if (std::ranges::none_of(*tips, for_telephone(tip.account, tip.ringing)))
        tell_ring(tip.account, tip.caller.c_str(), tip.ringing.c_str(), stopped);
}

void show(uint32_t account, const char* caller, const char* ringing) {
    // With 24 entries shown, a further one is dropped and the client isn't told.
    if (tips->size() == most_tips) {
        LOG_ERROR("%zu ringing telephones are shown already", tips->size());
        return;
    }
    const uint32_t id = ++last_id;
    tips->push_back({id, account, caller, ringing, call_thread::after(shown_for, [id] { expire(id); })});
    tell_ring(account, caller, ringing, rings);
}

void take_down(uint32_t account, const char* caller, const std::string& ringing, uint32_t indication) {
    const auto belongs = for_telephone(account, ringing);
    for (const Tip& tip : *tips)
        if (belongs(tip)) call_thread::cancel(tip.timer);
    // Two callers at one telephone go together with a single event; if nothing was shown, none is
    // sent.
    if (std::erase_if(*tips, belongs)) tell_ring(account, caller, ringing.c_str(), indication);
}

}  // namespace

void forget_group_rings(uint32_t account) {
    // Goes through a copy because take_down erases from the list itself.
    for (const Tip& tip : std::vector(*tips))
        if (tip.account == account) take_down(account, tip.caller.c_str(), tip.ringing, stopped);
}

void on_group_ring(uint32_t account, const char* caller, const char* ringing, uint32_t type) {
    const SipAccountSettings* settings = config::sip_account(account);
    if (!caller || !ringing || !settings) return;
    // Calls from the account's own number are not shown.
    if (text_of(settings->account.auth.number) == caller) return;
    if (type == rings)
        show(account, caller, ringing);
    else
        take_down(account, caller, ringing, type);
}

}  // namespace zan
