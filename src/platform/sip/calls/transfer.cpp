#include "platform/sip/calls/transfer.h"

#include <algorithm>
#include <utility>

#include "common/log.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/sending_on.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// The URI that makes the far end take the place of one of our calls.
std::string replacing_uri(const Call& replaced, const std::string& target) {
    const Dialog& dialog = *replaced.dialog;
    const std::string replaces = dialog.call_id + ";to-tag=" + dialog.remote_tag + ";from-tag=" + dialog.local_tag;
    return target.substr(0, target.find('?')) + "?Replaces=" + escaped(replaces, "-_.!~*'()");
}

// The number by which the far end is known, so that the call goes through the server.
std::string known_uri(const Call& call) {
    return call.line->server ? NameAddress::parse(call.dialog->remote).uri_text : call.dialog->target;
}

uint32_t status_in(const Message& notify) {
    std::string_view line = notify.body.text;  // SIP/2.0 200 OK
    const size_t space = line.find(' ');
    return space == line.npos ? 0 : number(line.substr(space + 1, 3));
}

void notify(Call& call, const std::string& status_line, bool is_final) {
    call.dialog->send(
        "NOTIFY",
        {{"Event", "refer"}, {"Subscription-State", is_final ? "terminated;reason=noresource" : "active;expires=60"}},
        {"message/sipfrag;version=2.0", "SIP/2.0 " + status_line + "\r\n"});
}

void tell_transfer_result(Call& call, uint32_t result) {
    call.transfer.under_way = false;
    call.transfer.again.stop();
    call.transfer.news.stop();
    call_control.transfer_result(call.app(), result);
}

void end_transfer(Call& call, uint32_t result) {
    const bool has_left = call.transfer.last_word.runs();
    tell_transfer_result(call, result);
    if (has_left) report_end(call, 0);
}

// Some never say how it went: the user must be able to take the call back.
void wait_for_news(Call& call) {
    constexpr seconds longest_ringing{180};
    call.transfer.news.start(longest_ringing, [&call] { end_transfer(call, 408); });
}

// Some read no address in brackets there. It needs them only where it holds what else would belong to the header.
std::string as_header(const std::string& uri) { return uri.find_first_of(",;?") == uri.npos ? uri : '<' + uri + '>'; }

void send_refer(Call& call, const std::string& target, uint32_t more_tries = 10) {
    call.transfer.refer = call.dialog->send(
        "REFER", {{"Refer-To", as_header(target)}, {"Referred-By", '<' + call.line->uri() + '>'}}, {},
        [weak = call.weak_from_this(), target, more_tries](const Answer& answer) {
            const CallPtr call = weak.lock();
            if (!call || call->is_over() || !call->transfer.under_way || !answer.is_final()) return;
            if (answer.accepted()) {
                call->transfer.was_accepted = true;
                wait_for_news(*call);
                call_control.transfer_accepted(call->app());
                return;
            }
            constexpr uint32_t pending = 491;
            if (answer.status != pending || more_tries == 0) return end_transfer(*call, answer.status);
            // The far end is still busy with the hold before it, or thinks about pictures that nobody needs any more.
            if (call->own_change && call->wanted_change == CallChange::add_video) call->own_change->cancel();
            constexpr milliseconds pause{500};
            call->transfer.again.start(
                pause, [call = call.get(), target, more_tries] { send_refer(*call, target, more_tries - 1); });
        });
}

// The calls for a colleague may go on to somebody else, whose telephone alone knows the one that was answered there.
bool refers_to_answerer(Call& call) {
    const CallPtr replaced = find_call(call.transfer.replaced);
    const bool can_ask = replaced && replaced->line->server && !call.transfer.last_word.runs();
    if (!can_ask || std::exchange(call.transfer.names_answerer, true)) return false;
    const std::string& number = replaced->answerer;
    if (number.empty() || number == Uri::parse(known_uri(*replaced)).user) return false;
    call.transfer.refer->abandon();
    send_refer(call, replacing_uri(*replaced, uri_of_number(*replaced->line, number)));
    return true;
}

