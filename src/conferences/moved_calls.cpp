// The far end of a call has become a conference: a server has moved the call there.

#include "calls/call_info.h"
#include "calls/changes/change_notices.h"
#include "calls/conference/conference_control_mode.h"
#include "common/text.h"
#include "conferences/conference.h"
#include "conferences/conferences.h"
#include "conferences/join_information.h"
#include "conferences/other_telephone.h"
#include "config/config_readers.h"
#include "events/conference_control.h"
#include "events/conferences.h"

namespace zan::conferences {

namespace {

// The other program gets only type, group and index; the call is identified by the id in the
// notice.
void tell_other_program(const Call& call, const CALL_S_BETRANSFER_TO_CONF& moved) {
    ConferenceOfCall conference{};
    conference.type = moved.ulMediaType;
    copy_text(conference.group_uri, text_of(moved.acGroupUri));
    copy_text(conference.index, text_of(moved.acConfIndex));
    conference_control::tell(conference_control::Notice::transferred, call.id, 0, bytes_of(conference));
}

}  // namespace

void on_moved(Call& call, const ConferenceFocus& conference) {
    // Where others steer the conferences, this side has only got another session.
    if (config::uses_kobb_conference_control()) return on_session_modified(call, 0);
    on_transferred(call, conference);
}

// Either completes a conference that was being made of this call, or opens a new one around it. A
// new one is running at once, since the call already leads to the server. Without a name, or when
// the call is in a local conference, nothing happens.
void on_transferred(Call& call, const ConferenceFocus& focus) {
    const std::string name = usual_name(text_of(focus.conference_id));
    if (name.empty() || call.in_local_conference) return;
    // A server that describes its conference in words steers it by itself: the call stays a call.
    if (focus.information[0] && !conference_control_is_on())
        return tell(events::transferred_to_preset_conference, call.id, info_of(call));
    // The move is what a conference made of a call has been waiting for. The creation operation
    // ends here, before the client hears that it is connected.
    if (Conference* expected = find_by_name(call.account, name); expected && expected->made_of_call) {
        end_creation(*expected);
        return tell_connected(*expected);
    }
    // A call belongs to one conference at most, and no second one is opened while another is
    // active.
    if (call.conference.id != 0 || any_is_active()) {
        LOG_ERROR("call 0x%x can't belong to one more conference", call.id);
        return;
    }
    const Opened opened = open(call.account, call.id);
    if (!opened.conference) return;
    Conference& conference = *opened.conference;
    attach(conference, call);
    // The name is the usual form worked out above, so later lookups by name find this conference.
    give_name(conference, name);
    conference.topology = call.conference.topology;
    conference.state = State::running;
    CALL_S_BETRANSFER_TO_CONF moved{conference.id, call.id, {}, {}, conference.media, 0, {}};
    moved.enTopology = static_cast<int32_t>(conference.topology);
    copy_text(moved.acGroupUri, call.conference.group_uri);
    copy_text(moved.acConfIndex, name);
    // Either the other program or the client hears of the move, not both.
    if (is_steered_elsewhere(call))
        tell_other_program(call, moved);
    else
        tell(events::moved_into_server_conference, conference.id, call.id, moved);
    if (config::is_desk_phone(call.account)) tell_own_address(conference);
    other_telephone.hears_of(conference);
}

}  // namespace zan::conferences
