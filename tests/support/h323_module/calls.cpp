// Calls between two stacks of the tests, and their registration.

#include <arpa/inet.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>
#include <string>
#include <utility>

#include "support/h323_module/common_abilities.h"
#include "support/h323_module/module.h"
#include "support/h323_module/wire.h"

namespace zan::test {

using namespace h323;

namespace {

constexpr ChannelKind kinds[] = {sound_channel, picture_channel, presentation_channel};

struct StackCall {
    uint32_t connection = 0, id = 0;  // ours, and call control's
    sockaddr_in peer{};
    uint32_t peer_connection = 0;
    CallStart start;
    OwnAbilities own;
    std::unique_ptr<Message> theirs;  // what the far end declared last
    AbilitySet common;
    bool holds = false, is_connected = false, may_open = false;
    bool sends[3] = {}, receives[3] = {};
    uint32_t led_back = sound_channel;
};

StackEvents events;
Wire wire;
sockaddr_in own_place{}, gatekeeper_place{};
std::string own_name;
std::map<uint32_t, StackCall> calls;
uint32_t last_connection = 0;
uint32_t registration = 0;
LogFunction write_log = nullptr;
bool shows_signals = false;

void show(const char* signal, const char* name) {
    constexpr uint32_t signal_level = 8;
    if (write_log && shows_signals)
        write_log("H323Signal", signal_level, __func__, __FILE__, __LINE__, "%s %s", signal, name);
}

StackCall* find(uint32_t connection) {
    const auto found = calls.find(connection);
    return found == calls.end() ? nullptr : &found->second;
}

StackCall& add_call(const sockaddr_in& peer) {
    StackCall& call = calls[++last_connection];
    call.connection = last_connection;
    call.peer = peer;
    return call;
}

std::unique_ptr<Message> message(Says says, uint32_t first = 0, uint32_t second = 0, uint32_t third = 0) {
    auto made = std::make_unique<Message>();
    made->says = says;
    made->first = first;
    made->second = second;
    made->third = third;
    return made;
}

void tell(const StackCall& call, std::unique_ptr<Message> said) {
    said->call = call.peer_connection;
    said->sender = call.connection;
    wire.send(*said, call.peer);
}
void tell(const StackCall& call, Says says, uint32_t first = 0, uint32_t second = 0, uint32_t third = 0) {
    tell(call, message(says, first, second, third));
}

sockaddr_in place(const StackAddress& address, uint16_t port) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(port);
    std::memcpy(&place.sin_addr, address.bytes, 4);
    place.sin_addr.s_addr = htonl(place.sin_addr.s_addr);
    return place;
}

ChannelAddress own_address_for(const StackCall& call, ChannelKind kind) {
    ChannelAddress address{.version = 4};
    inet_ntop(AF_INET, &own_place.sin_addr, address.text, sizeof address.text);
    events.receive_ports(call.id, kind, 0, 0, 4, &address.rtp_port, &address.rtcp_port);
    return address;
}

void declare(StackCall& call, uint32_t takes_call = 0) {
    auto said = message(Says::declares, takes_call, call.holds);
    said->abilities = call.own;
    for (const ChannelKind kind : kinds) said->addresses[kind] = own_address_for(call, kind);
    tell(call, std::move(said));
}

// ---- Channels

void stop_sending(StackCall& call, ChannelKind kind) {
    if (!std::exchange(call.sends[kind], false)) return;
    events.channel_closed(call.id, kind, channel_sends);
    tell(call, Says::closes, kind);
}

void start_sending(StackCall& call, ChannelKind kind) {
    Channel channel;
    if (!choose(call.common, kind, channel)) return stop_sending(call, kind);
    if (std::exchange(call.sends[kind], true)) return;
    auto said = message(Says::opens);
    said->channel = channel;
    tell(call, std::move(said));
    channel.direction = channel_sends;
    channel.remote = call.theirs->addresses[kind];
    channel.local = own_address_for(call, kind);
    events.channel_opened(call.id, &channel);
}

void follow_abilities(StackCall& call) {
    const bool is_held = call.holds || call.theirs->second;
    for (const ChannelKind kind : {sound_channel, picture_channel})
        is_held || !call.may_open ? stop_sending(call, kind) : start_sending(call, kind);
    if (is_held) stop_sending(call, presentation_channel);
}

void on_opens(StackCall& call, Channel channel) {
    channel.direction = channel_receives;
    channel.remote = call.theirs->addresses[channel.kind];
    channel.local = own_address_for(call, static_cast<ChannelKind>(channel.kind));
    call.receives[channel.kind] = true;
    events.channel_opened(call.id, &channel);
}

void on_closes(StackCall& call, uint32_t kind) {
    if (std::exchange(call.receives[kind], false)) events.channel_closed(call.id, kind, channel_receives);
}

// ---- What both sides can do

void connect(StackCall& call) {
    events.may_open_channels(call.id);
    ConnectedCall connected;
    connected.site_type = 3;
    connected.from_pstn = call.start.type == of_telephone;
    std::strcpy(connected.remote_product, "test stack");
    call.is_connected = true;
    events.connected(call.id, &connected);
}

// False: the call is over.
bool compare(StackCall& call) {
    const AbilitySet own = set_of(call.own), theirs = set_of(call.theirs->abilities);
    call.common = common_set(own, theirs);
    if (events.abilities_compared(call.id, &call.common, &own, &theirs, call.own.bandwidth) == 0) return true;
    tell(call, Says::hangs_up);
    const uint32_t id = call.id;
    calls.erase(call.connection);
    events.failed(id, 0, 8);
    return false;
}

void on_declares(StackCall& call, const Message& said) {
    const bool is_answer = !call.theirs && said.first;
    call.theirs = std::make_unique<Message>(said);
    if (is_answer) declare(call);
    if (said.second) {
        events.abilities_withdrawn(call.id);
    } else if (!compare(call)) {
        return;
    }
    if (!call.is_connected) return connect(call);
    follow_abilities(call);
    tell(call, Says::has_heard);
}

void on_has_heard(StackCall& call) {
    if (!call.holds && !compare(call)) return;
    follow_abilities(call);
    events.change_result(call.id, 0);
}

// ---- From the first word to the last

void ring_up(StackCall& call, const sockaddr_in& peer, bool through_gatekeeper) {
    call.peer = peer;
    auto said = message(Says::calls, call.start.type, through_gatekeeper);
    std::strcpy(said->name, own_name.c_str());
    tell(call, std::move(said));
}

void on_call(const Message& said, const sockaddr_in& from) {
    StackCall& call = add_call(from);
    const uint32_t connection = call.connection;
    call.peer_connection = said.sender;
    call.start.type = said.first;
    auto incoming = std::make_unique<IncomingCall>();
    incoming->connection = static_cast<uint16_t>(connection);
    incoming->remote_address.version = 4;
    const uint32_t number = ntohl(from.sin_addr.s_addr);
    std::memcpy(incoming->remote_address.bytes, &number, 4);
    incoming->remote_port = ntohs(from.sin_port);
    incoming->line_type = static_cast<uint8_t>(said.first);
    incoming->from_gatekeeper = said.second;
    std::strcpy(incoming->alias, said.name);
    std::strcpy(incoming->display_name, said.name);
    events.incoming_call(incoming.get());
    if (const StackCall* ringing = find(connection)) tell(*ringing, Says::rings);  // it wasn't refused
}

void on_found(const Message& said) {
    StackCall* call = find(said.call);
    if (!call) return;
    if (said.first) {
        sockaddr_in peer = own_place;
        peer.sin_addr.s_addr = said.address;
        return ring_up(*call, peer, true);
    }
    const uint32_t id = call->id;
    calls.erase(call->connection);
    events.failed(id, 0, 2);
}

void on_end(const StackCall& call, bool was_refused, uint32_t reason) {
    const uint32_t id = call.id;
    calls.erase(call.connection);
    was_refused ? events.failed(id, 0, reason) : events.disconnected(id, 0, 3);
}

// Words that reach the far end's call control as they are.
enum Word : uint32_t {
    digit,
    rate_told,
    whole_picture,
    loop_wanted,
    loop_answered,
    loop_over,
    token_wanted,
    token_answered,
    token_owned
};

void on_word(const StackCall& call, uint32_t word, uint32_t first, uint32_t second) {
    constexpr uint32_t m = 1, t = 2;
    switch (word) {
        case digit:
            events.key_pressed(call.id, first);
            return;
        case rate_told:
            events.rate_told(call.id, first, second);
            return;
        case whole_picture:
            events.whole_picture_request(call.id, first);
            return;
        case loop_wanted:
            events.loop_request(call.id, first, channel_receives);
            return;
        case loop_answered:
            events.loop_answer(call.id, channel_sends, first, second);
            return;
        case loop_over:
            events.loop_released(call.id, first, second);
            return;
        case token_wanted:
            events.token_request(call.id, first, m, t);
            return;
        case token_answered:
            events.token_answer(call.id, first, m, t);
            return;
        case token_owned:
            events.token_owner(call.id, first, second);
            return;
        default:
            return;
    }
}

void take(const Message& said, const sockaddr_in& from) {
    if (said.says == Says::known) {
        registration = said.first ? 0 : 2;
        events.registered(said.first != 0, said.first);
        return;
    }
    if (said.says == Says::unregister) {
        registration = 0;
        events.deregistered(0, 0);
        return;
    }
    if (said.says == Says::calls) return on_call(said, from);
    if (said.says == Says::it_is_at) return on_found(said);
    StackCall* call = find(said.call);
    if (!call) return;
    call->peer_connection = said.sender;
    switch (said.says) {
        case Says::rings:
            events.alerting(call->id, 1);
            return;
        case Says::refuses:
        case Says::hangs_up:
            return on_end(*call, said.says == Says::refuses, said.first);
        case Says::declares:
            return on_declares(*call, said);
        case Says::has_heard:
            return on_has_heard(*call);
        case Says::opens:
            return on_opens(*call, said.channel);
        case Says::closes:
            return on_closes(*call, said.first);
        case Says::to_conference_control:
            return events.conference_command(said.name, said.first);
        case Says::asks:
            return on_word(*call, said.first, said.second, said.third);
        default:
            return;
    }
}

struct Arrived {
    Message message;
    sockaddr_in from;
};

void post(const Message& said, const sockaddr_in& from) {
    const auto arrived = std::make_unique<Arrived>(Arrived{said, from});
    events.post_to_self(arrived.get(), sizeof *arrived);
}

uint32_t end(uint32_t connection, Says says, uint32_t reason) {
    const StackCall* call = find(connection);
    if (!call) return 1;
    tell(*call, says, reason);
    calls.erase(connection);
    return 0;
}

uint32_t say(uint32_t connection, Word word, uint32_t first = 0, uint32_t second = 0) {
    const StackCall* call = find(connection);
    if (!call) return 1;
    tell(*call, Says::asks, word, first, second);
    return 0;
}

}  // namespace
}  // namespace zan::test

