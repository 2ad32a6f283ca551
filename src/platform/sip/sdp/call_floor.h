// The right to present in one call: how its two sides pass it, and the connection on which they do.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "platform/bfcp/floor.h"
#include "platform/sip/sdp/floor_line.h"
#include "platform/sip/sip_records.h"
#include "platform/sip/wire/floor_link.h"

namespace zan::sip {

struct MediaState;

struct CallFloor {
    bfcp::Seat far_ends_seat;                                           // where it asks us; the same for the whole call
    std::optional<FloorTerms> terms;                                    // in force
    std::map<FloorOffer::Transport, std::unique_ptr<FloorLink>> links;  // since each was offered first
    std::unique_ptr<bfcp::Floor> right;                                 // while there are terms
    MediaLineSettings ports;                                            // of the account

    // The port for descriptions; 0: none is free.
    uint16_t listen(FloorOffer::Transport transport, const std::string& address);
};

CallFloor& floor_of(MediaState& state);

}  // namespace zan::sip
