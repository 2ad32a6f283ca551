// The line of a session description on which the two sides of a call agree how they pass the right to present.
#pragma once

#include "platform/bfcp/floor.h"
#include "platform/sip/sdp/description.h"
#include "platform/sip/wire/floor_link.h"

namespace zan::sip {

struct Agreement;
struct MediaState;

// What was agreed.
struct FloorTerms {
    FloorOffer::Transport transport = FloorOffer::datagrams;
    bfcp::Roles roles;
    FloorFarEnd far_end;

    bool operator==(const FloorTerms&) const = default;
};

// Adds our line to an offer that has a presentation.
void offer_floor(MediaState& state, Agreement& offer);

// Finds the terms in both descriptions; none when the far end doesn't go along.
void agree_on_floor(MediaState& state, const Description& peer, bool we_answer, Agreement& agreement);

// The far end wants our slides, but not the line beside them.
bool refuses_floor(const Agreement& offered, const Description& answer);

// Our line in an answer, when there are terms.
void answer_floor(MediaState& state, Agreement& answer);

}  // namespace zan::sip