// Whom we have called ourselves, and give up for this, is busy for the far end as long as he rings.
void send_refer_when_free(Call& call, const std::string& target, uint32_t more_looks = 40) {
    constexpr milliseconds pause{50};
    const bool rings = std::ranges::any_of(
        all_calls(), [&](const CallPtr& other) { return other->may_ring && other->called == target; });
    if (!rings || more_looks == 0) return send_refer(call, target);
    call.transfer.again.start(pause,
                              [&call, target, more_looks] { send_refer_when_free(call, target, more_looks - 1); });
}

}  // namespace

void returns_from_transfer(Call& call) {
    constexpr seconds patience{10};
    if (call.transfer.news.runs()) call.transfer.news.start(patience, [&call] { end_transfer(call, 487); });
}

// A server between two networks has an address in each: the far end names the one that it knows, and we may not reach.
static bool names_its_server(const Message& refer, const Uri& target) {
    return same(target.host, NameAddress::parse(refer.header("Referred-By")).uri.host);
}

void on_refer(Call& call, uint64_t id, const MessagePtr& message) {
    const NameAddress to = NameAddress::parse(message->header("Refer-To"));
    if (!to.uri.valid()) return answer_request(id, 400, "Bad Refer-To");
    TransferInfo info;
    Uri target = to.uri;
    target.headers.clear();
    // A part of it would be somebody else's address.
    if (target.text().size() >= sizeof info.destination.number) return answer_request(id, 400, "Refer-To Too Long");

    const std::string replaces = printable(to.uri.header("Replaces"));
    const SendingOn wish = sending_on(call, target.text());
    const bool is_too_much = wish == SendingOn::into_a_call && replaces.empty();
    if (is_too_much)
        LOG_WARNING("the far end of call %u has no account at the server, and can't transfer it there", call.id);
    if (is_too_much || wish == SendingOn::refused) return answer_request(id, 603, "Decline");
    if (call.state != CallState::talking || call.transfer.asked) return answer_request(id, 491, "Request Pending");

    call.transfer.asked = id;
    call.transfer.replaces = replaces;
    const bool is_at_server = wish == SendingOn::allowed && names_its_server(*message, target);
    call.transfer.by_server =
        (!replaces.empty() || is_at_server) && (wish == SendingOn::into_a_call || call.dialog->is_through_server());
    // The server takes it for the user's own call: else somebody outside could have him call anybody. Who may do that
    // is also brought to a telephone that doesn't know of it: there the call rings anew.
    call.transfer.only_replaces = call.transfer.by_server && wish != SendingOn::allowed;
    call.transfer.target = target.text();
    call.transfer.reports_wanted = !same(message->header("Refer-Sub"), "false");

    info.type = replaces.empty() ? TransferType::blind : TransferType::attended;
    info.destination.aim = replaces.empty() ? CallAim::blind_transfer : CallAim::attended_transfer;
    copy_text(info.destination.number, call.transfer.target);
    copy_text(info.party, to.uri.user.empty() ? to.uri.host : to.uri.user);
    const uint32_t result = call_control.transfer_request(call.app(), info);
    if (result != 0 && call.transfer.asked == id) {
        call.transfer.asked = 0;
        answer_request(id, 603, "Decline");
    }
}

void on_refer_progress(Call& call, const Message& message) {
    const uint32_t status = status_in(message);
    const bool ended = message.ends_subscription();
    const uint32_t refer = number(parameter(message.header("Event"), "id"));
    const bool was_asked = call.transfer.under_way && call.transfer.refer;
    if (!was_asked || (refer && refer < call.transfer.refer->cseq)) return;
    if (status < 200 && !ended) return wait_for_news(call);
    constexpr uint32_t knows_no_such_call = 481;
    if (status == knows_no_such_call && refers_to_answerer(call)) return;
    end_transfer(call, status >= 200 && status < 300 ? 0 : status >= 300 ? status : 487);
}

// When both have left, they have found each other.

