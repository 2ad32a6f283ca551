#include "platform/sip/wire/gate.h"

#include <malloc.h>

#include <chrono>
#include <unordered_map>
#include <unordered_set>

#include "common/log.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/methods.h"

namespace zan::sip::gate {

namespace {

constexpr uint32_t calls_a_second = 20;  // from one stranger
constexpr uint32_t strangers_calls_a_second = 100;
constexpr uint32_t strangers_waiting = 40;
// Of a stranger's call: it is kept for half a minute, and a header takes many times its own size.
constexpr uint32_t most_headers = 100;
constexpr size_t largest_call = 16384;
// In one call: what came as a datagram is kept as long. A large one counts as several.
constexpr uint32_t requests_a_second = 100;
constexpr size_t usual_request = 4096;
// Reading them takes time, whatever is in them. Nobody needs that much for his calls.
constexpr size_t bytes_a_second = 300'000, strangers_bytes_a_second = 1'000'000;
constexpr uint32_t calls_of_a_flood = 10;      // a second
constexpr uint64_t until_it_is_over = 40'000;  // ms

// All for the library's thread.
std::unordered_set<std::string> known_senders, known_over_tls;
std::unordered_map<std::string, uint32_t> dialogs;      // Call-ID: how often it is in use
std::unordered_map<std::string, uint32_t> this_second;  // how often somebody has called, or asked in a call
std::chrono::steady_clock::time_point second_began;
uint32_t all_calls_this_second = 0;
size_t all_bytes_this_second = 0;
uint32_t unanswered_strangers = 0;
std::unordered_set<std::string> named_strangers;
tmr after_flood{};

std::string address_of(const ::sa& sender) {
    char text[64] = "";
    sa_ntop(&sender, text, sizeof text);
    return text;
}
std::string address_of(const ::sip_msg* message) { return address_of(message->src); }

uint32_t count(const std::string& who, size_t times = 1) {
    const auto now = std::chrono::steady_clock::now();
    if (now - second_began > std::chrono::seconds(1)) {
        second_began = now;
        this_second.clear();
        all_calls_this_second = 0;
        all_bytes_this_second = 0;
    }
    return this_second[who] += static_cast<uint32_t>(times);
}

// What a flood took is of no use to this program any more, but may be to others.
void give_back_after_flood() {
    tmr_start(&after_flood, until_it_is_over, [](void*) { malloc_trim(0); }, nullptr);
}

bool calls_too_often(const std::string& sender) {
    const uint32_t calls = count(sender);
    if (++all_calls_this_second > calls_of_a_flood) give_back_after_flood();
    return all_calls_this_second > strangers_calls_a_second || calls > calls_a_second;
}

bool asks_too_often(const ::sip_msg* message, const std::string& call_id) {
    const size_t size = message->mb->end;
    // Nobody repeats what was dropped of a connection, and no answer to it is kept.
    const bool is_kept = message->tp == SIP_TRANSP_UDP || view(message->met) == "INVITE";
    const bool is_too_much = is_kept && count(call_id, 1 + size / usual_request) > requests_a_second;
    if (is_too_much || size > usual_request) give_back_after_flood();
    return is_too_much;
}

// Whoever wonders why a mailbox server isn't heeded looks for its address. Each stands there once, or anybody could
// fill the log.
void name_once(const std::string& stranger) {
    constexpr size_t most = 20;
    if (named_strangers.size() < most && named_strangers.insert(stranger).second)
        LOG_WARNING(
            "what %s sends is refused: it must be a line's server or in the white list, and use TLS if the line does",
            stranger.c_str());
}

// Refusals keep no state: a flood of them costs no memory.
bool refuse(const ::sip_msg* message, uint16_t status, const char* reason) {
    sip_reply(engine::stack(), message, status, reason);
    return true;
}

}  // namespace

void set_known_senders(std::vector<std::string> addresses, std::vector<std::string> over_tls) {
    engine::post([addresses = std::move(addresses), over_tls = std::move(over_tls)] {
        known_senders = std::unordered_set<std::string>(addresses.begin(), addresses.end());
        known_over_tls = std::unordered_set<std::string>(over_tls.begin(), over_tls.end());
    });
}

void open_dialog(const std::string& call_id) {
    engine::post([call_id] { ++dialogs[call_id]; });
}

void close_dialog(const std::string& call_id) {
    engine::post([call_id] {
        const auto dialog = dialogs.find(call_id);
        if (dialog != dialogs.end() && --dialog->second == 0) dialogs.erase(dialog);
    });
}

void name_stranger(const std::string& address) {
    engine::post([address] { name_once(address); });
}

void forget_everything() {
    tmr_cancel(&after_flood);
    known_senders.clear();
    known_over_tls.clear();
    dialogs.clear();
    this_second.clear();
    all_calls_this_second = 0;
    all_bytes_this_second = 0;
    unanswered_strangers = 0;
    named_strangers.clear();
}

bool is_known_sender(const ::sip_msg* message) {
    const std::string sender = address_of(message);
    return known_senders.contains(sender) || (message->tp == SIP_TRANSP_TLS && known_over_tls.contains(sender));
}

bool may_be_known(const std::string& address) {
    return known_senders.contains(address) || known_over_tls.contains(address);
}

bool sends_too_much(const ::sa& sender, size_t size) {
    const std::string address = address_of(sender);
    if (may_be_known(address)) return false;
    if (count(address + " bytes", size) > bytes_a_second) return true;
    return (all_bytes_this_second += size) > strangers_bytes_a_second;
}

void stranger_was_answered() { --unanswered_strangers; }

bool answers_too_often(const ::sip_msg* answer) { return count(std::string(view(answer->callid))) > requests_a_second; }

bool turns_away(const ::sip_msg* message) {
    const std::string_view method = view(message->met);
    const bool in_dialog = message->to.tag.l != 0;
    const std::string call_id(view(message->callid));
    const bool dialog_is_known = dialogs.contains(call_id);
    if (method == "ACK") return !dialog_is_known;
    if (in_dialog)
        return dialog_is_known ? asks_too_often(message, call_id)
                               : refuse(message, 481, "Call/Transaction Does Not Exist");
    if (method == "OPTIONS") {
        sip_replyf(engine::stack(), message, 200, "OK",
                   "Allow: %s\r\nAccept: application/sdp\r\nSupported: %s\r\nContent-Length: 0\r\n\r\n",
                   allowed_methods, supported_extensions);
        return true;
    }

    if (is_known_sender(message)) return false;
    if (method != "INVITE") {
        name_once(address_of(message));
        return refuse(message, 403, "Forbidden");
    }
    if (calls_too_often(address_of(message))) return true;
    if (list_count(&message->hdrl) > most_headers || message->mb->end > largest_call)
        return refuse(message, 513, "Message Too Large");
    if (unanswered_strangers >= strangers_waiting) return refuse(message, 503, "Service Unavailable");
    ++unanswered_strangers;
    return false;
}

}  // namespace zan::sip::gate
