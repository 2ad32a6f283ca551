// How a conference server is asked. There are two kinds; both tell later how it went.
#pragma once

#include <functional>

#include "common/result.h"
#include "conferences/conference.h"
#include "conferences/conferences.h"

namespace zan::conferences {

struct Server {
    Result (*create)(Conference& conference, const char* group_uri);
    Result (*invite)(Conference& conference, const Numbers& numbers);
    Result (*remove)(Conference& conference, const Member& member);
    Result (*let_speak)(Conference& conference, const Member& member, bool may_speak);
    Result (*end)(Conference& conference);
    Result (*add_data)(Conference& conference);
};
extern const Server sip_server, text_server;

constexpr uint32_t on_sip_server = 1, on_text_server = 3;  // as any other type is
inline const Server& server_of(const Conference& conference) {
    return conference.type == on_sip_server ? sip_server : text_server;
}

// Sends a text, unless too many others wait for their answers. When the conference is over by then, nobody hears it.
using OnReply = std::function<void(Conference& conference, uint32_t refusal, const std::string& text)>;
Result ask(Conference& conference, const std::string& text, OnReply on_reply);

// Somebody who isn't the server's business: the far end of a call beside the conference, and this user himself.
bool is_heard_here(Conference& conference, std::string_view number);
Result let_speak_here(Conference& conference, Member& member, bool may_speak);
// Null: he is in no call beside the conference.
FarEnd* find_beside(Conference& conference, std::string_view number);
void end_calls_beside(Conference& conference);

// The numbers of a request, kept until it is answered: the client gets them back in fields of the same size.
class KeptNumbers {
public:
    explicit KeptNumbers(uint32_t size) : size_(size) {}
    static KeptNumbers one(std::string_view number);
    void add(std::string_view number);

    const std::vector<std::string>& all() const { return numbers_; }
    bool empty() const { return numbers_.empty(); }
    std::string fields() const;

private:
    uint32_t size_;
    std::vector<std::string> numbers_;
};
// Those that aren't in the conference, or whose member is in one of the states.
KeptNumbers numbers_to_invite(const Conference& conference, const Numbers& numbers,
                              std::initializer_list<MemberState> states);

void on_invitation_result(Conference& conference, uint32_t refusal, const KeptNumbers& numbers);
// True: this client has removed him.
bool take_leaving(Conference& conference, std::string_view number);
void on_removal_result(Conference& conference, uint32_t refusal, const Member& member);

}  // namespace zan::conferences
