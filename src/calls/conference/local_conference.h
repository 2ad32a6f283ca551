// The one conference that this side can mix itself, as clients and single calls see it.
#pragma once

#include <cstdint>

#include "calls/steps/call_id_list.h"
#include "common/result.h"

struct call_s_confer_local_info;

namespace zan {

struct Call;

// ---- For clients

Result create_local_conference(Call& call);
Result join_local_conference(Call& call);
Result drop_local_conferee(Call& call);
Result hold_local_conference();
Result resume_local_conference();
void end_local_conference();
Result get_local_conference_info(call_s_confer_local_info* info);
void mute_local_conferee(Call& call);
Result unmute_local_conferee(Call& call);

// ---- For single calls

bool is_in_local_conference(const Call& call);
inline bool talk_together(const Call& one, const Call& other) {
    return is_in_local_conference(one) && is_in_local_conference(other);
}
bool hold_needs_signalling(const Call& call);  // 0: a member is held in the media engine alone
Result add_to_local_conference(Call& call);
void leave_local_conference(Call& call);
Result resume_members(CallIdList& held);
void set_local_conference_state(uint32_t event, uint32_t call_id);
void stop_awaiting_conferee(Call& call);  // who was to join in the place of another
void set_conferee_talks(uint32_t session, uint32_t talks);

}  // namespace zan
