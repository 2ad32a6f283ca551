// A line of requests that belong together: a call's, a subscription's, the registrations of an account.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/sip/lines/digest.h"
#include "platform/sip/wire/exchange.h"

namespace zan::sip {

// One request of ours, with all the tries that a server's wish for a password costs.
struct Sent {
    Login user;  // who had the line then: the server may take its time to ask
    RequestId id = 0;
    uint32_t cseq = 0;
    std::vector<Challenge> challenges;  // of all servers on the way
    Headers credentials;                // the proofs for them
    bool is_cancelled = false;          // who wants the password for it doesn't get it any more

    void cancel() {
        is_cancelled = true;
        cancel_request(id);
    }
    void abandon() const { abandon_request(id); }
};
using SentPtr = std::shared_ptr<Sent>;

struct Dialog : std::enable_shared_from_this<Dialog> {
    explicit Dialog(uint32_t line);
    Dialog(uint32_t line, const Message& request);  // that the far end has begun
    Dialog(const Dialog& other);                    // a fork: the same beginning, another telephone
    ~Dialog();

    const uint32_t line;
    std::string call_id;
    std::string local_tag, remote_tag;
    std::string local, remote;  // From and To of our requests, without tags
    std::string target;         // the request URI
    std::vector<std::string> route;
    Target hop;  // where requests really go
    // Who began it, or for our own dialogs: where the first request went.
    Sender entrance = Sender::stranger;
    std::optional<std::string> realm;  // in which the password was asked for first
    uint32_t cseq = 0, remote_cseq = 0;
    std::optional<Login> user;  // who goes on speaking here, though the line may be another one's by now

    bool is_through_server() const { return entrance != Sender::stranger; }
    bool ends_at_server() const;  // nobody stands behind it

    SentPtr send(const std::string& method, const Headers& headers = {}, const Body& body = {},
                 OnAnswer on_answer = nullptr, OnConnectionLost on_connection_lost = nullptr);
    // For a 2xx to an INVITE. It is kept, and goes out again when the answer does.
    void acknowledge(const Sent& invite, const Body& body = {});
    void acknowledge_again(const Message& answer);  // also to an INVITE that was given up when the call ended

    // Takes the far end's tag, address and route from its answer or request.
    void learn_from_answer(const Message& answer);
    void learn_from_request(const Message& request);
    void learn_target(const Message& message);  // it may have moved

private:
    void choose_hop();
    Request request(const std::string& method, uint32_t number, const Headers& headers, const Body& body) const;

    Request last_ack_;
    uint32_t repeated_acks_ = 0;
};
using DialogPtr = std::shared_ptr<Dialog>;

Login user_of(uint32_t line);  // who has it now

}  // namespace zan::sip