// ---- The functions that the service calls

namespace zan::h323 {

using namespace test;

uint32_t H323C_RegistLogFun(LogFunction write) {
    write_log = write;
    return 0;
}
uint32_t H323C_SetSignalLog(uint32_t on) {
    shows_signals = on;
    return 0;
}
uint32_t H323C_RegH323cCallFnS(const StackEvents* given) {
    events = *given;
    return 0;
}
uint32_t H323C_SelfMsgHandler(const void* posted, uint32_t) {
    const auto* arrived = static_cast<const Arrived*>(posted);
    take(arrived->message, arrived->from);
    return 0;
}
uint32_t H323C_Init() { return h323_module_control.fails_to_start; }
uint32_t H323C_DeInit() {
    wire.close();
    calls.clear();
    registration = 0;
    return 0;
}
uint32_t H323C_StartH323Stack(const StartRecord* start) {
    own_place = place(start->addresses[0], start->q931_port);
    gatekeeper_place = place(start->gatekeeper.address, start->gatekeeper.port);
    return wire.open(own_place, post) ? 0 : 1;
}
uint32_t H323C_SetGKAddress(const Gatekeeper* gatekeeper) {
    gatekeeper_place = place(gatekeeper->address, gatekeeper->port);
    return 0;
}
uint32_t H323C_SetUserInfo(const User* user) {
    own_name = user->number;
    return 0;
}

uint32_t H323C_Register(uint32_t, uint32_t) {
    const auto said = message(Says::i_am);
    std::strcpy(said->name, own_name.c_str());
    uint8_t password[256] = {};
    uint32_t length = sizeof password - 1;
    if (events.password(0, password, &length)) return 1;
    events.digest_ha1("MD5", own_name.c_str(), "gatekeeper", reinterpret_cast<const char*>(password), "", "",
                      said->proof);
    show("registers as", said->name);
    registration = 1;
    if (!h323_module_control.lacks_gatekeeper) {
        wire.send(*said, gatekeeper_place);
    } else {
        constexpr uint32_t no_answer = 1;
        post(*message(Says::known, no_answer), {});
    }
    return 0;
}
uint32_t H323C_UnRegister(uint32_t, uint32_t) {
    const auto said = message(Says::unregister);
    std::strcpy(said->name, own_name.c_str());
    wire.send(*said, gatekeeper_place);
    registration = 3;
    if (own_name != hears_no_answer) post(*said, {});
    return 0;
}
uint32_t H323C_GetRegState(uint32_t, uint32_t* state, uint32_t* sub_state) {
    if (state) *state = registration;
    if (sub_state) *sub_state = 1;
    return 0;
}

uint32_t H323C_CreateCall(uint32_t id, uint32_t, uint32_t* connection) {
    StackCall& call = add_call({});
    call.id = id;
    *connection = call.connection;
    return 0;
}
uint32_t H323C_ReleaseCall(uint32_t connection) { return calls.erase(connection) ? 0 : 1; }
uint32_t H323C_SyncAppCallIndex(uint32_t connection, uint32_t id) {
    if (StackCall* call = find(connection)) call->id = id;
    return 0;
}
uint32_t H323C_SetLocalCaps(uint32_t connection, const OwnAbilities* abilities) {
    StackCall* call = find(connection);
    if (!call) return 1;
    call->own = *abilities;
    return 0;
}
uint32_t H323C_StartCall(uint32_t connection, const CallStart* start) {
    StackCall* call = find(connection);
    if (!call) return 1;
    call->start = *start;
    if (start->address.version) {
        ring_up(*call, place(start->address, ntohs(own_place.sin_port)), false);
        return 0;
    }
    const auto said = message(Says::where_is);
    said->sender = connection;
    std::strcpy(said->name, start->alias);
    wire.send(*said, gatekeeper_place);
    return 0;
}
uint32_t H323C_AcceptCall(uint32_t id, uint32_t connection, uint32_t) {
    StackCall* call = find(connection);
    if (!call) return 1;
    call->id = id;
    declare(*call, 1);
    return 0;
}
uint32_t H323C_RejectCall(uint32_t connection, uint32_t reason) {
    constexpr uint32_t as_told[] = {3, 4, 4, 1};  // busy, declined ...
    return end(connection, Says::refuses, as_told[std::min(reason, 3u)]);
}
uint32_t H323C_CancelCall(uint32_t connection, uint32_t) { return end(connection, Says::hangs_up, 0); }
uint32_t H323C_EndCall(uint32_t connection, uint32_t) { return end(connection, Says::hangs_up, 0); }

uint32_t H323C_OpenChan(uint32_t connection) {
    StackCall* call = find(connection);
    if (!call) return 1;
    call->may_open = true;
    follow_abilities(*call);
    return 0;
}
uint32_t H323C_ReTCS(uint32_t connection, uint32_t, uint32_t holds) {
    StackCall* call = find(connection);
    if (!call) return 1;
    call->holds = holds;
    declare(*call);
    return 0;
}

uint32_t H323C_ExecDebugCommand(uint32_t, uint32_t, const char* const*) {
    events.debug_text((std::to_string(calls.size()) + " calls").c_str());
    return 0;
}

uint32_t H323C_SendDTMFNumber(uint32_t connection, uint32_t character) { return say(connection, digit, character); }
uint32_t H323C_SendFlowCtrlIndication(uint32_t connection, uint32_t channel, uint32_t rate) {
    return say(connection, rate_told, channel, rate);
}
uint32_t H323C_FastUpdateReq(uint32_t connection, uint32_t channel) { return say(connection, whole_picture, channel); }

uint32_t H323C_SendMediaLoopReq(uint32_t connection, uint32_t channel) {
    if (StackCall* call = find(connection)) call->led_back = channel;
    return say(connection, loop_wanted, channel);
}
uint32_t H323C_SendMediaLoopRsp(uint32_t connection, uint32_t channel, uint32_t result) {
    const StackCall* call = find(connection);
    if (!call) return 1;
    if (!result) events.loop_answer(call->id, channel_receives, channel, 0);
    return say(connection, loop_answered, channel, result);
}

uint32_t H323C_SendMediaLoopRelease(uint32_t connection) {
    const StackCall* call = find(connection);
    if (!call) return 1;
    events.loop_released(call->id, call->led_back, channel_sends);
    return say(connection, loop_over, call->led_back, channel_receives);
}

uint32_t H323C_SendAuxVideoTokenReq(uint32_t connection, uint32_t wanted) {
    return say(connection, token_wanted, wanted);
}
uint32_t H323C_SendAuxVideoTokenRsp(uint32_t connection, uint32_t result) {
    return say(connection, token_answered, result);
}
uint32_t H323C_SendAuxVideoTokenInd(uint32_t connection, uint32_t m, uint32_t t) {
    return say(connection, token_owned, m, t);
}
uint32_t H323C_SendH245ConfCtrlMsg(uint32_t connection, const void* data, uint32_t size) {
    const StackCall* call = find(connection);
    auto said = message(Says::to_conference_control, size);
    if (!call || size > sizeof said->name) return 1;
    std::memcpy(said->name, data, size);
    tell(*call, std::move(said));
    return 0;
}

uint32_t H323C_OpenAuxChan(uint32_t connection, uint32_t, uint32_t, const void*) {
    StackCall* call = find(connection);
    if (!call) return 1;
    start_sending(*call, presentation_channel);
    return call->sends[presentation_channel] ? 0 : 1;
}
uint32_t H323C_CloseAuxChan(uint32_t connection) {
    StackCall* call = find(connection);
    if (!call) return 1;
    stop_sending(*call, presentation_channel);
    return 0;
}

}  // namespace zan::h323
