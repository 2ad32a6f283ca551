#include "platform/sip/local_address.h"

#include <cstring>

#include "common/log.h"
#include "common/text.h"
#include "platform/sip/callbacks.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/registration.h"
#include "platform/sip/settings.h"
#include "platform/sip/wire/addresses.h"

namespace zan::sip {

Listening listening;

namespace {

// What was asked for when the ports in use were chosen.
struct AskedPorts {
    uint16_t sip = 0, tls = 0;
    uint32_t tcp_listens = 0;

    bool operator==(const AskedPorts&) const = default;
} asked;

AskedPorts asked_in(const SIP_S_LOCAL_ADDR& record) {
    return {record.usSipPort, record.bTlsPortSet ? record.usTlsPort : uint16_t{0}, record.bTcpListen};
}

std::vector<std::string> addresses_of(const SIP_S_LOCAL_ADDR& record) {
    std::vector<std::string> addresses;
    SIP_S_IP_ADDR v4, v6;
    std::memcpy(v4.aucAddr, &record.ulIPv4, sizeof record.ulIPv4);
    v6.enFamily = 1;
    std::copy(std::begin(record.aucIPv6), std::end(record.aucIPv6), v6.aucAddr);
    if (record.bIPv4 && !address_text(v4).empty()) addresses.push_back(address_text(v4));
    if (record.bIPv6 && !address_text(v6).empty()) addresses.push_back(address_text(v6));
    return addresses;
}

// The next free port from `port` on; 0 when it must be exactly this one, and is taken.
uint16_t choose_port(const std::string& address, uint16_t port, bool stream, bool may_move) {
    constexpr int tries = 100;
    if (port == 0) return free_port(address, stream);
    for (int i = 0; i < (may_move ? tries : 1) && port + i <= 0xFFFF; ++i)
        if (is_port_free(address, static_cast<uint16_t>(port + i), stream)) return static_cast<uint16_t>(port + i);
    return 0;
}

// Both protocols listen at the same port, or a Contact without a transport would lead nowhere.
uint16_t choose_sip_port(const std::string& address, const SIP_S_LOCAL_ADDR& record) {
    uint16_t port = record.usSipPort ? record.usSipPort : 5060;
    for (int tries = 0; tries < 100; ++tries, ++port) {
        port = choose_port(address, port, false, record.bPortAdaptive);
        if (port == 0 || !record.bTcpListen || is_port_free(address, port, true)) return port;
        if (!record.bPortAdaptive) break;
    }
    return 0;
}

}  // namespace

uint32_t listen_again(bool even_if_unchanged) {
    const SIP_S_LOCAL_ADDR& record = settings.local_address;
    const std::vector<std::string> addresses = addresses_of(record);
    if (addresses.empty()) {
        if (!listening.addresses.empty()) listen_on(listening = {});
        return done;
    }

    Listening wanted;
    wanted.addresses = record.bAllZeroIp ? std::vector<std::string>{"0.0.0.0"} : addresses;
    wanted.local_address = record.bAllZeroIp ? std::string() : addresses.front();
    wanted.dscp = settings.stack.ulDscpValue & 0x3F;
    wanted.tls = settings.tls;
    // What the stack itself holds counts as free.
    const bool keeps_ports = listening.addresses == wanted.addresses && asked == asked_in(record);
    if (keeps_ports) {
        wanted.port = listening.port;
        wanted.tcp_port = listening.tcp_port;
        wanted.tls_port = listening.tls_port;
        if (wanted == listening && !even_if_unchanged) return done;
    } else {
        const std::string& address = wanted.addresses.front();
        wanted.port = choose_sip_port(address, record);
        wanted.tcp_port = record.bTcpListen ? wanted.port : free_port(address, true);
        wanted.tls_port = choose_port(address, record.bTlsPortSet ? record.usTlsPort : 0, true, record.bPortAdaptive);
        if (!wanted.port || !wanted.tls_port) {
            LOG_ERROR("SIP port %u or %u is in use", record.usSipPort, record.usTlsPort);
            return port_in_use;
        }
    }
    const bool moved = !keeps_ports && record.usSipPort && wanted.port != record.usSipPort;
    listening = wanted;
    asked = asked_in(record);
    listen_on(wanted);
    if (moved) events::post([port = wanted.port] { raise<&SipCallFnTable::paSipOnSipPortChange>(0u, uint32_t{port}); });
    on_address_changed();
    return done;
}

void close_connections_of(const Line& line) {
    for (const Line& other : lines)
        if (&other != &line && other.registration.dialog) return;
    if (line.transport() != sip_udp && live_calls() == 0) listen_again(true);
}

}  // namespace zan::sip

namespace zan {

using namespace sip;

uint32_t SIP_SetLocalAddr(uint32_t, const SIP_S_LOCAL_ADDR* address, uint32_t rebind) {
    if (!address) return no_record;
    if (!is_running()) return not_running;
    settings.local_address = *address;
    return listen_again(rebind != 0);
}

uint32_t SIP_CheckPortCanBind(const SIP_S_LOCAL_ADDR* address) {
    if (!address) return no_record;
    for (const std::string& own : addresses_of(*address))
        if (!is_port_free(own, address->usSipPort, false)) return port_in_use;
    return done;
}

uint32_t SIP_GetAccountLocalIPStr(uint32_t account, char* text, uint32_t size) {
    if (!text) return no_record;
    if (account >= sip_line_count) return no_line;
    const Line& line = lines[account];
    std::string own = listening.local_address;
    if (own.empty() && line.server) own = own_address_towards(line.server.address);
    copy_text(text, size, own);
    return own.empty() ? no_address : done;
}

}  // namespace zan
