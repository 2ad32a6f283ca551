// What goes between call control and the signalling stacks about calls and accounts, whatever the protocol. Texts hold
// their length and a closing NUL.
#pragma once

#include <array>
#include <cstdint>

#include "common/protocol.h"

namespace zan {

struct IpAddress {
    uint32_t family = 0;       // 0 IPv4, 1 IPv6
    uint8_t address[16] = {};  // network order
};

// ---- Calls

// One appearance of a shared line, as the other telephones see it.
struct SharedLineState {
    uint32_t account = 0;
    uint32_t state = 0;
    uint32_t appearance_index = 0;  // all ones: the state holds for all of them
    uint32_t reserved = 0;
    uint32_t origin = 0;
    char uri[256] = {};
    char display_name[256] = {};
    char display_number[256] = {};
};
static_assert(sizeof(SharedLineState) == 788);

// What a conference server says of its conference. Texts that it leaves out are empty.
struct ConferenceFocus {
    uint32_t is_focus = 0;           // the far end is a conference
    char conference_type[256] = {};  // digits: what kind it is, and with which media
    char conference_id[256] = {};
    char information[256] = {};  // the same and more, in words
};

struct ForwarderInfo {
    uint32_t reason = 0;
    char from_name[256] = {};
    char from_number[68] = {};
};

// An incoming call, or one that has just been connected. What a protocol doesn't know stays 0.
struct ConnectionInfo {
    Protocol protocol = Protocol::sip;
    uint32_t account = 0;
    uint32_t connection = 0;
    uint32_t call_id = 0;  // written by call control when it takes the call
    uint32_t is_replacing = 0;
    uint32_t replaced_call = 0;
    uint32_t is_video = 0;
    uint32_t bandwidth = 0;  // kbit/s
    uint32_t transport = 0;  // 0 UDP, 1 TCP, 3 TLS, 4 another

    char number[256] = {};
    char display_name[256] = {};
    char tel_number[256] = {};  // the same as a tel URI
    char tel_display_name[256] = {};
    char domain[256] = {};
    uint32_t addressed_by_domain = 0;
    uint32_t uri_type = 0;
    IpAddress remote_address;
    char remote_product[257] = {};
    char remote_version[257] = {};

    uint32_t auto_answer = 0;
    uint32_t auto_answer_time = 0;
    uint32_t alert_type = 0;    // 1 to 7
    char other_alert[64] = {};  // for type 7

    uint32_t through_server = 0;  // 0: straight from a host that knows this one's address
    uint32_t without_offer = 0;   // the far end leaves the first word on media to this side
    uint32_t is_paging = 0;
    uint32_t is_emergency = 0;
    uint32_t on_paired_phone = 0;  // rings on the paired telephone
    uint32_t redelivered = 0;      // offered to call control once more, by call control itself
    uint32_t remote_control = 0;
    uint32_t joins_ims_conference = 0;
    SharedLineState shared_line;
    ConferenceFocus focus;
    uint32_t is_forwarded = 0;
    ForwarderInfo forwarder;

