/*
 * Negotiates who controls the floor for shared slides, over BFCP. When offering, offer_floor adds
 * our line, and agree_on_floor then reads the answer. When answering, agree_on_floor reads the
 * offer first and answer_floor writes our line from the terms it left in the agreement. The line
 * is found by floor_place, an index that is the same in both descriptions, with -1 for none. Ports
 * and the far end's seat come from the CallFloor in the state that is passed along.
 */
#include "platform/sip/sdp/floor_line.h"

#include <algorithm>

#include "platform/sip/sdp/call_floor.h"
#include "platform/sip/sdp/negotiation.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr char slides_label[] = "11";
constexpr uint16_t nowhere = 9;  // of a side that connects, and isn't connected to

struct TransportName {
    FloorOffer::Transport transport;
    std::string_view name;
};
constexpr TransportName transports[] = {
    {FloorOffer::datagrams, "UDP/BFCP"},
    {FloorOffer::stream, "TCP/BFCP"},
    {FloorOffer::tls, "TCP/TLS/BFCP"},
};

// The place of the slides that were agreed on, in both descriptions; -1: none were.
int place_of_slides(const Agreement& agreement) {
    // Streams are numbered apart from the lines of a description; places leads from one to the
    // other. The first match counts.
    for (size_t i = 0; i < agreement.streams.size(); ++i)
        if (agreement.streams[i].agreed && agreement.streams[i].kind == media::presentation) return agreement.places[i];
    return -1;
}

// The colon must follow the name at once, so a longer name with the same beginning doesn't match.
// The result points into the line's own strings and mustn't outlive them. Absent and empty values
// look the same.
std::string_view value_of(const MediaLine& line, std::string_view name) {
    for (const std::string_view attribute : line.attributes)
        if (attribute.starts_with(name) && attribute.size() > name.size() && attribute[name.size()] == ':')
            return trimmed(attribute.substr(name.size() + 1));
    return {};
}

// ---- What the far end says

struct Part {
    // In floorctrl, "c-only" asks, "s-only" decides and "c-s" does both.
    bool asks = false, decides = false;
};

// Without a word, who offers asks, and who answers decides.
Part part_of_far_end(const MediaLine& theirs, bool in_answer) {
    Part part;
    std::string_view roles = value_of(theirs, "floorctrl");
    if (roles.empty()) return {!in_answer, in_answer};
    // Several roles add up: "c-only s-only" is the same as "c-s". Unknown ones add nothing, and if
    // no role is left, terms_with finds no agreement.
    while (!roles.empty()) {
        const std::string_view role = cut(roles, ' ');
        part.asks |= role == "c-only" || role == "c-s";
        part.decides |= role == "s-only" || role == "c-s";
    }
    return part;
}

// Where we sit in the far end's conference.
std::optional<bfcp::Seat> seat_at(const MediaLine& theirs) {
    std::string_view floor = value_of(theirs, "floorid");
    const std::string_view conference = value_of(theirs, "confid"), user = value_of(theirs, "userid");
    // All three are needed to take part. Of "1 mstrm:11" in floorid, only the 1 is used.
    if (conference.empty() || user.empty() || floor.empty()) return std::nullopt;
    return bfcp::Seat{number(conference), number<uint16_t>(user), number<uint16_t>(cut(floor, ' '))};
}

// ---- What this side wants

Part part_of(FloorOffer::Role role) { return {role != FloorOffer::decides, role != FloorOffer::asks}; }

// A part that does neither would be called "c-only", but the callers pass parts with at least one
// role.
std::string_view name_of(Part part) { return !part.decides ? "c-only" : !part.asks ? "s-only" : "c-s"; }

MediaLine our_line(MediaState& state, FloorOffer::Transport transport, Part part, std::string_view setup,
                   const std::string& label) {
    CallFloor& floor = floor_of(state);
    MediaLine line;
    line.kind = "application";
    line.other_formats = "*";
    line.address = state.address;
    // The transport must have a row in the table, since the result of the search is used
    // unchecked.
    line.protocol = std::ranges::find(transports, transport, &TransportName::transport)->name;
    line.port = floor.listen(transport, state.address);
    // A port of 0 is left as it is, because callers read it as a failure to listen.
    if (line.port && setup == "active") line.port = nowhere;
    line.attributes = {"floorctrl:" + std::string(name_of(part))};
    // Whoever decides hands out the numbers by which the other side takes part. The label after
    // mstrm ties the floor to the slides' own line.
    if (part.decides) {
        const bfcp::Seat& seat = floor.far_ends_seat;
        line.attributes.push_back("confid:" + std::to_string(seat.conference));
        line.attributes.push_back("userid:" + std::to_string(seat.user));
        line.attributes.push_back("floorid:" + std::to_string(seat.floor) + " mstrm:" + label);
    }
    if (transport != FloorOffer::datagrams) {
        line.attributes.push_back("setup:" + std::string(setup));
        line.attributes.push_back(floor.terms ? "connection:existing" : "connection:new");
    }
    if (transport == FloorOffer::tls) line.attributes.push_back("fingerprint:" + floor_fingerprint());
    return line;
}

// Who is to connect, where either may. A connection that is there stays.
bool we_connect(const MediaState& state, const MediaLine& theirs, bool we_answer) {
    if (state.floor && state.floor->terms && value_of(theirs, "connection") == "existing")
        return state.floor->terms->far_end.we_connect;
    // "passive" means that they wait, so we connect; with "active" they do. "actpass" leaves it to
    // the one who answers: if that is us, we connect unless our own setup is to be connected to.
    // With nothing said, the side that made the offer connects.
    const std::string_view setup = value_of(theirs, "setup");
    if (setup.empty()) return !we_answer;
    if (setup == "actpass") return !we_answer || state.local->floor->setup != FloorOffer::is_connected;
    return setup == "passive";
}

