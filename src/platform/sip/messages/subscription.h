// What a line wants to be told of by its servers: waiting messages, other people's state, shared lines.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "common/text_page.h"
#include "platform/signalling/subscribed_event.h"
#include "platform/sip/lines/line.h"

namespace zan::sip {

using OnLoss = std::function<void(bool is_silent)>;  // the server; else it has forgotten the line

struct Subscription {
    Line* line = nullptr;
    SubscribedEvent event{};
    uint32_t shared_line = 0;  // for event_line_seize
    std::string number;        // whose state it is about
    std::string colleagues;    // for event_contacts: "2001,2002"
    RegistrationState state = unregistered;
    bool told = false;          // call control knows the outcome
    bool told_refusal = false;  // and that it came to nothing, so far
    bool paused = false;
    bool callee_is_free = false;  // for event_call_completion: told already
    bool is_new = true;           // the server has still to say how things are
    bool is_suspended = false;    // until its line has registered anew
    uint32_t losses = 0;          // since it was renewed
    ShortestTime shortest;
    milliseconds since{};  // the server accepted it
    milliseconds due{};    // it has to be renewed
    OnLoss if_lost;        // by the server, which is asked just now
    // Of those whose state it is about, by their numbers: the calls that go on.
    std::map<std::string, std::set<size_t>> calls;
    DialogPtr dialog;
    SentPtr sent;
    Timer refresh;
};

void forget_subscriptions();
void renew_suspended(const Line& line);
void doubt_subscriptions(const Line& line);  // all of them are renewed as soon as the line has registered anew

// Asks for one of them again. A server that doesn't know it any more has started again, one that says nothing may be
// dead: then all of them are renewed as soon as the line has registered anew.
void ask_whether_known(const Line& line, OnLoss if_lost);
bool can_ask_whether_known(const Line& line);  // else it has none that are told in few words

void print_subscriptions(TextPage& page);

// True when the NOTIFY belongs to one of them.
bool on_notify(uint64_t id, const Message& message);

}  // namespace zan::sip
