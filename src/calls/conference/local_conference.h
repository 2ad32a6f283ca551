// The one conference that this side can mix itself, as clients and single calls see it.
#pragma once

#include <cstdint>

struct call_s_confer_local_info;

namespace zan {

struct Call;
struct CallIdList;

// ---- For clients

uint32_t create_local_conference(Call& call);
uint32_t join_local_conference(Call& call);
uint32_t drop_local_conferee(Call& call);
uint32_t hold_local_conference();
uint32_t unhold_local_conference();
uint32_t end_local_conference();
uint32_t get_local_conference_info(call_s_confer_local_info* info);
uint32_t mute_local_conferee(Call& call);
uint32_t unmute_local_conferee(Call& call);
uint32_t mute_self_in_local_conference(Call& call);
uint32_t unmute_self_in_local_conference(Call& call);

// ---- For single calls

bool is_in_local_conference(const Call& call);  // 1: a member
bool hold_needs_signalling(const Call& call);   // 0: a member is held in the media engine alone
uint32_t add_to_local_conference(Call& call);
uint32_t remove_from_local_conference(Call& call);
uint32_t unhold_local_conference_calls(CallIdList* held);
void set_local_conference_state(uint32_t event, uint32_t call_id);
uint32_t replace_local_conferee(uint32_t replaced_call, uint32_t replacing_call);
uint32_t finish_replacing_local_conferee(uint32_t replaced_call, uint32_t replacing_call);
uint32_t set_conferee_talks(uint32_t session, uint32_t talks);

}  // namespace zan
