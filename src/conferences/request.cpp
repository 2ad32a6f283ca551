// A text on its way to a conference server.

#include "conferences/server.h"
#include "platform/sip/sip_api.h"

namespace zan::conferences {

Result ask(Conference& conference, const std::string& text, OnReply on_reply) {
    // Counted for each conference by itself: with 20 answers outstanding, the next text is turned
    // down before it is sent.
    constexpr uint32_t most_waiting = 20;
    // The last word always gets through.
    if (conference.waiting >= most_waiting && conference.state != State::ending &&
        conference.state != State::unwanted) {
        LOG_ERROR("the server still owes %u answers about conference 0x%x", most_waiting, conference.id);
        return CALL_E_ERR_MEMORY_ERROR;
    }
    // The conference may be gone when the answer comes, so the reply keeps the id and looks the
    // record up again. find_asked is used because an unwanted conference must still hear its
    // answer.
    const uint32_t id = conference.id;
    const uint32_t refused =
        sip::ask_conference_server(conference.account, conference.address, text,
                                   [id, on_reply = std::move(on_reply)](uint32_t refusal, const std::string& answer) {
                                       Conference* conference = find_asked(id);
                                       if (!conference) return;
                                       --conference->waiting;
                                       on_reply(*conference, refusal, answer);
                                   });
    // A refused text isn't counted, as the count goes down only in the reply.
    if (refused == 0) ++conference.waiting;
    return refused;
}

}  // namespace zan::conferences
