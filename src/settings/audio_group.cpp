// Which sound codecs an account offers, and how its sound is treated.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/h323_operations.h"
#include "calls/media/offered_sound.h"
#include "common/sound_rates.h"
#include "platform/media/media_api.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Media = MediaSettings;

// Stores an account's sound settings in its MediaSettings and passes those that matter at once to
// the engine or the signalling stack. The table of rows joins ids to fields and to the functions
// that apply them; codec lists, band limits and the settings with one word for each codec have
// setters of their own. Functions such as process_sound ignore the value handed to them and read
// the account's settings again, so a row must store before it applies.
Result choose(uint32_t account, const char* text, BandwidthLevel level) {
    Media* media = region<Media>(account);
    if (media && choose_sound_codecs(media->codecs, text, level)) return 0;
    LOG_ERROR("Not find correct codec, invalid param !");
    return 1;
}

// The value is the text itself, not a structure to be copied out first.
Result set_codecs(uint32_t account, const void* value) {
    return choose(account, static_cast<const char*>(value), bandwidth_normal);
}

Result set_band_limit(uint32_t account, const void* value) {
    CALL_S_AUDIO_BAND_LIMIT limit;
    put(limit, value);
    // A wrong text for one bandwidth doesn't spoil the other.
    if (choose(account, limit.lower_codec, bandwidth_lower) == 0) region<Media>(account)->lower_bandwidth = limit.lower;
    // Each limit is stored only once its codec text was accepted, so number and codecs stay in
    // step. A result of 0 also proves that the account has settings, which is why the next line
    // needs no test for null.
    const uint32_t result = choose(account, limit.lowest_codec, bandwidth_lowest);
    if (result == 0) region<Media>(account)->lowest_bandwidth = limit.lowest;
    return result;
}

// The engine takes the three switches in one call, so the two that didn't change go along with the
// one that did.
Result process_sound(uint32_t, uint32_t account) {
    const Media& media = *region<Media>(account);
    return engine::set_anr_aec_agc(media.anr, media.aec, media.agc);
}

// The rate comes from the account's media settings as a whole, not from the value just set; that
// is why the rows for the clock rate and for the OPUS sample can share this function.
Result set_width(uint32_t, uint32_t account) { return engine::set_sound_rate(sound_rate(*region<Media>(account))); }

// An unusual rate gets a warning but isn't refused, and 0 passes without one. The result is that
// of set_width.
Result set_clock_rate(uint32_t rate, uint32_t account) {
    if (rate && !is_sound_rate(rate)) LOG_WARNING("nothing uses %u samples a second, but 16000, 24000 and 48000", rate);
    return set_width(rate, account);
}

template <uint32_t codec>
constexpr SettingRow payload_type(uint32_t id) {
    // The codec's number is a template argument, so each row is bound to one codec's entry when
    // compiled. Nothing is applied at once.
    return row<CodecField<codec, &CodecSetting::payload_type>, nothing_at_once>(id);
}

// Modes other than events and h323_tones end up as either, so the stack gets 3 for them.
void use_digit_mode(DigitMode mode) {
    constexpr uint32_t tones = 0, events = 1, either = 3;  // as the H.323 stack counts
    signalling::set_dtmf_mode(mode == DigitMode::events ? events : mode == DigitMode::h323_tones ? tones : either, 0);
}

Result take_dtmf_from_signalling(bool on) {
    signalling::set_dtmf_mode(on ? 4 : 0, 0);
    return 0;
}

Result use_audio_ports(const CALL_S_CFG_PORT_RANGE* range) {
    // Only the low 16 bits of the lower port go to the engine: 0x14E20 would arrive as 0x4E20,
    // port 20000.
    return engine::set_audio_ports(range->min_port & 0xFFFF, range->max_port);
}

// Codecs that aren't for sound and those with a fixed choice are passed over: their words are
// ignored on writing and stay 0 on reading.
bool may_be_chosen(const Codec& codec) { return codec.kind == CodecKind::sound && codec.choice != Choice::fixed; }

// Clients read and write one word for each codec.
template <typename Field>
Result write_words(uint32_t account, const void* value, Field field) {
    Media* media = region<Media>(account);
    if (!media) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CFG_AUDIO_CODECS words;
    put(words, value);
    // A codec's word stands at the codec's number, not at its place in the table. The function
    // given as field decides what the word means, so priorities and switches share this loop.
    for (const Codec& codec : codecs)
        if (may_be_chosen(codec)) field(codec, media->codecs[codec], words.values[codec.number]);
    return 0;
}

template <typename Field>
Result read_words(uint32_t account, Buffer out, Field field) {
    const Media* media = region<Media>(account);
    if (!media) return CALL_E_ERR_PARAM_ERROR;
    // Zeroed first, as the loop fills only the words of codecs that may be chosen and the whole
    // structure goes out.
    CALL_S_CFG_AUDIO_CODECS words{};
    for (const Codec& codec : codecs)
        if (may_be_chosen(codec)) words.values[codec.number] = field(media->codecs[codec]);
    return take(words, out);
}

// Changes the order for the normal bandwidth only; the orders that set_band_limit makes for the
// two lower ones stay.
Result set_priorities(uint32_t account, const void* value) {
    return write_words(account, value, [](const Codec&, CodecSetting& setting, uint32_t order) {
        setting.order[bandwidth_normal] = order;
    });
}

Result get_priorities(uint32_t account, Buffer out) {
    return read_words(account, out, [](const CodecSetting& setting) { return setting.order[bandwidth_normal]; });
}

