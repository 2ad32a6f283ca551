// A call as the SIP stack sees it: its dialogs, what is being asked in it, and what its media agreed on.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/sip/lines/dialog.h"
#include "platform/sip/lines/line.h"
#include "platform/sip/sdp/negotiation.h"
#include "platform/sip/sip_api.h"

namespace zan::sip {

enum class CallState {
    prepared,  // has a number, nothing was sent
    calling,   // our INVITE has no final answer
    offered,   // theirs has none
    accepted,  // we took the call, the far end hasn't confirmed it
    talking,
    over,  // call control has let it go; the last messages are still under way
};

// One more telephone that rings for the same INVITE.
struct Fork {
    DialogPtr dialog;
    uint32_t last_reliable = 0;              // RSeq of the answer that was confirmed last
    uint32_t open_confirmations = 0;         // that it hasn't taken yet
    std::optional<Description> description;  // its answer to our offer
    bool was_confirmed = false;              // that answer: from then on either side may change what was agreed
    std::optional<Agreement> change;         // and the far end has
};

// By which of the line's servers our INVITE goes, and who is next.
struct WayOut {
    uint32_t server = 0;                  // of the line's five ...
    std::vector<uint32_t> other_servers;  // ... and those by which it may go as well
    std::vector<Target> other_hops;       // more addresses of where it goes, should that be silent
    Timer no_answer;
    bool was_heard = false;                 // somebody has answered our last INVITE, if only with "Trying"
    bool has_left_silence = false;          // of a server that may only be slow
    bool has_returned = false;              // to such a server
    std::optional<uint32_t> silent_server;  // that the line was told to leave
};

// A change of the call that the far end wants: an INVITE, or an UPDATE.
struct PeerChange {
    uint64_t request = 0;
    MessagePtr message;
    std::optional<Description> offer;
    bool was_accepted = false;  // and waits for its ACK
    Agreement answer;           // ours to the offer
    bool is_settled = false;    // nothing more is to be done when it comes
};

struct SessionTimer {
    uint32_t interval = 0;         // s; 0: none
    ShortestTime shortest{90, 3};  // each server on the way may want a longer one
    bool we_refresh = false;
    bool by_update = false;
    milliseconds over_at{};  // when nothing refreshes it
    Timer next;
};

struct Transfer {
    SentPtr refer;
    bool under_way = false;
    bool was_accepted = false;  // by the far end, which then calls somebody
    uint64_t asked = 0;         // the far end's REFER that waits for an answer
    std::string target, replaces;
    bool by_server = false;       // also when the target's address is that of a telephone
    bool only_replaces = false;   // the far end may have that call taken over, but no new one placed
    bool reports_wanted = false;  // the far end follows how the new call goes

    uint32_t replaced = 0;         // our call with the target, whose place the far end is to take
    bool target_has_left = false;  // has ended that call
    bool names_answerer = false;   // who has taken that call, and not whom we had dialled
    Timer again;                   // the far end couldn't listen yet
    Timer news;                    // somebody may still ring there
    Timer last_word;               // the far end has hung up, and may still tell how it went
};

struct Call : std::enable_shared_from_this<Call> {
    uint32_t id = 0;  // of the connection
    Line* line = nullptr;
    CallState state = CallState::prepared;
    bool incoming = false;

    DialogPtr dialog;                    // the one that counts
    std::vector<Fork> forks;             // while we call
    std::set<std::string> telephones;    // all that were heeded, by their tags
    std::vector<DialogPtr> turned_down;  // those that have answered, but too late
    SentPtr invite;
    uint32_t invites = 0;  // that were sent; only the last one counts
    WayOut way;
    bool may_ring = false;  // somebody, for our last INVITE: also after it was cancelled
    CallDestination start;
    std::string called;    // the address that our INVITE is for
    std::string answerer;  // the number of who has taken it, as his telephone says
    uint32_t place = 0;    // on a line that several telephones have in common; 0: none, or none that we know of
    Body extra;            // of the caller's own, beside the session description
    std::string extra_disposition;
    std::vector<std::string> redirects;  // where else the call may go
    uint32_t redirected = 0;

