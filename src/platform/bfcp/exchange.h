// Requests and answers between the two ends of a BFCP connection: each request has one answer, and over datagrams it is
// repeated until that comes. For the call thread.
#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/bfcp/fragments.h"
#include "platform/bfcp/message.h"
#include "platform/call_thread/call_thread.h"

namespace zan::bfcp {

using Send = std::function<void(const std::string& bytes)>;
using OnAnswer = std::function<void(const Message* answer)>;  // null: none came

class Exchange {
public:
    Exchange(bool over_datagrams, Send send);

    void ask(Message request, OnAnswer on_answer);
    void answer(const Message& request, Message answer);
    void refuse(const Message& request, Error error, std::string details = {});

    // What a server tells by itself, and the far end's confirmation. They are needed only over datagrams.
    void tell(Message notice);
    void confirm(const Message& notice, Primitive confirmation);

    void say(Message last_word);  // nobody waits for the answer

    // The request that came, if it was one, and a new one.
    std::optional<Message> take(std::string_view bytes);

private:
    using milliseconds = std::chrono::milliseconds;

    struct Asked {
        Primitive primitive{};
        std::string bytes;
        OnAnswer on_answer;
        call_thread::Timer next;
    };
    struct Answered {
        std::string bytes;
        milliseconds forgotten_at{};
    };

    void send(const std::string& message);
    uint16_t next_transaction();
    void repeat(Asked& asked, uint16_t transaction, milliseconds pause);
    void finish(uint16_t transaction, const Message* answer);

    const bool over_datagrams_;
    const Send send_;
    uint8_t version_;  // some old telephones know only the first, also over datagrams
    uint16_t last_transaction_;
    Fragments fragments_;
    std::map<uint16_t, Asked> asked_;
    std::map<std::pair<uint16_t, Primitive>, Answered> answered_;  // over datagrams a request may come again
};

}  // namespace zan::bfcp
