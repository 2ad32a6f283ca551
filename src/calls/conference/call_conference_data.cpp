/*
 * Fills in what a call knows of a server's conference, and keeps the data for entering one as a
 * small XML text in the call's extra body. set_conference_parameters writes that text and
 * conference_parameters reads it back, so the element names must stay the same in both.
 */
#include "calls/conference/call_conference_data.h"

#include <pugixml.hpp>

#include "calls/call_record.h"
#include "calls/conference/conference_texts.h"
#include "common/text.h"
#include "common/xml_text.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

void append(pugi::xml_node& parent, const char* name, std::string_view text) {
    parent.append_child(name).text().set(std::string(text).c_str());
}

std::string access_body(const CALL_S_CONF_PARAM& parameters) {
    pugi::xml_document document;
    pugi::xml_node auth = document.append_child("auth");
    append(auth, "conferenceid", text_of(parameters.confid));
    append(auth, "password", text_of(parameters.confpwd));
    return xml_text(document, "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n");
}

}  // namespace

bool is_server_conference_call(const Call& call) { return call.conference.id != 0; }

void remember_conference(Call& call, const ConferenceFocus& conference) {
    if (!conference.is_focus) return;
    CallConferenceState& known = call.conference;
    known.focus = true;
    known.type = text_of(conference.conference_type);
    known.server_id = text_of(conference.conference_id);
    // The order matters: words, if there are some, are read last and replace the topology that the
    // digits gave, and the media too when they name known ones.
    if (!known.type.empty()) read_conference_type(known.type, known);
    read_conference_words(text_of(conference.information), known);
}

Result set_conference_parameters(Call& call, const CALL_S_CONF_PARAM* parameters) {
    if (!parameters) return CALL_E_ERR_PARAM_ERROR;
    call.extra_body = {"text", "plain", "text", access_body(*parameters)};
    return 0;
}

CALL_S_CONF_PARAM conference_parameters(const Call& call) {
    CALL_S_CONF_PARAM parameters{};
    pugi::xml_document document;
    document.load_string(call.extra_body.body.c_str());
    // If the body is empty or holds something else, pugixml gives an empty node here and empty
    // texts for its children, so the caller gets empty parameters and no error.
    const pugi::xml_node auth = document.child("auth");
    copy_text(parameters.confid, auth.child_value("conferenceid"));
    copy_text(parameters.confpwd, auth.child_value("password"));
    return parameters;
}

}  // namespace zan
