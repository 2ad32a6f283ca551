/*
 * Plays the floor control server for a single far end and a single floor. serve() checks a request
 * with objection() and then answers it from theirs_, the one request the far end can have; this
 * side steers that with decide() and revoke(). What this side presents itself is kept in own_, and
 * both appear in the floor's status.
 */
#include "platform/bfcp/server.h"

#include <algorithm>
#include <utility>

namespace zan::bfcp {

Server::Server(const Seat& seat, Exchange& exchange, Listener listener)
    : seat_(seat), exchange_(exchange), listener_(std::move(listener)) {}

void Server::serve(const Message& request) {
    if (const Error error = objection(request); error != Error::none) return exchange_.refuse(request, error);
    switch (request.primitive) {
        case Primitive::floor_request:
            return take_request(request);
        case Primitive::floor_release:
            return end_request(request);
        case Primitive::floor_request_query:
            return exchange_.answer(request, status_of_request());
        case Primitive::floor_query:
            // A query that names no floor ends the watching, yet still gets an answer.
            is_watched_ = !request.floors.empty();
            return exchange_.answer(request, status_of_floor());
        default:  // nobody but this side's user is the chair
            return exchange_.refuse(request, Error::unauthorized);
    }
}

Error Server::objection(const Message& request) const {
    if (request.conference != seat_.conference) return Error::no_such_conference;
    if (request.user != seat_.user) return Error::no_such_user;
    const bool needs_floor = request.primitive == Primitive::floor_request;
    if (std::ranges::any_of(request.floors, [&](uint16_t floor) { return floor != seat_.floor; }) ||
        (needs_floor && request.floors.empty()))
        return Error::no_such_floor;
    const bool needs_request =
        request.primitive == Primitive::floor_release || request.primitive == Primitive::floor_request_query;
    // A request left out of the message never equals the number, and the check for 0 keeps a named
    // 0 from matching when there is nothing.
    if (needs_request && (theirs_.id == 0 || request.request != theirs_.id)) return Error::no_such_request;
    return Error::none;
}

// Who asks again has forgotten what it asked for before.
void Server::take_request(const Message& request) {
    // 0 stands for no request, so after 65535 comes 1.
    if (++last_request_ == 0) ++last_request_;
    theirs_ = {last_request_, RequestStatus::pending, {seat_.floor}, seat_.user};
    // Has to be set before wanted(), which may call decide() at once: set() then answers with the
    // decision itself. Otherwise the answer below says pending, and the decision follows as a
    // notice.
    waits_ = request;
    listener_.wanted();
    if (waits_) exchange_.answer(*std::exchange(waits_, std::nullopt), status_of_request());
}

void Server::end_request(const Message& request) {
    const bool had_it = has_granted();
    theirs_.status = had_it ? RequestStatus::released : RequestStatus::cancelled;
    exchange_.answer(request, status_of_request());
    // Cleared only after the answer, which is made from it, and before the listener hears, so that
    // has_granted() is already false.
    theirs_ = {};
    if (had_it) listener_.released();
}

bool Server::decide(bool granted) {
    if (theirs_.status != RequestStatus::pending) return false;
    set(granted ? RequestStatus::granted : RequestStatus::denied);
    return true;
}

void Server::revoke() {
    if (has_granted()) set(RequestStatus::revoked);
}

void Server::forget() {
    // The count of requests goes on, so the next one after a break doesn't get an earlier number
    // again straight away.
    theirs_ = own_ = {};
    waits_.reset();
    is_watched_ = false;
}

void Server::set(RequestStatus status) {
    theirs_.status = status;
    if (waits_)
        exchange_.answer(*std::exchange(waits_, std::nullopt), status_of_request());
    else
        tell(status_of_request());
    // A denied or revoked request is over once the far end has been told; a granted one stays
    // until it is released or revoked.
    if (status != RequestStatus::granted) theirs_ = {};
}

void Server::tell_own(bool presents) {
    own_ = {};
    if (presents) {
        if (++last_request_ == 0) ++last_request_;
        // A participant may know its own request by the beneficiary, as follow_floor() does, so
        // this has to differ from the far end's user: 7 gives 8.
        const auto not_theirs = static_cast<uint16_t>(seat_.user + 1);
        own_ = {last_request_, RequestStatus::granted, {seat_.floor}, not_theirs};
    }
    // own_ is kept even when nobody watches, since a later floor_query is answered from it.
    if (is_watched_) tell(status_of_floor());
}

Message Server::status_of_request() const {
    return {.primitive = Primitive::floor_request_status, .requests = {theirs_}};
}

Message Server::status_of_floor() const {
    Message status{.primitive = Primitive::floor_status, .floors = {seat_.floor}};
    for (const FloorRequest* request : {&theirs_, &own_})
        if (request->id) status.requests.push_back(*request);
    return status;
}

void Server::tell(Message notice) {
    notice.conference = seat_.conference;
    notice.user = seat_.user;
    exchange_.tell(std::move(notice));
}

}  // namespace zan::bfcp
