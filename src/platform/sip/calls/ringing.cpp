/*
 * Follows a call of ours from the first telephone that rings to the one that answers. Each
 * telephone is told apart by its `to_tag` and has a `Fork` with a dialog copied from the call's,
 * in which reliable ringing is confirmed and descriptions are kept. With the answer one fork's
 * dialog becomes the call's and the others are dropped. `turn_down` acknowledges an answer that
 * isn't wanted and ends it with a BYE; `call_anew` uses it before it sends the INVITE again.
 */
#include "platform/sip/calls/ringing.h"

#include <algorithm>
#include <utility>

#include "common/log.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/forwarding.h"
#include "platform/sip/calls/outgoing.h"
#include "platform/sip/calls/remarks.h"
#include "platform/sip/calls/session_timer.h"
#include "platform/sip/calls/transfer.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// A far end could invent any number of telephones, and say that each is at the address of somebody else, who would get
// what is meant for them.
bool is_heeded(Call& call, const Message& answer) {
    constexpr size_t most = 32;
    // When 32 tags are known, only these are still heard; a 33rd telephone is ignored without any
    // trace.
    if (call.telephones.size() == most) return call.telephones.contains(answer.to_tag);
    call.telephones.insert(answer.to_tag);
    return true;
}

Fork* find_fork(Call& call, const std::string& tag) {
    const auto found =
        std::ranges::find_if(call.forks, [&](const Fork& fork) { return fork.dialog->remote_tag == tag; });
    return found == call.forks.end() ? nullptr : &*found;
}

Fork& fork_of(Call& call, const Message& answer) {
    if (Fork* known = find_fork(call, answer.to_tag)) return *known;
    Fork& fork = call.forks.emplace_back();
    // A copy, so that what one telephone answers leaves the call's dialog and those of the other
    // telephones as they were.
    fork.dialog = std::make_shared<Dialog>(*call.dialog);
    fork.dialog->learn_from_answer(answer);
    return fork;
}

// False: it isn't the turn of this answer, and it will come again.
bool confirm(Call& call, Fork& fork, uint32_t reliable, const Message& answer) {
    constexpr uint32_t most_open = 2;  // who takes none of them may never have rung
    // The first number may be any, since `last_reliable` is still 0. After 7 only 8 is taken: a
    // repeated 7 and an early 9 are both left alone. With two confirmations unanswered even the
    // right number has to wait.
    if ((fork.last_reliable && reliable != fork.last_reliable + 1) || fork.open_confirmations == most_open)
        return false;
    fork.last_reliable = reliable;
    ++fork.open_confirmations;
    // For RSeq 7 in an answer to an INVITE with CSeq 1 this is "7 1 INVITE".
    const std::string confirmed = std::to_string(reliable) + ' ' + std::to_string(answer.cseq) + ' ' + answer.method;
    fork.dialog->send("PRACK", {{"RAck", confirmed}}, {},
                      [weak = call.weak_from_this(), tag = answer.to_tag](const Answer& taken) {
                          // The answer may come after the call has ended or its forks were
                          // cleared, so both are looked up again. A refused PRACK stays counted as
                          // open.
                          const CallPtr call = weak.lock();
                          Fork* const fork = call && taken.accepted() ? find_fork(*call, tag) : nullptr;
                          if (fork && fork->open_confirmations) --fork->open_confirmations;
                      });
    return true;
}

// What this telephone has agreed on with us: an answer to our offer, or what it has changed since.
bool put_in_force(Call& call, const Fork& fork) {
    // Without a change the telephone's description has to fit our offer, and none at all counts as
    // a failure. A change was agreed on in the fork already and replaces the agreement whole.
    if (!fork.change) return fork.description && take_answer(call.media, *fork.description) == done;
    call.media.agreed = *fork.change;
    return true;
}

// Some telephones that insist on encryption take the call all the same, and refuse its sound alone.
bool wants_no_sound(const std::optional<Description>& description) {
    // No description gives false, as nothing was said about sound. A description without any audio
    // line gives true, just like one whose audio port is 0.
    return description && std::ranges::none_of(description->media,
                                               [](const MediaLine& line) { return line.kind == "audio" && line.port; });
}

// Where there is only one line it has to be free first.
void call_anew(Call& call, const Message& answer) {
    constexpr seconds patience{2};
    call.forks.clear();
    // The final answer to the BYE or two seconds of waiting, whichever is first, sends the call
    // again. `invites` is remembered so that a late answer to the BYE does nothing once the count
    // has moved on.
    turn_down(call, answer, [weak = call.weak_from_this(), last = call.invites](const Answer& goodbye) {
        const CallPtr call = weak.lock();
        if (!goodbye.is_final() || !call || call->is_over() || call->invites != last) return;
        call->repeat.stop();
        send_invite(*call);
    });
    call.repeat.start(patience, [&call] { send_invite(call); });
}