std::optional<FloorTerms> terms_with(MediaState& state, const MediaLine& theirs, bool we_answer) {
    const auto transport = std::ranges::find(transports, theirs.protocol, &TransportName::name);
    // A port of 0 refuses the floor, and a protocol outside the table can't be spoken.
    if (theirs.port == 0 || transport == std::end(transports)) return std::nullopt;
    FloorTerms terms{transport->transport, {}, {theirs.address, theirs.port, false, {}}};
    terms.far_end.fingerprint = value_of(theirs, "fingerprint");
    // Some hold the call that way, and go on listening where they were.
    if (theirs.has_no_address() && state.floor && state.floor->terms)
        terms.far_end.address = state.floor->terms->far_end.address;
    // If we answer, their line is the offer, hence the negation.
    const Part far_end = part_of_far_end(theirs, !we_answer), ours = part_of(state.local->floor->role);
    // One side has to ask where the other decides. If both do both, both seats are filled; if both
    // only ask, neither is, and there are no terms.
    if (ours.asks && far_end.decides) terms.roles.at_far_end = seat_at(theirs);
    if (ours.decides && far_end.asks) terms.roles.at_ours = floor_of(state).far_ends_seat;
    if (!terms.roles.at_far_end && !terms.roles.at_ours) return std::nullopt;
    // Datagrams need no connection, so nobody opens one.
    terms.far_end.we_connect = terms.transport != FloorOffer::datagrams && we_connect(state, theirs, we_answer);
    return terms;
}

}  // namespace

void offer_floor(MediaState& state, Agreement& offer) {
    auto& lines = offer.own.media;
    const auto slides =
        std::ranges::find_if(lines, [](const MediaLine& line) { return line.is_presentation() && line.port; });
    // The floor is about slides: without a line for them that has a port, none is offered.
    if (!state.local->floor || slides == lines.end()) return;
    const FloorOffer& wanted = *state.local->floor;
    // Done before lines can grow below, which would leave this iterator dangling.
    slides->label = slides_label;
    constexpr std::string_view setups[] = {"active", "passive", "actpass"};
    // The values of setup start at 1, in the order of this array.
    MediaLine line = our_line(state, wanted.transport, part_of(wanted.role), setups[wanted.setup - 1], slides_label);
    if (line.port == 0) return;
    // In a later offer the line keeps its place, because streams are matched by position. Only the
    // first time is one appended.
    if (offer.floor_place < 0) {
        offer.floor_place = static_cast<int>(lines.size());
        lines.emplace_back();
    }
    lines[static_cast<size_t>(offer.floor_place)] = std::move(line);
}

void agree_on_floor(MediaState& state, const Description& peer, bool we_answer, Agreement& agreement) {
    agreement.floor.reset();
    // In their offer we look for the line; in their answer it stands where our offer put it.
    if (we_answer) {
        const auto line = std::ranges::find_if(
            peer.media, [](const MediaLine& theirs) { return theirs.is_floor_control() && theirs.port; });
        agreement.floor_place = line == peer.media.end() ? -1 : static_cast<int>(line - peer.media.begin());
    }
    // As a size_t, -1 is larger than any number of lines, so the check of the bounds below also
    // covers having no place.
    const auto place = static_cast<size_t>(agreement.floor_place);
    if (!state.local->floor || place >= peer.media.size() || place_of_slides(agreement) < 0) return;
    const MediaLine& theirs = peer.media[place];
    // An answer counts only for a line that we offered with a port, and with the same protocol.
    const auto is_offered = [&](const MediaLine& ours) { return ours.port != 0 && ours.protocol == theirs.protocol; };
    if (we_answer || is_offered(agreement.own.media[place])) agreement.floor = terms_with(state, theirs, we_answer);
}

// True only if slides were agreed on and our line had a port, but the answer has no such line or
// gives it port 0.
bool refuses_floor(const Agreement& offered, const Description& answer) {
    const auto place = static_cast<size_t>(offered.floor_place);
    return place < offered.own.media.size() && offered.own.media[place].port != 0 && place_of_slides(offered) >= 0 &&
           (place >= answer.media.size() || answer.media[place].port == 0);
}

void answer_floor(MediaState& state, Agreement& answer) {
    const int slides = place_of_slides(answer);
    // Without a free port for them nothing is shown.
    if (slides < 0) answer.floor.reset();
    if (!answer.floor) return;
    const FloorTerms& terms = *answer.floor;
    std::string& label = answer.own.media[static_cast<size_t>(slides)].label;
    // A label that is there already is kept, and our floor line then refers to that one.
    if (label.empty()) label = slides_label;
    // Built from the seats that were agreed on, not from the role we wanted: if we could do both
    // but only the far end decides, we answer "c-only".
    const Part part{terms.roles.at_far_end.has_value(), terms.roles.at_ours.has_value()};
    MediaLine line = our_line(state, terms.transport, part, terms.far_end.we_connect ? "active" : "passive", label);
    // Without a port the terms are withdrawn, so that the agreement doesn't claim a floor that our
    // answer lacks.
    if (line.port == 0)
        answer.floor.reset();
    else
        answer.own.media[static_cast<size_t>(answer.floor_place)] = std::move(line);
}

}  // namespace zan::sip
