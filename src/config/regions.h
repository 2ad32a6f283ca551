// Every setting's place and start value. An account of its own kind of user has a copy of UserSettings;
// everything else exists once.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "common/chosen_devices.h"
#include "common/protocol.h"
#include "common/stream_offer.h"
#include "config/codec_settings.h"
#include "config/protected_secret.h"
#include "zan_call/config_records.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {

// ENV and the service-wide SIP switches: what kind of product runs in what kind of network.
struct PhoneEnvironment {
    uint32_t solution = 0;  // the networking environment, 0 to 12
    uint32_t disaster_recovery_mode = 0;
    uint32_t product_type = 3;  // 0 desk phone, 1 PC client
    char user_agent[64] = "Norlay TarnelPCA";
    bool deregistering_closes_tls = false;
    char tls_root_certificate[256] = {};
    bool tls_version_applied = false;
    bool socket_uses_all_zero_address = false;
    bool prevent_attack = true;
    CALL_S_CFG_H323_PRODUCT_INFO h323_product = {};
};

// Where the host stands, for emergency calls.
struct LocationSettings {
    bool enabled = false;
    char chassis_id[32] = {};
    char port_id[64] = {};
    char system_name[256] = {};
};

// What keeps the user from the network. Clients know these numbers.
enum class Firewall : uint32_t {
    none = 0,
    passes_datagrams = 1,
    passes_https = 2,  // port 443 alone
};
// Names both values instead of testing for nonzero: a number without a name, such as 3, can be
// stored in this type and counts as no firewall.
constexpr bool is_in_the_way(Firewall firewall) {
    return firewall == Firewall::passes_datagrams || firewall == Firewall::passes_https;
}

struct CallSettings {
    // The initializers here are the start values. They come back with each start_settings, which
    // makes a new store, and nothing else has to set them.
    bool use_vpp_call_id = true;
    bool mobile_vvm_right = false;
    bool ip_calls = false;
    bool call_waiting = false;
    bool anonymous = false;
    // Texts lie in the record itself, with room for 255 characters and the terminator, so a copied
    // record has its own texts and shares none with the source.
    char preset_message[256] = {};
    char emergency_access_domain[32] = {};
    char emergency_number[256] = {};
    bool pre_compare = true;
    bool pre_open_channels = true;
    bool refuse_own_number = false;
    bool refuse_number_in_call = false;
    uint32_t preferred_protocol = 0;  // 0 SIP, 1 H.323
    CALL_S_CFG_MAX_CALL_NUM max_calls = {24, 24, 24};
    uint32_t max_bandwidth = 7680;  // kbit/s
    char outgoing_code[256] = {};
    char own_number[256] = {};
    char refer_extension_prefix[32] = {};
    bool video_flow_control = true;
    Firewall firewall = Firewall::none;
    uint32_t max_local_conference_calls = 5;
    bool local_forwarding = false;
    bool no_local_conference_mix = false;
    bool brackets_contact = false;
    bool adjusts_bandwidth = false;
    uint32_t rtcp_idr_priority = 0;  // how key frames are asked for: 0 FIR, 1 PLI
    bool held_resumes_receive_only = false;
    uint32_t empty_reinvite_reply_mode = 0;

    bool refer_auto_bye = false;
    bool notify_remote_control = false;
    bool strip_hyphens = false;
    bool ring_queue = false;
    bool domain_disaster_recovery = false;
    char anonymous_number[256] = {};
    char undialog_info_number[256] = {};
    uint32_t media_compare_mode = 0;
    bool notify_180_instead = false;
    uint32_t vcom_tick_time = 10;

    uint32_t h323_rtp_deliver_method = 2;
    bool h323_keda_mode = false;
    char h323_site_name[256] = {};
    bool h323_polycom_aux_mode = false;
    bool h323_double_token = false;

    uint32_t sdp_ct = 0;
    bool vqm_enabled = false;
    uint32_t vqm_interval = 0;
    LocationSettings location = {};
    std::array<CALL_S_CFG_CONTENT_TYPE, 16> content_types = {};
};

