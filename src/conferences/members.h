// Who is in a conference, as its server says and as this client has asked for.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "zan_call/conferences.h"

namespace zan::conferences {

using Member = CALL_S_CONF_MEMBER;

enum MemberRole : int32_t { attendee = 0, chairman = 1, merged_conference = 2 };

enum MemberState : int32_t {
    invited = 0,
    not_reached = 1,
    not_joined = 2,
    present = 3,
    gone = 4,
};

// A PC client registers beside its desk phone under the same number, and is invited as that.
std::string_view without_pc(std::string_view number);

Member new_member(std::string_view number, MemberRole role, MemberState state);

class Members {
public:
    static constexpr size_t most = 500;

    // By number or full number; null: nobody is listed with it.
    Member* find(std::string_view number);
    const Member* find(std::string_view number) const { return const_cast<Members*>(this)->find(number); }
    bool is_chairman(std::string_view number) const;

    // An invited member. Somebody who is listed already only comes back to life. False: nothing has changed.
    bool invite(Member member);
    // As the server lists them. False: nothing has changed, or there is no room.
    bool update(const Member& member);
    bool add(const Member& member);
    bool remove(std::string_view number);

    const std::vector<Member>& all() const { return members_; }

private:
    std::vector<Member> members_;
};

}  // namespace zan::conferences
