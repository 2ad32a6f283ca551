// What a client does in a conference that runs: whom it brings in, who may speak, what is said of it.

#include <algorithm>

#include "calls/dtmf.h"
#include "calls/find_call.h"
#include "calls/hold/hold.h"
#include "common/text.h"
#include "conferences/server.h"
#include "conferences/two_party.h"
#include "events/conferences.h"
#include "platform/crypto/crypto.h"

namespace zan::conferences {

namespace {

constexpr size_t longest_subject = 1023;  // in Base64

// The chairman may be known by the conference's own field or by the list of members; either is
// enough.
bool is_chairman(const Conference& conference, std::string_view number) {
    return number == conference.chairman || conference.members.is_chairman(number);
}

// Who is listed again has come back.
bool is_on_his_way_out(const Conference& conference, const std::string& number) {
    return !conference.members.find(number) && std::ranges::count(conference.leaving, number) != 0;
}

}  // namespace

// ---- Members

Result add_members(uint32_t id, const Numbers& numbers) {
    // Checked before the lookup, so bad arguments get this error even when the conference doesn't
    // exist.
    if (!numbers.first || numbers.count == 0 || numbers.size == 0) return CALL_E_ERR_PARAM_ERROR;
    return with(id, [&](Conference& conference) { return server_of(conference).invite(conference, numbers); });
}

// The client is told of success at once, before the server is asked; a refusal brings a second
// event from on_removal_result(). A null text becomes an empty number and is refused. A number
// that isn't listed is refused on a SIP server, while for other types a member is made up to ask
// with.
Result remove_member(uint32_t id, const char* text) {
    const std::string number(text_or_empty(text));
    return with(id, [&](Conference& conference) -> Result {
        const Member* listed = conference.members.find(number);
        if (number.empty() || is_chairman(conference, number) || is_on_his_way_out(conference, number)) {
            LOG_ERROR("this member can't be removed from conference 0x%x", id);
            return CALL_E_ERR_PARAM_ERROR;
        }
        if (!listed && conference.type == on_sip_server) return CALL_E_ERR_PARAM_ERROR;
        // A copy, because the next line takes the listed one out of the list, and the server still
        // has to be told whom to remove.
        const Member member = listed ? *listed : new_member(number, attendee, present);
        conference.members.remove(number);
        tell(events::conference_removal_result, id, 0, number.c_str());
        // Whom the server hasn't brought in, it doesn't know either.
        if (member.enState == not_reached || member.enState == not_joined) return 0;
        if (const FarEnd* heard_here = find_beside(conference, number); heard_here && conference.named_after_chairman) {
            // Kept by value: erasing from `beside` invalidates heard_here. The call is ended last,
            // since the conference may not outlive that and isn't touched afterwards.
            const uint32_t call_id = heard_here->call;
            logged(server_of(conference).remove(conference, member));  // from its data
            std::erase_if(conference.beside, [=](const FarEnd& one) { return one.call == call_id; });
            end_call_if_any(call_id);
            return 0;
        }
        // Noted before the request, because on_removal_result() heeds a refusal only for a number
        // that it finds here.
        conference.leaving.push_back(number);
        const uint32_t refused = server_of(conference).remove(conference, member);
        // A refusal on the spot takes the same way as one that the server sends later.
        if (refused) on_removal_result(conference, refused, member);
        return refused;
    });
}

// Takes out every entry of that number, and answers whether there was one.
bool take_leaving(Conference& conference, std::string_view number) {
    return std::erase(conference.leaving, number) != 0;
}

// With refusal 0 the condition ends before take_leaving(), so the number stays among the leaving.
void on_removal_result(Conference& conference, uint32_t refusal, const Member& member) {
    // Only of somebody who is still there can the server say so.
    if (refusal == 0 || !take_leaving(conference, text_of(member.acNum))) return;
    conference.members.update(member);
    tell(events::conference_removal_result, conference.id, refusal, member.acNum);
}

Result let_speak(uint32_t id, uint32_t may_speak, const char* number) {
    return with(id, [=](Conference& conference) -> Result {
        Member* member = conference.members.find(text_or_empty(number));
        if (!member) return CALL_E_ERR_ATTENDEE_NOEXIST;
        // Somebody whose sound is mixed on this side is dealt with here; for the others the server
        // is asked.
        if (is_heard_here(conference, number)) return let_speak_here(conference, *member, may_speak != 0);
        return server_of(conference).let_speak(conference, *member, may_speak != 0);
    });
}

// ---- Numbers on their way to the server

KeptNumbers KeptNumbers::one(std::string_view number) {
    // One more than the length leaves room for a closing NUL: "1001" gets a field of 5.
    KeptNumbers kept(static_cast<uint32_t>(number.size()) + 1);
    kept.add(number);
    return kept;
}

void KeptNumbers::add(std::string_view number) { numbers_.emplace_back(number); }

std::string KeptNumbers::fields() const {
    std::string fields;
    for (std::string number : numbers_) {
        // Pads with NUL, or cuts, to the width of a field. With a width of 8, "1001" gets four
        // NULs, and two numbers make 16 bytes. The loop works on copies, so the kept numbers stay
        // as they are.
        number.resize(size_);
        fields += number;
    }
    return fields;
}

KeptNumbers numbers_to_invite(const Conference& conference, const Numbers& numbers,
                              std::initializer_list<MemberState> states) {
    KeptNumbers wanted(numbers.size);
    for (uint32_t i = 0; i < numbers.count; ++i) {
        // Field i begins at i times the width: with 32 bytes each, number 2 begins at byte 64. The
        // index is widened first, so that the product isn't cut to 32 bits.
        const std::string_view number = text_of(numbers.first + size_t{i} * numbers.size, numbers.size);
        const Member* member = conference.members.find(number);
        // Who isn't listed is always wanted; who is listed, only in one of the given states. Empty
        // fields are skipped.
        if (!number.empty() && (!member || std::ranges::count(states, member->enState) != 0)) wanted.add(number);
    }
    return wanted;
}

void on_invitation_result(Conference& conference, uint32_t refusal, const KeptNumbers& numbers) {
    for (const std::string& number : numbers.all()) {
        // Whatever the result, an invited number no longer counts as leaving, so a late refusal of
        // its removal is ignored.
        take_leaving(conference, number);
        // Who was invited twice may have come after the first invitation.
        const Member* member = refusal ? conference.members.find(number) : nullptr;
        if (member && member->enState != present) conference.members.remove(number);
    }
    const std::string fields = numbers.fields();
    tell(events::conference_invitation_result, conference.id, refusal, static_cast<uint32_t>(numbers.all().size()),
         std::span(fields));
}

// ---- What is said of it

Result set_subject(uint32_t id, const char* subject) {
    return with(id, [=](Conference& conference) -> Result {
        if (!subject) return 1;
        // Its server hears of it when it is asked for the conference, and never again.
        if (conference.state != State::reserved) return CALL_E_ERR_CONF_STATE_ERROR;
        std::string encoded = crypto::base64(crypto::bytes(subject));
        // The limit holds for the encoded text, which is a third longer: 765 bytes become 1020
        // characters and fit.
        if (encoded.size() > longest_subject) return CALL_E_ERR_MEMORY_ERROR;
        conference.subject = std::move(encoded);
        return 0;
    });
}

Result set_media(uint32_t id, uint32_t media) {
    return with(id, [=](Conference& conference) -> Result {
        // The media are bits, and sound must be among them: 5 (sound and data) is taken, 6
        // (picture and data) isn't.
        if (!(media & sound)) return CALL_E_ERR_PARAM_ERROR;
        conference.media = media;
        return 0;
    });
}

const char* pass_code(uint32_t id) {
    const Conference* conference = find(id);
    // Null unless this client chairs the conference. The text belongs to the record, so copy it
    // before anything that may end the conference.
    return conference && conference->is_ours ? conference->pass_code.c_str() : nullptr;
}

// ---- Its call

Result hold(uint32_t id) {
    return with(id,
                [](const Conference& conference) { return for_call<services::hold>(conference.call, HoldType::hold); });
}

Result resume(uint32_t id) {
    // Not the mere reverse of hold(), which concerns the conference's own call alone: where others
    // are heard on this side, all of them have to be joined again.
    return with(id, [](const Conference& conference) {
        return hears_others_here(conference) ? talk_with_all(conference)
                                             : Result{for_call<services::resume>(conference.call, HoldType::resume)};
    });
}

Result send_key(uint32_t id, uint32_t key) {
    // The key goes into the conference's own call, not into those beside it.
    return with(id, [=](const Conference& conference) { return for_call<send_dtmf>(conference.call, key); });
}

}  // namespace zan::conferences
