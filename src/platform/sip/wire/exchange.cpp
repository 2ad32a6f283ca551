/*
 * Sends requests and brings their answers back. send_request keeps the handler on the call thread
 * under an id and posts the request to the library's thread, where it lives in open_requests and
 * transmit picks the way: the target's own transport, or TCP for what is too large for a datagram.
 * on_answer reports results to the call thread, where deliver finds the handler by the same id.
 * Each of the two maps belongs to one thread and needs no lock; only the id links them, so either
 * side may drop its entry first.
 */
#include "platform/sip/wire/exchange.h"

#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "common/log.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/certificate_check.h"
#include "platform/sip/wire/connections.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/received.h"
#include "platform/sip/wire/repetition.h"
#include "platform/sip/wire/silent_connections.h"
#include "platform/sip/wire/socket_options.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr size_t largest_datagram = 1300;  // longer ones could be cut on their way

// ---- For the call thread

std::unordered_map<RequestId, OnAnswer> waiting_for_answers;
RequestId last_request = 0;

// A final answer takes the handler out before the call, so it may send the next request or give up
// others while it runs. An id that isn't found was given up, and its answer is dropped.
void deliver(RequestId id, const Answer& answer) {
    const auto found = waiting_for_answers.find(id);
    if (found == waiting_for_answers.end()) return;
    if (answer.is_final()) {
        waiting_for_answers.extract(found).mapped()(answer);
    } else {
        const OnAnswer on_answer = found->second;  // the request may be given up meanwhile
        on_answer(answer);
    }
}

// ---- For the library's thread

struct OpenRequest {
    ~OpenRequest() { tmr_cancel(&next_try); }

    RequestId id = 0;
    Request request;
    struct sip_request* handle = nullptr;
    bool by_tcp_for_its_size = false;
    std::chrono::steady_clock::time_point sent{};
    bool heard_from = false;
    bool is_cancelled = false;  // it doesn't go out once more
    std::chrono::steady_clock::time_point began = std::chrono::steady_clock::now();
    tmr next_try{};
};

std::unordered_map<RequestId, std::unique_ptr<OpenRequest>> open_requests;
std::unordered_set<std::string> without_tcp;  // they didn't take a large request that way

void transmit(OpenRequest& open);
void on_answer(int error, const sip_msg* message, void* context);

// A socket that listens on every address doesn't know its own: the far end needs the one it can answer to.
int name_the_sender(enum sip_transp, const sa* source, const sa* destination, mbuf* text, void*) {
    if (!sa_is_any(source)) return 0;
    char peer[64] = "";
    sa_ntop(destination, peer, sizeof peer);
    const std::string own = own_address_towards(peer);
    std::string message(reinterpret_cast<const char*>(text->buf), text->end);
    const size_t place = message.find(is_ipv6(own) ? "[::]" : "0.0.0.0", message.find("\r\nVia:"));
    if (place == message.npos) return 0;
    message.replace(place, is_ipv6(own) ? 4 : 7, is_ipv6(own) ? '[' + own + ']' : own);
    text->pos = text->end = 0;
    return mbuf_write_mem(text, reinterpret_cast<const uint8_t*>(message.data()), message.size());
}

void report(RequestId id, Answer answer) {
    call_thread::post([id, answer = std::move(answer)] { deliver(id, answer); });
}

// Nothing for datagrams.
sa far_end_of_connection(const OpenRequest& open) {
    const Target& target = open.request.target;
    sa far_end{};
    if (open.by_tcp_for_its_size || target.transport != sip_udp)
        sa_set_str(&far_end, target.address.c_str(), target.port);
    return far_end;
}

bool goes_to(const sa& peer, const OpenRequest& open) {
    const sa far_end = far_end_of_connection(open);
    return sa_cmp(&far_end, &peer, SA_ALL);
}

// The very next one on the way answers these, if only with "Trying".
bool is_answered_at_once(const Request& request) { return request.method == "REGISTER" || request.method == "INVITE"; }

// Some firewalls take any connection, and nobody is behind it. The user hangs up before the time for an answer is over,
// and calls again.
bool isnt_heard_by_tcp(const OpenRequest& open) {
    constexpr std::chrono::seconds even_of_slow_servers{5};
    return open.by_tcp_for_its_size && !open.heard_from &&
           std::chrono::steady_clock::now() - open.sent >= even_of_slow_servers;
}

// Who got not even a "Trying" for his call has spoken into a dead line: it goes out once more. So do a goodbye, the
// question whether a call still lives, and a login, which several lines may send over one connection.
bool is_said_again(const OpenRequest& open) {
    constexpr std::string_view methods[] = {"INVITE", "UPDATE", "BYE", "REGISTER"};
    return !open.is_cancelled && std::ranges::count(methods, open.request.method) != 0;
}

