// What a call may send and how.

#include <algorithm>

#include "config/config_readers.h"
#include "config/read.h"

namespace zan {

namespace {

const MediaSettings& media_or_start_values(uint32_t account) {
    static const MediaSettings start_values;
    const MediaSettings* media = CallConfigGetMediaCfg(account);
    return media ? *media : start_values;
}

}  // namespace

const MediaSettings* CallConfigGetMediaCfg(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->media : nullptr;
}

const BfcpSettings* CallConfigGetBfcpCfg(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->bfcp : nullptr;
}

uint32_t CallConfigGetSrtpMode(uint32_t account, uint32_t* mode) {
    const MediaSettings* media = CallConfigGetMediaCfg(account);
    if (!media || !mode) return 1;
    *mode = media->srtp_mode;
    return 0;
}

uint32_t CallConfigIsSupportVideo() { return 1; }

uint32_t CallConfigGetSipDscp(uint32_t account) {
    const MediaSettings* media = CallConfigGetMediaCfg(account);
    return media && media->dscp_enabled ? media->dscp_sip : 0;
}

uint32_t CallConfigGetAdaptFrameRate(uint32_t account) {
    return media_setting<&MediaSettings::adapt_frame_rate>(account);
}

uint32_t CallConfigGetArsCtrlFrameSize(uint32_t account) {
    const MediaSettings* media = CallConfigGetMediaCfg(account);
    if (!media) return 0;
    const CALL_S_CFG_ARS& ars = media->video.ars;
    return ars.bArs || CallConfigIsMutiUsed() ? ars.bArsCtrlFrameSize : 0;
}

uint32_t CallConfigGetVideoMinFrameRate(uint32_t account) {
    return media_or_start_values(account).video.frame_rate.min_frame_rate;
}

uint32_t CallConfigGetVideoMinDataRate(uint32_t account) {
    return media_or_start_values(account).video.data_rate.min_data_rate;
}

uint32_t CallConfigGetVideoMaxDataRate(uint32_t account) {
    return media_or_start_values(account).video.data_rate.max_data_rate;
}

uint32_t CallConfigGetAuxMinDataRate(uint32_t account) {
    return media_or_start_values(account).data.data_rate.min_data_rate;
}

uint32_t CallConfigGetAuxMaxDataRate(uint32_t account) {
    return media_or_start_values(account).data.data_rate.max_data_rate;
}

uint32_t CallConfigGetVideoResolutionRangeShift(uint32_t account) {
    return media_setting<&MediaSettings::resolution_range_shift>(account);
}

uint32_t CallConfigGetCfgOfMainVideo20FramePolicy(uint32_t account) {
    return media_setting<&MediaSettings::policy_of_20_frames>(account);
}

uint32_t CallConfigGetVideoClarityFluencyEnable(uint32_t account) {
    return media_or_start_values(account).video.clarity_fluency;
}

uint32_t CallConfigGetVideoH263ClarityFluencyEnable(uint32_t account) {
    return media_or_start_values(account).video.h263_clarity_fluency;
}

uint32_t CallConfigGetAuxClarityFluencyEnable(uint32_t account) {
    return media_or_start_values(account).data.clarity_fluency;
}

uint32_t CallConfigGetAuxH263ClarityFluencyEnable(uint32_t account) {
    return media_or_start_values(account).data.h263_clarity_fluency;
}

uint32_t CallConfigGetAuxFormatUpgrade(uint32_t account) {
    return media_setting<&MediaSettings::data_format_upgrade>(account);
}

uint32_t CallConfigGetVyreAuxPriority(uint32_t account) {
    return media_setting<&MediaSettings::vyre_priority>(account);
}

uint32_t CallConfigGetAuxCif(uint32_t account) { return media_setting<&MediaSettings::aux_cif>(account); }
uint32_t CallConfigGetVideoPreviewType(uint32_t account) {
    return media_setting<&MediaSettings::preview_type>(account);
}

uint32_t CallConfigGetVideoLowBandwidthAbility(uint32_t account) {
    return media_setting<&MediaSettings::low_bandwidth_ability>(account);
}

uint32_t CallConfigIsVideoCtLevelTableSet(uint32_t account) {
    return media_setting<&MediaSettings::ct_level_table_set>(account);
}

uint32_t CallConfigGetMultiSliceMode(uint32_t account) {
    return media_setting<&MediaSettings::multislice_mode>(account, 4);
}

void CallConfigGetMediaBwCalcPolicy(uint32_t account, CALL_S_CFG_BANDWIDTH_POLICY* policy) {
    const MediaSettings* media = CallConfigGetMediaCfg(account);
    *policy = media ? media->bandwidth_policy : CALL_S_CFG_BANDWIDTH_POLICY{0, 1, 0, 0};
}

uint32_t CallConfigGetVideoTactics(uint32_t account, uint32_t data) {
    const MediaSettings* media = CallConfigGetMediaCfg(account);
    return media ? (data ? media->data : media->video).tactic : 0;
}

uint32_t CallConfigSetVideoTactic(uint32_t account, uint32_t tactic, uint32_t data) {
    if (UserSettings* settings = user_settings(account))
        (data ? settings->media.data : settings->media.video).tactic = tactic;
    return 0;
}

uint32_t CallConfigGetBfcpEnable(uint32_t account) {
    const BfcpSettings* bfcp = CallConfigGetBfcpCfg(account);
    return bfcp ? bfcp->enabled : 0;
}

void CallConfigGetBfcpTlsCfg(uint32_t account, uint32_t* transport, uint32_t* tls_mode) {
    const BfcpSettings* bfcp = CallConfigGetBfcpCfg(account);
    if (!bfcp) return;
    if (transport) *transport = bfcp->parameters.trans_type;
    if (tls_mode) *tls_mode = bfcp->tls.bfcp_tls_ctrl_mode;
}

uint32_t CallConfigGetMosThreshold(uint32_t account) {
    return media_setting<&MediaSettings::mos_threshold>(account, 3600);
}

uint32_t CallConfigGetMosNtfType(uint32_t account) {
    return media_setting<&MediaSettings::mos_notify_type>(account, 1);
}

void CallConfigGetMosReportCfg(uint32_t account, uint32_t* enable, uint32_t* milliseconds) {
    const MediaSettings* media = CallConfigGetMediaCfg(account);
    if (enable) *enable = media ? media->mos_send_info : 0;
    if (milliseconds) *milliseconds = media ? std::min(media->mos_time, 10U) * 1000 : 0;
}

}  // namespace zan
