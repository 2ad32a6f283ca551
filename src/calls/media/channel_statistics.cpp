// How well a call's sound and picture travel, in the records that clients read.

#include <algorithm>

#include "calls/find_call.h"
#include "calls/media/channels.h"
#include "calls/media/client_capabilities.h"
#include "calls/media/figures.h"
#include "calls/media/picture_formats.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Values above 100 are cut: 250 is shown as 100, while 37 stays 37.
float percent(uint32_t loss) { return static_cast<float>(std::min(loss, 100U)); }

// Both arrays share one size parameter, so a client field and an engine field of different lengths
// don't compile instead of being cut or overrun.
template <size_t size>
void copy_name(char (&field)[size], const std::array<char, size>& name) {
    copy_text(field, text_of(name.data(), size));
}

// Loss fractions are capped by percent, while lost packets are counts and pass unchanged. The
// record's stMos isn't set here: streams_of adds it from the call.
void copy_audio(const media::AudioStatistic& from, CALL_S_AUDIO_STREAM_INFO& to) {
    to.bIsSRTP = from.is_srtp;
    copy_name(to.acEncodeProtocol, from.encode_protocol);
    copy_name(to.acDecodeProtocol, from.decode_protocol);
    to.ulChannelID = from.channel_id;
    to.ulSendBitRate = from.send.bit_rate;
    to.ulRecvBitRate = from.receive.bit_rate;
    to.ulSendTotalLostPacket = from.send.lost_packets;
    to.fSendLossFraction = percent(from.send.loss);
    to.fSendNetLossFraction = percent(from.send.net_loss);
    to.fSendJitter = static_cast<float>(from.send.jitter);
    to.fSendDelay = static_cast<float>(from.send.delay);
    to.ulRecvTotalLostPacket = from.receive.lost_packets;
    to.fRecvLossFraction = percent(from.receive.loss);
    to.fRecvNetLossFraction = percent(from.receive.net_loss);
    to.fRecvJitter = static_cast<float>(from.receive.jitter);
    to.fRecvDelay = static_cast<float>(from.receive.delay);
}

// Serves the main picture, each picture of an SVC stream and the presentation, which share one
// kind of record. The caller's record must be zeroed before, as not every field has to be set
// here.
void copy_video(const media::VideoStatistic& from, CALL_S_VIDEO_STREAM_INFO& to) {
    copy_name(to.acEncodeName, from.encode_name);
    copy_name(to.acDecodeName, from.decode_name);
    copy_name(to.acEncoderSize, from.encoder_size);
    copy_name(to.acDecoderSize, from.decoder_size);
    copy_name(to.acEncoderProfile, from.encoder_profile);
    copy_name(to.acDecoderProfile, from.decoder_profile);
    to.bIsSRTP = from.is_srtp;
    to.ulSendFrameRate = from.send_frame_rate;
    to.ulRecvFrameRate = from.receive_frame_rate;
    to.ulVideoSendBitRate = from.send.bit_rate;
    to.ulVideoRecvBitRate = from.receive.bit_rate;
    to.fVideoSendLossFraction = percent(from.send.loss);
    to.fVideoSendJitter = static_cast<float>(from.send.jitter);
    to.fVideoSendDelay = static_cast<float>(from.send.delay);
    to.fVideoRecvLossFraction = percent(from.receive.loss);
    to.fVideoRecvJitter = static_cast<float>(from.receive.jitter);
    to.fVideoRecvDelay = static_cast<float>(from.receive.delay);
    to.ulWidth = from.width;
    to.ulHeight = from.height;
    to.ulSsrc = from.ssrc;
}

// One direction is enough, so that a picture that is only sent or only received still has its
// figures shown.
bool is_open(const Call& call, media::MediaType media_type) {
    return call.media.is_open(media_type, media::send) || call.media.is_open(media_type, media::receive);
}

// Figures that can't be read are passed over without a message. Their records stay zero, because
// streams_of starts with an empty one.
void add_pictures(const Call& call, CALL_S_STREAM_INFO& info) {
    // The main picture lands in one of two places: with SVC in the array, otherwise in the single
    // record. The client's array must have room for as many pictures as the engine reports.
    if (is_open(call, media::main_video) && call.media.uses_svc) {
        media::VideoStatistics pictures;
        if (media::get_video_statistics(call.media_session, &pictures) == 0)
            for (size_t i = 0; i < pictures.size(); ++i) copy_video(pictures[i], info.astSvcVideoStreamInfo[i]);
    } else if (is_open(call, media::main_video)) {
        media::VideoStatistic video;
        if (media::get_video_statistic(call.media_session, media::main_video, &video) == 0)
            copy_video(video, info.stVideoStreamInfo);
    }
    // Stands apart from the main picture: a call can have both, and each is read on its own.
    if (is_open(call, media::presentation)) {
        media::VideoStatistic data;
        if (media::get_video_statistic(call.media_session, media::presentation, &data) == 0)
            copy_video(data, info.stDataStreamInfo);
    }
}

