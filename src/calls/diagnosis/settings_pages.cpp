/*
 * Writes the settings in force onto a text page, for the debug command that asks for them.
 * print_settings reads the settings of user 0 and picks the sections by page number; each section
 * appends to the same page, so the order of the calls is the order of the text. Nothing here
 * changes a setting.
 */
#include "calls/diagnosis/settings_pages.h"

#include "adapters/protocol/local_network.h"
#include "config/config_readers.h"
#include "config/store.h"

namespace zan {

using namespace config;

namespace {

// The values are matched to the labels by position alone, so a new label needs its value at the
// same place in the list. The media settings are here for two values only, the switch and the
// interval behind bNoStreamHangup and NoStremTimeOut.
void print_calls(TextPage& page, const CallSettings& call, const MediaSettings& media) {
    page.print(
        "================CallConfig================\r\n"
        "IPCallEnable  = %u,  bPreCompare       = %u,  bPreOpenChan    = %u, enPreferProtocol = %u\r\n"
        "bKedaAuxTokenMode = %u,  bPolycomAuxMode = %u, bDoubleTokenInd  = %u\r\n"
        "MaxVideoCall  = %u,  MaxAudioCall      = %u,  MaxEncryptCall  = %u\r\n"
        "bNoStreamHangup=%u,  NoStremTimeOut    = %u,  ReferAutoBye    = %u\r\n"
        "SiteName      = %s,  NtfRemoteCallCtrl = %u,  NtfUse180       = %u, bDisasterRecovery = %u",
        call.ip_calls, call.pre_compare, call.pre_open_channels, call.preferred_protocol, call.h323_keda_mode,
        call.h323_polycom_aux_mode, call.h323_double_token, call.max_calls.video, call.max_calls.audio,
        call.max_calls.encrypted, media.no_stream_detection, media.no_stream_interval, call.refer_auto_bye,
        call.h323_site_name, call.notify_remote_control, call.notify_180_instead, call.domain_disaster_recovery);
}

// As in print_calls, position alone ties a value to its label. Labels with Aux show the settings
// of the data stream, those with Video or without a stream name mostly the main video, and
// "signal" in the Dscp row shows dscp_sip.
void print_media(TextPage& page, const MediaSettings& media) {
    const VideoStreamSettings &video = media.video, &data = media.data;
    page.print(
        "\r\n===============MediaConfig================\r\n"
        "AudioPortRange : %u ~ %u\r\n"
        "VideoPortRange : %u ~ %u\r\n"
        "AuxPortRange   : %u ~ %u\r\n"
        "Dscp           : enable     = %u, audio    = %u,  video = %u, data=%u, signal=%u\r\n"
        "SRTP           : SRTPPolicy = %u, EnableMki= %u,  suite = %s Securesrtp = %u\r\n"
        "SECVersion     : SEC10      = %u, SEC20    = %u,  SEC30 = %u\r\n"
        "AuxSecVersion  : SEC10      = %u, SEC20    = %u,  SEC30 = %u\r\n"
        "bUseMainVideo20FramePolicy  = %u, bVideoClarityFluencyPolicy = %u, bAuxClarityFluencyPolicy = %u, "
        "bSporadicAntiPkt = %u\r\n"
        "bVideoH263ClarityFluencyPolicy = %u, bAuxH263ClarityFluencyPolicy = %u",
        media.audio_ports.min_port, media.audio_ports.max_port, video.port_range.min_port, video.port_range.max_port,
        data.port_range.min_port, data.port_range.max_port, media.dscp_enabled, media.dscp_audio, media.dscp_video,
        media.dscp_data, media.dscp_sip, media.srtp_mode, media.srtp_mki, media.crypto_suites,
        media.srtp_only_with_sips, video.sec_version.sec10, video.sec_version.sec20, video.sec_version.sec30,
        data.sec_version.sec10, data.sec_version.sec20, data.sec_version.sec30, media.policy_of_20_frames,
        video.clarity_fluency, data.clarity_fluency, media.sporadic_antipacket, video.h263_clarity_fluency,
        data.h263_clarity_fluency);
}

void print_address(TextPage& page) {
    // The first number of the address sits in the lowest byte: 0x0100007F is printed as 127.0.0.1.
    const uint32_t ipv4 = own_ipv4();
    const Ipv6Address ipv6 = own_ipv6();
    page.print("\r\n================LocalAddr================\r\nIPV4 = %u.%u.%u.%u\r\nIPV6 = ", ipv4 & 0xFF,
               ipv4 >> 8 & 0xFF, ipv4 >> 16 & 0xFF, ipv4 >> 24);
    // Two bytes make one group, with a colon before each group but the first: 0x20, 0x01, 0x0d,
    // 0xb8 become 2001:0db8. Leading zeros stay and runs of zeros are not shortened, so the text
    // can differ from the usual short form of the same address.
    for (size_t i = 0; i < ipv6.size(); i += 2) page.print("%s%02x%02x", i ? ":" : "", ipv6[i], ipv6[i + 1]);
}

void print_accounts(TextPage& page, const SipAccountSettings& sip, const H323AccountSettings& h323) {
    const SipSettings& line = sip.sip;
    // A transport mode that was never set prints as 0 and can't be told from one that is set to 0.
    page.print(
        "==================SIP==================\r\n"
        "LocalPort = %u, TLSLocalPort = %u, TLSVersion = %u, TLSSrvVersion  = %u\r\n"
        "100Rel    = %u, RegExpire    = %u, TransMode  = %u, RejectCallType = %u\r\n"
        "PAIFirst  = %u, SubExpire    = %u, UseSsnTmr  = %u, SsnTimerTime   = %u",
        line.port, line.tls_port, line.tls_version, line.tls_server_version, line.support_100rel, line.register_timeout,
        line.transport_mode.value_or(0), line.reject_type, line.pai_priority, line.subscribe_timeout,
        line.session_timer, line.session_time);
    // Of the login data only the number is printed, here and for H.323 below; keep it so when
    // adding fields, since the text leaves for the client.
    page.print(
        "\r\n===============SIPAccount===============\r\n"
        "Account[%s]:\r\n\tServer = %s:%u\r\n\tProxy  = %s:%u",
        sip.account.auth.number, sip.registrar.address, sip.registrar.port, sip.proxy.address, sip.proxy.port);
    page.print(
        "\r\n===============H323Account===============\r\n"
        "Account[%s]:\r\n\tGK     = %s:%u\r\n\tH323ID = %s",
        h323.account.auth.number, h323.gatekeeper.address, h323.gatekeeper.port, h323.id);
}

}  // namespace

// Without settings for user 0 both pages stay empty, even page 1, which prints none of them. A
// number above 1 also leaves the page empty. Neither case is reported, so the caller sends an
// empty text as a success.
void print_settings(uint32_t number, TextPage& page) {
    const UserSettings* settings = user_settings(0);
    if (!settings) return;
    if (number == 0) {
        print_calls(page, settings->call, settings->media);
        print_media(page, settings->media);
        print_address(page);
    } else if (number == 1) {
        print_accounts(page, *sip_account(0), *h323_account(0));
    }
}

}  // namespace zan
