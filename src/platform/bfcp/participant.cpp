/*
 * Plays the client's part towards a floor control server. ask() sends a request, and its outcome
 * comes either with the answer, through on_answer(), or later with a notice, through follow();
 * both end in follow_request(), which moves the state and tells the listener. Floor notices go to
 * follow_floor() instead, which tells whether somebody else presents.
 */
#include "platform/bfcp/participant.h"

#include <algorithm>
#include <utility>

#include "common/log.h"

namespace zan::bfcp {

Participant::Participant(const Seat& seat, Exchange& exchange, Listener listener)
    : seat_(seat), exchange_(exchange), listener_(std::move(listener)) {}

Message Participant::message(Primitive primitive) const {
    return {.primitive = primitive, .conference = seat_.conference, .user = seat_.user};
}

void Participant::watch() {
    Message query = message(Primitive::floor_query);
    query.floors = {seat_.floor};
    exchange_.ask(std::move(query), [this](const Message* answer) {
        if (answer) follow(*answer);
    });
}

void Participant::ask() {
    if (state_ == State::asking) return;
    state_ = State::asking;
    request_ = 0;
    Message request = message(Primitive::floor_request);
    request.floors = {seat_.floor};
    exchange_.ask(std::move(request),
                  [this, attempt = ++attempt_](const Message* answer) { on_answer(attempt, answer); });
}

void Participant::on_answer(uint32_t attempt, const Message* answer) {
    const bool has_number = answer && !answer->requests.empty();
    // After ask(), give_back() and ask() again the state is asking once more, so only the attempt
    // shows that the first answer is old. The server still holds that request, and its number is
    // known only now, so it is released here.
    if (attempt != attempt_ || state_ != State::asking) {  // given back before it had a number
        if (has_number) release(answer->requests.front().id);
        return;
    }
    if (!has_number) {
        if (!answer) LOG_WARNING("the far end says nothing about the right to present (BFCP)");
        state_ = State::idle;
        return listener_.answered(false);
    }
    request_ = answer->requests.front().id;
    follow_request(answer->requests.front());
}

void Participant::give_back() {
    if (std::exchange(state_, State::idle) == State::idle) return;
    // Without a number there is nothing to name yet; on_answer() releases the request once its
    // answer brings one.
    if (request_) release(std::exchange(request_, uint16_t{0}));
}

void Participant::forget() {
    state_ = State::idle;
    request_ = 0;
    others_present_ = false;
}

void Participant::release(uint16_t request) {
    Message release = message(Primitive::floor_release);
    release.request = request;
    exchange_.ask(std::move(release), nullptr);
}

void Participant::follow(const Message& notice) {
    if (notice.primitive == Primitive::floor_status) return follow_floor(notice);
    for (const FloorRequest& request : notice.requests)
        if (request_ && request.id == request_) return follow_request(request);
}

void Participant::follow_request(const FloorRequest& request) {
    switch (request.status) {
        case RequestStatus::granted:
            // Not every server says that whoever had the right has lost it by that.
            others_present_ = false;
            // A repeated notice of the grant finds the state already granted, so the listener
            // hears of it once.
            if (std::exchange(state_, State::granted) == State::asking) listener_.answered(true);
            return;
        case RequestStatus::denied:
        case RequestStatus::cancelled:
        case RequestStatus::released:
        case RequestStatus::revoked:
            // Number and state are settled before the listener is called, so it finds this side
            // idle and can ask again at once.
            request_ = 0;
            if (std::exchange(state_, State::idle) == State::asking) return listener_.answered(false);
            return listener_.revoked();
        default:
            return;  // the server takes its time
    }
}

void Participant::follow_floor(const Message& status) {
    const bool others_present = std::ranges::any_of(status.requests, [&](const FloorRequest& request) {
        // Our own request may turn up here before its number is known; then the beneficiary gives
        // it away.
        const bool is_ours = (request_ && request.id == request_) || request.beneficiary == seat_.user;
        return request.status == RequestStatus::granted && !is_ours;
    });
    // Only a change is told.
    if (std::exchange(others_present_, others_present) != others_present) listener_.others_present(others_present);
}

}  // namespace zan::bfcp
