// What was measured, as callers want it.

#include "common/text.h"
#include "common/text_page.h"
#include "platform/media/engine.h"

namespace zan::media {

namespace {

// A closed channel gives an empty view, so its codec pointer is never followed. Otherwise the view
// refers to the name inside the codec entry, and callers copy it out before their Access ends.
std::string_view codec_name(const Channel& channel) {
    return channel.is_open ? channel.record.audio_parameters.codec->name : std::string_view();
}

}  // namespace

// The caller's record is cleared only once the session is found, so after bad_parameter or
// no_session it still holds what it held before.
Result get_audio_statistic(uint32_t session, AudioStatistic* statistic) {
    if (!statistic) return bad_parameter;
    Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    *statistic = {};
    // The order of the pair matters: the receiving channel comes first, the sending one second.
    // Swapped, the encoder and decoder names would change places.
    const auto& [in, out] = found->audio().channels;
    // One encrypted direction is enough to report SRTP for the whole session.
    statistic->is_srtp = out.record.srtp_encrypted || in.record.srtp_encrypted;
    statistic->channel_id = session;
    copy_text(statistic->encode_protocol.data(), statistic->encode_protocol.size(), codec_name(out));
    copy_text(statistic->decode_protocol.data(), statistic->decode_protocol.size(), codec_name(in));
    statistic->send = found->sound->sent();
    statistic->receive = found->sound->received();
    return done;
}

Result get_real_time_info(uint32_t session, RealTimeInfo* info) {
    if (!info) return bad_parameter;
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    *info = {};
    info->audio_send = found->sound->sent();
    info->audio_receive = found->sound->received();
    // A session may have no pictures of this kind; its figures then stay at the zeros set above.
    if (const auto& video = found->media[main_video].pictures) {
        info->video_send = video->first().sent();
        info->video_receive = video->first().received();
    }
    if (const auto& shown = found->media[presentation].pictures) {
        info->presentation_send = shown->first().sent();
        info->presentation_receive = shown->first().received();
    }
    return done;
}

Result get_quality_figures(uint32_t session, QosFigures* figures) {
    if (!figures) return bad_parameter;
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    *figures = found->sound->means(access.settings.reports.limits);
    return done;
}

Result get_audio_codec(uint32_t session, uint32_t size, char* name) {
    if (!name || !size) return bad_parameter;
    Access access;
    Session* found = access.find(session);
    if (!found) return no_session;
    const auto& [in, out] = found->audio().channels;
    // Past this test at least one direction is open, so the choice below never lands on a closed
    // channel.
    if (!in.is_open && !out.is_open) return no_channel;
    // The sending codec goes first: with both directions open its name is given, and the receiving
    // one counts only when nothing is sent.
    copy_text(name, size, codec_name(out.is_open ? out : in));
    return done;
}

bool hears_far_end(uint32_t session) {
    Access access;
    const Session* found = access.find(session);
    // An unknown session answers false, just like one that was silent.
    return found && found->sound->was_heard_lately();
}

Result set_mos_time(uint32_t seconds) {
    Access access;
    access.settings.reports.mos = seconds;
    // Without an engine the new time just stays in the settings, and the answer is still done.
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

Result print_sessions(TextPage& page) {
    Access access;
    if (!access.engine) return not_started;
    for (auto& [id, session] : access.engine->sessions) {
        const RtpStream& stream = *session.audio().stream;
        // Fetched once, so that the three numbers in the line come from the same reading.
        const StreamCounters counters = stream.counters();
        page.print("session %u call 0x%x port %u sent %u received %u lost %u dialled %s\n", id, session.call_id,
                   stream.port(PortPair::rtp), counters.sent_packets, counters.received_packets, counters.lost_packets,
                   session.sound->dialled().c_str());
    }
    return done;
}

Result get_version(char* engine, char* codecs, size_t size) {
    if (!engine || !codecs || !size) return bad_parameter;
    copy_text(engine, size, "zan_call media engine 1");
    std::string names;
    // The blank goes before every name but the first: "a" and "b" become "a b". The std::string is
    // needed because two plain literals can't be joined with +.
    for (const Codec* codec : runnable_codecs()) names += (names.empty() ? "" : " ") + std::string(codec->name);
    copy_text(codecs, size, names);
    return done;
}

}  // namespace zan::media
