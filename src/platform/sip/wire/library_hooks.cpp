// What the SIP library is made to do. The linker sends its calls through these functions (CMakeLists.txt names them).

#include <fcntl.h>
#include <sys/epoll.h>
#include <sys/time.h>
#include <unistd.h>

#include "platform/sip/wire/certificate_check.h"
#include "platform/sip/wire/connection_limit.h"
#include "platform/sip/wire/connections.h"
#include "platform/sip/wire/datagram_sockets.h"
#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/header_values.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/needed_connections.h"
#include "platform/sip/wire/readable.h"
#include "platform/sip/wire/repetition.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/silent_connections.h"
#include "platform/sip/wire/socket_options.h"
#include "platform/sip/wire/text.h"
#include "platform/sip/wire/transports.h"
#include "platform/sip/wire/way_back.h"

using namespace zan::sip;

// The headers that the library reads by itself, or repeats in its answers.
static constexpr std::pair<uint32_t, std::string_view> own_headers[] = {{SIP_HDR_VIA, "Via"},
                                                                        {SIP_HDR_FROM, "From"},
                                                                        {SIP_HDR_TO, "To"},
                                                                        {SIP_HDR_CALL_ID, "Call-ID"},
                                                                        {SIP_HDR_CSEQ, "CSeq"},
                                                                        {SIP_HDR_MAX_FORWARDS, "Max-Forwards"},
                                                                        {SIP_HDR_CONTACT, "Contact"},
                                                                        {SIP_HDR_EXPIRES, "Expires"},
                                                                        {SIP_HDR_ROUTE, "Route"},
                                                                        {SIP_HDR_RECORD_ROUTE, "Record-Route"},
                                                                        {SIP_HDR_CONTENT_TYPE, "Content-Type"},
                                                                        {SIP_HDR_CONTENT_LENGTH, "Content-Length"}};

