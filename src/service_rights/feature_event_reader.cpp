/*
 * Turns the XML text of a feature report into records for the client. The root's name decides
 * whether the text is one event or a batch, and each element is then looked up by name in a table
 * whose row points to the function that reads it. That function sets the record's type, fills the
 * fields that go with it, and returns false to have the event dropped. A batch ends with a record
 * of its own that carries the whole text.
 */
#include "service_rights/feature_event_reader.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <pugixml.hpp>

#include "common/log.h"
#include "common/text.h"

namespace zan {

namespace {

using Record = CALL_S_FEATURE_EVT_ATTR;

// Only the exact text "true" counts. pugixml gives an empty text for a missing child, so that
// means false, and so do "TRUE" and "1".
bool is_true(pugi::xml_node element, const char* child) {
    return std::string_view(element.child_value(child)) == "true";
}

// ---- Forwarding

constexpr struct {
    std::string_view name;
    uint32_t type;
} forwardings[] = {
    {"forwardImmediate", CALL_E_FEATURE_EVT_FORWARD_UNCONDITIONAL},
    {"forwardBusy", CALL_E_FEATURE_EVT_FORWARD_ONBUSY},
    {"forwardNoAns", CALL_E_FEATURE_EVT_FORWARD_NOREPLY},
    {"FWO", CALL_E_FEATURE_EVT_FORWARD_OFFLINE},
    {"FWUTOVM", CALL_E_FEATURE_EVT_VOICEMAIL_UNCONDITIONAL},
    {"FWBTOVM", CALL_E_FEATURE_EVT_VOICEMAIL_ONBUSY},
    {"FWNTOVM", CALL_E_FEATURE_EVT_VOICEMAIL_NOREPLY},
    {"FWOTOVM", CALL_E_FEATURE_EVT_VOICEMAIL_OFFLINE},
};

// With forwardingType forwardBusy, forwardStatus true and forwardTo 4711, the record gets the type
// for forwarding on busy, bOn 1 and acNumber 4711. An unknown kind gives false, and the event is
// left out.
bool read_forwarding(pugi::xml_node element, FeatureEvent& event) {
    const std::string_view name = element.child_value("forwardingType");
    const auto* const kind = std::ranges::find(forwardings, name, [](const auto& row) { return row.name; });
    if (kind == std::end(forwardings)) {
        LOG_ERROR("event no support !!");
        return false;
    }
    event.record.enType = kind->type;
    event.record.data.stForward.bOn = is_true(element, "forwardStatus");
    copy_text(event.record.data.stForward.acNumber, element.child_value("forwardTo"));
    return true;
}

// ---- Paging: groups that hear announcements

bool read_group(pugi::xml_node element, CALL_S_PAGING_GROUP& group) {
    // All of this is checked before the slot is written, so a refused group leaves it as it was
    // for the next one. An element that is there but has no text counts as missing, too.
    for (const char* needed : {"Pagingcodec", "PagingIP", "PagingPtime", "PayLoad"})
        if (!element.child(needed).text()) {
            LOG_WARNING("the group %s is null!!", needed);
            return false;
        }
    if (!element.attribute("groupnumber")) {
        LOG_WARNING("the group number is null!!");
        return false;
    }
    group = {};
    copy_text(group.label, element.child_value("label"));
    copy_text(group.number, element.attribute("groupnumber").value());
    copy_text(group.codec, element.child_value("Pagingcodec"));
    const std::string_view address = element.child_value("PagingIP");
    // "host:5000" gives the address host and the port 5000. Without a colon, or with nothing
    // before it, both stay as cleared above and the group is still taken. from_chars also leaves
    // the port at 0 where no number follows.
    if (const size_t colon = address.find(':'); colon != address.npos && colon > 0) {
        copy_text(group.address, address.substr(0, colon));
        std::from_chars(address.data() + colon + 1, address.data() + address.size(), group.port);
    }
    group.ptime = element.child("PagingPtime").text().as_uint();
    group.ignore_dnd = is_true(element, "IgnoreDND");
    group.payload = element.child("PayLoad").text().as_uint();
    return true;
}

bool read_paging(pugi::xml_node element, FeatureEvent& event) {
    event.record.enType = CALL_E_FEATURE_EVT_PAGING;
    auto* next = std::begin(event.paging);
    // The slot moves on only after a group was read, so the groups lie without gaps: if the second
    // of three is refused, the third lands in paging[1]. Groups beyond the ten slots are dropped.
    for (const pugi::xml_node& group : element.children("Paginggroup"))
        if (next != std::end(event.paging) && read_group(group, *next)) ++next;
    return true;
}

// ---- Lines

bool read_line(pugi::xml_node element, FeatureEvent& event) {
    event.record.enType = CALL_E_FEATURE_EVT_LINE;
    auto& line = event.record.data.stLine;
    const std::string_view type = element.child_value("LineType");
    // Anything else, a missing type included, is 1.
    line.enLineType = type == "share" ? 2 : type == "intercom" ? 3 : 1;
    copy_text(line.acDevice, element.child_value("device"));
    copy_text(line.acRemoteNumber, element.child_value("remotenumber"));
    copy_text(line.acLabel, element.child_value("LineLabel"));
    line.ulCallsPerLine = element.child("callperline").text().as_uint();
    return true;
}

// ---- One fact each

template <uint32_t type, const char* const& child>
bool read_switch(pugi::xml_node element, FeatureEvent& event) {
    event.record.enType = type;
    event.record.data.ulValue = is_true(element, child);
    return true;
}

template <uint32_t type, const char* const& child>
bool read_number(pugi::xml_node element, FeatureEvent& event) {
    constexpr size_t longest = 256;
    event.record.enType = type;
    copy_text(event.record.data.acText, longest, element.child_value(child));
    return true;
}

// A string literal can't be a template argument. These constants have a fixed address, so the
// templates above can refer to them.
constexpr const char *dnd_on = "doNotDisturbOn", *waiting_on = "CallWaitStatus", *voicemail_number = "VMNumber",
                     *reach_number = "SNRNumber";

bool read_recording(pugi::xml_node element, FeatureEvent& event) {
    event.record.enType = CALL_E_FEATURE_EVT_RECORD;
    event.record.data.ulValue = std::string_view(element.child_value("RecordType")) == "local";
    return true;
}

bool read_end(pugi::xml_node element, FeatureEvent& event) {
    event.record.enType = CALL_E_FEATURE_EVT_END;
    event.record.data.ulValue = element.child("ENDeventvalue").text().as_uint();
    return true;
}

bool read_voicemail_right(pugi::xml_node element, FeatureEvent& event) {
    event.record.enType = CALL_E_FEATURE_EVT_VOICEMAIL_RIGHT;
    event.record.data.stVoicemail.bRight = is_true(element, "VMSRight");
    return true;
}

bool read_rights(pugi::xml_node element, FeatureEvent& event) {
    constexpr size_t longest = 256;
    event.record.enType = CALL_E_FEATURE_EVT_RIGHTS;
    copy_text(event.record.data.acText, longest, element.child_value());
    return true;
}

constexpr struct {
    std::string_view name;
    bool (*read)(pugi::xml_node element, FeatureEvent& event);
} elements[] = {
    {"DoNotDisturbEvent", read_switch<CALL_E_FEATURE_EVT_DND, dnd_on>},
    {"PagingEvent", read_paging},
    {"ForwardingEvent", read_forwarding},
    {"LineEvent", read_line},
    {"SNREvent", read_number<CALL_E_FEATURE_EVT_TURN_NUMBER, reach_number>},
    {"VMEvent", read_number<CALL_E_FEATURE_EVT_VOICEMAIL_NUMBER, voicemail_number>},
    {"RecordEvent", read_recording},
    {"ENDEvent", read_end},
    {"VoiceMailEvent", read_voicemail_right},
    {"CallWaitEvent", read_switch<CALL_E_FEATURE_EVT_CALL_WAIT, waiting_on>},
    {"funcId", read_rights},
};

// False for a name without a row as well as for an element that its reader refuses. The row is
// checked first, as the end of the table must not be read.
bool read_event(pugi::xml_node element, FeatureEvent& event) {
    const auto* const row =
        std::ranges::find(elements, std::string_view(element.name()), [](const auto& row) { return row.name; });
    return row != std::end(elements) && row->read(element, event);
}

}  // namespace

std::vector<FeatureEvent> read_feature_events(std::string_view xml) {
    constexpr size_t most_in_batch = 15;
    pugi::xml_document document;
    if (!document.load_buffer(xml.data(), xml.size())) return {};
    const pugi::xml_node root = document.document_element();
    const bool is_batch = std::string_view(root.name()) == "FeatureEvent";

    std::vector<FeatureEvent> events;
    FeatureEvent event;
    if (!is_batch) {
        if (read_event(root, event)) events.push_back(event);
        return events;
    }
    for (const pugi::xml_node& part : root) {
        // Only events that were read count towards the limit, so unknown parts don't use it up.
        // The batch's own record comes on top: at most 16 in all.
        if (events.size() == most_in_batch) break;
        // Cleared for each part, as a reader fills only its own fields and would leave those of
        // the part before.
        if (event = {}; read_event(part, event)) events.push_back(event);
    }
    // Added even if no part was known, so a batch that can be parsed doesn't give an empty result.
    event = {};
    event.record.enType = CALL_E_FEATURE_EVT_BATCH;
    copy_text(event.record.data.acText, xml);
    events.push_back(event);
    return events;
}

}  // namespace zan
