/*
 * Turns a server's list of characters into the rights of an account. Two tables tie a position in
 * the list to a right, and each function walks its own table: one sets what may be used, the other
 * what is switched on. Positions without a row are ignored, and rights whose position lies beyond
 * the end of the list keep their value.
 */
#include "service_rights/right_lists.h"

#include "common/service_right.h"
#include "config/telephone_system.h"

namespace zan {

namespace {

struct Place {
    // The index in the list, counted from 0.
    uint32_t number;
    ServiceRight right;
};

// Walked from top to bottom, so the order matters where a right comes twice. A list of 70
// characters decides turn_to_phone at 59; with 100 or more characters, 99 overwrites that.
constexpr Place granted[] = {
    {0, ServiceRight::abbreviated_dialling},
    {1, ServiceRight::barring},
    {8, ServiceRight::call_deflection},
    {11, ServiceRight::attendant},
    {12, ServiceRight::secretary},
    {13, ServiceRight::secretary_station},
    {20, ServiceRight::group_pickup},
    {21, ServiceRight::directed_pickup},
    {23, ServiceRight::call_back},
    {24, ServiceRight::recording},
    {25, ServiceRight::transfer},
    {26, ServiceRight::park},
    {27, ServiceRight::call_waiting},
    {28, ServiceRight::hold},
    {35, ServiceRight::do_not_disturb},
    {36, ServiceRight::three_party_conference},
    {37, ServiceRight::forward_always},
    {38, ServiceRight::forward_on_busy},
    {39, ServiceRight::forward_no_reply},
    {40, ServiceRight::forward_offline},
    {41, ServiceRight::voicemail_always},
    {42, ServiceRight::voicemail_on_busy},
    {43, ServiceRight::voicemail_no_reply},
    {46, ServiceRight::voicemail_offline},
    {47, ServiceRight::hunt_group},
    {53, ServiceRight::voice_conference},
    {54, ServiceRight::corporate_directory},
    {55, ServiceRight::individual_directory},
    {59, ServiceRight::turn_to_phone},
    {60, ServiceRight::voice_call},
    {81, ServiceRight::refuse_forwarded_calls},
    {84, ServiceRight::turn_to_voicemail},
    {85, ServiceRight::click_to_dial},
    {88, ServiceRight::location},
    {94, ServiceRight::absent},
    {96, ServiceRight::voicemail},
    {97, ServiceRight::hot_line},
    {98, ServiceRight::trace_malicious_call},
    {99, ServiceRight::turn_to_phone},  // has the last word
    {100, ServiceRight::presence},
    {111, ServiceRight::visual_voicemail},
};

// The positions differ from those above: call_waiting is 7 here and 27 there, so each list must go
// to the function made for it.
constexpr Place switched_on[] = {
    {0, ServiceRight::abbreviated_dialling}, {1, ServiceRight::absent},
    {2, ServiceRight::do_not_disturb},       {4, ServiceRight::secretary},
    {5, ServiceRight::secretary_station},    {6, ServiceRight::barring},
    {7, ServiceRight::call_waiting},         {9, ServiceRight::forward_always},
    {10, ServiceRight::forward_on_busy},     {11, ServiceRight::forward_no_reply},
    {12, ServiceRight::forward_offline},     {13, ServiceRight::voicemail_always},
    {14, ServiceRight::voicemail_on_busy},   {15, ServiceRight::voicemail_no_reply},
    {17, ServiceRight::voicemail_offline},   {22, ServiceRight::refuse_forwarded_calls},
    {26, ServiceRight::click_to_dial},       {29, ServiceRight::trace_malicious_call},
    {30, ServiceRight::turn_to_voicemail},
};

// A few places speak of another feature there.
ServiceRight right_of_place(const Place& place, uint32_t account) {
    const ServiceRight right = place.right;
    if (!config::telephone_system(account).lists_busy_lamps) return right;
    // The plain conference right isn't touched then: position 53 sets this one in its place.
    if (right == ServiceRight::voice_conference) return ServiceRight::conference_with_busy_lamps;
    if (right == ServiceRight::presence) return ServiceRight::busy_lamps;
    return right;
}

}  // namespace

// The list "01" takes abbreviated_dialling away, grants barring and leaves the rest. Any character
// but '1' means no.
void grant_by_list(std::string_view list, uint32_t account, call_s_serviceright_cfg& rights) {
    for (const Place& place : granted)
        if (place.number < list.size())
            entry_of(right_of_place(place, account), rights).right = list[place.number] == '1';
}

// Grants nothing, as only registered changes: a feature can show as switched on without the right
// to it.
void switch_by_list(std::string_view list, call_s_serviceright_cfg& rights) {
    for (const Place& place : switched_on)
        if (place.number < list.size()) entry_of(place.right, rights).registered = list[place.number] == '1';
}

}  // namespace zan
