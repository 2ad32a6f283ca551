#include "linkage/partner.h"

#include <array>
#include <deque>

#include "common/during_run.h"
#include "config/config_readers.h"
#include "linkage/pairing.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/sip_api.h"

namespace zan::linkage {

namespace {

constexpr std::chrono::seconds patience{8};

struct Errand {
    PartnerMessage message;
    OnAnswer on_answer;
};

struct Partner {
    std::string telephone;
    std::deque<Errand> errands;  // the first one is on its way
    uint32_t turn = 0;           // an answer to an earlier one comes too late
    call_thread::TimerId no_answer = 0;
};

DuringRun<std::array<Partner, account_count>> partners;

void send_first(uint32_t account);

void on_answer(uint32_t account, uint32_t turn, PartnerAnswer answer, const std::string& telephone) {
    Partner& partner = (*partners)[account];
    if (partner.turn != turn) return;
    ++partner.turn;
    call_thread::stop(partner.no_answer);
    const Errand errand = std::move(partner.errands.front());
    partner.errands.pop_front();
    // Whoever hears the answer may have more to say.
    const uint32_t next_turn = partner.turn;
    if (errand.on_answer) errand.on_answer(answer, telephone);
    if (answer == PartnerAnswer::nobody || answer == PartnerAnswer::not_paired) on_partner_gone(account);
    if (partner.turn == next_turn && !partner.errands.empty()) send_first(account);
}

void send_first(uint32_t account) {
    Partner& partner = (*partners)[account];
    const uint32_t turn = ++partner.turn;
    const auto answered = [account, turn](PartnerAnswer answer, const std::string& telephone) {
        on_answer(account, turn, answer, telephone);
    };
    const bool is_sent = logged(sip::tell_partner(account, partner.errands.front().message, answered)) == 0;
    partner.no_answer = call_thread::after(is_sent ? call_thread::milliseconds(patience) : call_thread::milliseconds(0),
                                           [answered] { answered(PartnerAnswer::nobody, ""); });
}

}  // namespace

void tell_partner(uint32_t account, PartnerMessage message, OnAnswer on_answer) {
    if (account >= account_count) return;
    Partner& partner = (*partners)[account];
    message.to = partner.telephone;
    partner.errands.push_back({std::move(message), std::move(on_answer)});
    if (partner.errands.size() == 1) send_first(account);
}

void choose_partner(uint32_t account, const std::string& telephone) { (*partners)[account].telephone = telephone; }

bool is_partner(uint32_t account, const std::string& telephone) {
    return !telephone.empty() && (*partners)[account].telephone == telephone;
}

void forget_partner(uint32_t account) {
    Partner& partner = (*partners)[account];
    if (partner.errands.size() > 1) partner.errands.erase(partner.errands.begin() + 1, partner.errands.end());
    partner.telephone.clear();
}

void say_goodbye(uint32_t account, OnAnswer on_answer) {
    const std::string telephone = (*partners)[account].telephone;
    forget_partner(account);
    choose_partner(account, telephone);
    tell_partner(account, {.word = PartnerWord::end_pairing}, std::move(on_answer));
    choose_partner(account, "");
}

}  // namespace zan::linkage