// Called by the library, and from here with an error and no message. A final result erases the
// request, so callers must not touch it afterwards.
void on_answer(int error, const sip_msg* message, void* context) {
    auto& open = *static_cast<OpenRequest*>(context);
    const RequestId id = open.id;
    if (message) {
        open.heard_from = true;
        connection_has_answered(message);
        // Beyond 100 a second for one Call-ID, provisional answers aren't reported. Final ones
        // skip this check, or the request would stay open.
        if (message->scode < 200 && gate::answers_too_often(message)) return;
        report(id, {message->scode, copy_of(message)});
        if (message->scode < 200) return;
        if (message->scode < 300)
            watch_registration(std::string(open.request.headers.get("Call-ID")), message,
                               open.request.on_connection_lost);
        open_requests.erase(id);
        return;
    }
    if (error == ETIMEDOUT && !open.heard_from && is_answered_at_once(open.request))
        leave_silent_connection(far_end_of_connection(open));
    // Nothing came back over the TCP that was chosen for its size. The address is remembered, so
    // transmit now chooses a datagram and clears the flag; this can't happen twice to one request.
    if (open.by_tcp_for_its_size && !open.heard_from && !open.is_cancelled) {
        without_tcp.insert(open.request.target.address);
        return transmit(open);
    }
    LOG_INFO("%s to %s: %s", open.request.method.c_str(), open.request.target.address.c_str(), strerror(error));
    report(id, {error == ETIMEDOUT ? 408u : 503u, nullptr});
    open_requests.erase(id);
}

Ref<mbuf> written(const Request& request) {
    std::string text = request.headers.text();
    if (request.body) text += "Content-Type: " + request.body.type + "\r\n";
    text += "Content-Length: " + std::to_string(request.body.text.size()) + "\r\n\r\n" + request.body.text;
    Ref<mbuf> buffer(mbuf_alloc(text.size()));
    mbuf_write_mem(buffer.get(), reinterpret_cast<const uint8_t*>(text.data()), text.size());
    // Writing leaves the position at the end, but reading starts from the position.
    mbuf_set_pos(buffer.get(), 0);
    return buffer;
}

int hand_over(struct sip_request** handle, const Request& request, uint32_t transport, sip_resp_h* on_answer,
              void* context) {
    const Ref<mbuf> text = written(request);
    const char* parameters = transport == sip_tls ? ";transport=tls" : transport == sip_tcp ? ";transport=tcp" : "";
    ::uri next{};
    pl_set_str(&next.scheme, "sip");
    pl_set_str(&next.host, request.target.address.c_str());
    next.af = is_ipv6(request.target.address) ? AF_INET6 : AF_INET;
    next.port = request.target.port;
    pl_set_str(&next.params, parameters);
    // This object and the next have names so that they live until sip_request has returned; a
    // temporary would be gone at the semicolon.
    const ExpectedServer named(request.target.server_name.empty() ? request.target.address
                                                                  : request.target.server_name);
    const RepeatedRequest repeated(request.method == "INVITE");
    return sip_request(handle, engine::stack(), on_answer != nullptr, request.method.c_str(), -1, request.uri.c_str(),
                       -1, &next, text.get(), 0, name_the_sender, on_answer, context);
}

// Another line's server is about to show whether it is this one, too.
void transmit_later(OpenRequest& open) {
    constexpr uint64_t pause = 50;  // ms
    constexpr std::chrono::seconds patience{32};
    // While it waits there is no handle that the library could cancel, so a cancelled request ends
    // here, as 503. One that has waited for more than 32 seconds ends as 408.
    if (open.is_cancelled) return on_answer(ECONNABORTED, nullptr, &open);
    if (std::chrono::steady_clock::now() - open.began > patience) return on_answer(ETIMEDOUT, nullptr, &open);
    tmr_start(&open.next_try, pause, [](void* open) { transmit(*static_cast<OpenRequest*>(open)); }, &open);
}

// Second tries come through here too, so server, size and transport are decided anew each time. It
// may end in on_answer, which can destroy the request: nothing may use it after this call.
void transmit(OpenRequest& open) {
    tmr_cancel(&open.next_try);
    const Request& request = open.request;
    const std::optional<bool> is_its_server = leads_to(request.target);
    if (!is_its_server) return transmit_later(open);
    // A URI of 40 bytes, headers of 700 and a body of 400 make 1340 with the 200 on top, more than
    // 1300: TCP. With a body of 360 it is exactly 1300 and stays a datagram.
    const size_t size = request.uri.size() + request.headers.text().size() + request.body.text.size() + 200;
    open.by_tcp_for_its_size =
        request.target.transport == sip_udp && size > largest_datagram && !without_tcp.contains(request.target.address);
    open.sent = std::chrono::steady_clock::now();
    const HurriedConnection hurried(open.by_tcp_for_its_size);
    const uint32_t transport = open.by_tcp_for_its_size ? uint32_t{sip_tcp} : request.target.transport;
    const int error = *is_its_server ? hand_over(&open.handle, request, transport, on_answer, &open) : ECONNREFUSED;
    if (error) on_answer(error, nullptr, &open);
}

}  // namespace

