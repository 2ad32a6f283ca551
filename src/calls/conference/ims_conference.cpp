#include "calls/conference/ims_conference.h"

#include <iterator>
#include <pugixml.hpp>
#include <string>

#include "calls/call_record.h"
#include "common/text.h"
#include "common/xml_text.h"
#include "platform/sip/sip_api.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr const char* encryption_names[] = {"forbidden", "auto", "must"};
constexpr const char* content_names[] = {"Unknown", "pre", "live"};

const char* media_name(uint32_t media) {
    switch (media) {
        case 1:
            return "Voice";
        case 2:
            return "Video";
        case 4:
            return "HDVideo";
        case 8:
            return "Telepresence";
        default:
            return "Unknown";
    }
}

template <typename Value>
void append(pugi::xml_node parent, const char* name, const Value& value) {
    parent.append_child(name).text().set(value);
}

void append_text(pugi::xml_node parent, const char* name, std::string_view text) {
    if (!text.empty()) append(parent, name, std::string(text).c_str());
}

void append_number(pugi::xml_node parent, const char* name, auto value) {
    if (value) append(parent, name, value);
}

std::string uri_of(const CALL_S_IMS_CONF_MEMBER& member) {
    const std::string number(text_of(member.acNumber));
    return number.find('@') != number.npos && !number.starts_with("sip:") ? "sip:" + number : number;
}

void append_member(pugi::xml_node list, const std::string& uri, std::string_view name, uint32_t bandwidth) {
    pugi::xml_node entry = list.append_child("entry");
    entry.append_attribute("uri").set_value(uri.c_str());
    append_text(entry, "display-name", name);
    append_number(entry, "bandwidth", bandwidth);
}

void append_members(pugi::xml_node list, uint32_t account, uint32_t unnamed, InvitedMembers members) {
    for (uint32_t i = 0; i < unnamed; ++i) append_member(list, "sip:anonymous@anonymous.invalid", "Anon Sip site", 0);
    for (const CALL_S_IMS_CONF_MEMBER& member : members) {
        // These servers take all numbers as they were dialled, but want a whole address in the last place.
        const std::string address =
            &member == &members.back() ? sip::uri_of_number(account, text_of(member.acNumber)) : std::string();
        append_member(list, address.empty() ? uri_of(member) : address, text_of(member.acDisplayName),
                      member.ulBandwidth);
    }
}

void append_parameters(pugi::xml_node conference, const CALL_S_IMS_CONF_PARAM& wanted) {
    constexpr uint32_t media_limit = 9;
    pugi::xml_node parameters = conference.append_child("confparams");
    if (const std::string name(text_of(wanted.acName)); !name.empty())
        parameters.append_attribute("name").set_value(name.c_str());
    append_number(parameters, "rate", wanted.ulRate);
    append_number(parameters, "screen-num", wanted.ulScreenNum);
    append(parameters, "encrypt-policy", encryption_names[wanted.ulEncryptPolicy]);
    if (wanted.ulMediaType < media_limit) append(parameters, "media-type", media_name(wanted.ulMediaType));
    if (wanted.bHasContentType) append(parameters, "content-type", content_names[wanted.ulContentType]);
    if (wanted.ulScheduled == 1) {
        append_number(parameters, "date", wanted.ulDate);
        append_number(parameters, "timezone", wanted.lTimeZone);
    }
    append_number(parameters, "duration", wanted.lDuration);
    append_text(parameters, "chairman-password", text_of(wanted.acChairmanPwd));
    append_text(parameters, "guest-password", text_of(wanted.acGuestPwd));
}

}  // namespace

Result ask_for_ims_conference(Call& call, const CALL_S_IMS_CONF_PARAM& wanted, InvitedMembers members) {
    constexpr uint32_t most_unnamed = 1000;
    if (wanted.ulEncryptPolicy >= std::size(encryption_names) || wanted.ulAnonymousNum > most_unnamed ||
        (wanted.bHasContentType && wanted.ulContentType >= std::size(content_names)))
        return CALL_E_ERR_PARAM_ERROR;
    pugi::xml_document document;
    pugi::xml_node conference = document.append_child("conf");
    conference.append_attribute("version").set_value("1.0");
    conference.append_attribute("xmlns").set_value("urn:ietf:params:xml:ns:conf-params");
    append_members(conference.append_child("resource-lists").append_child("list"), call.account, wanted.ulAnonymousNum,
                   members);
    append_parameters(conference, wanted);

    call.extra_body = {"application", "resource-lists+xml", "",
                       xml_text(document, "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n")};
    return 0;
}

}  // namespace zan
