/*
 * Plays a SIP endpoint on real sockets, UDP and TCP at the same address and port. One thread polls
 * them, cuts the bytes into messages and marks each with the number of the way it came. It answers
 * REGISTERs of known users itself and queues the rest, which next() hands to the test, also on
 * behalf of expect() and hears_nothing_of(). Answers go back by that number, a key of ways_, which
 * has an entry for each TCP connection and each UDP sender. guard_ covers the queue, ways,
 * passwords and bindings; it is not recursive, so code that holds it must not call a method that
 * locks.
 */
#include "support/sip_peer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>

namespace zan::test {

std::function<void()> while_waiting;

namespace {

int bound_socket(int type, const std::string& host, uint16_t port) {
    const int socket = ::socket(AF_INET, type | SOCK_CLOEXEC, 0), on = 1;
    // Lets a test take the port again while TCP connections of an earlier one still linger in
    // TIME_WAIT.
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    const sockaddr_in address = address_of(host, port);
    // The failure is only recorded: the test goes on with a socket that is not bound as asked.
    if (bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        ADD_FAILURE() << "port " << port << " of " << host << " is taken";
    return socket;
}

// Not even the system answers.
void ignore_all(int socket) {
    // A filter that returns 0 keeps no byte of any packet, so the kernel drops it before TCP can
    // acknowledge or reset.
    sock_filter take_nothing{BPF_RET | BPF_K, 0, 0, 0};
    const sock_fprog filter{1, &take_nothing};
    setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter);
}

// Requests match by method, answers by status alone: a 200 to an INVITE matches "200" and not
// "INVITE".
bool is(const SipText& message, const std::string& wanted) {
    return message.is_request() ? message.method() == wanted : std::to_string(message.status()) == wanted;
}

}  // namespace

SipPeer::SipPeer(std::string own_host, uint16_t own_port) : host(std::move(own_host)), port(own_port) {
    datagrams_ = bound_socket(SOCK_DGRAM, host, port);
    listener_ = bound_socket(SOCK_STREAM, host, port);
    listen(listener_, 8);
    // Started last, since run() polls both sockets from its first round.
    thread_ = std::thread([this] { run(); });
}

SipPeer::~SipPeer() {
    stops_ = true;
    // Joined before the sockets are closed, so that the thread doesn't poll descriptors that are
    // gone.
    thread_.join();
    // UDP ways all share datagrams_, which is closed once below.
    for (const auto& [id, way] : ways_)
        if (way.is_stream) close(way.socket);
    close(datagrams_);
    close(listener_);
}

void SipPeer::add_user(const std::string& name, const std::string& password) {
    std::lock_guard lock(guard_);
    passwords_[name] = password;
}

void SipPeer::drop_connections() {
    std::lock_guard lock(guard_);
    // A shutdown wakes the poll in run() and keeps the descriptor reserved; a close here would
    // free its number while the thread may still be using it.
    for (const auto& [id, way] : ways_)
        if (way.is_stream) shutdown(way.socket, SHUT_RDWR);  // the reading thread closes it
}

void SipPeer::forget_connections() {
    std::lock_guard lock(guard_);
    for (const auto& [id, way] : ways_)
        if (way.is_stream) ignore_all(way.socket);
}

// Filters the listener alone: new connections get no reply to their SYN, while those already
// accepted go on.
void SipPeer::swallow_connections() { ignore_all(listener_); }

SipPeer::Binding SipPeer::binding(const std::string& name) const {
    std::lock_guard lock(guard_);
    const auto found = bindings_.find(name);
    // A user who never sent a REGISTER gets an empty contact and counts of zero.
    return found == bindings_.end() ? Binding() : found->second;
}

// ---- Receiving

void SipPeer::run() {
    while (!stops_) {
        // Built anew each round because connections come and go. The streams start at index 2, so
        // sockets[2] belongs to ids[0].
        std::vector<pollfd> sockets{{datagrams_, POLLIN, 0}, {listener_, POLLIN, 0}};
        std::vector<int> ids;
        {
            std::lock_guard lock(guard_);
            for (const auto& [id, way] : ways_)
                if (way.is_stream) {
                    sockets.push_back({way.socket, POLLIN, 0});
                    ids.push_back(id);
                }
        }
        // The limit of 20 ms lets the loop notice stops_ and the connections that send() has added
        // meanwhile.
        if (poll(sockets.data(), sockets.size(), 20) <= 0) continue;
        if (sockets[0].revents) read_datagram();
        if (sockets[1].revents) {
            sockaddr_in from{};
            socklen_t size = sizeof from;
            const int socket = accept(listener_, reinterpret_cast<sockaddr*>(&from), &size);
            std::lock_guard lock(guard_);
            ways_[++last_way_] = {socket, true, inet_ntoa(from.sin_addr), ntohs(from.sin_port), {}};
        }
        for (size_t i = 2; i < sockets.size(); ++i)
            if (sockets[i].revents) {
                std::unique_lock lock(guard_);
                const auto way = ways_.find(ids[i - 2]);
                // read_stream() locks for itself, so the lock can't be kept. The iterator stays
                // valid without it: only this thread erases ways, and insertions don't move map
                // entries.
                lock.unlock();
                if (!read_stream(way->second)) {
                    lock.lock();
                    close(way->second.socket);
                    ways_.erase(way);
                }
            }
    }
}

void SipPeer::read_datagram() {
    char buffer[65536];
    sockaddr_in from{};
    socklen_t size = sizeof from;
    const ssize_t length = recvfrom(datagrams_, buffer, sizeof buffer, 0, reinterpret_cast<sockaddr*>(&from), &size);
    // Four bytes are the length of a double CRLF, the usual keep-alive. They are counted even
    // while the peer is silent, and neither they nor anything shorter, a failed read included, is
    // parsed.
    if (length == 4) ++reminders;
    if (length <= 4 || silent) return;
    SipText message = SipText::parse({buffer, static_cast<size_t>(length)});
    message.from_host = inet_ntoa(from.sin_addr);
    message.from_port = ntohs(from.sin_port);
    {
        std::lock_guard lock(guard_);
        // UDP has no connection, so the sender's host and port stand for one; a sender that
        // returns keeps his number.
        const auto is_from_there = [&](const auto& known) {
            const Way& way = known.second;
            return !way.is_stream && way.host == message.from_host && way.port == message.from_port;
        };
        auto way = std::ranges::find_if(ways_, is_from_there);
        if (way == ways_.end())
            way = ways_.emplace(++last_way_, Way{datagrams_, false, message.from_host, message.from_port, {}}).first;
        message.path = way->first;
    }
    arrived(std::move(message));
}

// TCP keeps no message boundaries, so bytes gather in way.unread until a whole message is there;
// one read may bring half a message or several. False means that the connection has ended and
// run() must close it; true also covers a message still incomplete.
bool SipPeer::read_stream(Way& way) {
    char buffer[16384];
    const ssize_t length = recv(way.socket, buffer, sizeof buffer, 0);
    if (length <= 0) return false;
    way.unread.append(buffer, static_cast<size_t>(length));
    while (true) {
        // Drops the blank lines that serve as keep-alives between messages. If there is nothing
        // else, the search gives npos and everything is erased.
        way.unread.erase(0, way.unread.find_first_not_of("\r\n"));
        const size_t end = way.unread.find("\r\n\r\n");
        if (end == way.unread.npos) return true;
        const SipText head = SipText::parse(std::string_view(way.unread).substr(0, end));
        const std::string body_size = head.header("Content-Length");
        // With the blank line at 300 and a Content-Length of 120, the message takes 300 + 4 + 120
        // = 424 bytes. Without that header it ends with its head.
        const size_t size = end + 4 + (body_size.empty() ? 0 : std::stoul(body_size));
        if (way.unread.size() < size) return true;
        SipText message = SipText::parse(std::string_view(way.unread).substr(0, size));
        way.unread.erase(0, size);
        message.from_host = way.host;
        message.from_port = way.port;
        {
            std::lock_guard lock(guard_);
            // A way doesn't know its own key, so it is found by its address in the map.
            for (const auto& [id, other] : ways_)
                if (&other == &way) message.path = id;
        }
        // A silent peer still reads, so the connection stays open and the sender sees no error.
        if (!silent) arrived(std::move(message));
    }
}

void SipPeer::arrived(SipText message) {
    // A REGISTER of a user that add_user() doesn't know goes to the queue, for the test to answer
    // by hand.
    if (message.method() == "REGISTER" && message.is_request() && handle_register(message)) return;
    std::lock_guard lock(guard_);
    messages_.push_back(std::move(message));
    news_.notify_all();
}

bool SipPeer::handle_register(const SipText& message) {
    const std::string address = uri_in(message.header("To"));
    // In "sip:2001@host" begin is 4 and the '@' is at 8, which leaves "2001".
    const size_t begin = address.find(':') + 1;
    const std::string name = address.substr(begin, address.find('@') - begin);
    std::string password;
    {
        std::lock_guard lock(guard_);
        const auto user = passwords_.find(name);
        if (user == passwords_.end()) return false;
        // Copied so that the lock is free again before the answer goes out, because send_back()
        // takes it.
        password = user->second;
    }
    // Another loopback address than our own means the request was meant for a different peer.
    // Names and other addresses pass.
    if (const std::string domain = address.substr(address.find('@') + 1);
        domain.starts_with("127.") && domain != host) {
        reply(message, 404, "Not Found");
        return true;
    }
    const std::string proof = message.header("Authorization");
    const auto value = [&](const char* key) { return value_in(proof, key); };
    // The digest of HTTP with qop "auth": a hash of user, realm and password, then nonce, count,
    // client nonce and a hash of method and URI. The realm is `host`, as in the challenge below,
    // so the two must change together.
    const std::string expected =
        md5_hex(md5_hex(value("username") + ':' + host + ':' + password) + ':' + nonce_ + ':' + value("nc") + ':' +
                value("cnonce") + ":auth:" + md5_hex("REGISTER:" + value("uri")));
    // The nonce is compared too, as a digest made for another challenge can be correct in itself.
    const bool right = !proof.empty() && value("response") == expected && value("nonce") == nonce_;
    {
        std::lock_guard lock(guard_);
        Binding& binding = bindings_[name];
        // Raises one of three counts: no proof at all is a first attempt, not a refusal.
        ++(proof.empty() ? binding.asked : right ? binding.accepted : binding.refused);
        const std::string contact = message.header("Contact");
        // A REGISTER without a Contact merely asks and leaves the binding alone, and so does one
        // that register_status turns down. An "expires" of 0 in the Contact removes the binding.
        if (right && register_status == 200 && !contact.empty())
            binding.contact = value_in(contact, "expires") == "0" ? "" : uri_in(contact);
        news_.notify_all();
    }
    // A missing and a wrong digest both get 401 with the challenge, so the phone can try again.
    SipText answer = answer_to(message, right ? register_status.load() : 401, right ? "OK" : "Unauthorized");
    if (!right)
        answer.add("WWW-Authenticate", "Digest realm=\"" + host + "\", nonce=\"" + nonce_ + "\", qop=\"auth\"");
    else if (!message.header("Contact").empty())
        answer.set("Contact", '<' + uri_in(message.header("Contact")) + ">;expires=" + std::to_string(seconds_granted));
    send_back(message, answer);
    return true;
}

// ---- What a test does

std::optional<SipText> SipPeer::next(std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (true) {
        {
            std::unique_lock lock(guard_);
            // With a hook the wait is cut to 1 ms, so that the test's own work runs often.
            news_.wait_for(lock, std::chrono::milliseconds(while_waiting ? 1 : 20),
                           [this] { return !messages_.empty(); });
            if (!messages_.empty()) {
                SipText message = std::move(messages_.front());
                messages_.pop_front();
                return message;
            }
        }
        // Called without the lock, since the hook may use this peer.
        if (while_waiting) while_waiting();
        // Checked after the queue, so a message that is already there is returned even with a
        // limit of zero.
        if (std::chrono::steady_clock::now() > end) return std::nullopt;
    }
}

SipText SipPeer::expect(const std::string& wanted, std::chrono::milliseconds limit) {
    std::string others;
    const auto end = std::chrono::steady_clock::now() + limit;
    while (std::chrono::steady_clock::now() < end) {
        const auto message =
            next(std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now()));
        if (!message) break;
        if (is(*message, wanted)) return *message;
        others += "\n  " + message->start;
    }
    ADD_FAILURE() << "no " << wanted << " came to " << host << (others.empty() ? "" : ", but") << others;
    // The failure doesn't stop the test, so the caller goes on with an empty message.
    return {};
}

