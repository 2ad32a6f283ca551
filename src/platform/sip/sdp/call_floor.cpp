#include "platform/sip/sdp/call_floor.h"

#include "platform/signalling/signalling_events.h"
#include "platform/sip/sdp/negotiation.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

uint16_t CallFloor::listen(FloorOffer::Transport transport, const std::string& address) {
    auto& link = links[transport];
    const PortRange usual{ports.first_floor_port, ports.last_floor_port};
    if (!link && transport == FloorOffer::datagrams) link = listen_for_datagrams(address, usual, settings.floor_dscp);
    if (!link && transport == FloorOffer::stream) link = listen_for_stream(address, usual, false);
    if (!link && transport == FloorOffer::tls)
        link = listen_for_stream(address, ports.encrypted_floor_port ? PortRange{ports.encrypted_floor_port} : usual,
                                 true);
    return link ? link->port() : 0;
}

CallFloor& floor_of(MediaState& state) {
    if (!state.floor) {
        state.floor = std::make_shared<CallFloor>();
        call_control.media_line_settings(state.line, &state.floor->ports);
        state.floor->far_ends_seat = {1 + random_number() % 0x7FFFFFFF,
                                      static_cast<uint16_t>(1 + random_number() % 9999), 1};
    }
    return *state.floor;
}

}  // namespace zan::sip
