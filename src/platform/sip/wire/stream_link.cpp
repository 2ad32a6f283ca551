// Passes the right to present over a stream, in clear or over TLS.

#include <atomic>

#include "common/log.h"
#include "platform/bfcp/message.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/floor_certificate.h"
#include "platform/sip/wire/floor_link.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// 131072 bytes. Bounds one incoming message, the bytes that wait unread, and the point from which
// send() adds nothing more to `unsent`.
constexpr size_t longest_message = 1 << 17;
constexpr int most_waiting = 100;  // for the call thread

// Lives on the library's thread.
struct Stream {
    std::shared_ptr<::tls> certificate;  // null: in clear
    sa local{};                          // where connections start
    std::optional<FloorFarEnd> far_end;
    std::weak_ptr<FloorLink::Listener> listener;

    Ref<tcp_sock> door;
    Ref<tcp_conn> connection;
    Ref<tls_conn> encryption;
    bool is_open = false;
    std::string unread, unsent;  // what is said before the connection is there waits for it
    // News posted to the call thread but not yet handled there. Shared with those tasks, so that
    // they can count down even when the Stream is gone; atomic, since the two threads count in
    // opposite directions.
    std::shared_ptr<std::atomic<int>> waiting = std::make_shared<std::atomic<int>>(0);

    void listen(const sa& place);
    void meet(const FloorFarEnd& wanted, std::weak_ptr<FloorLink::Listener> hears);
    bool expects(const sa& caller) const;
    void connect();
    void drop();
    void lose();
    bool encrypt();
    bool is_trusted() const;
    void begin();  // once the far end is known and there
    void read();
    void write();

    template <typename... Arguments>
    void tell(std::function<void(Arguments...)> FloorLink::Listener::* what, const auto&... news) {
        // Counted before posting and released before the listener is looked up, so news for a
        // listener that is gone is counted down too. The weak pointer drops what arrives after
        // meet() has replaced the listener or the link has been destroyed.
        ++*waiting;
        call_thread::post([listener = listener, waiting = waiting, what, news...] {
            --*waiting;
            if (const auto hears = listener.lock()) ((*hears).*what)(news...);
        });
    }
};

// Needs `far_end` to be set. Only the address is compared, because the source port of a caller
// can't be foretold. When we are to connect ourselves, nobody is expected.
bool Stream::expects(const sa& caller) const {
    sa expected{};
    return !far_end->we_connect && sa_set_str(&expected, far_end->address.c_str(), 0) == 0 &&
           sa_cmp(&caller, &expected, SA_ADDR);
}

Stream& stream_of(void* context) { return *static_cast<Stream*>(context); }

void on_open(void* context) {
    stream_of(context).is_open = true;
    stream_of(context).begin();
}

void on_bytes(mbuf* bytes, void* context) {
    Stream& stream = stream_of(context);
    // TCP keeps no borders between messages, so bytes are gathered here until read() finds a whole
    // one. Before the far end is described they just stay.
    stream.unread.append(reinterpret_cast<const char*>(mbuf_buf(bytes)), mbuf_get_left(bytes));
    stream.read();
}

void on_end(int, void* context) { stream_of(context).lose(); }

// The far end may be here before its description is. A new connection takes the place of an old one.
void on_caller(const sa* caller, void* context) {
    Stream& stream = stream_of(context);
    // Without a description the first caller is let in and further ones are rejected while it is
    // connected. With one, only the expected address gets in, and it may replace its own older
    // connection.
    if (stream.far_end ? !stream.expects(*caller) : bool{stream.connection}) return tcp_reject(stream.door.get());
    stream.drop();
    // drop() rather than lose(): `unsent` keeps waiting for another caller, and the listener isn't
    // told of a break.
    if (tcp_accept(stream.connection.out(), stream.door.get(), on_open, on_bytes, on_end, context) != 0 ||
        !stream.encrypt())
        stream.drop();
}

void Stream::listen(const sa& place) {
    local = place;
    if (const int error = tcp_listen(door.out(), &local, on_caller, this))
        LOG_ERROR("the right to present can't be passed at port %u: %s", sa_port(&local), strerror(error));
    // The same address later serves as the start of outgoing connections. With port 0 the system
    // picks a free one for them, as the door holds the other.
    sa_set_port(&local, 0);
}

