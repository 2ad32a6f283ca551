// What goes between call control and the signalling stacks about calls and accounts, whatever the protocol. Texts end
// with a NUL.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "common/protocol.h"

namespace zan {

struct IpAddress {
    uint32_t family = 0;       // 0 IPv4, 1 IPv6
    uint8_t address[16] = {};  // network order
};

// Who speaks, as far as the network can tell.
enum class Sender {
    stranger,   // somebody who writes past the line's servers
    passed_on,  // anybody, whose words the server only hands on
    far_end,    // of a call that the user is in, or of a subscription
    server,     // the line's own server, for itself
};

// ---- Calls

// One appearance of a shared line, as the other telephones see it.
struct SharedLineState {
    uint32_t account = 0;
    uint32_t state = 0;
    uint32_t appearance_index = 0;  // all ones: the state holds for all of them
    char uri[256] = {};
    char display_name[256] = {};
    char display_number[256] = {};
};

// What a conference server says of its conference. Texts that it leaves out are empty.
struct ConferenceFocus {
    bool is_focus = false;           // the far end is a conference
    char conference_type[256] = {};  // digits: what kind it is, and with which media
    char conference_id[256] = {};
    char information[256] = {};  // the same and more, in words
};

struct ForwarderInfo {
    uint32_t reason = 0;    // 0 always, 1 busy, 2 no answer, 3 offline
    bool was_last = false;  // nobody may forward the call any more
    char from_name[256] = {};
    char from_number[68] = {};
};

// Whom an address names. Clients know these numbers; 3 to 6 are others that go on beside another call.
enum class UriType : uint32_t { person = 0, intercom = 1, paging = 2 };

// An incoming call, or one that has just been connected. What a protocol doesn't know stays 0.
struct ConnectionInfo {
    Protocol protocol = Protocol::sip;
    uint32_t account = 0;
    uint32_t connection = 0;
    uint32_t call_id = 0;  // written by call control
    bool is_replacing = false;
    uint32_t replaced_call = 0;
    bool is_video = false;
    uint32_t bandwidth = 0;  // kbit/s
    uint32_t transport = 0;  // 0 UDP, 1 TCP, 3 TLS, 4 another

    char number[256] = {};
    char display_name[256] = {};
    char tel_number[256] = {};  // the same as a tel URI
    char tel_display_name[256] = {};
    char domain[256] = {};
    bool addressed_by_domain = false;
    UriType uri_type = UriType::person;
    IpAddress remote_address;
    char remote_product[257] = {};
    char remote_version[257] = {};

    bool auto_answer = false;
    uint32_t auto_answer_time = 0;
    uint32_t alert_type = 0;    // 1 to 7
    char other_alert[64] = {};  // for type 7

    bool through_server = false;     // 0: straight from a host that knows this one's address
    bool by_server = false;          // and for nobody else: it may ask for more than to ring
    bool may_be_conference = false;  // by whom this telephone knows to hold the server's conferences, if it knows
    bool without_offer = false;      // the far end leaves the first word on media to this side
    bool is_paging = false;
    bool on_paired_phone = false;  // rings on the paired telephone
    bool redelivered = false;      // offered to call control once more, by call control itself
    bool remote_control = false;
    SharedLineState shared_line;
    ConferenceFocus focus;
    bool is_forwarded = false;
    ForwarderInfo forwarder;

    // H.323 only.
    IpAddress local_address;
    uint16_t remote_port = 0;
    char remote_alias[257] = {};
    char local_alias[257] = {};
    bool uses_h235 = false;
    uint8_t line_type = 0;
    uint8_t capability_result = 0;
    uint8_t master_slave_result = 0;
    bool from_pstn = false;
};

struct CallEndInfo {
    uint32_t reason = 0;  // a SIP status, or one of 800 to 833
    uint32_t non_standard_reason = 0;
    uint32_t detail = 0;
};

// What a caller gets whose call isn't taken.
struct Refusal {
    constexpr Refusal(uint32_t sip_status = 486, uint32_t why = 0) : status(sip_status), cause(why) {}

    uint32_t status;
    uint32_t cause;  // the detail of the end, for a caller who reads it; 0: none
};

// What a call is placed for.
enum class CallAim {
    normal,
    ip_address,
    uri,
    emergency,
    blind_transfer,  // the call that the far end asked for
    attended_transfer,
    intercom,
    anonymous,
    over_controller,  // the paired conference controller carries it
    one_key_conference,
    click_to_dial,
    pickup,
};

// What one side wants of a running call. Log files have the numbers.
enum class CallChange : uint32_t {
    of_media,  // as it is offered
    add_video,
    remove_video,
    hold_privately,
    hold,
    resume,
    held_by_peer,
    resumed_by_peer,
    picked_up_by_peer,
    hold_notified,
    resume_notified,
    unknown = 12,  // the far end leaves the offer to this side
};

enum class DivertReason { always, busy, unanswered, by_user };

// Where a call, or a transfer, goes.
struct CallDestination {
    struct {
        bool on_shared_line = false;
        uint32_t shared_line_id = 0;
    } shared_line;
    CallAim aim = CallAim::normal;
    char number[256] = {};
    bool is_video = false;
    bool is_for_help = false;
    uint32_t bandwidth = 0;  // kbit/s
    char service_text[256] = {};
    char anonymous_number[256] = {};
    char emergency_number[256] = {};
    char location[128] = {};  // where this telephone stands, for those who send help; empty: it isn't told
    char pickup_caller_number[256] = {};
    char chairman_name[256] = {};
};

enum class TransferType { none, blind, attended, mobile, to_conference, from_conference };

struct TransferInfo {
    TransferType type = TransferType::none;
    CallDestination destination;
    char party[256] = {};              // the far end asks: whom that reaches, as other calls name him
    uint32_t replaced_connection = 0;  // the connection that the new call takes the place of
};

// Whether somebody records the call. Clients know the numbers.
enum class CallRecording : uint32_t { off = 0, on = 1, paused = 2 };

// A body of the caller's own in an INVITE.
struct SipExtraBody {
    const char* type = nullptr;
    const char* subtype = nullptr;
    const char* disposition = nullptr;
    const char* body = nullptr;
};

struct RingbackInfo {
    bool ringing_with_sdp = false;  // the far end sends the ringing tone itself
    uint32_t ringback_kind = 0;     // 0 rings, 1 queued, 2 session progress, 3 forwarded
    uint32_t status_code = 0;       // of the SIP answer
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
    bool is_own = false;         // SIP: this side's right was taken away
    bool has_priority = false;   // SIP: goes before a request of this side that still waits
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
    bool has_data = false;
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

// What the far end can do beyond the standards: 13 words that only those who ask understand, but for some.
struct NonStandardCapabilities {
    // What both sides do against lost packets, as switches
    enum Word : size_t {
        picture_resent = 3,
        picture_corrected = 4,
        slides_resent = 8,
        slides_corrected = 9,
        sound_corrected = 12,
    };
    std::array<uint32_t, 13> words{};
};

// ---- What servers tell an account

// One watched user or several.
struct PresenceEntry {
    char number[256] = {};
    uint8_t state = 0;  // 0 offline, 1 online, 2 busy, 3 away, 4 do not disturb
};

struct PresenceList {
    uint32_t error = 0;
    bool is_last = false;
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

}  // namespace zan
