#include "platform/sip/messages/publication.h"

#include <pugixml.hpp>

#include <algorithm>
#include <array>

#include "common/log.h"
#include "common/xml_text.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr uint32_t usual_lifetime = 3600;  // s
constexpr seconds pause_after_failure{60};

// What the watchers see of each state, and whether a call would reach him.
struct Activity {
    const char* name;
    bool is_reachable = true;
};
constexpr Activity activities[] = {
    {"", false},       // offline
    {""},              // online
    {"busy"},          //
    {"away"},          //
    {"busy"},          // wants no calls
    {"on-the-phone"},  //
    {"on-the-phone"},  // and busy
    {"meeting"},       //
    {"on-the-phone"},  // it rings
    {"on-the-phone"},  // dials
    {"on-the-phone"},  // has taken the receiver off
    {""},              // has put it back
    {""},              // takes calls again
    {""},              // isn't busy any more
    {"unknown"},       //
    {""},              // the telephone is there
};

struct Publication {
    uint32_t activity = 0;
    bool is_told = false;        // to the server, or on its way there
    bool awaits_answer = false;  // one at a time: who doesn't know the latest tag would publish beside it
    ShortestTime lifetime{usual_lifetime};
    std::string tag;  // under which the server keeps it
    DialogPtr dialog;
    Timer refresh;
};
std::array<Publication, sip_line_count> publications;

std::string document_of(const Line& line, const Activity& activity) {
    pugi::xml_document document;
    pugi::xml_node presence = document.append_child("presence");
    presence.append_attribute("xmlns") = "urn:ietf:params:xml:ns:pidf";
    presence.append_attribute("xmlns:dm") = "urn:ietf:params:xml:ns:pidf:data-model";
    presence.append_attribute("xmlns:rpid") = "urn:ietf:params:xml:ns:pidf:rpid";
    presence.append_attribute("entity") = line.uri().c_str();
    pugi::xml_node telephone = presence.append_child("tuple");
    telephone.append_attribute("id") = "telephone";
    telephone.append_child("status").append_child("basic").text() = activity.is_reachable ? "open" : "closed";
    if (*activity.name) {
        pugi::xml_node person = presence.append_child("dm:person");
        person.append_attribute("id") = "owner";
        person.append_child("rpid:activities").append_child((std::string("rpid:") + activity.name).c_str());
    }
    return xml_text(document, "<?xml version=\"1.0\"?>");
}

void withdraw(Dialog& dialog, const std::string& tag) {
    dialog.send("PUBLISH", {{"Event", "presence"}, {"Expires", "0"}, {"SIP-If-Match", tag}});
}

void publish(Line& line);

void refresh_after(Line& line, seconds pause) {
    publications[line.id].refresh.start(pause, [&line] { publish(line); });
}

void on_answer(Line& line, const DialogPtr& dialog, const Answer& answer) {
    if (!answer.is_final()) return;
    const std::string tag = answer.accepted() ? std::string(answer.message->header("SIP-ETag")) : "";
    Publication& publication = publications[line.id];
    if (publication.dialog != dialog) {  // its owner has left meanwhile
        if (!tag.empty()) withdraw(*dialog, tag);
        return;
    }
    publication.awaits_answer = false;
    const bool has_news = !publication.is_told;
    if (answer.accepted()) {
        publication.lifetime.wishes = 1;
        publication.tag = tag;
        return has_news ? publish(line) : refresh_after(line, answer.refresh_pause(publication.lifetime.seconds));
    }
    publication.is_told = false;
    const bool is_forgotten = answer.status == 412 && !publication.tag.empty();
    if (is_forgotten) publication.tag.clear();
    const bool lasts_longer =
        answer.status == 423 && publication.lifetime.raise(first_number(answer.message->header("Min-Expires")));
    if (has_news || is_forgotten || lasts_longer) return publish(line);
    LOG_WARNING("line %u can't publish its state: %u", line.id, answer.status);
    if (answer.server_failed()) refresh_after(line, std::max(pause_after_failure, answer.retry_after()));
}

// A refresh names what the server has; news bring it along.
void publish(Line& line) {
    Publication& publication = publications[line.id];
    if (publication.awaits_answer) return;
    if (!publication.dialog) {
        publication.dialog = std::make_shared<Dialog>(line.id);
        publication.dialog->target = line.uri();
        publication.dialog->local = line.address();
        publication.dialog->remote = '<' + line.uri() + '>';
    }
    publication.dialog->hop = line.server;
    publication.dialog->route = line.service_route;
    Headers headers{{"Event", "presence"}, {"Expires", std::to_string(publication.lifetime.seconds)}};
    if (!publication.tag.empty()) headers.add("SIP-If-Match", publication.tag);
    const bool brings_it = !publication.is_told || publication.tag.empty();
    const Body body =
        brings_it ? Body{"application/pidf+xml", document_of(line, activities[publication.activity])} : Body{};
    publication.is_told = publication.awaits_answer = true;
    publication.dialog->user = user_of(line.id);  // who may have left when the answer comes
    publication.dialog->send("PUBLISH", headers, body, [&line, dialog = publication.dialog](const Answer& answer) {
        on_answer(line, dialog, answer);
    });
}

}  // namespace

Result publish_activity(uint32_t account, uint32_t activity) {
    if (account >= sip_line_count) return no_line;
    if (activity >= std::size(activities)) return bad_text;
    Line& line = lines[account];
    if (!line.server || listening.addresses.empty()) return no_server;
    publications[account].activity = activity;
    publications[account].is_told = false;
    publish(line);
    return done;
}

void withdraw_publication(const Line& line) {
    const Publication& publication = publications[line.id];
    // One that is on its way gets another tag: its answer says which.
    if (!publication.tag.empty() && !publication.awaits_answer) withdraw(*publication.dialog, publication.tag);
    forget_publications(&line);
}

void publish_anew(Line& line) {
    if (!publications[line.id].dialog) return;
    withdraw_publication(line);
    publications[line.id].is_told = false;
    refresh_after(line, seconds(1));  // the way to it may still be looked up
}

void forget_publications(const Line* line) {
    for (Publication& publication : publications) {
        if (line && &publication != &publications[line->id]) continue;
        publication.refresh.stop();
        publication.dialog = nullptr;
        publication.awaits_answer = false;
        publication.tag.clear();
    }
}

}  // namespace zan::sip
