// Requests that others send to this telephone, and its answers to them.

#include <memory>
#include <unordered_map>

#include "platform/call_thread/call_thread.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/received.h"

namespace zan::sip {

namespace {

Listeners listeners;  // for the call thread

// ---- For the library's thread

struct OpenAnswer {
    Ref<sip_msg> message;
    sip_strans* transaction = nullptr;
    // The last answer as it was sent, kept for repeat_answer.
    Ref<mbuf> last;
    bool from_stranger = false;
    uint64_t id = 0;

    OpenAnswer() = default;
    OpenAnswer(const OpenAnswer&) = delete;
    ~OpenAnswer() { mem_deref(transaction); }  // none after a final answer
};

// The call thread names them by the same id. The library holds the address of each OpenAnswer as
// the context of on_cancel, so they lie behind pointers and stay put when they go into the map.
std::unordered_map<uint64_t, std::unique_ptr<OpenAnswer>> open_answers;
sip_lsnr* request_listener = nullptr;
sip_lsnr* answer_listener = nullptr;
// The request that the library last answered by itself. It answers a CANCEL just before it calls
// on_cancel, so there this is the CANCEL.
const sip_msg* being_answered = nullptr;

// Who sees an INVITE on its way could else end the call for everybody.
bool comes_from_caller(const sip_msg* cancel, const sip_msg* invite) {
    // Ports don't count, and UDP and TCP pass for the same; only TLS against the rest makes a
    // difference.
    return sa_cmp(&cancel->src, &invite->src, SA_ADDR) &&
           (cancel->tp == SIP_TRANSP_TLS) == (invite->tp == SIP_TRANSP_TLS);
}

// Only tells the call thread. The INVITE stays in open_answers and still wants its final answer by
// answer_request.
void on_cancel(void* context) {
    const auto& open = *static_cast<OpenAnswer*>(context);
    const sip_msg* cancel = being_answered;  // which the library keeps to itself
    if (!comes_from_caller(cancel, open.message.get())) return;
    call_thread::post([id = open.id, cancel = copy_of(cancel)] {
        if (listeners.cancelled) listeners.cancelled(id, cancel);
    });
}

// An ACK is never answered, so it gets no transaction and goes on with id 0. Any other request
// gets an entry in open_answers, where answer_request finds it by the id.
bool on_request(const sip_msg* message, void*) {
    if (gate::turns_away(message)) return true;
    uint64_t id = 0;
    if (view(message->met) != "ACK") {
        auto open = std::make_unique<OpenAnswer>();
        open->message = Ref<sip_msg>::also(message);
        open->id = id = message->tag;
        open->from_stranger = !gate::is_known_sender(message) && message->to.tag.l == 0;
        if (sip_strans_alloc(&open->transaction, engine::stack(), message, on_cancel, open.get()) != 0) return true;
        if (view(message->met) == "INVITE") sip_treply(&open->transaction, engine::stack(), message, 100, "Trying");
        open_answers[id] = std::move(open);
    }
    call_thread::post([id, copy = copy_of(message)] {
        if (listeners.request) listeners.request(id, copy);
    });
    return true;
}

// Passes on only a 2xx that accepts an INVITE; a 180, a 486 or a 200 to a BYE ends here.
bool on_stray_answer(const sip_msg* message, void*) {
    const bool accepts_call = message->scode >= 200 && message->scode < 300 && view(message->cseq.met) == "INVITE";
    if (accepts_call && !gate::answers_too_often(message))
        call_thread::post([copy = copy_of(message)] {
            if (listeners.stray_answer) listeners.stray_answer(copy);
        });
    return true;
}

}  // namespace

void listen_to_requests(Listeners all) {
    listeners = std::move(all);
    abandon_all_requests();
}

void answer_request(uint64_t id, uint32_t status, std::string_view reason, const Headers& headers, const Body& body) {
    std::string text = headers.text();
    if (body) text += "Content-Type: " + body.type + "\r\n";
    text += "Content-Length: " + std::to_string(body.text.size()) + "\r\n\r\n" + body.text;
    engine::post([id, status, reason = std::string(reason), text = std::move(text)] {
        const auto found = open_answers.find(id);
        if (found == open_answers.end()) return;
        OpenAnswer& open = *found->second;
        // %b takes the text with its length, so percent signs in it aren't read as a format.
        // last.out() drops the former answer and receives the new one.
        sip_treplyf(&open.transaction, open.last.out(), engine::stack(), open.message.get(), true,
                    static_cast<uint16_t>(status), reason.c_str(), "%b", text.data(), text.size());
        if (status < 200) return;
        if (open.from_stranger) gate::stranger_was_answered();
        // An accepted INVITE stays in the map, so a further final answer would be counted again.
        open.from_stranger = false;
        // The library repeats refusals by itself, acceptances of a call are ours.
        if (view(open.message->met) != "INVITE" || status >= 300) open_answers.erase(found);
    });
}

void repeat_answer(uint64_t id) {
    engine::post([id] {
        const auto found = open_answers.find(id);
        if (found == open_answers.end() || !found->second->last) return;
        const sip_msg* message = found->second->message.get();
        sa destination{};
        pl rport;
        sip_reply_addr(&destination, message, msg_param_exists(&message->via.params, "rport", &rport) == 0);
        // Sending starts at the buffer's position, so that is put back to the beginning.
        mbuf_set_pos(found->second->last.get(), 0);
        sip_send(engine::stack(), message->sock, message->tp, &destination, found->second->last.get());
    });
}

// Needed for an accepted INVITE, which answer_request leaves in the map for repeat_answer. An id
// that is gone already does no harm.
void release_request(uint64_t id) {
    engine::post([id] { open_answers.erase(id); });
}

void engine::listen_to_the_network() {
    gate::forget_everything();
    sip_listen(&request_listener, engine::stack(), true, on_request, nullptr);
    sip_listen(&answer_listener, engine::stack(), false, on_stray_answer, nullptr);
}

void engine::leave_the_network() {
    gate::forget_everything();
    open_answers.clear();
    // mem_deref returns null, so the pointers are cleared as well and listen_to_the_network can
    // fill them anew.
    request_listener = static_cast<sip_lsnr*>(mem_deref(request_listener));
    answer_listener = static_cast<sip_lsnr*>(mem_deref(answer_listener));
}

void engine::on_reply(const ::sip_msg* request) { being_answered = request; }

}  // namespace zan::sip
