/*
 * Turns the words of a test into calls of the zan_call interface and gives their results back as
 * text. Before each sentence, and while waiting in hears, looks_around fetches the events, notes
 * their ids and carries out what the other telephone wants. A user therefore reacts only while one
 * of these methods runs. Calls and conferences belong to the call thread, so the helpers look at
 * them there and bring back ids or copied text, not pointers. SecondUser wraps the same user in
 * another process and hands him the sentences.
 */
#include "linkage/user.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <set>
#include <sstream>

#include "calls/far_end.h"
#include "calls/find_call.h"
#include "common/text.h"
#include "conferences/conference.h"
#include "linkage/phone_calls.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/event_records.h"
#include "zan_call/video.h"

namespace zan::test {

using namespace std::chrono_literals;

namespace {

// Stands for an event that isn't expected to come, so that all_until collects until its time is
// over.
constexpr uint32_t no_event = 0xFFFF;

// Gives no_id if no call fits. Only the id leaves the call thread, because the call may be gone by
// the time it is used.
uint32_t first_with(const std::function<bool(const Call&)>& condition) {
    uint32_t id = no_id;
    on_call_thread([&] {
        if (const Call* call = first_call(condition)) id = call->id;
    });
    return id;
}

uint32_t in_state(CallState state) {
    return first_with([=](const Call& call) { return call.state == state; });
}

std::string number_of(uint32_t id) {
    std::string number;
    on_call_thread([&] {
        if (const Call* call = find_call(id)) number = call->remote.number;
    });
    return number;
}

// The microphone is looked for when the service starts.
std::string address_with_voice(int tone) {
    // Runs while client_ is being initialised, so the variable is set before the client exists.
    // 880 becomes "tone:880".
    setenv("ZAN_CALL_AUDIO_IN", ("tone:" + std::to_string(tone)).c_str(), 1);
    return own_address(1);
}

// As a server says it that has put somebody else through.
void talks_to(uint32_t call_id, const std::string& number) {
    RemoteInfo far_end;
    copy_text(far_end.number, number);
    on_call_thread([&] {
        if (Call* call = find_call(call_id)) on_remote_info(*call, far_end);
    });
}

// A code other than 0 is a refusal and is returned at once; otherwise the result of the emergency
// call counts.
uint32_t calls_for_help() {
    uint32_t call = 0;
    const uint32_t refused = zan_call_create_callid(0, 0, 0, &call);
    return refused ? refused : zan_call_emergency_call(call, "112");
}

uint32_t creates_conference(const std::string& number) {
    uint32_t conference = 0, call = 0;
    if (const uint32_t refused = zan_call_serverconf_create_confid(&conference, &call)) return refused;
    // The length includes the terminating zero, so "1002" is passed with 5.
    return zan_call_create_linkage_conf(conference, 1, number.c_str(), static_cast<uint32_t>(number.size()) + 1);
}

// In this call, or a new one.
uint32_t enters_conference(const std::string& id, const std::string& password, uint32_t call = 0) {
    CALL_S_CONF_PARAM entrance{};
    copy_text(entrance.confid, id);
    copy_text(entrance.access_number, "lunqorin");
    copy_text(entrance.confpwd, password);
    // With call 0 a new call is made, otherwise the conference is entered in the call given.
    return call ? zan_call_serverconf_access_reserved_conf_directly_ex(call, CALL_E_CALL_TYPE_AUDIO, &entrance)
                : zan_call_serverconf_access_reservedconf_ex(&call, CALL_E_CALL_TYPE_AUDIO, &entrance);
}

// Gives 0 without a conference, and the last one listed if there are several.
uint32_t own_conference() {
    uint32_t id = 0;
    on_call_thread([&] {
        for (const conferences::Conference* conference : conferences::all()) id = conference->id;
    });
    return id;
}

}  // namespace

User::User(Kind kind, const std::string& exchange, int tone, uint32_t line)
    : kind_(kind), line_(line), client_(address_with_voice(tone)) {
    client_.set(CALL_D_CFG_ENV_PRODUCT_TYPE, static_cast<uint32_t>(kind));
    client_.set(CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, 1U);
    for (uint32_t account = 0; account <= line; ++account)
        EXPECT_TRUE(client_.registers_at(exchange, account == line ? "1001" : "1005", account));
}

// A sentence has a word and at most one argument; whatever follows is ignored. Looking around
// first brings in the events and wishes that are waiting, so the words act on the present state.
// Most answers are result codes, with "0" for success, and an unknown word gives "what?". Where no
// call is in the state that a word needs, no_id is passed on and the interface's code is the
// answer.
std::string User::does(const std::string& sentence) {
    std::istringstream words(sentence);
    std::string word, what;
    words >> word >> what;
    looks_around();
    const auto result = [](uint32_t code) { return std::to_string(code); };
    if (word == "calls") return calls(what == "phone");
    if (word == "hears") return hears(static_cast<uint32_t>(std::stoul(what))) ? "yes" : "no";
    // The comma drops the result of the setting; the answer is that of the start.
    if (word == "pair") return zan_call_joint_setting(0, 1, "1001"), result(zan_call_joint_start());
    if (word == "unpair") return result(zan_call_joint_stop());
    if (word == "move") return result(zan_call_joint_switch());
    if (word == "conference") return result(creates_conference(what));
    if (word == "meet") return result(zan_call_joint_uptoconference());
    if (word == "enter") return result(enters_conference(what, "1234"));
    // The answer is the name just stored. "choose" without a name clears it, and the phone's
    // wishes then create a conference again.
    if (word == "choose") return booked_conference_ = what;
    if (word == "data") return result(zan_call_serverconf_transferto_dataconf(own_conference()));
    if (word == "quiet") return result(zan_call_joint_sync_ipt_service(0, static_cast<uint32_t>(std::stoul(what))));
    if (word == "once") return client_.set(CALL_D_CFG_CHECK_EXISTNUMBER_ENABLE, 1U), "0";
    if (word == "mix") {
        // The held call begins the conference and the live one joins it. If the first step is
        // refused, the second isn't tried and the refusal is the answer.
        const uint32_t refused = zan_call_localconf_create(in_state(CallState::held));
        return result(refused ? refused : zan_call_localconf_join(in_state(CallState::live)));
    }
    if (word == "successor") return number_of(successor_);
    if (word == "lamp") return lamp_ ? "on" : "off";
    if (word == "fail") return result(zan_call_joint_conf_result(1));
    if (word == "call") return result(calls_number(what, CALL_E_CALL_TYPE_AUDIO));
    if (word == "help") return result(calls_for_help());
    if (word == "see") return result(calls_number(what, CALL_E_CALL_TYPE_VIDEO));
    if (word == "answer") return result(zan_call_accept_call(in_state(CallState::incoming), 0));
    if (word == "divert") return result(zan_call_divert_call(in_state(CallState::incoming), what.c_str()));
    if (word == "bring")
        return result(zan_call_serverconf_transferto_conf(own_conference(), in_state(CallState::held)));
    if (word == "resume") return result(zan_call_unhold_call(in_state(CallState::held)));
    // Takes the first call whatever its state, so a ringing or held call may be ended as well.
    if (word == "end") return result(zan_call_end_call(first_with([](const Call&) { return true; })));
    // The words below all work on the live call, so it is looked up once here.
    const uint32_t live = in_state(CallState::live);
    if (word == "link") return result(zan_call_serverconf_set_linked(live, what == "1"));
    if (word == "learns") return talks_to(live, what), "0";
    if (word == "show") return result(zan_call_add_video(live));
    if (word == "hide") return result(zan_call_del_video(live));
    if (word == "hold") return result(zan_call_hold_call(live));
    if (word == "transfer") return result(zan_call_blind_transfer(live, what.c_str()));
    if (word == "key") return result(zan_call_send_DTMF(live, static_cast<uint32_t>(std::stoul(what))));
    return "what?";
}

// Finds the event among those noted and removes it together with all before it, so a test must ask
// in the order in which events come. With 5, 7, 9 noted, asking for 7 leaves 9, and asking for 5
// then waits for a new one. If nothing fits within 10 s the answer is false and the noted events
// stay.
bool User::hears(uint32_t event) {
    const auto end = std::chrono::steady_clock::now() + 10s;
    while (std::chrono::steady_clock::now() < end) {
        if (const auto heard = std::ranges::find(heard_, event); heard != heard_.end())
            return heard_.erase(heard_.begin(), heard + 1), true;
        looks_around(20ms);
    }
    return false;
}

// Makes the call on this user's own line, which for a second line isn't account 0.
uint32_t User::calls_number(const std::string& number, CALL_E_CALL_TYPE type) const {
    uint32_t call = 0;
    const uint32_t refused = zan_call_create_callid(line_, 0, 0, &call);
    return refused ? refused : zan_call_start_call_bycallid(call, type, number.c_str());
}

std::string User::calls(bool only_phones) const {
    // Indexed by the number of the state, so the order must follow CallState. A new state needs
    // its word here.
    static constexpr const char* states[] = {"waits", "rings", "calls", "talks", "holds", "ends", "ends"};
    // Sorts the entries and keeps equal ones, so two telephones give the same text even if their
    // calls are in a different order: "holds 1003, talks 1002".
    std::multiset<std::string> calls;
    on_call_thread([&] {
        for (const Call& call : all_calls()) {
            // On a desk phone nothing is left out, as the filter concerns the PC only.
            if (only_phones && kind_ == Kind::pc && !linkage::is_phones(call)) continue;
            const bool sees = call.state == CallState::live && call.is_video();
            calls.insert((sees ? "sees" : states[as_number(call.state)]) + (' ' + call.remote.number));
        }
    });
    std::string list;
    for (const std::string& call : calls) list += (list.empty() ? "" : ", ") + call;
    return list;
}

// Collects for the whole time given, then handles the events in the order in which they came. Each
// id is noted before its wish is carried out, so hears finds wishes too.
void User::looks_around(std::chrono::milliseconds time) {
    for (const Event& event : client_.all_until(no_event, time)) {
        heard_.push_back(event.id);
        if (event.id == CALL_E_EVT_TO_UI_JOINT_SYNCIPTSERVICE) lamp_ = event.p2 == 1;
        if (event.id == CALL_E_EVT_TO_UI_JOINT_REPLACECALL) successor_ = event.as<CALL_S_JOINT_CMD_INFO>().ulCallID;
        kind_ == Kind::desk_phone ? does_what_pc_wants(event) : does_what_phone_wants(event);
    }
}

// Plays the person or client at the phone who obeys the PC: the library reports the wish and this
// method makes the call that fulfils it. Results are ignored, so a wish that fails shows only in
// later events or lists.
void User::does_what_pc_wants(const Event& event) {
    const auto wish = event.as<CALL_S_JOINT_CMD_INFO>();
    switch (event.id) {
        case CALL_E_EVT_TO_UI_JOINT_STARTCALL:
            // A conference id in the record means that a conference is to be entered; without one
            // the number is dialled.
            wish.acConfID[0] ? enters_conference(wish.acConfID, wish.acConfPwd)
                             : calls_number(wish.acCallNum, CALL_E_CALL_TYPE_AUDIO);
            break;
        case CALL_E_EVT_TO_UI_JOINT_STARTVIDEOCALL:
            calls_number(wish.acCallNum, CALL_E_CALL_TYPE_VIDEO);
            break;
        case CALL_E_EVT_TO_UI_JOINT_ACCEPTCALL:
            zan_call_accept_call(wish.ulCallID, 0);
            break;
        case CALL_E_EVT_TO_UI_JOINT_HUNGUP:
            zan_call_end_call(wish.ulCallID);
            break;
        case CALL_E_EVT_TO_UI_JOINT_HOLD:
            zan_call_hold_call(wish.ulCallID);
            break;
        case CALL_E_EVT_TO_UI_JOINT_UNHOLD:
            zan_call_unhold_call(wish.ulCallID);
            break;
        case CALL_E_EVT_TO_UI_JOINT_BLDTRANSFER:
            zan_call_blind_transfer(wish.ulCallID, wish.acCallNum);
            break;
        case CALL_E_EVT_TO_UI_JOINT_DIVERT:
            zan_call_divert_call(wish.ulCallID, wish.acCallNum);
            break;
        default:
            break;
    }
}

void User::does_what_phone_wants(const Event& event) const {
    // The number is read as text from byte 8 of the event's data. An event with 8 bytes or fewer
    // carries none and is passed over.
    constexpr size_t numbers_at = 8;
    if (event.id != CALL_E_EVT_TO_UI_JOINT_CREATE_CONFERENCE || event.data.size() <= numbers_at) return;
    // A conference chosen before goes first and is entered in the call that the event names in p2.
    // Otherwise a new one is created with the number from the event.
    if (!booked_conference_.empty())
        enters_conference(booked_conference_, "1234", event.p2);
    else
        creates_conference(reinterpret_cast<const char*>(event.data.data() + numbers_at));
}

// The user is made inside the outer function, not here, so that he and his client come into being
// in the process that runs it. The inner function keeps him alive between sentences. An empty
// sentence only lets him look around, so he can obey wishes without being told anything.
SecondUser::SecondUser(Kind kind, const std::string& exchange, int tone, uint32_t line)
    : ToldProcess([&]() -> Life {
          return [user = std::make_shared<User>(kind, exchange, tone, line)](const std::string& sentence) {
              if (!sentence.empty()) return user->does(sentence);
              user->looks_around();
              return std::string();
          };
      }) {
    // The answer can't come before the user has been made and logged in, so the constructor
    // returns only when he is ready. He must begin without calls.
    EXPECT_EQ(does("calls"), "");
}

// The waiting, up to 10 s, is done in the other process, and the event travels as its number in
// the sentence.
bool SecondUser::hears(uint32_t event) { return does("hears " + std::to_string(event)) == "yes"; }

}  // namespace zan::test
