// Conferences that a server holds: this client creates them, is invited to them, and steers those that it chairs.
//
// For the call thread. A result is 0 or one of zan_call/errors.h; how a request to the server went comes as an event.
#pragma once

#include <cstdint>
#include <string>

#include "common/result.h"

struct CALL_S_VIDEOCONF_PARAM;

namespace zan {

struct Call;
struct ConferenceFocus;

namespace conferences {

// ---- For clients: coming in

// A place in the table, and the call by which the server will bring this client in.
Result reserve(uint32_t account, uint32_t* conference, uint32_t* call);
Result create(uint32_t conference, const char* group_uri);  // asks the server for it
// Both at once. Refused, it takes no place.
Result convene(uint32_t account, const char* group_uri, uint32_t* conference, uint32_t* call);
Result answer(uint32_t conference, uint32_t line, bool with_video);
// One that a portal has set up. The conference control beside this client has made the call that leads there.
Result enter_made(const CALL_S_VIDEOCONF_PARAM* made, uint32_t* conference);
Result enter_made_with_data(const CALL_S_VIDEOCONF_PARAM* made, uint32_t* conference);

Result leave(uint32_t conference);
Result end(uint32_t conference);  // for everybody
void leave_all();
// Ends those that this client chairs and leaves the others.
void end_all();
void end_those_over(bool ipv6);  // after a change of that address

// ---- For clients: while it runs

// Texts that stand behind one another, each in a field of `size` bytes.
struct Numbers {
    const char* first;
    uint32_t count;
    uint32_t size;
};
Result add_members(uint32_t conference, const Numbers& numbers);
Result add_other_number(uint32_t conference, const char* number);  // of somebody who is in already
Result remove_member(uint32_t conference, const char* number);
Result let_speak(uint32_t conference, uint32_t may_speak, const char* number);

Result mute(uint32_t conference, bool on);  // everybody
Result lock(uint32_t conference, bool on);  // nobody else comes in
Result hold(uint32_t conference);
Result resume(uint32_t conference);
Result send_key(uint32_t conference, uint32_t key);

Result set_subject(uint32_t conference, const char* subject);
Result set_media(uint32_t conference, uint32_t media);  // 1 sound, 2 video, 4 data
Result add_pictures(uint32_t conference);               // to one of voices; the client hears how that went
Result cover_camera(uint32_t conference, bool on);      // the others don't see this user
const char* pass_code(uint32_t conference);             // null: there is none, or it isn't ours to know

// ---- For clients: calls and data

// Brings the far end of a live or held call into the conference.
Result move_call(uint32_t conference, uint32_t call);
// Makes a conference of a call, without asking its far end to move.
Result create_from_call(uint32_t call, const char* group_uri, uint32_t* conference);

Result add_data(uint32_t conference);
// A call of two gets a data conference beside it. Refused, that takes no place.
Result add_data_to_call(uint32_t call, const char* group_uri, uint32_t* conference, uint32_t* conference_call);
Result add_peer_to_data(uint32_t conference, const char* number);
Result refuse_data(uint32_t conference);

// Whom the server is asked under.
std::string server_number(uint32_t account);

// ---- For call control: calls that belong to a conference

void on_ended(Call& call);
// The far end of a call has become a conference.
void on_moved(Call& call, const ConferenceFocus& conference);
void on_transferred(Call& call, const ConferenceFocus& conference);

uint32_t call_of(uint32_t conference);  // all ones: there is none

}  // namespace conferences

}  // namespace zan
