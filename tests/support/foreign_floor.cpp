/*
 * Plays the far side of BFCP over UDP with the SIP library's own implementation. line() and
 * reads() exchange addresses and ids through session descriptions; after that it can ask for the
 * floor as a client and answer requests as a server. Whatever arrives in either role ends as a
 * word in note(), and tests take these words off with heard() or hears(). Calls from a test into
 * the library go through there(), while the callbacks already run on its thread.
 */
#include "support/foreign_floor.h"

#include <future>

#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/library.h"
#include "support/sip_peer.h"

namespace zan::test {

namespace {

// On the library's thread, and done when it comes back.
template <typename Work>
void there(Work work) {
    // The promise and the work are captured by reference; waiting for the end keeps them alive
    // until the library's thread is done with them.
    std::promise<void> done;
    sip::engine::post([&] {
        work();
        done.set_value();
    });
    done.get_future().wait();
}

// The 3 counts "a=" and the colon. From "a=floorid:2 mstrm:10" comes "2 mstrm:10", of which
// std::stoi later takes the 2. A missing attribute gives "0", so that reads() can still convert
// it.
std::string value_in(const std::string& text, const std::string& name) {
    const size_t place = text.find("a=" + name + ':');
    if (place == text.npos) return "0";
    const size_t begin = place + name.size() + 3;
    return text.substr(begin, text.find("\r\n", begin) - begin);
}

}  // namespace

// Port 0 lets the system choose a free one, which is then read back from the socket for line().
ForeignFloor::ForeignFloor(const std::string& host) : host_(host) {
    there([this] {
        sa local{};
        sa_set_str(&local, host_.c_str(), 0);
        bfcp_listen(
            &connection_, BFCP_UDP, &local, nullptr,
            [](const bfcp_msg* message, void* self) { static_cast<ForeignFloor*>(self)->on_message(*message); }, this);
        udp_local_get(static_cast<udp_sock*>(bfcp_sock(connection_)), &local);
        port_ = sa_port(&local);
    });
}

ForeignFloor::~ForeignFloor() {
    there([this] { mem_deref(connection_); });
}

std::string ForeignFloor::line(const std::string& role) const {
    std::string text = "m=application " + std::to_string(port_) + " UDP/BFCP *\r\na=floorctrl:" + role + "\r\n";
    // Only a side that acts as server hands out ids, so a pure client leaves them out.
    if (role != "c-only")
        text += "a=confid:" + std::to_string(given_.conference) + "\r\na=userid:" + std::to_string(given_.user) +
                "\r\na=floorid:" + std::to_string(given_.floor) + " mstrm:10\r\n";
    return text;
}

// Has to come before asks(), gives_back() and says(), which send to the address found here. The 9
// and the 14 are the lengths of the two prefixes, both of which the description must contain. The
// address is taken from its first c= line, and std::stoi stops at the blank after the port.
void ForeignFloor::reads(const std::string& description) {
    const size_t line = description.find("m=application ");
    far_end_ = description.substr(description.find("c=IN IP4 ") + 9);
    far_end_.resize(far_end_.find("\r\n"));
    far_port_ = static_cast<uint16_t>(std::stoi(description.substr(line + 14)));
    seat_ = {static_cast<uint32_t>(std::stoul(value_in(description, "confid"))),
             static_cast<uint16_t>(std::stoi(value_in(description, "userid"))),
             static_cast<uint16_t>(std::stoi(value_in(description, "floorid")))};
}

// Comes back once the request is sent, not when it is answered. The answer reaches on_answer()
// later, so a test has to wait for it with hears().
void ForeignFloor::asks() {
    there([this] {
        sa far_end{};
        sa_set_str(&far_end, far_end_.c_str(), far_port_);
        bfcp_request(
            connection_, &far_end, BFCP_VER2, BFCP_FLOOR_REQUEST, seat_.conference, seat_.user,
            [](int, const bfcp_msg* answer, void* self) { static_cast<ForeignFloor*>(self)->on_answer(answer); }, this,
            1, BFCP_FLOOR_ID | BFCP_MANDATORY, 0, &seat_.floor);
    });
}

// Names the request by the id that on_answer() kept from the latest status, so the answer to
// asks() must have come first.
void ForeignFloor::gives_back() {
    there([this] {
        sa far_end{};
        sa_set_str(&far_end, far_end_.c_str(), far_port_);
        bfcp_request(
            connection_, &far_end, BFCP_VER2, BFCP_FLOOR_RELEASE, seat_.conference, seat_.user,
            [](int, const bfcp_msg* answer, void* self) { static_cast<ForeignFloor*>(self)->on_answer(answer); }, this,
            1, BFCP_FLOOR_REQUEST_ID | BFCP_MANDATORY, 0, &request_);
    });
}

// Uses the connection's own socket, so the bytes come from the same address and port as proper
// messages.
void ForeignFloor::says(const std::string& bytes) {
    there([&] {
        sa far_end{};
        sa_set_str(&far_end, far_end_.c_str(), far_port_);
        sip::Ref<mbuf> buffer(mbuf_alloc(bytes.size() + 1));
        mbuf_write_mem(buffer.get(), reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
        // Writing has moved the position to the end, and udp_send() sends from the position on;
        // without this the datagram would be empty.
        mbuf_set_pos(buffer.get(), 0);
        udp_send(static_cast<udp_sock*>(bfcp_sock(connection_)), &far_end, buffer.get());
    });
}

void ForeignFloor::on_message(const bfcp_msg& message) {
    int primitive = 0;  // ours know some that it has no names for
    // The number may lie outside the enumeration, so its bytes are copied and compared as an int.
    // Anything above the last known primitive is neither noted nor answered.
    std::memcpy(&primitive, &message.prim, sizeof primitive);
    if (primitive > BFCP_GOODBYE_ACK) return;
    note(bfcp_prim_name(message.prim));
    switch (message.prim) {
        case BFCP_HELLO:
            bfcp_reply(connection_, &message, BFCP_HELLO_ACK, 0);
            return;
        case BFCP_FLOOR_QUERY:
            bfcp_reply(connection_, &message, BFCP_FLOOR_STATUS, 1, BFCP_FLOOR_ID | BFCP_MANDATORY, 0, &given_.floor);
            return;
        case BFCP_FLOOR_REQUEST:
        case BFCP_FLOOR_RELEASE: {
            const uint16_t request = 55;
            const bool is_release = message.prim == BFCP_FLOOR_RELEASE;
            // A release always succeeds; a request is granted or denied as the test has set
            // lets_present.
            bfcp_reqstatus status{is_release ? BFCP_RELEASED : lets_present ? BFCP_GRANTED : BFCP_DENIED, 0};
            // The number after each attribute says how many of the following are nested in it. The
            // request information holds two, the overall status and the floor's status, and the
            // overall status in turn holds the request status.
            bfcp_reply(connection_, &message, BFCP_FLOOR_REQUEST_STATUS, 1, BFCP_FLOOR_REQ_INFO | BFCP_MANDATORY, 2,
                       &request, BFCP_OVERALL_REQ_STATUS | BFCP_MANDATORY, 1, &request,
                       BFCP_REQUEST_STATUS | BFCP_MANDATORY, 0, &status, BFCP_FLOOR_REQ_STATUS | BFCP_MANDATORY, 0,
                       &given_.floor);
            return;
        }
        case BFCP_FLOOR_STATUS:
            bfcp_reply(connection_, &message, BFCP_FLOOR_STATUS_ACK, 0);
            return;
        case BFCP_FLOOR_REQUEST_STATUS:
            bfcp_reply(connection_, &message, BFCP_FLOOR_REQ_STATUS_ACK, 0);
            // A status may also come without being asked for; it is noted just like an answer.
            on_answer(&message);
            return;
        default:
            return;
    }
}

// Goes down through the nested attributes to the status and notes its name, such as "Granted". No
// message at all counts as "silence", and one without a status is noted by the name of its
// primitive.
void ForeignFloor::on_answer(const bfcp_msg* message) {
    const bfcp_attr* information = message ? bfcp_msg_attr(message, BFCP_FLOOR_REQ_INFO) : nullptr;
    const bfcp_attr* overall = information ? bfcp_attr_subattr(information, BFCP_OVERALL_REQ_STATUS) : nullptr;
    const bfcp_attr* status = overall ? bfcp_attr_subattr(overall, BFCP_REQUEST_STATUS) : nullptr;
    if (!status) return note(message ? bfcp_prim_name(message->prim) : "silence");
    request_ = information->v.floorreqid;
    note(bfcp_reqstatus_name(status->v.reqstatus.status));
}

void ForeignFloor::note(const std::string& word) {
    std::lock_guard lock(guard_);
    heard_ += word + ' ';
}

// The blank closes a word, so "FloorRequest" isn't found in "FloorRequestStatus ". Taking it from
// "FloorRequest Granted " leaves " Granted ", so words have to be asked for in the order of their
// arrival.
bool ForeignFloor::heard(const std::string& word) {
    std::lock_guard lock(guard_);
    const size_t place = heard_.find(word + ' ');
    if (place == heard_.npos) return false;
    heard_.erase(0, place + word.size());
    return true;
}

// The lock is taken only after the loop, because heard() takes it itself. With a limit of zero it
// doesn't look even once.
bool ForeignFloor::hears(const std::string& word, std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (std::chrono::steady_clock::now() < end) {
        if (heard(word)) return true;
        if (while_waiting) while_waiting();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    std::lock_guard lock(guard_);
    std::fprintf(stderr, "no [%s]; heard instead: %s\n", word.c_str(), heard_.c_str());
    return false;
}

}  // namespace zan::test
