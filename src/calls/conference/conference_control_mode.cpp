/*
 * Keeps one record for the run: whether the conference control is on, which call was moved into
 * its conference and which call gives access to it. Remembering a call replaces the one before, so
 * there is at most one of each. The notices go out as the raw bytes of a struct. The functions
 * that send them don't look at the switch, so a caller has to ask conference_control_is_on first
 * where it matters.
 */
#include "calls/conference/conference_control_mode.h"
#include "calls/call_record.h"
#include "common/bytes_of.h"
#include "common/during_run.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/conference_control.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

namespace {

struct Mode {
    bool running = false;
    uint32_t moved_call = no_id;   // into its conference
    uint32_t access_call = no_id;  // to the conference
};
DuringRun<Mode> mode;

}  // namespace

void set_conference_control(bool on) { mode->running = on; }
bool conference_control_is_on() { return mode->running; }
bool is_steered_elsewhere(const Call& call) { return mode->running && !config::is_paired_with_pc(call.account); }

void remember_call_to_conference(uint32_t call_id) { mode->moved_call = call_id; }
void forget_call_to_conference() { mode->moved_call = no_id; }
void keep_call_out_of_conference(Call& call) {
    if (!is_call_to_conference(call.id)) return;
    forget_call_to_conference();
    call.needs_hold = true;
}
// Without the first test, no_id would match whenever no call is remembered, because that is also
// the empty value of moved_call.
bool is_call_to_conference(uint32_t call_id) { return call_id != no_id && mode->moved_call == call_id; }

void remember_conference_access_call(uint32_t call_id) { mode->access_call = call_id; }
void forget_conference_access_call() { mode->access_call = no_id; }
bool is_conference_access_call(uint32_t call_id) { return call_id != no_id && mode->access_call == call_id; }

// The labels in use stand first; `places` is the length of the list they come from.
static SvcLabels svc_labels(const Call& call) {
    SvcLabels svc{};
    if (!call.media.uses_svc) return svc;
    // places counts the whole list, count only the labels in use. A list of 7, CALL_D_INVALID_ID,
    // 9 gives places 3, count 2 and the labels 7 and 9 next to each other.
    svc.places = static_cast<uint32_t>(std::size(call.media.svc_labels));
    for (const uint32_t label : call.media.svc_labels)
        if (label != CALL_D_INVALID_ID) svc.labels[svc.count++] = label;
    return svc;
}

void tell_conference_control_connected(const Call& call) {
    const bool has_data_conference = (call.conference.media & conference_data) != 0;
    const ConnectedCall connected{call.is_video(), has_data_conference, svc_labels(call)};
    conference_control::tell(conference_control::Notice::connected, call.id, 0, bytes_of(connected));
}

void tell_conference_control_of_data(const Call& call, const DataConferenceNotice& notice) {
    ConferenceOfCall conference{};
    conference.type = conference_sound;
    if (call.is_video()) conference.type |= conference_picture;
    if (notice.has_data) conference.type |= conference_data;
    // The number comes from the main account, whichever account the call belongs to. Without such
    // an account it stays empty.
    if (const auto* account = config::sip_account(main_account))
        copy_text(conference.number, text_of(account->account.auth.number));
    copy_text(conference.index, text_of(notice.conference_id));
    copy_text(conference.pass_code, text_of(notice.pass_code));
    conference.svc = svc_labels(call);
    conference_control::tell(conference_control::Notice::conference_info, call.id, 0, bytes_of(conference));
}

}  // namespace zan
