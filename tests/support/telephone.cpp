#include "support/telephone.h"

#include <arpa/inet.h>

#include <future>
#include <mutex>
#include <thread>

#include "common/text.h"
#include "platform/call_thread/call_queue.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/wire/engine.h"
#include "platform/timers/timers.h"
#include "support/sip_peer.h"

namespace zan::test {

Telephone* Telephone::current = nullptr;

namespace {

template <typename... More>
std::string line_of(uint32_t slot, More... more) {
    std::string text = std::to_string(slot);
    ((text += ' ' + std::to_string(more)), ...);
    return text;
}
template <typename... Values>
uint32_t told(uint32_t slot, Values... values) {
    Telephone::current->write_down(line_of(slot, values...));
    return 0;
}

SignallingEvents listener() {
    SignallingEvents table;
    table.password = [](uint32_t, uint32_t, uint8_t* buffer, uint32_t* length) -> uint32_t {
        const std::string& password = Telephone::current->password;
        std::copy(password.begin(), password.end(), buffer);
        *length = static_cast<uint32_t>(password.size());
        return 0;
    };
    table.registered = [](uint32_t line, uint32_t, uint32_t status, uint32_t, const char*) {
        return told(0, line, status);
    };
    table.deregistered = [](uint32_t line, uint32_t, uint32_t result, uint32_t) { return told(1, line, result); };
    table.server_changed = [](uint32_t line) { return told(2, line); };

    table.receive_ports = [](uint32_t, uint32_t type, uint32_t, uint32_t, PA_S_IP_ADDR* place, uint16_t* rtp,
                             uint16_t* rtcp) -> uint32_t {
        inet_pton(AF_INET, Telephone::current->address.c_str(), place->aucAddr);
        if (!Telephone::current->has_ports) return 1;
        *rtp = static_cast<uint16_t>(10500 + 2 * type);
        *rtcp = static_cast<uint16_t>(*rtp + 1);
        return 0;
    };
    table.incoming_call = [](PA_S_CONNECTION_INFO* info) -> uint32_t {
        Telephone& phone = *Telephone::current;
        phone.caller = *info;
        phone.connection = info->ulConnectionId;
        SIP_SynAppId(info->ulConnectionId, ++phone.last_call);
        told(4, phone.last_call);
        if (phone.pre_compares)
            if (const uint32_t error = SIP_SetLocalCap(info->ulConnectionId, phone.offer, 0)) return error;
        return phone.answer_to_calls;
    };
    table.ringing = [](uint32_t call, const PA_S_RINGBACK_INFO* ring, const char*) {
        return told(5, call, ring->ulStatusCode);
    };
    table.connected = [](uint32_t call, const PA_S_CONNECTION_INFO*) { return told(7, call); };
    table.ended = [](uint32_t call, uint32_t, const PA_S_CALL_END_INFO* end) {
        return told(8, call, end->ulReasonCode);
    };
    table.change_result = [](uint32_t call, uint32_t result, uint32_t own, const uint32_t* joined) {
        return joined ? told(9, call, result, own) : 1;
    };
    table.change_withdrawn = [](uint32_t call) { return told(10, call); };
    table.transfer_result = [](uint32_t call, uint32_t, uint32_t result) { return told(11, call, result); };
    table.transfer_accepted = [](uint32_t call) { return told(12, call); };
    table.replaced = [](uint32_t call) { return told(13, call); };
    table.transfer_request = [](uint32_t call, const PA_S_TRANSFER_INFO* transfer) -> uint32_t {
        Telephone& phone = *Telephone::current;
        told(15, call, transfer->enTrsfType);
        return phone.on_transfer ? phone.on_transfer(phone.connection) : 1;
    };
    table.change_request = [](uint32_t call, uint32_t aim, uint32_t, const PA_S_MODIFY_REQUEST*) -> uint32_t {
        Telephone& phone = *Telephone::current;
        told(16, call, aim);
        return phone.on_change ? phone.on_change(phone.connection) : SIP_AccpetModification(phone.connection);
    };
    table.presence = [](uint32_t line, const PA_S_PRESENCE_LIST* list) -> uint32_t {
        Telephone::current->write_down("26 " + std::to_string(line) + ' ' + list->pstEntries->acNumber + ' ' +
                                       std::to_string(list->pstEntries->ucState));
        return 0;
    };
    table.service_rights_message = [](uint32_t line, const char*) { return told(40, line); };
    table.settings_changed = [](uint32_t line, uint32_t reboot) { return told(41, line, reboot); };
    table.must_register_again = [](uint32_t line) { return told(44, line); };
    table.group_rings = [](uint32_t line, const char* caller, const char* ringing, uint32_t type) -> uint32_t {
        Telephone::current->write_down("66 " + std::to_string(line) + ' ' + caller + ' ' + ringing + ' ' +
                                       std::to_string(type));
        return 0;
    };
    table.messages_waiting = [](uint32_t line, uint32_t, const PA_S_MSG_SUMMARY* entries) {
        return told(35, line, entries->ulNew, entries->ulOld);
    };
    table.service_rights = [](uint32_t line, const char*) { return told(38, line); };
    table.server_answers = [](uint32_t server) { return told(54, server); };
    table.may_open_channels = [](uint32_t call) {
        told(58, call);
        return SIP_OpenLogicChannel(Telephone::current->connection);
    };
    table.messages_subscribed = [](uint32_t line, uint32_t result) { return told(68, line, result); };
    table.text_message = [](uint32_t line, const char*, const char*) { return told(80, line); };
    table.answered_elsewhere = [](uint32_t call) { return told(84, call); };
    table.other_party = [](uint32_t call, const PA_S_REMOTE_INFO* info) -> uint32_t {
        Telephone::current->write_down("85 " + std::to_string(call) + ' ' + info->acNumber);
        return 0;
    };
    table.disconnects_after_deregistration = [](uint32_t) -> uint32_t { return 0; };
    table.port_changed = [](uint32_t line, uint32_t) { return told(98, line); };
    table.channel_opened = [](uint32_t, const media::ChannelRecord* channel) {
        Telephone::current->channels.push_back(*channel);
        return told(100, channel->enMediaType, channel->enDir);
    };
    table.channel_closed = [](uint32_t, uint32_t type, uint32_t direction, uint32_t) {
        return told(101, type, direction);
    };
    table.channel_changed = [](uint32_t, const media::ChannelRecord* channel) {
        Telephone::current->channels.push_back(*channel);
        return told(102, channel->enMediaType, channel->enDir);
    };
    table.keys_changed = [](uint32_t, uint32_t type, uint32_t direction, uint32_t, const media::CryptoRecord*) {
        return told(103, type, direction);
    };
    table.capabilities_agreed = [](uint32_t call, MediaComparison*) { return told(106, call); };
    table.whole_picture_request = [](uint32_t call, uint32_t type) { return told(107, call, type); };
    return table;
}

MediaOffer usual_offer() {
    StreamOffer sound;
    for (const Codec* codec : {&codec_named("G711A"), &codec_named("G711U"), &codec_named("G722_64K")})
        sound.formats.push_back({codec, codec->payload_type});
    sound.formats.push_back(digit_events(97));
    return {.streams = {sound}};
}

}  // namespace

Telephone::Telephone(std::string own_address, std::function<void(SIP_S_CONFIG&)> change)
    : address(std::move(own_address)), offer(usual_offer()) {
    current = this;
    call_control = listener();
    auto config = std::make_unique<SIP_S_CONFIG>();
    config->stLocalAddr.has_ipv4 = 1;
    inet_pton(AF_INET, address.c_str(), &config->stLocalAddr.ipv4);
    config->stLocalAddr.udp_port = 5060;
    config->stLocalAddr.tcp_listen = 1;
    config->bIsPreOpenChan = 1;
    for (SIP_S_SGNINFO& signalling : config->astSgnInfo) {
        signalling.ucSupported100RelFlag = signalling.ucAllowPRACKFlag = signalling.ucAllowUPDATEFlag = 1;
        signalling.ucAllowINFOFlag = signalling.ucAllowREFERFlag = signalling.ucAllowNOTIFYFlag = 1;
    }
    if (change) change(*config);
    if (const uint32_t error = SIP_Init(config.get()))
        write_down("doesn't start: " + std::to_string(error));
    else
        settle();
    while_waiting = [this] { work(); };
}

Telephone::~Telephone() {
    while_waiting = nullptr;
    SIP_DeInit();
    call_queue::clear();
    current = nullptr;
}

SIP_S_ACCOUNT Telephone::account(const std::string& number, const std::vector<std::string>& servers) const {
    SIP_S_ACCOUNT account;
    copy_text(account.aszUserID, number);
    for (size_t i = 0; i < servers.size(); ++i) {
        copy_text(account.astServer[i].acAddr, servers[i]);
        account.astServer[i].usPort = servers[i].empty() ? 0 : 5060;
    }
    account.szTimeOut = {300, 150, 300};
    return account;
}

uint32_t Telephone::register_line(uint32_t line, const std::string& number, const std::vector<std::string>& servers) {
    const SIP_S_ACCOUNT record = account(number, servers);
    SIP_SetAccount(line, &record, 0);
    return SIP_Register(line);
}

uint32_t Telephone::call(const std::string& target, uint32_t aim, uint32_t line) {
    SIP_SetupCall(++last_call, line, &connection);
    SIP_SetLocalCap(connection, offer, 0);
    PA_S_DST_INFO start;
    start.enCallAim = aim;
    copy_text(start.aszDstNum, target);
    if (const uint32_t error = SIP_StartCall(connection, &start)) {
        write_down("isn't started: " + std::to_string(error));
        return 0;
    }
    return connection;
}

void Telephone::settle() {
    std::promise<void> done;
    sip::engine::post([&] { done.set_value(); });
    done.get_future().wait();
}

void Telephone::write_down(std::string event) {
    events.push_back(event);
    if (while_told) while_told(event);
}

void Telephone::work() {
    while (call_queue::run_next(std::chrono::milliseconds(0))) {
    }
}

bool Telephone::hears(const std::string& event, std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (true) {
        work();
        if (const auto found = std::ranges::find(events, event); found != events.end()) {
            events.erase(events.begin(), found + 1);
            return true;
        }
        if (std::chrono::steady_clock::now() > end) {
            std::string text = "heard instead:";
            for (const std::string& other : events) text += " [" + other + "]";
            std::fprintf(stderr, "no [%s]; %s\n", event.c_str(), text.c_str());
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void Telephone::pass(std::chrono::milliseconds time) {
    timers::advance(time);
    work();
}

std::string sdp(const std::string& address, int port, const std::string& more, const std::string& formats) {
    return "v=0\r\no=far 1 1 IN IP4 " + address + "\r\ns=-\r\nc=IN IP4 " + address + "\r\nt=0 0\r\nm=audio " +
           std::to_string(port) + " RTP/AVP " + formats + "\r\na=rtpmap:101 telephone-event/8000\r\n" + more;
}

}  // namespace zan::test
