// A name server that knows what the test tells it.
#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

namespace zan::test {

class NameServer {
public:
    explicit NameServer(const std::string& host, uint16_t port = 5353);
    ~NameServer();

    void add_address(const std::string& name, const std::string& address);
    void add_server(const std::string& service, uint16_t priority, const std::string& target, uint16_t port);
    void add_service(const std::string& domain, const std::string& kind, const std::string& replacement);

    std::atomic<int> questions = 0;
    std::atomic<bool> silent = false;
    std::atomic<bool> knows_only_addresses = false;  // and is silent about everything else
    std::atomic<uint16_t> refusal = 0;               // 2: it has failed, 5: it doesn't talk to everybody
    std::atomic<bool> has_long_answers = false;      // that don't fit into a datagram
    std::atomic<bool> takes_turns = false;           // each answer begins with another record
    std::atomic<bool> is_forestalled = false;        // by somebody at another address, who says "192.0.2.66"

private:
    void run();
    std::string answer_to(const std::string& question, bool by_tcp);
    void add(const std::string& name, uint16_t type, std::string data);

    std::mutex guard_;
    std::map<std::pair<std::string, uint16_t>, std::vector<std::string>> records_;  // name and type: data
    int socket_ = -1, listener_ = -1;
    std::atomic<bool> stops_ = false;
    std::thread thread_;
};

}  // namespace zan::test