// Takes messages from the queue, older ones included: whatever differs from `method` is lost to
// later calls.
bool SipPeer::hears_nothing_of(const std::string& method, std::chrono::milliseconds time) {
    const auto end = std::chrono::steady_clock::now() + time;
    while (std::chrono::steady_clock::now() < end)
        if (const auto message = next(std::chrono::milliseconds(20)); message && is(*message, method)) return false;
    return true;
}

SipText SipPeer::answer_to(const SipText& request, int status, const std::string& reason) const {
    SipText answer;
    answer.start = "SIP/2.0 " + std::to_string(status) + ' ' + reason;
    for (const std::string& via : request.all("Via")) {
        const bool has_rport = via.find(";rport") != via.npos && via.find(";rport=") == via.npos;
        // An empty rport asks for the port that the request really came from. From port 5070,
        // ";rport;branch=x" becomes ";rport=5070;received=" with the sender's host, then
        // ";branch=x". The 6 is the length of ";rport".
        answer.add("Via", has_rport ? std::string(via).replace(via.find(";rport"), 6,
                                                               ";rport=" + std::to_string(request.from_port) +
                                                                   ";received=" + request.from_host)
                                    : via);
    }
    for (const std::string& route : request.all("Record-Route")) answer.add("Record-Route", route);
    answer.add("From", request.header("From"));
    const std::string to = request.header("To");
    // Within a call the To already has its tag, which must stay the same; a 100 needs none.
    answer.add("To", to.find(";tag=") != to.npos || status == 100 ? to : to + ";tag=" + tag);
    answer.add("Call-ID", request.header("Call-ID"));
    answer.add("CSeq", request.header("CSeq"));
    answer.add("Contact", "<sip:peer@" + host + ':' + std::to_string(port) + '>');
    return answer;
}