uint32_t kind_of_ringing(uint32_t status) {
    if (status == 182) return 1;  // queued
    if (status == 183) return 2;
    // Plain ringing (180) and whatever else isn't listed is 0.
    return status == 181 ? 3 : 0;  // forwarded
}

}  // namespace

void on_ringing(Call& call, const Message& answer) {
    if (!is_heeded(call, answer)) return;
    Fork& fork = fork_of(call, answer);
    // An RSeq counts only together with the demand for 100rel; 0 stands for ringing that needs no
    // confirmation.
    const uint32_t reliable = answer.lists("Require", "100rel") ? number(answer.header("RSeq")) : 0;
    // Left before anything is reported, so ringing that is repeated until it is confirmed reaches
    // the user once.
    if (reliable && !confirm(call, fork, reliable, answer)) return;
    learn_product(call, answer);

    const auto description = description_in(answer);
    RingbackInfo ring;
    ring.ringing_with_sdp = description.has_value();
    ring.ringback_kind = kind_of_ringing(answer.status);
    ring.status_code = answer.status;
    report_to_referrer(call, answer.status, answer.reason, false);
    if (description) {
        fork.description = description;
        // Stays set once a description came reliably, even if later ringing brings another without
        // confirmation.
        fork.was_confirmed |= reliable != 0;
    }
    // The order matters: `put_in_force` changes the call's agreement, so it may run only when
    // channels are to open before the answer.
    const bool hears_far_end = description && settings.opens_channels_early && put_in_force(call, fork);
    if (call.is_over()) return;

    const std::string text = readable(answer.header("Subject"));
    call_control.ringing(call.app(), ring, text.empty() ? nullptr : text.c_str());
    // Whoever hears an event may end the call in it, so the state is asked again before each
    // further step.
    if (!call.is_over()) tell_forwarding(call, answer);
    if (!call.is_over()) tell_busy(call, answer);
    tell_portrait(call, answer);
    if (hears_far_end && !call.is_over()) call_control.may_open_channels(call.app());
}

void on_answered(Call& call, const Message& answer) {
    // A copy and no reference, because `call.forks` is cleared below while the fork's description
    // and change are still needed.
    Fork fork = fork_of(call, answer);
    if (const auto description = description_in(answer)) fork.description = description;  // or it came while it rang
    // Offered keys in the same call, they agree and stay silent: they are called anew.
    if (wants_no_sound(fork.description) && demand_keys(call.media)) return call_anew(call, answer);
    call.dialog = fork.dialog;
    call.dialog->learn_from_answer(answer);
    // Acknowledged before the description is judged: the far end is in the call by now, and even
    // one that doesn't fit is first confirmed and then hung up.
    call.dialog->acknowledge(*call.invite);
    call.answerer = Uri::parse(call.dialog->target).user;
    call.forks.clear();
    call.state = CallState::talking;
    learn_product(call, answer);

    const bool fits = put_in_force(call, fork);
    if (call.is_over()) return;
    call.media.offered.reset();
    if (!fits) {
        LOG_WARNING("the far end answered with nothing that this side can do");
        hang_up(call);
        return report_end(call, 488);
    }
    report_to_referrer(call, 200, "OK", true);
    start_session_timer(call, answer);
    const ConnectionInfo info = connection_info(call, answer);
    call_control.may_open_channels(call.app());
    if (!call.is_over()) call_control.connected(call.app(), info);
    if (!call.is_over()) tell_new_party(call, answer);
    const NameAddress party = NameAddress::parse(answer.header("P-Asserted-Identity"));
    if (call.start.aim == CallAim::pickup && party.uri.valid() && !hides_party(answer) && !call.is_over())
        call_control.picked_up_from(call.app(), party.uri.user.c_str(), party.name.c_str());
    tell_recording(call);
    tell_portrait(call, answer);
}

void turn_down(Call& call, const Message& answer, OnAnswer on_answer) {
    // The far end repeats its answer until the ACK arrives. The known tag shows this, and it gets
    // another ACK but no second BYE; `on_answer` isn't called then.
    for (const DialogPtr& dialog : call.turned_down)
        if (dialog->remote_tag == answer.to_tag) return dialog->acknowledge_again(answer);
    if (!call.invite || !is_heeded(call, answer)) return;
    const DialogPtr& dialog = call.turned_down.emplace_back(std::make_shared<Dialog>(*call.dialog));
    dialog->learn_from_answer(answer);
    // If another INVITE has gone out since, `call.invite` has a different CSeq and its ACK
    // wouldn't belong to this answer, so the ACK is made from the answer instead.
    answer.cseq == call.invite->cseq ? dialog->acknowledge(*call.invite) : dialog->acknowledge_again(answer);
    dialog->send("BYE", {}, {}, std::move(on_answer));
}

}  // namespace zan::sip