Result enable_codecs(uint32_t account, const void* value) {
    // The bool parameter turns a word other than 0 into true, so 2 switches a codec on just as 1
    // does.
    return write_words(account, value, [](const Codec& codec, CodecSetting& setting, bool on) {
        // Compares addresses, so codec_named has to return the entry of the table itself, not a
        // copy. Where AACLD isn't supported its switch keeps its old value, and the call still
        // succeeds.
        if (&codec != &codec_named("AACLD") || setting.supported) setting.enabled = on;
    });
}

Result enabled_codecs(uint32_t account, Buffer out) {
    return read_words(account, out, [](const CodecSetting& setting) { return setting.enabled; });
}

Result set_jitter_buffer(const CALL_S_CFG_JITTER_BUFFER* buffer) {
    // A refusal by the media side is logged but not reported to the client.
    logged(media::set_jitter_buffer(buffer->minimum, buffer->maximum, buffer->interval));
    return 0;
}

// One codec may have several rows, since a row names a field as well as a codec: ILBC has one for
// its mode and one for its payload type.
constexpr SettingRow rows[] = {
    write_only({CALL_D_CFG_AUDIO_CODEC, set_codecs, nullptr}),
    setting<&Media::anr, process_sound>(CALL_D_CFG_AUDIO_ANR),
    setting<&Media::aec, process_sound>(CALL_D_CFG_AUDIO_AEC),
    setting<&Media::agc, process_sound>(CALL_D_CFG_AUDIO_AGC),
    setting<&Media::digit_mode, use_digit_mode>(CALL_D_CFG_AUDIO_DTMF_MODE),
    payload_type<codec_named("DTMF").number>(CALL_D_CFG_AUDIO_DTMF_PT),
    row<CodecField<codec_named("ILBC").number, &CodecSetting::mode>, nothing_at_once>(CALL_D_CFG_AUDIO_ILBCMODE),
    setting<&Media::packet_time>(CALL_D_CFG_AUDIO_PACKETTIME),
    only_kept(setting<&Media::net_ate_level>(CALL_D_CFG_AUDIO_NETATELEVEL)),
    setting<&Media::vad>(CALL_D_CFG_AUDIO_VADFLAG),
    setting<&Media::clock_rate, set_clock_rate>(CALL_D_CFG_AUDIO_CLOCKRATE),
    only_kept(setting<&Media::channels>(CALL_D_CFG_AUDIO_CHANNELS)),
    only_kept(setting<&Media::bits>(CALL_D_CFG_AUDIO_BITS)),
    checked<Field<&Media::audio_ports>, use_audio_ports, are_ports_for_media>(CALL_D_CFG_AUDIO_PORT_RANGE),
    setting<&Media::play_file>(CALL_D_CFG_AUDIO_PLAYFILE_ADDITIONINFO),
    setting<&Media::redundancy>(CALL_D_CFG_AUDIO_RFC2198),
    write_only({CALL_D_CFG_AUDIO_BAND_LIMIT, set_band_limit, nullptr}),
    setting<&Media::sync_delay>(CALL_D_CFG_AUDIO_SYNDELAY_ENABLE),
    setting<&Media::sync_delay_time>(CALL_D_CFG_AUDIO_SYNDELAY_TIME),
    payload_type<codec_named("ILBC").number>(CALL_D_CFG_AUDIO_ILBC_PT),
    payload_type<codec_named("AACLD").number>(CALL_D_CFG_AUDIO_AACLD_PT),
    payload_type<codec_named("G7221").number>(CALL_D_CFG_AUDIO_G7221_PT),
    payload_type<codec_named("G7222").number>(CALL_D_CFG_AUDIO_G7222_PT),
    row<CodecField<codec_named("OPUS").number, &CodecSetting::mode>, set_width>(CALL_D_CFG_AUDIO_OPUS_SAMPLE),
    payload_type<codec_named("OPUS").number>(CALL_D_CFG_AUDIO_OPUS_PT),
    {CALL_D_CFG_AUDIO_PRIORITY, set_priorities, get_priorities},
    {CALL_D_CFG_AUDIO_ENABLE, enable_codecs, enabled_codecs},
    setting<&Media::audio_cbr>(CALL_D_CFG_AUDIO_CBR),
    setting<&Media::no_dtmf_events_with_h235>(CALL_D_CFG_AUDIO_DISABLE2833_ON_USEH235),
    setting<&Media::voice_value, trying<engine::set_voice_value>>(CALL_D_CFG_AUDIO_VOICEVALUE),
    setting<&Media::signal_value, trying<engine::set_tone_parameters>>(CALL_D_CFG_AUDIO_SIGNALVALUE),
    setting<&Media::audio_fec>(CALL_D_CFG_AUDIO_FEC),
    setting<&Media::audio_fec2>(CALL_D_CFG_AUDIO_FEC2),
    setting<&Media::dtmf_signal_input, take_dtmf_from_signalling>(CALL_D_CFG_AUDIO_DTMF_SIGNAL_INPUT),
    unreadable(without_effect(CALL_D_CFG_AUDIO_NETATE)),
    applied_only<CALL_S_CFG_JITTER_BUFFER, set_jitter_buffer>(CALL_D_CFG_AUDIO_JITTER_BUF),
    unreadable(without_effect(CALL_D_CFG_AUDIO_OPENSLES_MODE)),
    unreadable(without_effect(CALL_D_CFG_AUDIO_NETATE_REDPT_SWITCH)),
};

}  // namespace

// 15 is the first byte of this group's ids, so they begin with 0x0F.
constinit const SettingGroup audio_group = group_of_rows<15, rows, CALL_E_ERR_CONFIG_ERROR>();

}  // namespace zan