// One picture stream: the main video, or the presentation beside it.
struct VideoStreamSettings {
    // MediaSettings replaces some of these start values for each of its two streams by designated
    // initializers. Those must follow the order of declaration, so moving level, data_rate,
    // hd_accelerate, frame_rate or port_range breaks the build there.
    CALL_S_CFG_VIDEO_LEVEL level = {};
    bool arq = false;
    uint32_t arq_latency = 0;
    bool svc_arq = false;
    uint32_t tactic = 0;  // 0 clarity, 1 fluency
    bool error_correcting = false;
    CALL_S_CFG_FRAME_SIZE frame_size = {11, 0, 11};
    CALL_S_CFG_DATA_RATE data_rate = {};
    CALL_S_CFG_HD_ACCELERATE hd_accelerate = {};
    CALL_S_CFG_FRAME_RATE frame_rate = {};
    uint32_t key_frame_interval = 10;
    CALL_S_CFG_ARS ars = {1, 1, 255, 1, 1, 0};
    CALL_S_CFG_PORT_RANGE port_range = {};
    float loss_rate = 20.0F;
    bool clarity_fluency = false;
    bool h263_clarity_fluency = false;
    CALL_S_CFG_SEC_VERSION sec_version = {};
    // Called anew for each record that is made, so both streams begin with the same codecs and
    // change apart from each other.
    CodecSettings codecs = fresh_picture_codecs();
    bool codecs_chosen_by_client = false;  // or else the engine's report decides
};

struct DeviceList {
    // The places are fixed at eight, so whoever fills the list has to stop there and keep the
    // count at 8 or less.
    uint32_t count = 0;
    std::array<CALL_S_DEVICE_INFO, 8> devices = {};
};

// How pressed keys go out. Clients know these numbers, and more that mean tones too.
enum class DigitMode : uint32_t {
    tones = 0,   // in the sound
    events = 1,  // beside it, where the far end knows them
    events_too = 2,
    // The number 3 has no name here but can still be stored, as the underlying type is fixed. By
    // the rule above it means tones, so a switch over this type needs a default.
    h323_tones = 4,
};

struct MediaSettings {
    // At 0 no bandwidth lies below it, so the lower list stays out of use until a value is set.
    uint32_t lower_bandwidth = 0;  // below it the codecs of the lower list are offered, kbit/s
    uint32_t lowest_bandwidth = 0;
    CodecSettings codecs = fresh_sound_codecs();
    DigitMode digit_mode = DigitMode::tones;
    bool dtmf_signal_input = false;

    // SDP
    bool srtp_mki = false;
    // 0 is never, 1 where the other side can, 2 always. keep_encryption raises the shared value to
    // that of the first account when that is higher: shared 0 and first 2 leave 2. This relies on
    // the larger number being the stricter one.
    uint32_t srtp_mode = 0;
    bool merge_srtp_rtp = true;
    uint32_t rtp_priority = 2;
    char crypto_suites[256] = "1,2,3,4";
    CALL_S_CFG_SDP_ORIGIN sdp_origin = {"norlay", "23293", "1"};
    bool sendonly_free = false;
    uint32_t packet_mode = 1;
    bool drop_port_0_lines = false;
    bool srtp_only_with_sips = false;
    bool srtp_key_changes = false;
    bool rtcp_fir = true;
    bool rtcp_pli = false;
    char audio_address[40] = {};
    char video_address[40] = {};

    // MEDIA
    CALL_S_CFG_RECORD_FILE record_file = {0, 100, 0, 0, "PCMU"};
    bool loose_port_negotiation = false;
    bool loose_ip_negotiation = false;
    uint32_t remote_display = 1;
    uint32_t local_display = 1;
    uint32_t data_display = 1;
    uint32_t preview_type = 0;
    bool sporadic_antipacket = false;
    bool force_idr = false;
    uint32_t sec_close_time = 0;
    CALL_S_CFG_TIP tip = {1, 0, 0};
    uint32_t rtp_bandwidth_limit_mode = 0;
    uint32_t video_mtu = 0;
    CALL_S_CFG_BANDWIDTH_POLICY bandwidth_policy = {};
    CALL_S_CFG_SCREEN_SIZE screen_size = {};
    uint32_t rtp_redirect_interval = 0;
    uint32_t rtp_keepalive_interval = 0;
    bool aux_cif = false;
    bool channels_update_dynamically = false;

