/*
 * Turns the agreed streams of a call into channel records and tells call control what has opened,
 * changed or closed since the last report. report_streams takes each stream in both directions to
 * report_channel, which decides whether media may flow there, has channel build the record and
 * hands over the keys before the channel itself. state.open, indexed as the agreed streams are,
 * remembers what call control was last told; every open or close goes through it, so nothing is
 * closed that wasn't open. close_channels works from that memory alone and needs no agreement.
 */
#include "platform/sip/sdp/channels.h"

#include <algorithm>
#include <array>
#include <utility>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sdp/crypto_suites.h"
#include "platform/sip/sdp/picture_parameters.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

media::MediaAddress media_address(const std::string& address, uint16_t port, uint16_t rtcp_port) {
    media::MediaAddress record;
    record.family = is_ipv6(address) ? media::ipv6 : media::ipv4;
    copy_text(record.address.data(), record.address.size(), address);
    record.rtp_port = port;
    record.rtcp_port = rtcp_port;
    return record;
}

// As wide as the far end plays it and this side has said that it sends it; most far ends play all.
uint32_t heard_rate(const Stream& stream) {
    // The smaller of both figures wins: 16000 from the far end and 24000 from this side give
    // 16000. A figure below 8000 is taken as no limit, so 4000 counts as 48000.
    constexpr uint32_t least = 8000, all = 48000;
    const auto told = [](const Format& format, std::string_view name) {
        const uint32_t rate = number(parameter(format.parameters, name), all);
        return rate < least ? all : rate;
    };
    return std::min(told(stream.theirs, "maxplaybackrate"), told(stream.ours, "sprop-maxcapturerate"));
}

media::AudioParams audio_params(const Stream& stream, bool sending) {
    media::AudioParams params;
    params.codec = stream.ours.codec;
    // Each side names the numbers under which it wants to receive: what is sent carries the far
    // end's, what arrives carries ours. The same goes for digits, pauses and copies below.
    params.payload_type = sending ? stream.theirs.payload_type : stream.ours.payload_type;
    params.telephone_event_payload_type = sending ? stream.their_events : stream.our_events;
    // Read without a check, so `events` must point to a codec even when no digits were agreed.
    params.telephone_event_clock = stream.events->clock_rate;
    // Both count time as most codecs do, and go along with these only.
    if (params.codec->clock_rate == codec_named("CN").clock_rate) {
        params.pause_payload_type = sending ? stream.their_pauses : stream.our_pauses;
        params.copies_payload_type = sending ? stream.their_copies : stream.our_copies;
        params.copies = stream.copies;
    }
    // 0 means that the far end named no length; the record then keeps its own default.
    if (stream.packet_time) params.packet_time = stream.packet_time;
    params.opus_fec = makes_up_for_loss(stream);
    params.heard_rate = heard_rate(stream);
    params.most_bit_rate = number(parameter(stream.theirs.parameters, "maxaveragebitrate"));
    return params;
}

media::DecodePayload decoder_of(const Format& format, uint32_t rate) {
    // Codecs are compared by address here and in video_params, so a format must point to the very
    // entry that codec_named returns, not to a copy. Whatever isn't H.264 is tried as H.263, and
    // without a fitting size the frame's width and height stay as they were.
    media::DecodePayload decoder{.codec = format.codec, .payload_type = static_cast<uint16_t>(format.payload_type)};
    decoder.resent_payload_type = static_cast<uint16_t>(format.resent_as);
    if (format.codec == &codec_named("H264")) {
        const H264Parameters h264 = H264Parameters::parse(format.parameters);
        decoder.profile = h264.profile;
        decoder.level = h264.level;
    } else if (const H263Parameters h263 = H263Parameters::parse(format.parameters);
               const auto* best = h263.best(rate)) {
        decoder.frame_width = best->width;
        decoder.frame_height = best->height;
    }
    return decoder;
}

bool knows(std::string_view feedback, std::string_view request) { return !common_feedback(feedback, request).empty(); }

// The parameter sets of the far end's pictures, as a decoder wants them.
std::vector<uint8_t> decoder_setup(const Stream& stream) {
    // Each set, base64 between commas, gets a start code of four bytes in front: sets of 10 and 4
    // bytes make 4 + 10 + 4 + 4 = 22 bytes.
    std::vector<uint8_t> setup;
    for (std::string_view sets = stream.parameter_sets; !sets.empty();) {
        const std::string set = unbase64(cut(sets, ','));
        // A start code with nothing behind it would be no parameter set, so pieces that decode to
        // nothing are left out.
        if (set.empty()) continue;
        setup.insert(setup.end(), {0, 0, 0, 1});
        setup.insert(setup.end(), set.begin(), set.end());
    }
    return setup;
}

