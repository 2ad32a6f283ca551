// The places for conferences, and how one is found.

#include <array>
#include <memory>

#include "calls/find_call.h"
#include "calls/media/mutes.h"
#include "common/during_run.h"
#include "common/log.h"
#include "conferences/conference.h"
#include "conferences/conferences.h"
#include "conferences/two_party.h"
#include "config/config_readers.h"
#include "events/conferences.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan::conferences {

namespace {

// The first place stays free: an id never ends with 0.
constexpr size_t places = 12;
DuringRun<std::array<std::unique_ptr<Conference>, places>> table;

// The upper half is random, then come a byte for the account and one for the place: account 2 in
// place 5 gives 0x....0205. The random half keeps an old id from matching a later conference in
// the same place. The account has to fit into its byte.
uint32_t new_id(uint32_t account, size_t place) {
    return (sip::random_number() & 0xFFFF0000) | account << 8 | static_cast<uint32_t>(place);
}

// Somebody has told of it, and nobody here takes part: whoever talks with the user can tell of as many as he likes.
bool is_hearsay(const Conference& conference) { return conference.call == no_id; }

void make_room() {
    // Eleven places can be used. Only when all of them are taken does a conference known from
    // hearsay have to go; if there is none, open finds no free place and reports that.
    if (all_asked().size() < places - 1) return;
    const Conference* told = first(is_hearsay);
    if (!told) return;
    // Copied first, as forget may destroy the record, and the client is told afterwards.
    const uint32_t id = told->id;
    forget(*told);
    tell(events::server_conference_ended, id);
}

}  // namespace

Conference* find_asked(uint32_t id) {
    const size_t place = id & 0xFF;
    // The lowest byte can be as high as 255, but the table ends at 11, so an id from outside is
    // checked before it is used as an index.
    Conference* conference = place < places ? (*table)[place].get() : nullptr;
    return conference && conference->id == id ? conference : nullptr;
}

Conference* find(uint32_t id) {
    Conference* conference = find_asked(id);
    // An unwanted conference is over for the client and is hidden here; answers of the server
    // still reach it through find_asked.
    return conference && conference->state != State::unwanted ? conference : nullptr;
}

// Goes by the place because the server, until there is a name, knows the conference by nothing
// else. The number comes from a notice and may lie outside the table.
Conference* find_unwanted(uint32_t account, uint32_t place) {
    Conference* conference = place < places ? (*table)[place].get() : nullptr;
    const bool fits = conference && conference->state == State::unwanted && conference->account == account;
    return fits ? conference : nullptr;
}

std::vector<Conference*> all_asked() {
    std::vector<Conference*> conferences;
    for (const auto& conference : *table)
        if (conference) conferences.push_back(conference.get());
    return conferences;
}

std::vector<Conference*> all() {
    std::vector<Conference*> conferences = all_asked();
    std::erase_if(conferences, [](const Conference* conference) { return conference->state == State::unwanted; });
    return conferences;
}

Conference* find_by_name(uint32_t account, std::string_view name) {
    const std::string usual = usual_name(name);
    // Conferences that have no name yet store an empty one, and an empty search would match them.
    if (usual.empty()) return nullptr;
    return first([&](const Conference& other) { return other.account == account && other.name == usual; });
}

Conference* find_by_call(uint32_t call) {
    // Conferences without a call store no_id, so a search for it would find one that has nothing
    // to do with the call.
    if (call == 0 || call == no_id) return nullptr;
    return first([=](const Conference& conference) { return conference.call == call; });
}

bool any_is_active() {
    return first([](const Conference& conference) {
               return conference.state != State::reserved && !is_hearsay(conference);
           }) != nullptr;
}

Opened open(uint32_t account, uint32_t call_id) {
    if (const Call* call = find_call(call_id); call && call->in_local_conference) {
        LOG_ERROR("call 0x%x is in the conference of this client", call_id);
        return {nullptr, CALL_E_ERR_ERROR};
    }
    // A call has one conference at most: opening it again gives the existing record.
    if (Conference* known = find_by_call(call_id)) return {known};
    // Hearsay doesn't push out other hearsay; only a conference with a call of this user makes
    // room for itself.
    if (call_id != no_id) make_room();
    for (size_t place = 1; place < places; ++place) {
        auto& free = (*table)[place];
        if (free) continue;
        free = std::make_unique<Conference>();
        free->id = new_id(account, place);
        free->account = account;
        free->call = call_id;
        free->address = server_number(account);
        free->type = config::conferences()->type;
        LOG_INFO("conference 0x%x begins", free->id);
        return {free.get()};
    }
    LOG_ERROR("there are %zu conferences already", places - 1);
    return {nullptr, CALL_E_ERR_CONF_FULL};
}

// The link goes both ways and both sides must agree, since stages start from the call and requests
// from the conference.
void attach(Conference& conference, Call& call) {
    conference.call = call.id;
    call.conference.id = conference.id;
    call.conference.name = conference.name;
}

void give_name(Conference& conference, const std::string& name) {
    conference.name = name;
    if (Call* call = find_call(conference.call)) call->conference.name = name;
}

void forget(const Conference& conference) {
    LOG_INFO("conference 0x%x is over", conference.id);
    if (conference.microphone_is_muted) unmute_all_microphones();
    stop_hearing_here(conference);
    std::unique_ptr<Conference>& place = (*table)[conference.id & 0xFF];
    const bool is_yet_to_call = conference.state == State::creating && conference.was_created &&
                                !conference.is_for_data_of_call && !conference.made_of_call;
    // In the plain case the record goes at once. While its creation is still open it stays behind
    // as unwanted, so that a late answer finds it and the conference can be ended at the server as
    // well.
    if (!conference.is_being_created && !is_yet_to_call) {
        place = nullptr;
        return;
    }
    // Its place is what the server knows it by until it has a name.
    constexpr std::chrono::seconds longest_creation{32};
    place->state = State::unwanted;
    place->call = no_id;
    // If no answer comes within 32 seconds, the place is freed all the same. The lambda refers to
    // the place in the table, not to the record.
    place->timer.start(longest_creation, [&place] { place = nullptr; });
    if (is_yet_to_call) end_unwanted(*place, place->name);
}

// The record goes first: the end of its call would tell the client once more.
void close(const Conference& conference) {
    // Read before forget, which may destroy the record that the reference points to.
    const uint32_t call_id = conference.call;
    forget(conference);
    end_call_if_any(call_id);
}

// Ends the conference but spares a connected call that existed before it. A call made just for the
// conference ends with it.
void give_up(const Conference& conference) {
    Call* call = find_call(conference.call);
    const bool was_there_before = conference.made_of_call || conference.is_for_data_of_call;
    if (!call || !call->connected() || !was_there_before) return close(conference);
    // The call goes on as an ordinary one, so it must no longer point to a conference.
    call->conference.id = 0;
    forget(conference);
}

// Names are stored and searched in this form, so that both sides of a comparison match. For type 3
// only the account part of the name counts; the buffer starts empty and holds up to 255
// characters.
std::string usual_name(std::string_view name) {
    constexpr uint32_t names_without_domain = 3;
    if (config::conferences()->type != names_without_domain) return std::string(name);
    char user[256] = "";
    logged(sip::account_of_uri(std::string(name).c_str(), user, sizeof user));
    return user;
}

}  // namespace zan::conferences