    // CALL items of the media engine
    bool no_stream_detection = true;
    uint32_t no_stream_interval = 10;
    bool adapt_frame_rate = false;
    bool reduced_bandwidth_when_encrypted = false;

    // AUDIO
    uint32_t anr = 0;
    bool aec = false;
    bool agc = false;
    uint32_t packet_time = 0;
    uint32_t net_ate_level = 1;
    bool vad = false;
    uint32_t clock_rate = 0;
    uint32_t channels = 1;
    uint32_t bits = 0xFFFFFFFF;
    // Sound, video and presentation have adjoining ranges of 20 ports, both ends counted: 10500 to
    // 10519, 10520 to 10539, 10540 to 10559. Widening one means moving its neighbour, or two
    // streams may meet on one port.
    CALL_S_CFG_PORT_RANGE audio_ports = {10500, 10519};
    CALL_S_CFG_PLAY_FILE play_file = {1};
    CALL_S_CFG_REDUNDANCY redundancy = {};
    bool sync_delay = false;
    uint32_t sync_delay_time = 0;
    bool audio_cbr = false;
    bool no_dtmf_events_with_h235 = false;
    CALL_S_CFG_VOICE_VALUE voice_value = {};
    CALL_S_CFG_SIGNAL_VALUE signal_value = {};
    bool audio_fec = false;
    bool audio_fec2 = true;

    // VIDEO and DATA
    VideoStreamSettings video = {.level = {31, 0, 0, 0},
                                 .data_rate = {1920, 0, 0, 1920},
                                 .hd_accelerate = {1, 1},
                                 .frame_rate = {30, 10},
                                 .port_range = {10520, 10539}};
    // Sets neither level nor acceleration, so both stay zero here, unlike in the main video.
    VideoStreamSettings data = {.data_rate = {512, 0, 0, 1920}, .frame_rate = {5, 1}, .port_range = {10540, 10559}};
    // Whatever is not the presentation gets the main video's settings, so a caller has to rule out
    // streams without a picture. The reference leads into this record and lasts as long as it
    // does.
    const VideoStreamSettings& of(media::MediaType stream) const {
        return stream == media::presentation ? data : video;
    }
    char default_image[256] = {};
    bool video_enabled = false;
    uint32_t capture_rotation = 0;
    bool low_bandwidth_ability = false;
    bool policy_of_20_frames = false;
    bool bit_rate_limited = false;
    bool h264_single_payload_type = false;
    bool svc_enabled = false;
    CALL_S_CFG_SVC_CAP svc = {109, 0, 31, 3, 7};
    uint32_t resolution_range_shift = 0;
    uint32_t picture_mode = 0;
    uint32_t capture_slice_size = 0;
    // The record does not own what this points to. Copying the settings copies the address alone,
    // so after set_several_users the accounts' copies name the same target until one is changed.
    void* data_capture_function = nullptr;
    bool data_enabled = false;
    bool data_format_upgrade = false;
    bool vyre_priority = false;
    bool data_complexity_control = false;
    uint32_t data_fir_interval = 0;
    bool h323_remote_layout = false;

    // DSCP
    bool dscp_enabled = true;
    uint32_t dscp_audio = 0;
    uint32_t dscp_video = 0;
    uint32_t dscp_sip = 0;
    uint32_t dscp_data = 0;
    uint32_t dscp_bfcp = 0;

    // VQM
    uint32_t mos_time = 5;
    uint32_t mos_threshold = 3600;
    bool mos_send_info = false;
    uint32_t mos_notify_type = 1;
    CALL_S_CFG_QOS_INFO qos = {};

    // Devices
    DeviceList microphones = {};
    DeviceList speakers = {};
    DeviceList cameras = {};
    ChosenDevices chosen = {};
    call_s_video_orient orientation = {};
    uint32_t mobile_audio_route = 0;
};

struct BfcpSettings {
    CALL_S_CFG_BFCP_PARAM parameters = {1, 3, 3};
    CALL_S_CFG_BFCP_PORT_RANGE ports = {5070, 0, 0};
    bool enabled = false;
    CALL_S_CFG_BFCP_TLS tls = {1, 6, 0, {}, {}, {}, {}, {}, {}, {}};  // its two passwords are enciphered
    // Key, vector and length fit only the password they were made with, so text and key have to be
    // replaced together, as protect does. Copying the whole record keeps the pairs intact, and
    // each copy can be deciphered by itself.
    SecretKey server_password_key = {};
    SecretKey client_password_key = {};
};

