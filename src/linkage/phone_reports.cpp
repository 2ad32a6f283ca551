/*
 * Tells the paired PC how the SIP conversations of this desk phone go on. The table ties the
 * reports to the stages of a call; its rows share the guard is_reported and go on with next, so
 * that a report doesn't keep a stage from its other work. The functions behind the rows turn the
 * call, or what the far end has sent, into a message to the partner. Conference data takes a path
 * of its own: on_data_conference is called directly and passes the notice on to
 * zan::on_data_conference when the call isn't reported.
 */
#include "linkage/phone_reports.h"

#include "calls/conference/call_conference_data.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/stage_rows.h"
#include "common/text.h"
#include "config/pairings.h"
#include "linkage/partner.h"
#include "linkage/stage_tables.h"
#include "linkage/voice.h"
#include "platform/signalling/signalling_records.h"

namespace zan::linkage {

namespace {

// Asked anew at each stage, so a call that was there before the pairing is reported from its next
// stage on.
bool is_reported(const Call& call) {
    return call.protocol == Protocol::sip && call.is_conversation() && config::is_paired_with_pc(call.account);
}

// The number comes separately because it isn't always the call's own: a new call has none yet, and
// a replaced one is sent with the number of the call that takes its place.
void tell_pc(PartnerWord word, const Call& call, const std::string& number) {
    tell_partner(
        call.account,
        {.word = word, .call = call.id, .number = number, .name = call.remote.name, .has_video = call.is_video()});
}

template <PartnerWord word>
Result report(Call& call, const StageArgument&) {
    tell_pc(word, call, call.remote.number);
    return 0;
}

// A result that holds a number other than 0 is a failure and isn't reported; 0, or an argument of
// another kind, counts as success.
template <PartnerWord word>
Result report_success(Call& call, const StageArgument& result) {
    const uint32_t* const failure = std::get_if<uint32_t>(&result);
    return failure && *failure ? Result{0} : report<word>(call, result);
}

// A call that the far end of another one wanted takes that one's place.
Result report_replacement(Call& call, const StageArgument&) {
    // The message bears the id of the replaced call but the number of the new one. If the replaced
    // call is gone already, nothing is sent.
    const Call* replaced = call.is_replacing ? find_call(call.replaced_call) : nullptr;
    if (replaced) tell_pc(PartnerWord::is_replaced, *replaced, call.remote.number);
    return 0;
}

// Number and name are taken from what the far end has just sent, not from call.remote.
void report_identity(Call& call, const RemoteInfo& far_end) {
    tell_partner(call.account, {.word = PartnerWord::is_somebody_else,
                                .call = call.id,
                                .number = std::string(text_of(far_end.number)),
                                .name = std::string(text_of(far_end.display_name))});
}

// The user has called it by its number, and its server says what it is.
void report_conference(Call& call, const ConnectionInfo& far_end) {
    // An incoming call, or one already known to belong to a server conference, needs no such
    // report; otherwise the far end must call itself a focus.
    if (call.is_incoming || is_server_conference_call(call) || !far_end.focus.is_focus) return;
    tell_partner(call.account, {.word = PartnerWord::in_conference,
                                .call = call.id,
                                .number = call.remote.number,
                                .conference_id = std::string(text_of(far_end.focus.conference_id)),
                                .conference_media = conference_sound,
                                .conference_topology = call.conference.topology});
}

void report_new_call(Call& call) { tell_pc(PartnerWord::lifted, call, ""); }

using namespace stage_rows;

// Rows of the same stage stand in the order in which the PC is to hear of them: a conference
// before the talk in it, and for an incoming call the ringing before the replacement.
constexpr StageRow rows[] = {
    {CallStage::created, is_reported, in_stage<report_new_call>, next},
    {CallStage::started, is_reported, report_replacement, next},
    {CallStage::started, is_reported, report<PartnerWord::calls>, next},
    {CallStage::incoming, is_reported, report<PartnerWord::rings>, next},
    {CallStage::incoming, is_reported, report_replacement, next},
    {CallStage::connected, is_reported, in_stage<report_conference>, next},
    {CallStage::connected, is_reported, report<PartnerWord::talks>, next},
    {CallStage::hold_result, is_reported, report_success<PartnerWord::holds>, next},
    {CallStage::resume_result, is_reported, report_success<PartnerWord::resumes>, next},
    {CallStage::held_by_peer, is_reported, report<PartnerWord::is_held>, next},
    {CallStage::resumed_by_peer, is_reported, report<PartnerWord::is_resumed>, next},
    {CallStage::video_result, is_reported, report<PartnerWord::video_changed>, next},
    {CallStage::remote_info, is_reported, in_stage<report_identity>, next},
    {CallStage::destroyed, is_reported, report<PartnerWord::hung_up>, next},
};

}  // namespace

constinit const StageTable phone_report_stages = rows;

// A notice without data is reported as well, with 0 as its media.
void on_data_conference(Call& call, const DataConferenceNotice& notice) {
    if (!is_reported(call)) return zan::on_data_conference(call, notice);
    if (notice.has_data) call.conference.media |= conference_data;
    tell_partner(call.account, {.word = PartnerWord::has_data,
                                .call = call.id,
                                .number = call.remote.number,
                                .conference_id = std::string(text_of(notice.conference_id)),
                                .pass_code = std::string(text_of(notice.pass_code)),
                                .conference_media = notice.has_data ? conference_data : uint32_t{0}});
}

}  // namespace zan::linkage
