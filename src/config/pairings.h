// A desk phone and a PC client on one account: what each SIP account remembers of the pairing.
#pragma once

#include <cstdint>
#include <string>

#include "common/result.h"

namespace zan {

struct Pairing {
    char pc_number[256] = {};  // as a portal or the paired PC itself has said
    bool is_on = false;

    // What follows stands in the first record only: whether its client may begin a pairing, with which phone ...
    bool is_pc = false;
    bool may_begin = false;
    char phone_number[256] = {};
    // ... and what the server dials for the user: at which telephone it calls him, and the call as either side knows
    // it.
    char own_telephone[256] = {};
    uint32_t dialled_call = 0;
    uint32_t servers_call = 0;
};

namespace config {

// One record for each SIP account.
Pairing* pairings();

bool is_paired(uint32_t account);
bool is_paired_with_pc(uint32_t account);  // as a desk phone
bool is_paired_with_phone();               // as a PC client

// By which the phone and the servers know the user's PC.
std::string number_of_pc(uint32_t account);

// `pc_number` is needed when a phone is paired.
Result set_pairing(uint32_t account, bool on, const char* pc_number);

}  // namespace config

}  // namespace zan