    // H.323 only.
    IpAddress local_address;
    uint16_t remote_port = 0;
    char remote_alias[257] = {};
    char local_alias[257] = {};
    uint8_t uses_h235 = 0;
    uint8_t line_type = 0;
    uint8_t capability_result = 0;
    uint8_t master_slave_result = 0;
    uint32_t site_type = 0;
    uint32_t from_pstn = 0;
};

struct CallEndInfo {
    uint32_t reason = 0;  // a SIP status, or one of 800 to 833
    uint32_t non_standard_reason = 0;
    uint32_t detail = 0;
};

enum SipCallAim : uint32_t {
    aim_normal = 0,
    aim_ip_address = 1,
    aim_uri = 2,
    aim_emergency = 3,
    aim_blind_transfer = 4,  // the call that the far end asked for
    aim_attended_transfer = 5,
    aim_anonymous = 8,
    aim_one_key_conference = 10,
    aim_click_to_dial = 11,
    aim_pickup = 14,
};

// Where a call, or a transfer, goes.
struct CallDestination {
    struct {
        uint32_t on_shared_line = 0;
        uint32_t shared_line_id = 0;
        uint32_t is_private_line = 0;
    } shared_line;
    uint32_t aim = aim_normal;
    char number[256] = {};
    uint32_t is_video = 0;
    uint32_t bandwidth = 0;  // kbit/s
    uint32_t gateway_type = 0;
    uint32_t device_position = 0;
    uint32_t reserved = 0;  // handed on to SIP
    char service_text[256] = {};
    char anonymous_number[256] = {};
    char emergency_number[256] = {};
    char pickup_caller_number[256] = {};
    char chairman_name[256] = {};
};

enum SipTransferType : uint32_t {
    transfer_blind = 1,
    transfer_attended = 2,
    transfer_mobile = 3,
    transfer_to_conference = 4,
    transfer_from_conference = 5,
};

struct TransferInfo {
    uint32_t type = 0;  // SipTransferType
    CallDestination destination;
    uint32_t replaced_connection = 0;  // the connection that the new call takes the place of
};

// A body of the caller's own in an INVITE.
struct SipExtraBody {
    const char* type = nullptr;
    const char* subtype = nullptr;
    const char* disposition = nullptr;
    const char* body = nullptr;
};

struct RingbackInfo {
    uint32_t reserved = 0;
    uint32_t ringing_with_sdp = 0;          // the far end sends the ringing tone itself
    uint32_t ringing_with_early_media = 0;  // and has said so with P-Early-Media
    uint32_t ringback_kind = 0;             // 0 rings, 1 queued, 2 session progress, 3 forwarded
    uint32_t status_code = 0;               // of the SIP answer
};

// Who forwarded the call before it came here, the newest first.
struct ForwardHistory {
    static constexpr uint32_t most = 10;
    uint32_t count = 0;
    char numbers[most][128] = {};
};

// Somebody asks for the right to present, or gives it up.
struct PresentationRequest {
    uint8_t m = 0xFF, t = 0xFF;  // who, by the label in an H.323 conference
    uint32_t is_own = 0;         // SIP: this side's right was taken away
    uint32_t has_priority = 0;   // SIP: goes before a request of this side that still waits
};

struct RemoteInfo {
    char number[256] = {};
    char display_name[256] = {};
    char tel_number[256] = {};
    char tel_display_name[256] = {};
    char product[257] = {};
};

struct ContentType {
    char type[64] = {};
    char subtype[64] = {};
};

// The conference of a call has, or has lost, a part in which documents are shown.
struct DataConferenceNotice {
    uint32_t has_data = 0;
    char conference_id[256] = {};
    char pass_code[256] = {};
};

// How a client enters the conference of a call, as the server answered.
struct ConferenceInformation {
    uint32_t result = 0;  // 0, or the SIP status of the refusal
    char error[256] = {};
    char address[256] = {};
    char conference_id[256] = {};
    char terminal_id[256] = {};
    char password[256] = {};
};

struct RecordInfo {
    uint32_t status = 0;
    uint32_t right = 0;
};

// What the far end can do beyond the standards: 13 words that only those who ask understand.
struct NonStandardCapabilities {
    std::array<uint32_t, 13> words{};
};

// ---- What servers tell an account

// One watched user or several.
struct PresenceEntry {
    char number[256] = {};
    uint8_t state = 0;  // 0 offline, 1 online, 2 busy, 3 away, 4 do not disturb
    uint8_t reserved[2] = {};
};

struct PresenceList {
    uint32_t error = 0;
    uint32_t is_last = 0;
    uint16_t count = 0;
    const PresenceEntry* entries = nullptr;
};

// Messages that wait in a mailbox.
struct MessageSummary {
    uint32_t kind = 0;  // 0 voice, 1 fax, 2 pager, 3 multimedia, 4 text, 5 none, 6 video
    uint32_t new_messages = 0, old_messages = 0, urgent_new_messages = 0, urgent_old_messages = 0;
    char mailbox_uri[256] = {};
    char subscriber_uri[256] = {};
};

// The server has taken the account's registration away.
struct ForcedOutInfo {
    uint32_t by_login_elsewhere = 0;
    uint8_t ip_type = 0;  // 0 IPv4, 1 IPv6: of that device
    uint8_t address[16] = {};
    uint8_t reserved[3] = {};
};

struct NetAddress {
    uint32_t type = 0;
    char address[512] = {};
    char user_name[256] = {};
    uint32_t password_length = 0;
    uint8_t password[256] = {};
    char texts[3][256] = {};
    uint32_t reserved = 0;
};
static_assert(sizeof(NetAddress) == 1804);

struct AccessNumbers {
    char numbers[2][256] = {};
};

// A virtual meeting room.
struct MeetingRoom {
    uint32_t result = 0;
    char number[129] = {};
    char chair_password[33] = {};
    char guest_password[33] = {};
};

struct ConferenceList {
    uint32_t result = 0;
    uint16_t count = 0;
    uint8_t entries[3968] = {};
};

}  // namespace zan
