// The right to present in one call: the connection on which its two sides pass it, and the slides that follow it.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "platform/bfcp/floor.h"
#include "platform/sip/sdp/floor_line.h"
#include "platform/sip/sip_records.h"
#include "platform/sip/wire/floor_link.h"

namespace zan::sip {

struct Call;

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

// Goes by what was agreed last.
void follow_floor(Call& call);
void leave_floor(Call& call);  // which ends

}  // namespace zan::sip
