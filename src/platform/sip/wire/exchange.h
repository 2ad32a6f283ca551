// Requests and answers between this telephone and the others. For the call thread; what comes back arrives there too.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>

#include "platform/sip/wire/message.h"

struct sa;
struct sip_msg;

namespace zan::sip {

// `by_us`: what came on it couldn't be read. Anybody may have sent that by way of the server.
using OnConnectionLost = std::function<void(bool by_us)>;

struct Request {
    std::string method;
    std::string uri;
    Headers headers;  // all but Via
    Body body;
    Target target;
    // Called when the connection breaks over which the request was accepted; without it nobody watches.
    OnConnectionLost on_connection_lost;
};

struct Answer {
    uint32_t status = 0;  // 408 when nothing came, 503 when the other side can't be reached
    MessagePtr message;   // null in these two cases

    bool is_final() const { return status >= 200; }
    bool accepted() const { return status >= 200 && status < 300; }
    bool reached_nobody() const;  // in a call: a server on the way says so, or nobody says anything
    bool server_failed() const { return status == 408 || status >= 500; }
    // Until what it grants for a time, as it was asked or for another one, has to be asked for again.
    std::chrono::seconds refresh_pause(uint32_t asked) const;
    std::chrono::seconds retry_after() const;  // as a server wants it that has too much to do
};

// The shortest time for which the other side grants something. Who wants one second more each time would be asked
// without end.
struct ShortestTime {
    uint32_t seconds = 0;
    uint32_t wishes = 1;  // for more of it that are heeded

    bool raise(uint32_t wish);  // true: the request may be sent again
};

using RequestId = uint64_t;
using OnAnswer = std::function<void(const Answer&)>;

// Each answer that comes, up to and with the first final one. Without one for 32 seconds the status is 408.
RequestId send_request(Request request, OnAnswer on_answer);
void cancel_request(RequestId id);   // an INVITE: it ends with 487, or with 200 when the two crossed
void abandon_request(RequestId id);  // its answers don't matter any more
void send_unanswered(Request request);
void keep_way_open(const Target& target);  // for datagrams: translators of addresses forget who may answer
void abandon_all_requests();
bool waits_for_answers();

// A request that came. It gets exactly one final answer; what the far end must confirm is repeated until then.
void answer_request(uint64_t id, uint32_t status, std::string_view reason, const Headers& headers = {},
                    const Body& body = {});
void repeat_answer(uint64_t id);
void release_request(uint64_t id);  // after the last repetition

struct Listeners {
    std::function<void(uint64_t id, std::shared_ptr<Message>)> request;  // id 0: an ACK
    std::function<void(uint64_t id, MessagePtr cancel)> cancelled;
    std::function<void(MessagePtr)> stray_answer;  // a 2xx that comes again, or from another telephone
};
void listen_to_requests(Listeners listeners);

namespace engine {

// On the library's thread.
void listen_to_the_network();
void leave_the_network();
void drop_requests();                     // of ours
void on_reply(const ::sip_msg* request);  // that is answered now
void on_connection_end(const ::sa& peer, bool has_answered, int error);

}  // namespace engine

}  // namespace zan::sip
