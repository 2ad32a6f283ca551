/*
 * Numbers outgoing requests, matches incoming messages to them and hands the caller the requests
 * it has to serve. ask() files a request in asked_ under its transaction, where a timer runs until
 * take() sees a fitting answer or the pauses are used up; both ways end in finish(). answer()
 * keeps what it sends over datagrams in answered_, so that take() can send it again when the same
 * request returns. Over streams nothing is repeated and answered_ stays empty.
 */
#include "platform/bfcp/exchange.h"

#include <random>

#include "common/log.h"
#include "platform/timers/timers.h"

namespace zan::bfcp {

namespace {

using namespace std::chrono_literals;

// A request goes out at once and again after 0.5, 1.5 and 3.5 s; at 7.5 s it is given up. repeat()
// stops when the pause equals last_pause, so that must be first_pause doubled a whole number of
// times: with 5000 ms it would never stop.
constexpr auto first_pause = 500ms, last_pause = 4000ms;  // between repetitions; it doubles
constexpr auto kept_for = 10s;                            // longer than anybody repeats a request
constexpr size_t most_kept = 64;

// The transaction alone proves nothing, as the far end's own requests may bear the same number;
// the kind has to fit too. A request of a kind not listed can't be matched and ends with null.
bool answers(Primitive answer, Primitive request) {
    switch (request) {
        case Primitive::floor_request:
        case Primitive::floor_release:
        case Primitive::floor_request_query:
            return answer == Primitive::floor_request_status || answer == Primitive::error;
        case Primitive::floor_query:
            return answer == Primitive::floor_status || answer == Primitive::error;
        case Primitive::hello:
            return answer == Primitive::hello_ack || answer == Primitive::error;
        case Primitive::floor_request_status:
            return answer == Primitive::floor_request_status_ack || answer == Primitive::error;
        case Primitive::floor_status:
            return answer == Primitive::floor_status_ack || answer == Primitive::error;
        case Primitive::goodbye:
            return answer == Primitive::goodbye_ack || answer == Primitive::error;
        case Primitive::conference_control:
            return answer == Primitive::conference_control_ack || answer == Primitive::error;
        default:
            return false;
    }
}

// What can only be an answer, and so is never answered itself.
bool is_only_answer(const Message& message) {
    // floor_request_status and floor_status are missing here because a server also sends them
    // unasked; for them the message's own is_answer decides.
    switch (message.primitive) {
        case Primitive::user_status:
        case Primitive::chair_action_ack:
        case Primitive::hello_ack:
        case Primitive::error:
        case Primitive::floor_request_status_ack:
        case Primitive::floor_status_ack:
        case Primitive::goodbye_ack:
        case Primitive::conference_control_ack:
            return true;
        default:
            return message.is_answer;
    }
}

}  // namespace

// The two ends count for themselves: with the same numbers, an answer could be taken for another's request.
Exchange::Exchange(bool over_datagrams, Send send)
    : over_datagrams_(over_datagrams),
      send_(std::move(send)),
      version_(over_datagrams ? for_datagrams : for_streams),
      last_transaction_(static_cast<uint16_t>(std::random_device{}())) {}

void Exchange::send(const std::string& message) {
    if (!over_datagrams_) return send_(message);
    for (const std::string& fragment : fragments_of(message)) send_(fragment);
}

uint16_t Exchange::next_transaction() {
    if (++last_transaction_ == 0) ++last_transaction_;  // 0 stands for none
    return last_transaction_;
}

void Exchange::ask(Message request, OnAnswer on_answer) {
    request.version = version_;
    request.transaction = next_transaction();
    Asked& asked = asked_[request.transaction];
    asked.primitive = request.primitive;
    asked.bytes = write(request);
    asked.on_answer = std::move(on_answer);
    send(asked.bytes);
    repeat(asked, request.transaction, first_pause);
}

void Exchange::repeat(Asked& asked, uint16_t transaction, milliseconds pause) {
    asked.next.start(pause, [this, &asked, transaction, pause] {
        if (pause == last_pause) return finish(transaction, nullptr);
        if (over_datagrams_) send(asked.bytes);
        repeat(asked, transaction, pause * 2);
    });
}

// The transaction must still be in asked_. The entry leaves the map before on_answer runs, so the
// callback may ask anew, and its timer goes with it.
void Exchange::finish(uint16_t transaction, const Message* answer) {
    const auto asked = asked_.extract(transaction);
    if (asked.mapped().on_answer) asked.mapped().on_answer(answer);
}

void Exchange::answer(const Message& request, Message answer) {
    // The far end gets its own version back if that is one of the two known; otherwise it gets
    // ours.
    const bool is_known = request.version == for_streams || request.version == for_datagrams;
    answer.version = is_known ? request.version : version_;
    answer.is_answer = true;
    answer.conference = request.conference;
    answer.transaction = request.transaction;
    answer.user = request.user;
    const std::string bytes = write(answer);
    if (over_datagrams_) {
        const auto now = timers::now();
        std::erase_if(answered_, [&](const auto& one) { return one.second.forgotten_at <= now; });
        // If 64 answers are left after the expired ones have gone, all are dropped. A request
        // repeated after that is served like a new one.
        if (answered_.size() >= most_kept) answered_.clear();
        answered_[{request.transaction, request.primitive}] = {bytes, now + kept_for};
    }
    send(bytes);
}

void Exchange::refuse(const Message& request, Error error, std::string details) {
    answer(request, {.primitive = Primitive::error, .error = error, .error_details = std::move(details)});
}

// With the datagram version a notice is a request: it is repeated until its confirmation comes,
// and nobody hears if none does. With the other it goes out once, with transaction 0, even over
// datagrams.
void Exchange::tell(Message notice) {
    if (version_ == for_datagrams) return ask(std::move(notice), nullptr);
    notice.transaction = 0;
    send(write(notice));
}

void Exchange::confirm(const Message& notice, Primitive confirmation) {
    if (notice.version == for_datagrams) answer(notice, {.primitive = confirmation});
}

void Exchange::say(Message last_word) {
    last_word.version = version_;
    last_word.transaction = next_transaction();
    send(write(last_word));
}

std::optional<Message> Exchange::take(std::string_view bytes) {
    // Has to outlive `bytes`, which points into it once the fragments are joined.
    std::optional<std::string> whole;
    if (over_datagrams_ && is_fragment(bytes)) {
        whole = fragments_.take(bytes);
        if (!whole) return std::nullopt;
        bytes = *whole;
    }
    Message message;
    const Error error = read(bytes, message);
    if (error != Error::none) {
        LOG_INFO_RARELY("a message %u of %zu bytes can't be read: error %u", static_cast<unsigned>(message.primitive),
                        bytes.size(), static_cast<unsigned>(error));
        // Without a full header there is no transaction to answer to. An unreadable answer gets no
        // error back, or two ends could go on sending each other errors.
        if (bytes.size() >= header_size && !is_only_answer(message))
            refuse(message, error, error == Error::unknown_mandatory_attribute ? message.error_details : std::string());
        return std::nullopt;
    }
    if (over_datagrams_) version_ = message.version;
    const auto asked = asked_.find(message.transaction);
    // This comes before the check for mere answers, since finish() is what stops the repetitions.
    if (asked != asked_.end() && answers(message.primitive, asked->second.primitive)) {
        finish(message.transaction, &message);
        return std::nullopt;
    }
    if (is_only_answer(message)) return std::nullopt;  // to a question that is over
    // Our answer was probably lost. The stored bytes go out again and the caller sees nothing, so
    // a request that has been answered isn't carried out twice.
    if (const auto before = answered_.find({message.transaction, message.primitive}); before != answered_.end()) {
        send(before->second.bytes);
        return std::nullopt;
    }
    return message;
}

}  // namespace zan::bfcp
