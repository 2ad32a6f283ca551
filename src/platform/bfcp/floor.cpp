/*
 * Keeps track of which side holds the right to present, and turns BFCP messages into the
 * listener's events. participant_ asks the far end's server, server_ serves the far end's
 * requests, and either may be absent; both work through the one exchange_. take() gives each
 * incoming message to the part that handles it. What these report comes together in holder_ and
 * is_asking_, and a hold that the other side ends is reported through end_hold_of().
 */
#include "platform/bfcp/floor.h"

#include <algorithm>
#include <utility>

#include "common/log.h"

namespace zan::bfcp {

namespace {

// Goes out with each hello_ack. A Floor at the other end sends no conference control on the
// strength of its hello unless it finds that in this list.
const std::vector<Primitive> understood = {
    Primitive::floor_request,
    Primitive::floor_release,
    Primitive::floor_request_query,
    Primitive::floor_request_status,
    Primitive::floor_query,
    Primitive::floor_status,
    Primitive::hello,
    Primitive::hello_ack,
    Primitive::error,
    Primitive::floor_request_status_ack,
    Primitive::floor_status_ack,
    Primitive::goodbye,
    Primitive::goodbye_ack,
    Primitive::conference_control,
    Primitive::conference_control_ack,
};

}  // namespace

// The callbacks keep `this`, so a Floor must stay where it was built.
Floor::Floor(const Roles& roles, bool over_datagrams, Send send, Listener listener)
    : roles_(roles), listener_(std::move(listener)), exchange_(over_datagrams, std::move(send)) {
    if (roles.at_far_end) {
        Participant::Listener hears;
        hears.answered = [this](bool granted) { hear_answer(granted); };
        hears.revoked = [this] { end_hold_of(Holder::us); };
        hears.others_present = [this](bool present) { hear_of_others(present); };
        participant_.emplace(*roles.at_far_end, exchange_, std::move(hears));
    }
    if (roles.at_ours) {
        Server::Listener hears;
        // The far end has priority only while we are asking too and its number wins. With
        // conference 3 at our server and 9 at the far end's, we don't go first, so this is true;
        // with 9 and 3 it is false.
        hears.wanted = [this] { listener_.wanted(is_asking_ && !roles_.we_go_first()); };
        hears.released = [this] { end_hold_of(Holder::far_end); };
        server_.emplace(*roles.at_ours, exchange_, std::move(hears));
    }
}

void Floor::start() {
    if (!participant_) return;
    // No answer, or one without conference control, leaves sending it switched off until the far
    // end sends such a message itself.
    exchange_.ask(participant_->message(Primitive::hello), [this](const Message* answer) {
        if (!answer || std::ranges::find(answer->supported, Primitive::conference_control) == answer->supported.end())
            return;
        understands_conference_control_ = true;
        listener_.understands_conference_control();
    });
    participant_->watch();
}

void Floor::lose() {
    if (participant_) participant_->forget();
    if (server_) server_->forget();
    // Clearing the flag first makes sure that a request still open is refused to the listener
    // once.
    if (std::exchange(is_asking_, false)) {
        LOG_WARNING("there is no connection by which the right to present could come (BFCP)");
        listener_.answered(false);
    }
    end_hold_of(holder_);
}

void Floor::leave() {
    if (participant_) exchange_.say(participant_->message(Primitive::goodbye));
}

void Floor::take(std::string_view bytes) {
    const auto message = exchange_.take(bytes);
    if (!message) return;
    switch (message->primitive) {
        case Primitive::floor_request:
        case Primitive::floor_release:
        case Primitive::floor_request_query:
        case Primitive::floor_query:
        case Primitive::chair_action:
            return server_ ? server_->serve(*message) : exchange_.refuse(*message, Error::unauthorized);
        case Primitive::floor_request_status:
        case Primitive::floor_status: {
            const bool is_about_request = message->primitive == Primitive::floor_request_status;
            // Confirmed even when there is no participant to follow it, as the far end would
            // otherwise go on repeating it.
            exchange_.confirm(*message,
                              is_about_request ? Primitive::floor_request_status_ack : Primitive::floor_status_ack);
            if (participant_) participant_->follow(*message);
            return;
        }
        case Primitive::hello:
            return exchange_.answer(*message, {.primitive = Primitive::hello_ack, .supported = understood});
        case Primitive::goodbye:
            exchange_.answer(*message, {.primitive = Primitive::goodbye_ack});
            // Does nothing when we are the holder: our own right outlasts the far end's goodbye.
            return end_hold_of(Holder::far_end);
        case Primitive::conference_control:
            exchange_.answer(*message, {.primitive = Primitive::conference_control_ack});
            understands_conference_control_ = true;
            return listener_.conference_control(message->data);
        default:
            return exchange_.refuse(*message, Error::unknown_primitive);
    }
}

void Floor::ask() {
    is_asking_ = true;
    if (participant_) return participant_->ask();
    // Nobody has to be asked, so we grant it to ourselves. The timer without delay lets ask()
    // return before the listener hears of it.
    soon_.start({}, [this] {
        if (server_) server_->revoke();
        if (server_) server_->tell_own(true);
        hear_answer(true);
    });
}

void Floor::give_back() {
    is_asking_ = false;
    // Set directly and not by end_hold_of(), so the listener gets no released() for what it gave
    // back itself.
    if (holder_ == Holder::us) holder_ = Holder::nobody;
    // Otherwise a grant still waiting in the timer would make us the holder after all.
    soon_.stop();
    if (participant_) return participant_->give_back();
    if (server_) server_->tell_own(false);
}

// Where the far end's server has given the right to somebody, nobody waits for our word.
void Floor::answer(bool granted) {
    // A refusal ends here and leaves the holder as it was.
    if (!server_ || !server_->decide(granted) || !granted) return;
    // If we held the right, it has passed on, and whoever was told that we present must learn that
    // we don't any more.
    if (std::exchange(holder_, Holder::far_end) != Holder::us) return;
    if (participant_)
        participant_->give_back();
    else
        server_->tell_own(false);
}

bool Floor::send_conference_control(std::string data) {
    if (!understands_conference_control_ || data.size() > most_conference_control) return false;
    const Seat seat = roles_.at_far_end.value_or(roles_.at_ours.value_or(Seat()));
    exchange_.ask({.primitive = Primitive::conference_control,
                   .conference = seat.conference,
                   .user = seat.user,
                   .data = std::move(data)},
                  nullptr);
    return true;
}

void Floor::hear_answer(bool granted) {
    is_asking_ = false;
    if (granted) holder_ = Holder::us;
    listener_.answered(granted);
}

void Floor::hear_of_others(bool present) {
    if (!present) {
        // The far end's server sees nobody, but the far end may hold the right by our server's
        // grant; then it keeps it.
        if (!server_ || !server_->has_granted()) end_hold_of(Holder::far_end);
        return;
    }
    if (holder_ == Holder::far_end) return;
    // Our hold is reported as ended before the far end's wish is, and holder_ is already set when
    // the listener hears wanted().
    end_hold_of(Holder::us);
    holder_ = Holder::far_end;
    listener_.wanted(true);
}

void Floor::end_hold_of(Holder holder) {
    // Several reports of the same end, such as a release and then a goodbye, thus give one
    // released().
    if (holder == Holder::nobody || holder_ != holder) return;
    holder_ = Holder::nobody;
    listener_.released(holder == Holder::us);
}

}  // namespace zan::bfcp
