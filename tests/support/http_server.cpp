#include "support/http_server.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

namespace zan::test {

namespace {

bool readable(int socket) {
    pollfd wanted{socket, POLLIN, 0};
    return poll(&wanted, 1, 20) > 0;
}

bool is_complete(const std::string& text, HttpRequest& request) {
    const size_t end = text.find("\r\n\r\n");
    if (end == std::string::npos) return false;
    const size_t first_line = text.find("\r\n");
    const size_t path = text.find(' ') + 1;
    request.path = text.substr(path, text.find(' ', path) - path);
    request.headers = text.substr(first_line + 2, end - first_line);
    request.body = text.substr(end + 4);
    return request.body.size() >= std::strtoul(request.header("Content-Length").c_str(), nullptr, 10);
}

}  // namespace

std::string HttpRequest::header(const std::string& name) const {
    for (size_t at = 0; at < headers.size();) {
        const size_t end = std::min(headers.find("\r\n", at), headers.size());
        const std::string line = headers.substr(at, end - at);
        if (strncasecmp(line.c_str(), (name + ':').c_str(), name.size() + 1) == 0) {
            const size_t value = line.find_first_not_of(' ', name.size() + 1);
            return value == std::string::npos ? "" : line.substr(value);
        }
        at = end + 2;
    }
    return "";
}

std::string http_reply(const std::string& body, const std::string& status, const std::string& headers) {
    return "HTTP/1.1 " + status + "\r\nContent-Type: text/xml\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n" + headers + "\r\n" + body;
}

HttpServer::HttpServer(Answer answer, std::string host, uint16_t port)
    : host(std::move(host)), port(port), answer_(std::move(answer)) {
    listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int on = 1;
    setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    inet_pton(AF_INET, this->host.c_str(), &address.sin_addr);
    EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    EXPECT_EQ(listen(listener_, 20), 0);
    thread_ = std::thread([this] { run(); });
}

HttpServer::~HttpServer() {
    ends_ = true;
    thread_.join();
    for (std::thread& connection : connections_) connection.join();
    close(listener_);
}

void HttpServer::run() {
    while (!ends_)
        if (readable(listener_))
            connections_.emplace_back([this, connection = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)] {
                serve(connection);
                close(connection);
            });
}

void HttpServer::serve(int connection) {
    std::string text;
    HttpRequest request;
    while (!ends_ && !is_complete(text, request)) {
        if (!readable(connection)) continue;
        char buffer[4096];
        const ssize_t length = recv(connection, buffer, sizeof buffer, 0);
        if (length <= 0) return;
        text.append(buffer, static_cast<size_t>(length));
    }
    if (ends_) return;
    {
        std::lock_guard guard(lock_);
        requests_.push_back(request);
        ++count_;
    }
    arrived_.notify_all();
    while (silent && !ends_) readable(connection) ? usleep(20000) : 0;
    const std::string reply = ends_ ? "" : answer_(request);
    for (size_t sent = 0; sent < reply.size() && !ends_;) {
        const ssize_t length = send(connection, reply.data() + sent, reply.size() - sent, MSG_NOSIGNAL);
        if (length <= 0) return;
        sent += static_cast<size_t>(length);
    }
}

std::optional<HttpRequest> HttpServer::next(std::chrono::milliseconds limit) {
    std::unique_lock guard(lock_);
    if (!arrived_.wait_for(guard, limit, [this] { return !requests_.empty(); })) return {};
    HttpRequest request = std::move(requests_.front());
    requests_.pop_front();
    return request;
}

int HttpServer::count() const {
    std::lock_guard guard(lock_);
    return count_;
}

}  // namespace zan::test
