// One conference, from its place in the table to its end.
//
// A record is looked up again, by its id, after everything that may have ended the conference: its call, above all.
#pragma once

#include <string>
#include <vector>

#include "calls/call_record.h"
#include "common/log.h"
#include "common/result.h"
#include "conferences/members.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/errors.h"

namespace zan::conferences {

enum class State {
    reserved,
    creating,  // the server has been asked, and will call
    ringing,
    running,
    ending,
    unwanted,  // given up before the server has called: nobody finds it but the server's word of it
};

enum Media : uint32_t { sound = 1, picture = 2, data = 4 };

// Of a call of two that runs beside the conference.
struct FarEnd {
    uint32_t call = no_id;
    std::string number;
    bool shares_data = false;  // the server has been asked to take him in for them
};

struct Conference {
    uint32_t id = 0;
    uint32_t account = 0;
    uint32_t call = no_id;  // which carries its sound
    uint32_t type = 0;      // of its server
    State state = State::reserved;
    bool is_ours = false;  // this client is its chairman
    uint32_t media = sound;
    uint32_t topology = 0;

    std::string name;     // by which the server knows it
    std::string address;  // the number that takes our requests
    std::string chairman;
    std::string subject;  // in Base64
    std::string pass_code, access_code;
    std::string group_uri, key, manager;  // of its data

    bool named_after_chairman = false;  // in requests
    bool made_of_call = false;          // which the server moves here by itself
    bool has_invited = false;           // somebody, and with him the far end of that call
    bool is_being_created = false;      // the server has been asked, and hasn't said how it went
    bool was_created = false;           // as its server has said
    bool was_booked = false;            // its call has dialled the way in
    bool becomes_visible = false;       // its call gets pictures
    bool is_muted = false, is_locked = false, microphone_is_muted = false;

    bool is_linked = false;                  // to the user's other telephone, see linkage/linked_conference.h
    std::vector<std::string> first_members;  // whom it brings in as soon as it runs

    Members members;
    std::vector<std::string> leaving;  // whom this client has removed, and who may still be there
    uint32_t waiting = 0;              // requests that the server hasn't answered
    std::vector<FarEnd> beside;
    bool is_for_data_of_call = false;  // of the one beside it

    call_thread::Timer timer;
};

// ---- The table

Conference* find(uint32_t id);
Conference* find_asked(uint32_t id);                                // an unwanted one, too
Conference* find_unwanted(uint32_t account, uint32_t place);        // in the table
Conference* find_by_name(uint32_t account, std::string_view name);  // a server speaks for its own alone
Conference* find_by_call(uint32_t call);
std::vector<Conference*> all();
std::vector<Conference*> all_asked();
template <typename Condition>
Conference* first(Condition condition) {
    for (Conference* conference : all())
        if (condition(*conference)) return conference;
    return nullptr;
}
bool any_is_active();

// For a call, or no_id. A call that has a conference gives that one.
struct Opened {
    Conference* conference = nullptr;
    uint32_t error = 0;
};
Opened open(uint32_t account, uint32_t call);
void attach(Conference& conference, Call& call);
void give_name(Conference& conference, const std::string& name);
void forget(const Conference& conference);   // one whose server is yet to call is ended there, as soon as it has a name
void close(const Conference& conference);    // and ends its call
void give_up(const Conference& conference);  // a conversation that was there before goes on
void end_call_if_any(uint32_t call_id);

template <typename Act>
Result with(uint32_t id, Act act) {
    if (Conference* conference = find(id)) return act(*conference);
    LOG_ERROR("there is no conference 0x%x", id);
    return CALL_E_ERR_CONFID_NOEXIST;
}

// What is kept of the name that a server gives.
std::string usual_name(std::string_view name);

// A place that this client chairs; its sound comes by the call.
Opened reserve_for(Call& call);

// ---- What a server answers, and what follows

void wait(Conference& conference, std::chrono::seconds time);
void expect_call(Conference& conference);  // the server's, which brings this client in
Result let_server_in(Conference& conference, Call& call, const ConnectionInfo& server);
bool awaits_creation(const Conference& conference);  // its call may come before the server says so
void on_created(Conference& conference);
void on_not_created(Conference& conference, uint32_t refusal);
// Ends an unwanted conference, now that it has a name. The server has none: it is forgotten.
void end_unwanted(Conference& conference, const std::string& name);
void on_end_result(Conference& conference, uint32_t refusal);

// Other calls may begin again.
void end_creation(const Conference& conference);
void tell_connected(Conference& conference);
void tell_not_connected(const Conference& conference);

}  // namespace zan::conferences