void target_leaves(const Call& call) {
    for (const CallPtr& other : std::vector(all_calls())) {
        if (!other->transfer.under_way || other->transfer.replaced != call.id) continue;
        other->transfer.target_has_left = true;
        if (other->transfer.last_word.runs()) end_transfer(*other, 0);
    }
}

bool leaves_in_transfer(Call& call) {
    constexpr seconds patience{2};
    if (!call.transfer.under_way) return false;
    if (call.transfer.target_has_left) {
        end_transfer(call, 0);
        return false;
    }
    call.transfer.last_word.start(patience, [&call] { report_end(call, 0); });
    return true;
}

void end_untold_transfer(Call& call) {
    // Some hang up first and call then, so nobody hears whether the new one answers.
    const bool goes_on_without_us = call.transfer.was_accepted && !call.transfer.replaced;
    if (call.transfer.under_way && !goes_on_without_us) tell_transfer_result(call, 487);
}

void follow_referral(Call& call, const std::string& dialled) {
    for (const CallPtr& referrer : all_calls()) {
        if (referrer->line != call.line || referrer->transfer.target != dialled) continue;
        call.referred_by = referrer->id;
        call.transfer.replaces = referrer->transfer.replaces;
        call.transfer.by_server = referrer->transfer.by_server;
        call.transfer.only_replaces = referrer->transfer.only_replaces;
        referrer->transfer.target.clear();
        return;
    }
}

void report_to_referrer(Call& call, uint32_t status, std::string_view reason, bool is_final) {
    const CallPtr referrer = find_call(call.referred_by);
    if (is_final) call.referred_by = 0;
    if (!referrer || !referrer->transfer.reports_wanted) return;
    notify(*referrer, std::to_string(status) + ' ' + std::string(reason), is_final);
    if (is_final) referrer->transfer.reports_wanted = false;
}

void report_end_to_referrer(Call& call, uint32_t status) {
    constexpr uint32_t given_up = 487;
    report_to_referrer(call, status ? status : given_up, "Ended", true);
}

Result transfer_connection(uint32_t connection, const TransferInfo* transfer) {
    const CallPtr call = find_call(connection);
    if (!transfer) return no_record;
    if (!call) return no_connection;
    if (call->state != CallState::talking || call->transfer.under_way) return wrong_state;

    std::string target;
    call->transfer.replaced = 0;
    call->transfer.target_has_left = call->transfer.names_answerer = false;
    call->transfer.was_accepted = false;
    if (const CallPtr replaced = find_call(transfer->replaced_connection); replaced && replaced != call) {
        if (replaced->state != CallState::talking) return wrong_state;
        call->transfer.replaced = replaced->id;
        target = replacing_uri(*replaced, known_uri(*replaced));
    } else {
        const auto destination =
            destination_of(*call->line, text_of(transfer->destination.number), transfer->destination.aim);
        if (!destination) return bad_text;
        target = destination->uri;
    }
    // Who was to go elsewhere before may still answer that.
    if (const SentPtr last = std::exchange(call->transfer.refer, nullptr)) last->abandon();
    call->transfer.under_way = true;
    send_refer_when_free(*call, target);
    return done;
}

Result forget_transfer(uint32_t connection) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    call->transfer.under_way = false;
    call->transfer.again.stop();
    call->transfer.news.stop();
    return done;
}

Result accept_transfer(uint32_t connection) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (!call->transfer.asked) return wrong_state;
    answer_request(std::exchange(call->transfer.asked, 0), 202, "Accepted");
    if (call->transfer.reports_wanted) notify(*call, "100 Trying", false);
    return done;
}

Result reject_transfer(uint32_t connection) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (!call->transfer.asked) {  // it was accepted, but came to nothing
        call->transfer.target.clear();
        if (!call->transfer.reports_wanted) return wrong_state;
        notify(*call, "603 Decline", true);
        call->transfer.reports_wanted = false;
        return done;
    }
    answer_request(std::exchange(call->transfer.asked, 0), 603, "Decline");
    call->transfer.target.clear();
    return done;
}

}  // namespace zan::sip