void Stream::meet(const FloorFarEnd& wanted, std::weak_ptr<FloorLink::Listener> hears) {
    far_end = wanted;
    listener = std::move(hears);
    sa caller{};
    // A caller who came before the description stays only if its address fits. If we are to
    // connect, expects() is false for everybody, so an existing connection is dropped and
    // connect() opens a new one.
    if (connection && (tcp_conn_peer_get(connection.get(), &caller) != 0 || !expects(caller))) drop();
    connect();
    // An accepted connection may be open already, and then on_open() won't come again; for one
    // that is still being set up this does nothing.
    begin();
}

void Stream::connect() {
    // Does nothing while a connection exists, so a retry whose timer fires late does no harm.
    if (!far_end || !far_end->we_connect || connection) return;
    sa peer{};
    if (sa_set_str(&peer, far_end->address.c_str(), far_end->port) != 0 ||
        tcp_connect_bind(connection.out(), &peer, on_open, on_bytes, on_end, &local, this) != 0 || !encrypt())
        lose();
}

bool Stream::encrypt() {
    return !certificate || tls_start_tcp(encryption.out(), certificate.get(), connection.get(), 0) == 0;
}

// The library may be in the middle of a report on it.
void Stream::drop() {
    // Without handlers the library can't call back into this Stream for a connection that it has
    // given up.
    if (connection) tcp_set_handlers(connection.get(), nullptr, nullptr, nullptr, nullptr);
    // The last references move into a task for the library's thread, so the objects are released
    // only after the running callback has returned. `unsent` is left alone; lose() clears it.
    const auto last =
        std::make_shared<std::pair<Ref<tls_conn>, Ref<tcp_conn>>>(std::move(encryption), std::move(connection));
    engine::post([last] {});
    is_open = false;
    unread.clear();
}

void Stream::lose() {
    drop();
    unsent.clear();
    tell(&FloorLink::Listener::broken);
}

// The far end's description vouches for its certificate; nobody else does.
bool Stream::is_trusted() const {
    if (!certificate) return true;
    std::string_view wanted = far_end->fingerprint;
    // The fingerprint reads like "SHA-256 4A:AD:...". The first word picks the digest; anything
    // but SHA-1 is compared as SHA-256.
    const bool is_sha1 = same(cut(wanted, ' '), "SHA-1");
    std::array<uint8_t, 32> digest{};
    const size_t size = is_sha1 ? 20 : 32;
    if (tls_peer_fingerprint(encryption.get(), is_sha1 ? TLS_FINGERPRINT_SHA1 : TLS_FINGERPRINT_SHA256, digest.data(),
                             digest.size()) != 0)
        return false;
    for (size_t i = 0; i < size; ++i) {
        const std::string_view byte = cut(wanted, ':');
        // 256 equals no byte, so a pair that is missing or can't be read fails the comparison.
        // "4A" gives 74.
        unsigned value = 256;
        std::from_chars(byte.data(), byte.data() + byte.size(), value, 16);
        if (value != digest[i]) return false;
    }
    // Anything left over means that the fingerprint is longer than the digest, which is no match
    // either.
    return !far_end->fingerprint.empty() && wanted.empty();
}

void Stream::begin() {
    // on_open() and meet() may come in either order. Both call this, and the one that comes second
    // gets past this line.
    if (!is_open || !far_end) return;
    if (!is_trusted()) {
        LOG_WARNING("the far end shows another certificate than it said");
        return lose();
    }
    // Posted before read() posts any message, so the listener hears of the opening first.
    tell(&FloorLink::Listener::open);
    if (!unsent.empty()) write();
    read();
}