// In multi-user mode every account has a copy.
struct UserSettings {
    // Without several users, all accounts work on the one shared instance. set_several_users fills
    // a copy for each account from it, and release_account renews the copy of the account given
    // back. The first account goes on using the shared instance until somebody takes it. As copies
    // are made by plain assignment, a member that owns something through a bare pointer would end
    // up with several owners.
    PhoneEnvironment environment;
    CallSettings call;
    MediaSettings media;
    BfcpSettings bfcp;
};

struct LogSettings {
    // Stands once in the store, so a change holds for all users, also when each has settings of
    // his own.
    bool enabled = false;
    uint32_t level = 0;
    uint32_t number_print_rule = 1;
};

struct ConferenceSettings {
    CALL_S_CFG_CONF_VIDEO_BANDWIDTH video_bandwidth = {};
    uint32_t type = 3;
    std::array<char[256], 8> media_servers = {};
    char app_agent_address[256] = {};
    uint32_t app_agent_port = 0;
    uint32_t uc_mode = 2;
    uint32_t list_http_mode = 0;
    bool use_kobb_control = false;
    bool shared_collaboration = true;
    bool data_conference_aux = false;

    CALL_S_CFG_SERVER portal = {};
    CALL_S_CFG_SERVER portal_backup = {};

    uint32_t login_access_type = 0;  // 1: by the UC account
    bool logout_enabled = true;
    // The last login stands once but belongs to whoever has the first account: releasing that
    // account on its SIP side wipes the name, the password and its key, while the portal servers
    // above stay.
    char previous_account[256] = {};
    char previous_password[256] = {};  // enciphered
    SecretKey previous_password_key = {};
};

// The whole record of an account, as it is read and written at once.
struct SipAccountRecord {
    // release_account puts this whole record back to its start values, so password, key and names
    // go together. What belongs to the user goes here; what belongs to the telephone goes into
    // SipSettings, which survives the release.
    CALL_S_CFG_ACCOUNT_AUTH auth = {};  // the password is enciphered
    // Also marks the account as taken: unused_account passes over accounts where this is set, and
    // sets it itself when it hands out a SIP account.
    bool enabled = false;
    char label[256] = {};
    char uc_account[256] = {};
    char pgm_number[256] = {};
    // On a desk phone number_of_pc prefers this to the number kept with the pairing; on a PC
    // client it comes second.
    char joint_number[256] = {};
    char conference_password_digest[256] = {};
    char staff_id[256] = {};
    SecretKey password_key = {};
    uint32_t password_type = 0;
};

struct H323AccountRecord {
    CALL_S_CFG_ACCOUNT_AUTH auth = {};
    // Stays false when unused_account hands out the number, so asking twice gives the same account
    // until this is set.
    bool enabled = false;
    SecretKey password_key = {};
};

// The SIP items of one account.
struct SipSettings {
    uint32_t port = 5060;
    uint32_t tls_port = 5061;
    bool tls_port_set = false;
    uint32_t register_timeout = 300;
    uint32_t subscribe_timeout = 300;
    // Half of register_timeout at the start. Nothing here ties the two together, so a change to
    // one leaves the other as it was.
    uint32_t reregister_timeout = 150;
    uint32_t switch_call_timeout = 0;
    bool session_timer = false;
    uint32_t session_time = 90;
    uint32_t session_update_mode = 0;
    uint32_t reject_type = 0;
    uint32_t reject_video_type = 0;
    // Empty and 0 are different: 0 is a mode chosen for this account, empty means that none was
    // chosen. Test for the value's presence, not for the number.
    std::optional<uint32_t> transport_mode = {};  // none: that of the first line
    bool support_100rel = true;
    bool require_100rel = false;
    bool subscribe_reg = true;
    bool corporate_directory = false;
    bool presence = false;
    bool subscribe_auth_type = false;
    bool subscribe_service_right = false;
    bool subscribe_ua_profile = false;
    uint32_t t1 = 0;
    uint32_t t2 = 0;
    bool allow_message = true;
    bool allow_prack = true;
    bool allow_update = true;
    bool allow_subscribe = true;
    bool allow_info = true;
    bool allow_refer = true;
    bool allow_notify = true;
    uint32_t uri_scheme = 0;
    bool pai_priority = false;
    uint32_t user_type = 0;
    uint32_t tls_version = 6;
    uint32_t tls_server_version = 6;
    bool tls_nonstandard = false;
    bool listen_port_adaptive = true;
    bool early_media = false;
    bool rtp_redirection = false;
    bool register_call_completion = false;
    bool tcp_listen = true;
    bool no_auto_deregister = false;
};