extern "C" {

int __wrap_sip_msg_decode(sip_msg** message, mbuf* buffer) { return read_message(message, buffer); }

int __wrap_uri_decode(uri* parts, const pl* text) {
    *parts = {};  // nobody reads them
    return check_uri(*text);
}
int __wrap_sip_addr_decode(sip_addr* party, const pl* text) { return read_party(*text, *party); }
int __wrap_sip_cseq_decode(sip_cseq* cseq, const pl* text) { return read_request_number(*text, *cseq); }
int __wrap_msg_ctype_decode(msg_ctype* type, const pl* text) { return read_content_type(*text, *type); }

// It knows headers by 12 bits of this, which others share: ms-client-diagnostics isn't the To.
uint32_t __real_hash_joaat_ci(const char* name, size_t length);
uint32_t __wrap_hash_joaat_ci(const char* name, size_t length) {
    constexpr uint32_t of_no_header = 0;
    const uint32_t hash = __real_hash_joaat_ci(name, length);
    for (const auto& [id, own_name] : own_headers)
        if ((hash & 0xFFF) == id && !same({name, length}, own_name)) return of_no_header;
    return hash;
}

// It answers a CANCEL before it tells of it.
int __real_sip_reply(::sip* library, const sip_msg* message, uint16_t status, const char* reason);
int __wrap_sip_reply(::sip* library, const sip_msg* message, uint16_t status, const char* reason) {
    engine::on_reply(message);
    return __real_sip_reply(library, message, status, reason);
}

int __real_udp_listen(udp_sock** socket, const sa* local, udp_recv_h* on_data, void* context);
int __wrap_udp_listen(udp_sock** socket, const sa* wanted, udp_recv_h* on_data, void* context) {
    constexpr size_t largest_datagram = 65536;
    const sa place = engine::place_to_listen(*wanted), *local = &place;
    const std::vector<int> former = leave_port(*local);
    int error = __real_udp_listen(socket, local, on_data, context);
    // To ask name servers it wants a socket of either kind, which a machine without IPv6 can't give.
    if (sa ipv4{}; error == EAFNOSUPPORT && sa_is_any(local) && sa_set_str(&ipv4, "0.0.0.0", sa_port(local)) == 0)
        error = __real_udp_listen(socket, &ipv4, on_data, context);
    if (error) return error;
    udp_rxsz_set(*socket, largest_datagram);
    const int descriptor = udp_sock_fd(*socket, sa_af(local));
    share_port(*local, descriptor, former);
    prepare_for_datagrams(descriptor);
    const bool asks_name_servers = sa_port(local) == 0 && sa_is_any(local);
    if (asks_name_servers) return engine::hear_only_name_servers(*socket);
    const auto is_flood = [](sa* sender, mbuf* text, void*) {
        return gate::sends_too_much(*sender, mbuf_get_left(text));
    };
    return udp_register_helper(nullptr, *socket, 0, nullptr, is_flood, nullptr);
}

int __real_tcp_listen(tcp_sock** socket, const sa* local, tcp_conn_h* on_caller, void* context);
int __wrap_tcp_listen(tcp_sock** socket, const sa* local, tcp_conn_h* on_caller, void* context) {
    const sa place = engine::place_to_listen(*local);
    return __real_tcp_listen(socket, &place, on_caller, context);
}

int __real_tcp_accept(tcp_conn** connection, tcp_sock* socket, tcp_estab_h* on_open, tcp_recv_h* on_data,
                      tcp_close_h* on_close, void* context);
int __wrap_tcp_accept(tcp_conn** connection, tcp_sock* socket, tcp_estab_h* on_open, tcp_recv_h* on_data,
                      tcp_close_h* on_close, void* context) {
    if (const int error = __real_tcp_accept(connection, socket, on_open, on_data, on_close, context)) return error;
    if (!may_connect(*connection)) {
        *connection = static_cast<tcp_conn*>(mem_deref(*connection));
        return EMFILE;
    }
    prepare_for_stream(tcp_conn_fd(*connection));
    sa caller{};
    tcp_conn_peer_get(*connection, &caller);
    expect_caller_from(caller, {context, on_close});
    return 0;
}

int __wrap_tcp_connect(tcp_conn** connection, const sa* peer, tcp_estab_h* on_open, tcp_recv_h* on_data,
                       tcp_close_h* on_close, void* context) {
    const bool is_for_request = expected_server() != nullptr;  // and not for a name server
    const std::string& name = expect_server_at(*peer, {context, on_close});
    if (is_for_request) on_open = watch_from_the_start(context, *peer, name, on_open, on_close);
    if (const int error = connect_from_known_place(connection, peer, on_open, on_data, on_close, context)) return error;
    remember_wire(*peer, *connection);
    return 0;
}

void __real_hash_flush(hash* table);
void __wrap_hash_flush(hash* table) {
    keep_needed_connections(table);
    __real_hash_flush(table);
}

void __real_tmr_start(tmr* timer, uint64_t pause, tmr_h* then, void* context);
void __wrap_tmr_start(tmr* timer, uint64_t pause, tmr_h* then, void* context) {
    __real_tmr_start(timer, pause_of(timer, pause, then), then, context);
}

// It asks the next name server only when one has failed. One that refuses, as those of a company do from outside, knows
// as little.
int __real_dns_hdr_decode(mbuf* text, dnshdr* header);
int __wrap_dns_hdr_decode(mbuf* text, dnshdr* header) {
    const int error = __real_dns_hdr_decode(text, header);
    if (!error && header->rcode == DNS_RCODE_REFUSED) header->rcode = DNS_RCODE_SRV_FAIL;
    return error;
}

// A program that the host starts while the service runs mustn't keep its ports, nor its connections open.
int __real_socket(int family, int type, int protocol);
int __wrap_socket(int family, int type, int protocol) {
    const int descriptor = __real_socket(family, type | SOCK_CLOEXEC, protocol);
    if (family == AF_INET6 && descriptor >= 0) leave_ipv4_alone(descriptor);
    return descriptor;
}
int __wrap_accept(int door, sockaddr* peer, socklen_t* size) { return accept4(door, peer, size, SOCK_CLOEXEC); }
int __wrap_pipe(int* ends) { return pipe2(ends, O_CLOEXEC); }
int __wrap_epoll_create(int) { return epoll_create1(EPOLL_CLOEXEC); }

// A bad message would otherwise write the sender's bytes to the host's terminal.
int __wrap_re_fprintf(FILE*, const char*, ...) { return 0; }

// The library reads its timers' clock with this, and nobody else does: requests mustn't end, or stand still, because
// somebody sets the time of day.
int __wrap_gettimeofday(timeval* now, void*) {
    timespec steady{};
    clock_gettime(CLOCK_MONOTONIC, &steady);
    *now = {steady.tv_sec, steady.tv_nsec / 1000};
    return 0;
}
}
