// How sound is coded, sent and improved.

#include "json/cmd/config_sections.h"

namespace zan {

namespace {

constexpr Member play_file[] = {
    MEMBER("file_format", CALL_S_CFG_PLAY_FILE, file_format),
};

// "switch" can't be a field name in C++, so it fills enable. The prefix "red_" is likewise in the
// keys alone.
constexpr Member redundancy[] = {
    MEMBER("switch", CALL_S_CFG_REDUNDANCY, enable),
    MEMBER("red_pt", CALL_S_CFG_REDUNDANCY, pt),
    MEMBER("red_level", CALL_S_CFG_REDUNDANCY, level),
};

// Two pairs of a bandwidth and its codec. Nothing here compares them, so a "lowest_bandwidth"
// above "lower_bandwidth" is not refused by this table.
constexpr Member band_limit[] = {
    MEMBER("lowest_bandwidth", CALL_S_AUDIO_BAND_LIMIT, lowest),
    MEMBER("lowest_audio_codec", CALL_S_AUDIO_BAND_LIMIT, lowest_codec),
    MEMBER("lower_bandwidth", CALL_S_AUDIO_BAND_LIMIT, lower),
    MEMBER("lower_audio_codec", CALL_S_AUDIO_BAND_LIMIT, lower_codec),
};

// The fields are one array without names, so this table alone ties a key to its place. A wrong
// index would still compile and put a value in another's word. The places don't alternate between
// maximum and minimum: iMaxIPBitrate, at 2, has no partner. The values are read as signed.
constexpr Member network_adaptation[] = {
    SIGNED_MEMBER("iMaxCodecBitrate", CALL_S_CFG_NETATE, words[0]),
    SIGNED_MEMBER("iMinCodecBitrate", CALL_S_CFG_NETATE, words[1]),
    SIGNED_MEMBER("iMaxIPBitrate", CALL_S_CFG_NETATE, words[2]),
    SIGNED_MEMBER("iMaxFramerate", CALL_S_CFG_NETATE, words[3]),
    SIGNED_MEMBER("iMinFramerate", CALL_S_CFG_NETATE, words[4]),
    SIGNED_MEMBER("iRedDepth", CALL_S_CFG_NETATE, words[5]),
    SIGNED_MEMBER("iMaxRedDepth", CALL_S_CFG_NETATE, words[6]),
    SIGNED_MEMBER("iLongSolvePercent", CALL_S_CFG_NETATE, words[7]),
    SIGNED_MEMBER("iEnableThreshold", CALL_S_CFG_NETATE, words[8]),
};

// The order of minimum and maximum is not checked here; each is simply stored in its own field.
constexpr Member jitter_buffer[] = {
    MEMBER("uiMinJitterBuf", CALL_S_CFG_JITTER_BUFFER, minimum),
    MEMBER("uiMaxJitterBuf", CALL_S_CFG_JITTER_BUFFER, maximum),
    MEMBER("uiPeakJitterInter", CALL_S_CFG_JITTER_BUFFER, interval),
};

// A row ties the client's key to the number of the setting and to the way its value is read: a
// text, a number or a record. A record row names a struct and a table, and the two must belong
// together because the table holds offsets into that struct. "audio_close_wait" has its number
// written out, so a search for the CALL_D_CFG names won't find it.
constexpr SectionRow audio_rows[] = {
    {"audio_codec", CALL_D_CFG_AUDIO_CODEC, text},
    {"audio_anr", CALL_D_CFG_AUDIO_ANR, number},
    {"audio_aec", CALL_D_CFG_AUDIO_AEC, number},
    {"audio_agc", CALL_D_CFG_AUDIO_AGC, number},
    {"dtmf_mode", CALL_D_CFG_AUDIO_DTMF_MODE, number},
    {"dtmf_pt", CALL_D_CFG_AUDIO_DTMF_PT, number},
    {"ilbcmode", CALL_D_CFG_AUDIO_ILBCMODE, number},
    {"packet_time", CALL_D_CFG_AUDIO_PACKETTIME, number},
    {"net_ate_level", CALL_D_CFG_AUDIO_NETATELEVEL, number},
    {"vad_flag", CALL_D_CFG_AUDIO_VADFLAG, number},
    {"clock_rate", CALL_D_CFG_AUDIO_CLOCKRATE, number},
    {"channels", CALL_D_CFG_AUDIO_CHANNELS, number},
    {"audio_bits", CALL_D_CFG_AUDIO_BITS, number},
    {"audio_port_range", CALL_D_CFG_AUDIO_PORT_RANGE, record<CALL_S_CFG_PORT_RANGE, port_range>},
    {"audio_playfile_additioninfo", CALL_D_CFG_AUDIO_PLAYFILE_ADDITIONINFO, record<CALL_S_CFG_PLAY_FILE, play_file>},
    {"netloss_rate", CALL_D_CFG_AUDIO_NETLOSSRATE, number},
    {"audio_rfc2198", CALL_D_CFG_AUDIO_RFC2198, record<CALL_S_CFG_REDUNDANCY, redundancy>},
    {"audio_band_limit", CALL_D_CFG_AUDIO_BAND_LIMIT, record<CALL_S_AUDIO_BAND_LIMIT, band_limit>},
    {"syndelay_enable", CALL_D_CFG_AUDIO_SYNDELAY_ENABLE, number},
    {"syndelay_time", CALL_D_CFG_AUDIO_SYNDELAY_TIME, number},
    {"audio_ilbc_pt", CALL_D_CFG_AUDIO_ILBC_PT, number},
    {"audio_aacld_pt", CALL_D_CFG_AUDIO_AACLD_PT, number},
    {"audio_g7221_pt", CALL_D_CFG_AUDIO_G7221_PT, number},
    {"audio_g7222_pt", CALL_D_CFG_AUDIO_G7222_PT, number},
    {"audio_opus_sample", CALL_D_CFG_AUDIO_OPUS_SAMPLE, number},
    {"audio_opus_pt", CALL_D_CFG_AUDIO_OPUS_PT, number},
    {"audio_cbr", CALL_D_CFG_AUDIO_CBR, number},
    {"audio_disable2833", CALL_D_CFG_AUDIO_DISABLE2833_ON_USEH235, number},
    {"audio_close_wait", 0x0F011F00, number},
    {"max_localconf_call_num", CALL_D_CFG_MAX_LOCALCONF_CALL_NUM, number},
    {"audio_netate_param", CALL_D_CFG_AUDIO_NETATE, record<CALL_S_CFG_NETATE, network_adaptation>},
    {"audio_jitter_buf", CALL_D_CFG_AUDIO_JITTER_BUF, record<CALL_S_CFG_JITTER_BUFFER, jitter_buffer>},
};

}  // namespace

// Gives other files the table without its size, so a row can be added above with no other change
// here.
constinit const std::span<const SectionRow> audio_settings = audio_rows;

}  // namespace zan