void Stream::write() {
    const std::string bytes = std::exchange(unsent, {});
    const Ref<mbuf> buffer(mbuf_alloc(bytes.size()));
    mbuf_write_mem(buffer.get(), reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    // Writing has moved the position to the end, and tcp_send() sends from the position onwards.
    mbuf_set_pos(buffer.get(), 0);
    if (tcp_send(connection.get(), buffer.get()) != 0) lose();
}

void Stream::read() {
    while (far_end) {
        const auto size = bfcp::size_of_first(unread);
        // An announced size that is too large ends the connection at once, without waiting for the
        // bytes. So does a call thread with more than 100 pieces of news still to handle, which
        // keeps a fast sender from filling the memory.
        if ((size && *size > longest_message) || *waiting > most_waiting) return lose();
        // An incomplete message waits for more bytes: of a size of 24 with 20 here, nothing is
        // taken; with 60 here, 24 are passed on and the loop looks at the other 36.
        if (!size || unread.size() < *size) return;
        tell(&FloorLink::Listener::message, unread.substr(0, *size));
        unread.erase(0, *size);
    }
    // Also bounds what a caller can send before its description is known, when the loop above
    // doesn't run.
    if (unread.size() > longest_message) lose();
}

// The half for the call thread. It touches the Stream only through tasks for the library's thread.
// Its listeners use `this` on the call thread, so it has to be destroyed there: `listener_` goes
// with it, and news still on the way finds nobody.
class StreamLink : public FloorLink {
public:
    StreamLink(std::shared_ptr<Stream> stream, uint16_t port) : stream_(std::move(stream)), port_(port) {}

    ~StreamLink() override {
        // The task takes the stream along, so that connection and door are closed on the library's
        // thread. The door must go before the Stream, whose plain address it holds as context.
        engine::post([stream = std::move(stream_)] {
            stream->drop();
            stream->door.reset();
        });
    }

    uint16_t port() const override { return port_; }

    void meet(const FloorFarEnd& far_end, Listener listener) override {
        tries_ = 0;
        const auto open = listener.open;
        const auto broken = listener.broken;
        listener.open = [this, open] {
            tries_ = 0;
            open();
        };
        listener.broken = [this, broken] {
            // Failures 1 to 5 in a row each start another try after a second; the sixth doesn't.
            // An opened connection sets the count back. The caller's own `broken` is called every
            // time, also when a try follows.
            if (++tries_ <= most_tries)
                again_.start(std::chrono::seconds(1),
                             [this] { engine::post([stream = stream_] { stream->connect(); }); });
            broken();
        };
        // Replacing the pointer ends the former listener, so its outstanding news is dropped.
        listener_ = std::make_shared<Listener>(std::move(listener));
        engine::post(
            [stream = stream_, far_end, listener = std::weak_ptr(listener_)] { stream->meet(far_end, listener); });
    }

    void send(const std::string& message) override {
        engine::post([stream = stream_, message] {
            // The size is checked before adding, so the last message may carry `unsent` beyond the
            // limit.
            if (stream->unsent.size() < longest_message) stream->unsent += message;
            if (stream->is_open) stream->write();
        });
    }

private:
    static constexpr int most_tries = 5;

    std::shared_ptr<Stream> stream_;
    const uint16_t port_;
    std::shared_ptr<Listener> listener_;
    call_thread::Timer again_;
    int tries_ = 0;
};

}  // namespace

// Gives null when the certificate is missing, no port is free or the address can't be read. The
// door itself is opened later on the library's thread; if that fails, it is only logged and the
// link exists all the same.
std::unique_ptr<FloorLink> listen_for_stream(const std::string& address, PortRange ports, bool encrypted) {
    const auto stream = std::make_shared<Stream>();
    if (encrypted) {
        stream->certificate = floor_certificate();
        if (!stream->certificate) return nullptr;
    }
    const uint16_t port = ports.search([&](uint16_t candidate) -> uint16_t {
        // Candidate 0 stands for any free port; a result of 0 means that the candidate can't be
        // had.
        if (candidate == 0) return free_port(address, true);
        return is_port_free(address, candidate, true) ? candidate : 0;
    });
    sa local{};
    if (!port || sa_set_str(&local, address.c_str(), port) != 0) return nullptr;
    engine::post([stream, local] { stream->listen(local); });
    return std::make_unique<StreamLink>(stream, port);
}

}  // namespace zan::sip
