/*
 * Carries words to the paired telephone and brings back the answers. tell_partner queues errands
 * per account and sends the next when the one before is answered; urgent questions, the pairing
 * check and goodbyes go straight to deliver, past the queue. A telephone that is silent to an
 * errand, or denies the pairing, is reported to on_partner_gone. The turn number separates the
 * errand now on its way from answers to dropped ones.
 */
#include "linkage/partner.h"

#include <array>
#include <deque>
#include <memory>
#include <utility>

#include "common/during_run.h"
#include "linkage/pairing.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/sip_api.h"

namespace zan::linkage {

namespace {

using call_thread::milliseconds;

constexpr milliseconds patience{8000}, at_once{700}, way_back_to_network{30000};

struct Errand {
    PartnerMessage message;
    OnAnswer on_answer;
};

struct Partner {
    std::string telephone;
    std::deque<Errand> errands;  // the first one is on its way
    uint32_t turn = 0;           // what comes of an earlier one concerns nobody
};

DuringRun<std::array<Partner, account_count>> partners;

// An answer there always is, once: that nobody gives one, if need be.
void deliver(uint32_t account, const PartnerMessage& message, milliseconds limit, OnAnswer on_answer) {
    struct Delivery {
        OnAnswer on_answer;
        call_thread::TimerId no_answer = 0;
    };
    const auto delivery = std::make_shared<Delivery>(std::move(on_answer));
    // The real answer and the timer share this. Whichever comes first takes on_answer out, so the
    // other finds it empty and does nothing.
    const auto answered = [delivery](PartnerAnswer answer, const std::string& telephone) {
        call_thread::stop(delivery->no_answer);
        if (const OnAnswer hear = std::exchange(delivery->on_answer, nullptr)) hear(answer, telephone);
    };
    const bool is_sent = logged(sip::tell_partner(account, message, answered)) == 0;
    // If sending fails the wait is 0 ms, so the caller hears nobody from the timer and not from
    // within this call.
    delivery->no_answer =
        call_thread::after(is_sent ? limit : milliseconds(0), [answered] { answered(PartnerAnswer::nobody, ""); });
}

void send_first(uint32_t account);

void on_answer(uint32_t account, PartnerAnswer answer, const std::string& telephone) {
    Partner& partner = (*partners)[account];
    const Errand errand = std::move(partner.errands.front());
    partner.errands.pop_front();
    // Whoever hears the answer may have more to say, or end the pairing.
    const uint32_t turn = partner.turn;
    // If the queue is empty by now and this handler calls tell_partner, the new errand is sent
    // there and the turn rises, say from 2 to 3. The comparison with the saved 2 below then keeps
    // it from being sent twice.
    if (errand.on_answer) errand.on_answer(answer, telephone);
    const bool is_gone = answer == PartnerAnswer::nobody || answer == PartnerAnswer::not_paired;
    // An errand to an earlier name, or a pair request without one, can't end the present pairing.
    if (is_gone && is_partner(account, errand.message.to)) on_partner_gone(account);
    if (partner.turn == turn && !partner.errands.empty()) send_first(account);
}

void send_first(uint32_t account) {
    Partner& partner = (*partners)[account];
    deliver(account, partner.errands.front().message, patience,
            [account, turn = ++partner.turn](PartnerAnswer answer, const std::string& telephone) {
                if ((*partners)[account].turn == turn) on_answer(account, answer, telephone);
            });
}

}  // namespace

void tell_partner(uint32_t account, PartnerMessage message, OnAnswer on_answer) {
    if (account >= account_count) return;
    Partner& partner = (*partners)[account];
    // The name is fixed when the errand is queued; a later choose_partner doesn't redirect it.
    message.to = partner.telephone;
    partner.errands.push_back({std::move(message), std::move(on_answer)});
    if (partner.errands.size() == 1) send_first(account);
}

void ask_partner_at_once(uint32_t account, PartnerMessage message, OnAnswer on_answer) {
    message.to = (*partners)[account].telephone;
    deliver(account, message, at_once, std::move(on_answer));
}

void ask_whether_paired(uint32_t account) {
    const std::string telephone = (*partners)[account].telephone;
    deliver(account, {.word = PartnerWord::are_you_there, .to = telephone}, way_back_to_network,
            [=](PartnerAnswer answer, const std::string&) {
                if (answer == PartnerAnswer::not_paired && is_partner(account, telephone)) on_partner_gone(account);
            });
}

void choose_partner(uint32_t account, const std::string& telephone) { (*partners)[account].telephone = telephone; }

bool is_partner(uint32_t account, const std::string& telephone) {
    return !telephone.empty() && (*partners)[account].telephone == telephone;
}

void forget_partner(uint32_t account) {
    Partner& partner = (*partners)[account];
    partner.telephone.clear();
    partner.errands.clear();
    // Without this, an answer still under way would reach on_answer, which takes the front of a
    // queue that is empty now.
    ++partner.turn;
}

void say_goodbye(uint32_t account, OnAnswer on_answer) {
    // The name is copied before it is forgotten. The goodbye passes the queue, so its answer still
    // counts although the turn has risen.
    const std::string telephone = (*partners)[account].telephone;
    forget_partner(account);
    deliver(account, {.word = PartnerWord::end_pairing, .to = telephone}, patience, std::move(on_answer));
}

}  // namespace zan::linkage