// A held or ringing call doesn't count. With several live calls the first one found is taken, and
// without any the result is null.
const Call* live_call_of(uint32_t account) {
    return first_call([=](const Call& call) { return call.account == account && call.state == CallState::live; });
}

}  // namespace

// Fills a zeroed record in stages: first who talks to whom, then what was agreed, then what the
// engine measures. Whatever a stage can't supply stays empty.
CALL_S_STREAM_INFO streams_of(const Call& call) {
    CALL_S_STREAM_INFO info{};
    info.bIsCalling = 1;
    info.bIsIn = call.is_incoming;
    copy_text(info.acRemoteNum, call.remote.number);
    if (const SipAccountSettings* own = config::sip_account(call.account))
        copy_text(info.acLocalNum, text_of(own->account.auth.number));
    // Only a SIP connection is asked for its local address; with another protocol the field stays
    // empty.
    if (call.protocol == Protocol::sip)
        logged(sip::get_local_address_of_connection(call.connection, info.acLocalIP, sizeof(info.acLocalIP)));
    // Without a media session there is nothing to ask the engine for. The client still gets the
    // numbers and the direction of the call.
    if (call.media_session == no_id) return info;

    const CALL_S_USER_CAP_SET& agreed = call.media.negotiated;
    info.ct = agreed.totalbandwidth;
    // Who was called has agreed to every codec that he knows, and speaks one.
    const auto& sound = call.media.last_parameters[media::audio][media::receive];
    // As long as no receiving parameters are known, the field lists all agreed codecs with commas
    // between them instead of a single name.
    copy_text(info.acAudioCodec, sound ? std::string(sound->audio_parameters.codec->shown) : sound_codecs_in(agreed));
    copy_text(info.acVideoCodec, picture_formats_in(agreed));
    media::AudioStatistic audio;
    // A failure costs only the figures of the sound, which stay zero; the rating and the pictures
    // are still added.
    if (const uint32_t result = media::get_audio_statistic(call.media_session, &audio))
        LOG_WARNING("MEDIA_GetSessAudioStatistic error 0x%x", result);
    else
        copy_audio(audio, info.stAudioStreamInfo);
    // The rating comes from the call's own record and not from the statistic just read, so it is
    // set even if that failed.
    info.stAudioStreamInfo.stMos = call.media.mos;
    add_pictures(call, info);
    return info;
}

// No live call is not an error: the result is 0 and the record is all zero. Clients can tell by
// bIsCalling, which streams_of sets to 1.
Result get_streams(uint32_t account, CALL_S_STREAM_INFO* info) {
    if (!info) return CALL_E_ERR_PARAM_ERROR;
    const Call* call = live_call_of(account);
    *info = call ? streams_of(*call) : CALL_S_STREAM_INFO{};
    return 0;
}

CALL_S_STATISTIC_QOS quality_report(const Call& call, const media::QosFigures& figures) {
    CALL_S_STATISTIC_QOS report{};
    report.ulCallId = call.id;
    copy_text(report.acConfIndex, call.conference.name);
    // Of a call that ends while it is held, the engine no longer knows any.
    const auto& [receives, sends, both] = call.media.last_parameters[media::audio];
    // Parameters for both directions come first, then those for sending, then those for receiving.
    // If there are none, the codec's name stays empty.
    if (const auto& last = both ? both : sends ? sends : receives)
        copy_text(report.acCodec, last->audio_parameters.codec->name);
    // The figures are passed on as the engine gives them, without the cap at 100 that percent sets
    // for the stream records.
    report.fMos = figures.mos;
    report.fJitterBufferLoss = figures.jitter_buffer_loss;
    report.fNetLoss = figures.net_loss;
    report.fJitter = figures.jitter;
    report.fDelay = figures.delay;
    report.fRtpLoss = figures.rtp_loss;
    report.ulBytesReceived = figures.bytes_received;
    report.fSendMos = figures.send_mos;
    report.fSendLoss = figures.send_loss;
    report.fSendJitter = figures.send_jitter;
    report.ulBytesSent = figures.bytes_sent;
    report.ulAbnormalTime = figures.abnormal_time;
    // Tells the last report of a call from those during it; report_quality_at_end sets the flag
    // before it asks for the report.
    report.bIsCallEnd = figures.call_ended;
    report.ulActiveTime = figures.active_time;
    return report;
}

}  // namespace zan