// A SIP account's section.
struct SipAccountSettings {
    // On release the section is built anew from an empty account and the old sip member, named in
    // this order, so the two must keep it. All other members fall back to their start values, and
    // a new one does so without further work.
    SipAccountRecord account;
    SipSettings sip;
    // Starts with SIP's usual port and no address, as do registrar_backup1 and proxy. The other
    // servers of this section start with a zero port too, so theirs has to be set along with the
    // address.
    CALL_S_CFG_SERVER registrar = {"", 5060};
    CALL_S_CFG_SERVER registrar_backup1 = {"", 5060};
    CALL_S_CFG_SERVER registrar_backup2 = {};
    CALL_S_CFG_SERVER registrar_backup3 = {};
    CALL_S_CFG_SERVER registrar_local = {};
    CALL_S_CFG_SERVER proxy = {"", 5060};
    CALL_S_CFG_SERVER proxy_backup1 = {};
    CALL_S_CFG_SERVER proxy_backup2 = {};
    CALL_S_CFG_SERVER proxy_backup3 = {};
    CALL_S_CFG_SERVER proxy_local = {};
    CALL_S_CFG_SERVER messaging = {};
    CALL_S_CFG_SERVER messaging_backup = {};
    CALL_S_CFG_SERVER keplo = {};
    call_s_serviceright_cfg rights = {};  // the voicemail PIN is enciphered
    // Belongs to the PIN inside rights. Both are reset together when the account is released, so
    // neither is left without the other.
    SecretKey voicemail_pin_key = {};
};

// An H.323 account's section.
struct H323AccountSettings {
    // Unlike the SIP section, this one is not rebuilt on release: account, gatekeeper and id are
    // cleared one by one, and the rest stays for the next user. A new member that belongs to the
    // user has to be cleared in release_account as well.
    H323AccountRecord account;
    CALL_S_CFG_SERVER gatekeeper = {};
    CALL_S_CFG_H323_PORT ports = {1320, 1719, 1720};
    uint32_t h235_policy = 2;
    uint32_t register_type = 0;  // the opposite of what clients set
    bool h460 = true;
    // One byte longer than the other texts, so it holds 256 characters and the terminator.
    char id[257] = {};
    bool ca = false;
    bool site_mode = true;
    uint32_t stack_version = 0;
    uint32_t time_to_live = 60;
    uint32_t rrq_interval = 60;
    char language[32] = {};
    bool q931_keepalive = true;
    bool hang_up_after_delay = false;
    bool fast_start = false;
    bool video_fast_start = false;
    bool tunneling = false;
    bool gatekeeper_inside = false;
    bool mcu_inside = false;
    uint32_t terminal_type = 50;
    CALL_S_CFG_H323_STATIC_NAT static_nat = {};
    bool media_loop = true;
    bool media_loop_answer = false;
    bool snp = false;
    bool stack_log = false;
    uint8_t dscp = 0;
    bool use_remote_bandwidth = false;
    bool domain_call = false;
};

struct PagingSettings {
    bool enabled = false;
    // The index is the slot that paging_group takes and the bit that get_paging_groups sets, so
    // slot 3 shows as 8. That mask has 32 bits, which limits how far this array can grow.
    std::array<CALL_S_CFG_PAGING, 10> groups = {};
    // Runs parallel to groups: entry n belongs to group n, and a value of 5 names accounts 0 and
    // 2. Both arrays need the same length.
    std::array<uint32_t, 10> named_by_server = {};  // of each group's accounts, by bits
};

}  // namespace zan
