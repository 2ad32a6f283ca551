// The one conference that this side can mix itself: who belongs to it and what it is doing.
#pragma once

#include <cstdint>
#include <vector>

#include "calls/call_record.h"
#include "common/result.h"
#include "events/conferences.h"
#include "zan_call/conferences.h"

namespace zan {

struct LocalConference {
    static constexpr size_t most_members = 10;

    bool created = false;
    uint32_t type = 2;  // 1: members are held in the media engine, without a word to the far end
    uint32_t account = no_id;
    uint32_t creator_call = no_id;
    uint32_t creator_line = 0;
    uint32_t state = 0;  // CALL_E_LOCAL_CONF_STATE
    std::vector<call_a_conferee_info> members{};

    call_a_conferee_info* find(uint32_t call_id);
    Result add(uint32_t call_id);
    bool remove(uint32_t call_id);
    std::vector<uint32_t> call_ids() const;  // a copy: members may leave while they are visited
};

LocalConference& local_conference();

// With what stands in his call: whether the user has muted him.
call_a_conferee_info as_client_sees(const call_a_conferee_info& member);

// 0, or the refusal without a conference.
Result refuse_without_conference();
// There is nothing to mix of a call whose sound is at another telephone.
Result refuse_sound_elsewhere(const Call& call);

// Sends the conference as it is now.
void tell_conference(events::LocalConference event, uint32_t parameter = 0);

}  // namespace zan
