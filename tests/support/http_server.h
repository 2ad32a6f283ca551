// A web server that tests script: it keeps what it is asked, and answers well, badly or not at all. A TlsDoor before it
// makes https of it.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "support/addresses.h"
#include "support/patience.h"

namespace zan::test {

struct HttpRequest {
    std::string path;     // with what follows a question mark
    std::string headers;  // as they came
    std::string body;

    std::string header(const std::string& name) const;  // "": there is none
};

// One request on each connection, several at a time.
class HttpServer {
public:
    // The whole reply, status line and all; then the connection is closed. An empty one closes it at once.
    using Answer = std::function<std::string(const HttpRequest&)>;

    explicit HttpServer(Answer answer, std::string host = own_address(5), uint16_t port = 8080);
    ~HttpServer();

    const std::string host;
    const uint16_t port;
    std::atomic<bool> silent = false;  // takes requests, and says nothing

    std::optional<HttpRequest> next(std::chrono::milliseconds limit = patience);
    int count() const;  // of all requests until now

private:
    void run();
    void serve(int connection);

    const Answer answer_;
    int listener_ = -1;
    std::atomic<bool> ends_ = false;
    mutable std::mutex lock_;
    std::condition_variable arrived_;
    std::deque<HttpRequest> requests_;
    int count_ = 0;
    std::vector<std::thread> connections_;
    std::thread thread_;
};

std::string http_reply(const std::string& body, const std::string& status = "200 OK", const std::string& headers = "");

}  // namespace zan::test