    uint64_t request = 0;  // the INVITE that came
    MessagePtr message;
    std::optional<Description> offer;  // in it
    uint32_t our_reliable = 0;         // RSeq of our 18x that waits to be confirmed
    Timer repeat;
    bool owes_bye = false;  // hung up, but the caller hasn't confirmed our answer yet

    MediaState media;
    std::optional<PeerChange> peer_change;
    std::optional<bool> held_by_peer;  // as its last change said, or until it takes our sound again
    SentPtr own_change;                // our INVITE in the call, while it has no answer
    Timer patience;                    // with it, once somebody tries
    CallChange wanted_change{};        // that call control has asked for last
    bool is_held_privately = false;    // no colleague on the same line may take it over
    bool change_waits = false;         // one that call control wants, for the end of the change that is under way
    bool has_crossed = false;          // our change one of the far end's, which was refused for it
    milliseconds asks_until{};         // for what has crossed; 0: nothing has
    SessionTimer timer;
    Transfer transfer;
    uint32_t referred_by = 0;  // the call whose far end asked for this one

    std::string conference;     // that the far end is, as a server names it
    std::string party;          // the far end's address as it was told last
    std::string asserted_name;  // its name, as the server has said it last
    std::string product, version;
    std::string portrait;       // of the far end, as it was told last
    CallRecording recording{};  // likewise

    bool is_over() const { return state == CallState::over; }
    uint32_t app() const { return media.call; }
};
using CallPtr = std::shared_ptr<Call>;

// ---- The calls there are

CallPtr new_call(Line& line);
CallPtr find_call(uint32_t connection);                         // null when call control has let it go
CallPtr find_call(const Message& message);                      // by the dialog; also one that is over
DialogPtr dialog_of(const Call& call, const Message& request);  // while we call, each telephone has its own
CallPtr call_replaced_by(std::string_view replaces);            // a Replaces header; also one of ours that rings
const std::vector<CallPtr>& all_calls();
size_t live_calls();
void forget_all_calls();

// Channels and the right to present go by what was agreed last.
void follow_agreement(Call& call);

// When the call ends nobody waits any more for an answer to what was asked in it.
void drop_questions(Call& call);

// Call control hears no more of it. It goes when its last request is answered.
void let_go(Call& call);
void forget(const Call& call);

// ---- What others are told of a call

ConnectionInfo connection_info(Call& call, const Message& message);
bool hides_party(const Message& message);                 // the server knows who it is, and the user isn't to know
void tell_new_party(Call& call, const Message& message);  // someone else was put through, or his name was found
void learn_product(Call& call, const Message& message);

// Tells call control and lets go.
void report_end(Call& call, uint32_t status, uint32_t cause = 0);

// ---- Requests in it

void on_invite(Line& line, uint64_t id, const MessagePtr& message);
void on_request_in_call(Call& call, uint64_t id, const MessagePtr& message);
void on_invite_cancelled(uint64_t id, const MessagePtr& cancel);
void on_confirmed(Call& call, const Message& ack);

// Our answer to an INVITE: the far end may not have heard it. Stopping `call.repeat` ends it.
void repeat_until_confirmed(Call& call, uint64_t request, void (*give_up)(Call&));

void refuse(Call& call, uint32_t status, const char* reason, const Headers& headers = {});  // one that was offered

// Tells the far end that it is over, in whatever state the call is. Who calls this also lets go, or reports the end.
void hang_up(Call& call, const Refusal& refusal = {});
void send_owed_bye(Call& call);

// An answer to an INVITE that was given up, or that another telephone has answered before: nobody there must wait.
void turn_down(Call& call, const Message& answer, OnAnswer on_answer = nullptr);

// What every INVITE and its answers say about us.
Headers abilities(const Call& call);
// In every INVITE of ours: else the lamps of the other telephones go out, and nobody there can take the call over.
Headers place_of(const Call& call);
void learn_place(const Line& line, const SharedLineState& state);  // some servers name it only in their notices
std::optional<Description> description_in(const Message& message);
Body sdp_body(const Description& description);

}  // namespace zan::sip