void SipPeer::reply(const SipText& request, int status, const std::string& reason) {
    send_back(request, answer_to(request, status, reason));
}

void SipPeer::send_back(const SipText& message, const SipText& answer) {
    std::lock_guard lock(guard_);
    // The lock keeps run() from closing the socket during the write. If the way is gone by now,
    // nothing is sent.
    if (const auto way = ways_.find(message.path); way != ways_.end()) write(way->second, answer.text());
}

SipText SipPeer::request(const std::string& method, const std::string& uri) const {
    SipText request;
    request.start = method + ' ' + uri + " SIP/2.0";
    // SIP demands that a branch begin with z9hG4bK; the random rest tells transactions apart.
    request.add("Via", "SIP/2.0/UDP " + host + ':' + std::to_string(port) + ";rport;branch=z9hG4bK" + random_text());
    request.add("Max-Forwards", "70");
    request.add("From", "<sip:peer@" + host + ">;tag=" + tag);
    request.add("To", '<' + uri + '>');
    request.add("Call-ID", random_text(16));
    request.add("CSeq", "1 " + method);
    request.add("Contact", "<sip:peer@" + host + ':' + std::to_string(port) + '>');
    return request;
}

void SipPeer::send(const SipText& message, const std::string& to_host, uint16_t to_port, bool by_tcp) {
    if (!by_tcp) return send_raw(message.text(), to_host, to_port);
    // Port 0 lets the system choose, as the listener has our own port.
    const int socket = bound_socket(SOCK_STREAM, host, 0);
    const sockaddr_in address = address_of(to_host, to_port);
    if (connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        ADD_FAILURE() << "nobody listens at " << to_host;
    std::lock_guard lock(guard_);
    // Entered among the ways so that run() polls it and reads what the other side sends back.
    Way& way = ways_[++last_way_] = {socket, true, to_host, to_port, {}};
    write(way, message.text());
}

void SipPeer::send_raw(std::string_view bytes, const std::string& to_host, uint16_t to_port) {
    // This way is made for one write and not stored; answers arrive at datagrams_ like any other
    // datagram.
    write({datagrams_, false, to_host, to_port, {}}, bytes);
}

void SipPeer::write(const Way& way, std::string_view bytes) {
    if (way.is_stream) {
        ::send(way.socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (!hangs_up_by_tcp) return;
        // What has come meanwhile stays unread.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        // What is drained here is lost to read_stream(). It also matters for the close in run():
        // Linux resets a TCP connection that is closed with bytes unread.
        std::array<char, 65536> unread;
        while (recv(way.socket, unread.data(), unread.size(), MSG_DONTWAIT) > 0) continue;
        // Only shut down, because run() owns the close and the entry in ways_.
        shutdown(way.socket, SHUT_RDWR);
        return;
    }
    const sockaddr_in address = address_of(way.host, way.port);
    sendto(way.socket, bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr*>(&address), sizeof address);
}

}  // namespace zan::test
