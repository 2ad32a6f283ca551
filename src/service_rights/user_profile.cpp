#include "service_rights/user_profile.h"

#include <cstring>
#include <pugixml.hpp>

#include "common/log.h"
#include "common/protocol.h"
#include "common/service_right.h"
#include "common/text.h"
#include "platform/sip/sip_api.h"
#include "service_rights/feature_events.h"
#include "service_rights/right_store.h"
#include "service_rights/server_notices.h"
#include "service_rights/service_rights.h"
#include "service_rights/waiting_rights.h"

namespace zan {

namespace {

using Rights = call_s_serviceright_cfg;
using Parameters = call_s_service_param;

// ---- What elements say

bool is_true(std::string_view text) { return text == "true"; }

// The element of a feature; nothing when it doesn't say whether the account has the feature.
pugi::xml_node feature(pugi::xml_node profile, const char* name) {
    const pugi::xml_node element = profile.child(name);
    const std::string_view active = element.attribute("active").value();
    if (active == "true" || active == "false") return element;
    if (element) LOG_WARNING("%s should be true or false", name);
    return {};
}

bool is_active(pugi::xml_node element) { return is_true(element.attribute("active").value()); }

// Of "sip:8000@company" the number alone.
template <size_t size>
void copy_number(char (&place)[size], const char* uri) {
    place[0] = 0;
    char number[size] = {};
    if (*uri) logged(sip::account_of_uri(uri, number, size));
    copy_text(place, text_of(number));
}

// ---- Features that are more than a right, a switch and a number

void take_transfer(pugi::xml_node element, Rights& rights) {
    entry_of(ServiceRight::attendant, rights).right = is_true(element.child_value("attended-transfer"));
}

void take_message_waiting(pugi::xml_node element, Rights& rights) {
    const bool is_visual = std::string_view(element.child_value("mwi-type")) == "visual-voicemail";
    rights.param.voicemailsupporttype = is_visual;
    entry_of(ServiceRight::visual_voicemail, rights).right = is_visual;
}

void take_hot_line(pugi::xml_node element, Rights& rights) {
    rights.param.hotlinedelaytime = element.child("timeout").text().as_uint();
    copy_number(rights.param.hotlinenumber, element.child_value("addr"));
}

void take_shared_line(pugi::xml_node element, Rights& rights) {
    entry_of(ServiceRight::secretary_station, rights).right = is_active(element);
    entry_of(ServiceRight::barge_in, rights).right = is_true(element.child("sca-line").attribute("sca-barge").value());
}

void take_voicemail_transfer(pugi::xml_node element, Rights& rights) {
    // The number for waiting messages stays where this one has none.
    if (const char* number = element.child_value("registerd-number"); *number)
        copy_number(rights.param.voicemailgetnum, number);
}

// ---- All of them

struct Row {
    const char* element;
    ServiceRight right;
    bool has_switch = false;
    const char* number = nullptr;  // the element that holds it
    char (Parameters::*place)[256] = nullptr;
    void (*more)(pugi::xml_node element, Rights& rights) = nullptr;
};

constexpr Row rows[] = {
    {"call-hold", ServiceRight::hold},
    {"three-party-conference", ServiceRight::three_party_conference},
    {"call-waiting", ServiceRight::call_waiting, true},
    {"explicit-call-transfer", ServiceRight::transfer, false, nullptr, nullptr, take_transfer},
    {"message-waiting-indicator", ServiceRight::voicemail, false, "reach-number", &Parameters::voicemailgetnum,
     take_message_waiting},
    {"hot-line-service", ServiceRight::hot_line, true, nullptr, nullptr, take_hot_line},
    {"call-switching", ServiceRight::turn_to_phone, true},
    {"dnd", ServiceRight::do_not_disturb, true},
    {"absent", ServiceRight::absent, true},
    {"record", ServiceRight::recording},
    {"group-pickup", ServiceRight::group_pickup},
    {"direct-pickup", ServiceRight::directed_pickup},
    {"sca", ServiceRight::secretary, false, nullptr, nullptr, take_shared_line},
    {"cfu", ServiceRight::forward_always, true, "registerd-number", &Parameters::callforwardunconditionnum},
    {"cfna", ServiceRight::forward_no_reply, true, "registerd-number", &Parameters::callforwardnoreplynum},
    {"cfb", ServiceRight::forward_on_busy, true, "registerd-number", &Parameters::callforwardonbusynum},
    {"cfo", ServiceRight::forward_offline, true, "registerd-number", &Parameters::callforwardofflinenum},
    {"blf", ServiceRight::busy_lamps},
    {"cd-sevice", ServiceRight::call_deflection},
    {"intercom", ServiceRight::intercom},
    {"cfuvm", ServiceRight::voicemail_always, true},
    {"cfnavm", ServiceRight::voicemail_no_reply, true},
    {"cfbvm", ServiceRight::voicemail_on_busy, true},
    {"cfovm", ServiceRight::voicemail_offline, true},
    {"ad-hoc-conference", ServiceRight::voice_conference},
    {"cdvm-sevice", ServiceRight::turn_to_voicemail, false, nullptr, nullptr, take_voicemail_transfer},
    {"missed-call-application", ServiceRight::call_alert, true},
    {"agent-user", ServiceRight::hunt_group},
};

void apply(const Row& row, pugi::xml_node element, Rights& rights) {
    call_s_service_info& right = entry_of(row.right, rights);
    right.right = is_active(element);
    if (row.has_switch) right.registered = is_true(element.child_value("register"));
    if (row.number) copy_number(rights.param.*row.place, element.child_value(row.number));
    if (row.more) row.more(element, rights);
}

// Features of which two elements speak, or which stay as they are unless something else has changed.
void apply_the_others(pugi::xml_node profile, Rights& rights) {
    const auto right = [&rights](ServiceRight type) -> uint32_t& { return entry_of(type, rights).right; };
    const auto has = [profile](const char* name) { return is_active(feature(profile, name)); };

    right(ServiceRight::call_back) = has("ccbs") || has("ccnr");
    right(ServiceRight::virtual_voicemail) = has("agent-user") && has("message-waiting-indicator");
    if (right(ServiceRight::park) != uint32_t{has("call-park")})
        right(ServiceRight::park) = right(ServiceRight::park_at_place) = has("call-park");

    const pugi::xml_node linkage = feature(profile, "linkage");
    decltype(Parameters::linkagebindnum) phone = {};
    copy_number(phone, linkage.child("binder").attribute("number").value());
    if (rights.param.linkageflag != uint32_t{is_active(linkage)} ||
        text_of(rights.param.linkagebindnum) != text_of(phone)) {
        copy_text(rights.param.linkagebindnum, text_of(phone));
        rights.param.linkageflag = right(ServiceRight::click_to_dial) = is_active(linkage);
    }
}

// ---- What only the client wants to know

void tell_centrex_number(uint32_t account, pugi::xml_node profile) {
    CALL_S_FEATURE_EVT_ATTR record{};
    record.enType = CALL_E_FEATURE_EVT_CENTREX_NUMBER;
    char number[256] = {};
    copy_number(number, profile.child("ip-centrex").child_value("centrex-number"));
    copy_text(record.data.acText, text_of(number));
    tell_feature_event(account, record);
}

void tell_shared_line(uint32_t account, pugi::xml_node profile) {
    constexpr uint32_t normal = 1, shared = 2;
    const pugi::xml_node element = feature(profile, "sca");
    CALL_S_FEATURE_EVT_ATTR record{};
    record.enType = CALL_E_FEATURE_EVT_LINE;
    record.data.stLine.enLineType = is_active(element) ? shared : normal;
    copy_number(record.data.stLine.acRemoteNumber, element.child_value("shared-number"));
    tell_feature_event(account, record);
}

// False also for half a profile: what it lacks would be taken away.
bool read_profile(std::string_view xml, pugi::xml_document& document) {
    if (!document.load_buffer(xml.data(), xml.size())) return false;
    const pugi::xml_node root = document.document_element();
    return std::string_view(root.name()) == "simservs" && root.first_child();
}

}  // namespace

Result take_user_profile(uint32_t account, std::string_view xml) {
    pugi::xml_document document;
    if (!read_profile(xml, document)) return 1;
    const pugi::xml_node profile = document.document_element();
    {
        const WritingRights quiet(account);
        const uint32_t result = change_rights(account, [profile](Rights& rights) {
            for (const Row& row : rows) apply(row, feature(profile, row.element), rights);
            apply_the_others(profile, rights);
        });
        tell_centrex_number(account, profile);
        tell_shared_line(account, profile);
        if (result != 0) return result;
        tell_stored_rights(account);
    }
    tell_new_rights(account);
    return 0;
}

void on_user_profile(uint32_t account, const char* xml) {
    if (account >= account_count || !xml) return;
    if (is_logged_in()) {
        logged(take_user_profile(account, xml));
        return;
    }
    if (pugi::xml_document document; read_profile(xml, document)) keep_until_login(account, std::string(xml));
}

void on_user_profile_subscribed(uint32_t account, uint32_t result) {
    if (account >= account_count) return;
    LOG_DEBUG("sub ua_profile result[%u]", result);
    if (is_logged_in()) tell_service_rights(account);
}

}  // namespace zan