bool Answer::reached_nobody() const {
    constexpr uint32_t unreachable[] = {404, 408, 410, 477, 478, 480, 502, 503, 504};
    return std::ranges::count(unreachable, status) != 0;
}

// Asks again before the time is over: 3600 seconds give 3570, 61 give 31, 60 give 30, and 1 gives
// 1 instead of 0. It reads the message, so it isn't for an answer without one.
std::chrono::seconds Answer::refresh_pause(uint32_t asked) const {
    constexpr uint32_t usual_pause = 60;  // also where it is over when it begins: the server has too much to do
    const uint32_t granted = number(message->header("Expires"), asked);
    if (!granted) return std::chrono::seconds(usual_pause);
    return std::chrono::seconds(granted > 60 ? granted - 30 : std::max(granted / 2, 1u));
}

std::chrono::seconds Answer::retry_after() const {
    return std::chrono::seconds(message ? first_number(message->header("Retry-After")) : 0);
}

// With the defaults a wish for 1800 is heeded; 1801 after it isn't, as no wishes are left by then.
// A wish that isn't longer doesn't use one up.
bool ShortestTime::raise(uint32_t wish) {
    if (wish <= seconds || wishes == 0) return false;
    seconds = wish;
    --wishes;
    return true;
}

RequestId send_request(Request request, OnAnswer on_answer) {
    const RequestId id = ++last_request;
    waiting_for_answers.emplace(id, std::move(on_answer));
    engine::post([id, request = std::move(request)]() mutable {
        leave_strangers_at(request.target);
        auto& open = open_requests[id] = std::make_unique<OpenRequest>();
        open->id = id;
        open->request = std::move(request);
        transmit(*open);
    });
    return id;
}

// The handler stays, so the final answer still arrives. A request that has no handle yet is ended
// by the flag at its next try.
void cancel_request(RequestId id) {
    engine::post([id] {
        const auto open = open_requests.find(id);
        if (open == open_requests.end()) return;
        open->second->is_cancelled = true;
        // Whoever hangs up after six silent seconds over TCP gets a datagram at his next call to
        // this address.
        if (isnt_heard_by_tcp(*open->second)) without_tcp.insert(open->second->request.target.address);
        if (open->second->handle) sip_request_cancel(open->second->handle);
    });
}

void abandon_request(RequestId id) {
    // Nothing found: it has ended or was given up before. Otherwise the handler is gone at once,
    // so an answer already on its way finds nobody.
    if (waiting_for_answers.erase(id) == 0) return;
    engine::post([id] {
        const auto open = open_requests.extract(id);
        if (open.empty()) return;
        // Kept apart, as the second release needs it even if the first one clears the field.
        struct sip_request* const handle = open.mapped()->handle;
        mem_deref(handle);
        // The library would go on repeating it until somebody answers. An INVITE has to be ended there.
        if (open.mapped()->request.method != "INVITE") mem_deref(handle);
    });
}

bool waits_for_answers() { return !waiting_for_answers.empty(); }

// Where the server isn't settled yet this doesn't wait as transmit does: undecided counts as no,
// and the request is dropped.
void send_unanswered(Request request) {
    engine::post([request = std::move(request)] {
        // What gets lost here is asked for again.
        if (leads_to(request.target).value_or(false))
            hand_over(nullptr, request, request.target.transport, nullptr, nullptr);
    });
}

void keep_way_open(const Target& target) {
    engine::post([target] {
        sa destination{};
        const Ref<mbuf> line_ends(mbuf_alloc(4));
        mbuf_write_str(line_ends.get(), "\r\n\r\n");
        mbuf_set_pos(line_ends.get(), 0);
        if (sa_set_str(&destination, target.address.c_str(), target.port) == 0)
            sip_send(engine::stack(), nullptr, SIP_TRANSP_UDP, &destination, line_ends.get());
    });
}

void abandon_all_requests() { waiting_for_answers.clear(); }

// Where nothing has ever been answered nobody is there, as if he had refused the connection.
void engine::on_connection_end(const sa& peer, bool has_answered, int error) {
    // Collected first, as transmit and on_answer can erase from the map that is being walked
    // through.
    std::vector<RequestId> unheard;
    for (const auto& [id, open] : open_requests)
        if (!open->heard_from && goes_to(peer, *open) && (!has_answered || is_said_again(*open))) unheard.push_back(id);
    for (const RequestId id : unheard) {
        OpenRequest& open = *open_requests.at(id);
        open.handle = static_cast<struct sip_request*>(mem_deref(open.handle));
        // After a connection that has answered, only the methods of is_said_again go out anew.
        // Where nothing was ever answered the error counts, though a request that took TCP for its
        // size still gets its try as a datagram.
        has_answered ? transmit(open) : on_answer(error, nullptr, &open);
    }
}

void engine::drop_requests() {
    // OpenRequest doesn't release its handle itself, so this has to come before the map is
    // cleared.
    for (auto& [id, open] : open_requests) mem_deref(open->handle);
    open_requests.clear();
    without_tcp.clear();
}

}  // namespace zan::sip
