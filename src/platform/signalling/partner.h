// What a user's two telephones tell each other: the one on the desk, and the PC client on the same account.
#pragma once

#include <cstdint>
#include <string>

namespace zan {

enum class PartnerWord : uint32_t {
    // The phone tells the PC. Its calls:
    lifted,  // somebody is about to dial
    calls,
    rings,
    talks,
    holds,
    resumes,
    is_held,  // by the far end
    is_resumed,
    is_replaced,       // another call takes this one's place
    video_changed,     // it has pictures now or has none, or that couldn't be changed
    is_somebody_else,  // its far end has another number or name now
    hung_up,
    moved_in,       // its far end has joined a conference, or couldn't
    in_conference,  // or, without media, not any more as far as the PC is concerned
    has_data,       // its server tells how the call's data are reached
    // ... and itself:
    is_there,  // it has just logged in
    abilities,
    wants_conference,  // with these numbers

    // The PC asks the phone.
    pair,
    call,
    call_with_video,
    call_for_help,  // done by the phone itself: its client isn't asked
    answer,
    hang_up,
    hold,
    resume,
    transfer,
    divert,
    press_key,
    add_video,
    remove_video,
    move_voice,         // of this call to the PC; without a call, of a far end that is about to call
    to_conference,      // this call becomes one
    into_conference,    // its far end is to join the one that is there
    expect_conference,  // whose server is about to call
    add_data,           // to this call's conference

    // Either.
    are_you_there,
    end_pairing,
    conference_result,  // of what the other one has wanted
    service_changed,    // do not disturb, for instance
};

struct PartnerMessage {
    PartnerWord word{};
    uint32_t call = 0;        // by the id that it has on the phone
    std::string number = {};  // of the far end, or where a call is to go
    std::string name = {};    // of the far end
    bool has_video = false;
    std::string own_number = {};  // by which a PC wants to be known
    std::string conference_id = {}, pass_code = {};
    uint32_t conference_media = 0, conference_topology = 0;
    std::string service = {};        // <dnd>set</dnd>
    std::string from = {}, to = {};  // which telephones: each has a name of its own. Without `to` any may answer
};

enum class PartnerAnswer : uint32_t {
    done = 0,
    not_paired = 1,
    busy = 2,
    not_found = 3,  // or not possible
    nobody = 4,     // there is no partner, or it keeps silent

    not_for_this_telephone = 5,  // perhaps another one on the account takes it
};

}  // namespace zan