media::VideoParams video_params(const Stream& stream, bool sending) {
    media::VideoParams params;
    const Format& format = sending ? stream.theirs : stream.ours;
    params.codec = format.codec;
    params.payload_type = format.payload_type;
    params.resent_payload_type = format.resent_as;
    params.corrections = sending ? stream.their_corrections : stream.our_corrections;
    params.max_data_rate = stream.bandwidth;
    params.frame_rate = stream.frame_rate;
    // The sets describe the far end's pictures, so only the receiving channel has a use for them.
    if (!sending) params.decoder_setup = decoder_setup(stream);
    // `agreed` was narrowed to what both sides know when the formats were matched; `theirs` is
    // still the far end's whole list. The rtcp flags follow the first, knows_requests the second.
    const std::string_view agreed = stream.ours.feedback, theirs = stream.theirs.feedback;
    params.rtcp_fir = knows(agreed, "ccm fir");
    params.rtcp_pli = knows(agreed, "nack pli");
    params.rtcp_nack = knows(agreed, "nack");
    params.rtcp_remb = knows(agreed, "goog-remb");
    params.knows_requests = knows(theirs, "ccm fir") || knows(theirs, "nack pli");
    if (format.codec == &codec_named("H264")) {
        const H264Parameters h264 = H264Parameters::parse(format.parameters);
        params.h264profile = h264.profile;
        params.h264level = h264.level;
        params.packet_mode = h264.packet_mode;
        // 0 stands for "as the level says", so the flag tells the engine whether max_fs means
        // anything.
        params.custom_max_fs = h264.max_fs != 0;
        params.max_fs = static_cast<uint16_t>(h264.max_fs);
        params.block_rate = h264.rate();
    } else if (const H263Parameters h263 = H263Parameters::parse(format.parameters);
               const auto* best = h263.best(stream.bandwidth)) {
        params.frame_width = best->width;
        params.frame_height = best->height;
        // The interval counts thirtieths of a second between pictures and must not be 0. An
        // interval of 2 gives 15 pictures a second, which also caps a stream of 25; one of 40
        // would give 0 and is raised to 1.
        params.frame_rate = std::min(stream.frame_rate, std::max(30 / best->interval, 1U));
        params.has_custom_sizes = h263.has_custom();
    }
    // The record has a fixed number of places; formats beyond them are dropped, the last ones
    // first.
    const size_t count = std::min(stream.may_arrive.size(), params.decode_payload_type.size());
    for (size_t i = 0; i < count; ++i)
        params.decode_payload_type[i] = decoder_of(stream.may_arrive[i], stream.bandwidth);
    params.payload_type_number = static_cast<uint16_t>(count);
    const std::vector<uint32_t>& sources = sending ? stream.own_sources : stream.sources;
    // Cut to the record's array before copying, as either side may have more sources than fit.
    params.source_count = static_cast<uint32_t>(std::min(sources.size(), params.sources.size()));
    std::copy_n(sources.begin(), params.source_count, params.sources.begin());
    return params;
}

// To be called only for a stream that was agreed: the place of any other may be -1, which would
// become a huge index in the casts below. report_channel sees to that.
media::ChannelRecord channel(const MediaState& state, size_t index, bool sending) {
    const Agreement& agreed = state.agreed;
    const Stream& stream = agreed.streams[index];
    media::ChannelRecord record;
    record.media_type = stream.kind;
    record.direction = sending ? media::send : media::receive;
    record.srtp_encrypted = stream.key.has_value();
    record.bandwidth = stream.bandwidth;
    // Without a floor nobody announces who presents, so slides that arrive have to speak for
    // themselves.
    record.is_unannounced = stream.kind == media::presentation && !sending && !agreed.floor;
    const auto remote = media_address(stream.address, stream.port, stream.rtcp_port);
    // A stream's place is the index of its line in both descriptions, so the same number finds our
    // line here and the far end's below.
    const MediaLine& own = agreed.own.media[static_cast<size_t>(agreed.places[index])];
    const auto local = media_address(own.address, own.port, own.rtcp_port);
    if (stream.kind == media::audio) {
        record.audio_parameters = audio_params(stream, sending);
        record.audio_parameters.remote_address = remote;
        record.audio_parameters.local_address = local;
    } else {
        // What the far end's line itself says, while record.bandwidth holds the limit that was
        // worked out from it and our own.
        record.as_bandwidth = agreed.peer->media[static_cast<size_t>(agreed.places[index])].bandwidth;
        record.video_parameters = video_params(stream, sending);
        record.video_parameters.remote_address = remote;
        record.video_parameters.local_address = local;
    }
    return record;
}

