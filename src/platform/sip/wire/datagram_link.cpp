// Passes the right to present in datagrams.

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>

#include "common/log.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/floor_link.h"
#include "platform/sip/wire/library.h"

namespace zan::sip {

namespace {

// Counted for each socket: with 100 messages waiting the next is dropped.
constexpr int most_waiting = 100;  // for the call thread; who sends more has to repeat it
constexpr size_t largest = 4096;

// Shared with the library's thread, which reads from it.
struct Socket {
    int descriptor = -1;
    sa far_end{};
    std::weak_ptr<FloorLink::Listener> listener;
    // Held apart from the socket, because messages still on their way to the call thread count
    // themselves off after the socket may be gone.
    std::shared_ptr<std::atomic<int>> waiting = std::make_shared<std::atomic<int>>(0);

    // Runs when the last holder lets go, which may be work that is still queued for the library's
    // thread.
    ~Socket() {
        if (descriptor >= 0) close(descriptor);
    }
};

// Runs on the library's thread for each datagram. Empty ones and those from strangers end here, so
// the first byte read below exists.
void on_data(int, void* context) {
    const auto& socket = *static_cast<Socket*>(context);
    char bytes[largest];
    sa sender{};
    sender.len = sizeof sender.u;
    const ssize_t length = recvfrom(socket.descriptor, bytes, sizeof bytes, MSG_DONTWAIT, &sender.u.sa, &sender.len);
    // Others may have written before the socket knew its far end.
    if (length <= 0 || !sa_cmp(&sender, &socket.far_end, SA_ALL)) return;
    // The top three bits decide: a STUN indication like our own starts with 0x00 and gives 0,
    // while 0x20 gives 1 and is passed on.
    const bool only_keeps_alive = bytes[0] >> 5 == 0;  // the way through a firewall
    if (only_keeps_alive) return;
    if (*socket.waiting >= most_waiting) return;
    ++*socket.waiting;
    // The listener is held weakly, so a message that arrives after the link has gone or met
    // another far end is counted off and dropped.
    call_thread::post([listener = socket.listener, waiting = socket.waiting,
                       message = std::string(bytes, static_cast<size_t>(length))] {
        --*waiting;
        if (const auto hears = listener.lock()) hears->message(message);
    });
}

class DatagramLink : public FloorLink {
public:
    DatagramLink(std::shared_ptr<Socket> socket, uint16_t port) : socket_(std::move(socket)), port_(port) {}

    ~DatagramLink() override { stop_reading(); }

    uint16_t port() const override { return port_; }

    // May be called again for a new far end: reading stops first, and the old listener is
    // released. If the address can't be used, there is no listener until the next call.
    void meet(const FloorFarEnd& wanted, Listener listener) override {
        stop_reading();
        sa far_end{};
        if (sa_set_str(&far_end, wanted.address.c_str(), wanted.port) != 0 ||
            connect(socket_->descriptor, &far_end.u.sa, far_end.len) != 0) {
            LOG_WARNING("the right to present can't be passed with %s port %u", wanted.address.c_str(), wanted.port);
            return;
        }
        listener_ = std::make_shared<Listener>(std::move(listener));
        // The library's thread reads these fields in on_data, so they are set there as well,
        // before reading starts, and need no lock.
        engine::post([socket = socket_, far_end, listener = std::weak_ptr(listener_)] {
            socket->far_end = far_end;
            socket->listener = listener;
            fd_listen(socket->descriptor, FD_READ, on_data, socket.get());
        });
        call_thread::post([listener = std::weak_ptr(listener_)] {
            if (const auto hears = listener.lock()) hears->open();
        });
        keep_way_open();
    }

    // Goes to the far end that meet connected the socket to. A message that can't leave at once is
    // lost without notice.
    void send(const std::string& message) override {
        ::send(socket_->descriptor, message.data(), message.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    }

private:
    // Firewalls forget who may answer: a STUN indication reminds them, and nobody has to reply.
    void keep_way_open() {
        keep_alive_.start(std::chrono::seconds(15), [this] {
            // The length is given because the text has zeros in it, the first of them at its
            // start. Three random numbers of 4 bytes bring the 8 to 20, a whole STUN header
            // without attributes.
            std::string indication("\x00\x11\x00\x00\x21\x12\xA4\x42", 8);
            for (int i = 0; i < 3; ++i) {
                const uint32_t number = random_number();
                indication.append(reinterpret_cast<const char*>(&number), sizeof number);
            }
            send(indication);
            keep_way_open();
        });
    }

    // Without a listener nothing was being read, so a second call does nothing. The queued work
    // holds the socket, which keeps the descriptor open until the library has let go of it.
    void stop_reading() {
        if (!std::exchange(listener_, nullptr)) return;
        engine::post([socket = socket_] { fd_close(socket->descriptor); });
    }

    const std::shared_ptr<Socket> socket_;
    const uint16_t port_;
    std::shared_ptr<Listener> listener_;
    call_thread::Timer keep_alive_;
};

}  // namespace

// Gives null if the address isn't a numeric one or no port is free; the socket then closes with
// its last holder.
std::unique_ptr<FloorLink> listen_for_datagrams(const std::string& address, PortRange ports, uint32_t dscp) {
    sa local{};
    if (sa_set_str(&local, address.c_str(), 0) != 0) return nullptr;
    const auto socket = std::make_shared<Socket>();
    socket->descriptor = ::socket(sa_af(&local), SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    // The DSCP takes the upper six bits of the byte: 46 becomes 184.
    const int type_of_service = static_cast<int>(dscp << 2);
    const bool is_ipv6 = sa_af(&local) == AF_INET6;
    setsockopt(socket->descriptor, is_ipv6 ? int{IPPROTO_IPV6} : int{IPPROTO_IP}, is_ipv6 ? IPV6_TCLASS : IP_TOS,
               &type_of_service, sizeof type_of_service);
    const uint16_t port = ports.search([&](uint16_t candidate) -> uint16_t {
        sa_set_port(&local, candidate);
        if (bind(socket->descriptor, &local.u.sa, local.len) != 0) return 0;
        // The port is read back from the socket, so the result is the one really bound.
        getsockname(socket->descriptor, &local.u.sa, &local.len);
        return sa_port(&local);
    });
    if (port) return std::make_unique<DatagramLink>(socket, port);
    LOG_ERROR("no port from %u on is free for the right to present", ports.first);
    return nullptr;
}

}  // namespace zan::sip
