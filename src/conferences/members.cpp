/*
 * Keeps the member list of one conference and tells callers whether a change was made. invite()
 * takes what this client asks for and merely revives an entry, while update() takes the server's
 * word and overwrites it; both hand unknown members to add(), which stops at 500. Entries lie in a
 * vector, so a pointer from find() holds only until the list next grows or shrinks.
 */
#include "conferences/members.h"

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "common/text.h"

namespace zan::conferences {

namespace {

// An empty number matches nobody. Otherwise it would match each entry whose full number is blank.
bool has_number(const Member& member, std::string_view number) {
    return !number.empty() && (text_of(member.acNum) == number || text_of(member.acFullNum) == number);
}

bool is_same(const Member& one, const Member& other) {
    return has_number(one, text_of(other.acNum)) || has_number(one, text_of(other.acFullNum));
}

}  // namespace

// "4711pc" becomes "4711". The result points into the text passed in, which must outlive it.
std::string_view without_pc(std::string_view number) {
    if (number.ends_with("pc")) number.remove_suffix(2);
    return number;
}

Member new_member(std::string_view number, MemberRole role, MemberState state) {
    Member member{};
    copy_text(member.acNum, number);
    member.enRole = role;
    member.enState = state;
    member.ulRight = 1;
    return member;
}

Member* Members::find(std::string_view number) {
    const auto found = std::ranges::find_if(members_, [=](const Member& member) { return has_number(member, number); });
    return found == members_.end() ? nullptr : &*found;
}

// Only the first entry is looked at, so a chairman further down isn't recognised.
bool Members::is_chairman(std::string_view number) const {
    return !members_.empty() && members_.front().enRole == chairman && has_number(members_.front(), number);
}

bool Members::add(const Member& member) {
    if (members_.size() == most) {
        LOG_ERROR("the conference has %zu members, and no room for more", most);
        return false;
    }
    members_.push_back(member);
    return true;
}

bool Members::invite(Member member) {
    copy_text(member.acNum, without_pc(text_of(member.acNum)));
    const std::string_view number = text_of(member.acNum);
    // A person isn't taken for a merged conference that has the same number, but an invited
    // conference may match any entry.
    const auto listed = std::ranges::find_if(members_, [&](const Member& other) {
        return has_number(other, number) && (member.enRole == merged_conference || other.enRole != merged_conference);
    });
    if (listed == members_.end()) return add(member);
    // Somebody who is invited or present already is left as he is.
    if (listed->enState != not_reached && listed->enState != not_joined && listed->enState != gone) return false;
    listed->enState = member.enState;
    return true;
}

bool Members::update(const Member& member) {
    const auto listed = std::ranges::find_if(members_, [&](const Member& other) { return is_same(other, member); });
    if (listed == members_.end()) return add(member);
    if (std::memcmp(&*listed, &member, sizeof member) == 0) return false;
    // An entry with both numbers keeps its texts and takes over only these four values. One that
    // lacks a number is replaced as a whole.
    if (listed->acNum[0] && listed->acFullNum[0]) {
        listed->enRole = member.enRole;
        listed->enState = member.enState;
        listed->ulRight = member.ulRight;
        listed->ulAttendeeID = member.ulAttendeeID;
    } else {
        *listed = member;
    }
    return true;
}

bool Members::remove(std::string_view number) {
    const Member* member = find(number);
    if (!member) return false;
    members_.erase(members_.begin() + (member - members_.data()));
    return true;
}

}  // namespace zan::conferences