// The suite must be a known one and the key must decode to at least key_length bytes; both have to
// be settled when the keys are agreed, as nothing here checks them.
media::CryptoRecord crypto_record(const CryptoLine& line) {
    media::CryptoRecord record;
    const CryptoSuite* suite = find_suite(line.suite);
    const std::string key = unbase64(line.key);
    record.crypto_type = media::srtp;
    record.suite = suite->number;
    record.key_length = static_cast<uint32_t>(suite->key_length);
    std::copy_n(key.begin(), suite->key_length, record.key.begin());
    // The identifier is written as value:length. Without a colon, or with a length of 0 or more
    // than fits, the record stays without one.
    if (const size_t colon = line.mki.find(':'); colon != std::string::npos) {
        const uint32_t value = number(line.mki.substr(0, colon)), length = number(line.mki.substr(colon + 1));
        if (length >= 1 && length <= record.mki.size()) {
            record.mki_length = length;
            // Written from the last byte backwards, most significant first: "258:2" becomes 1, 2
            // and "1:4" becomes 0, 0, 0, 1. The value has 32 bits, so a longer identifier has just
            // its last four bytes filled from it.
            for (uint32_t i = 0; i < std::min(length, 4u); ++i)
                record.mki[length - 1 - i] = static_cast<uint8_t>(value >> (8 * i));
        }
    }
    return record;
}

// Slides flow only while their side has the right to present. Where nobody passes it, they may come at any time.
bool has_right(const MediaState& state, bool sending) {
    // slides_sent is a bandwidth as well as a permission: 0 means no right to present, anything
    // else also caps the channel in report_channel.
    if (sending) return state.slides_sent != 0;
    return !state.agreed.floor || state.slides_arrive;
}

void report_channel(MediaState& state, size_t index, bool sending) {
    const uint32_t call = state.call;
    const Stream stream = state.agreed.streams[index];  // call control may ask for changes
    const media::MediaType type = stream.kind;
    const media::Direction direction = sending ? media::send : media::receive;
    state.open[index].kind = stream.kind;
    // Refers to the entry in state.open. It is switched before call control hears of an opening or
    // closing, so a close_channels from within that call finds the new state and reports nothing
    // twice.
    bool& open = state.open[index].is_open[direction];
    const bool flows = stream.agreed && (sending ? sends(stream.direction) : receives(stream.direction)) &&
                       (stream.kind != media::presentation || has_right(state, sending));
    if (!flows) {
        if (std::exchange(open, false)) call_control.channel_closed(call, type, direction, false);
        return;
    }
    media::ChannelRecord record = channel(state, index, sending);
    // Not 0 here, as has_right would have stopped the slides before.
    if (stream.kind == media::presentation && sending) record.bandwidth = std::min(record.bandwidth, state.slides_sent);
    // Each side encrypts with its own key, so own_key must be there whenever the far end's is. The
    // keys go first, so that they are known when the channel opens, and they are repeated with
    // each change.
    if (stream.key) {
        const media::CryptoRecord key = crypto_record(sending ? *stream.own_key : *stream.key);
        call_control.keys_changed(call, type, direction, 0, &key);
    }
    if (std::exchange(open, true))
        call_control.channel_changed(call, &record);
    else
        call_control.channel_opened(call, &record);
}

template <typename Condition>
void report_streams(MediaState& state, Condition condition) {
    // Grows but never shrinks: an entry beyond the streams of a later agreement would otherwise be
    // lost, and close_channels couldn't close it.
    state.open.resize(std::max(state.open.size(), state.agreed.streams.size()));
    for (size_t i = 0; i < state.agreed.streams.size(); ++i)
        for (const bool sending : {false, true})
            // Call control may end the call while it hears of a channel.
            if (!state.is_over && condition(state.agreed.streams[i])) report_channel(state, i, sending);
}

}  // namespace

// Both sides have to name it: the sender must add the spare data and the receiver must make use of
// it.
bool makes_up_for_loss(const Stream& sound) {
    return std::ranges::all_of(std::array{&sound.ours, &sound.theirs}, [](const Format* format) {
        return format->parameters.find("useinbandfec=1") != std::string::npos;
    });
}

// May be called again after each agreement: a channel that is open already is reported as changed,
// not opened a second time.
void report_channels(MediaState& state) {
    report_streams(state, [](const Stream&) { return true; });
}

bool report_presentation(MediaState& state) {
    report_streams(state, [](const Stream& stream) { return stream.kind == media::presentation; });
    // Judged by what is open now, not by slides_sent: with the right to present, the stream may
    // still not be agreed or may not allow sending.
    return std::ranges::any_of(state.open, [](const OpenChannels& stream) {
        return stream.kind == media::presentation && stream.is_open[media::send];
    });
}

// A second call finds each flag cleared and reports nothing.
void close_channels(MediaState& state) {
    for (OpenChannels& stream : state.open)
        for (const media::Direction direction : {media::receive, media::send})
            if (std::exchange(stream.is_open[direction], false))
                call_control.channel_closed(state.call, stream.kind, direction, false);
}

}  // namespace zan::sip
