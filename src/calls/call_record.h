// One call as the service knows it, from its first digit to its end.
//
// A record is looked up again, by its id, after everything that may have ended the call.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "calls/call_conference_state.h"
#include "calls/feature.h"
#include "calls/media/call_media_state.h"
#include "common/call_type.h"
#include "common/protocol.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/sip_records.h"
#include "zan_call/calls.h"

struct call_s_ipt_data;

namespace zan {

constexpr uint32_t max_call_count = 24;
constexpr uint32_t call_place_count = max_call_count + 1;  // the last one is for a call for help
constexpr uint32_t no_id = 0xFFFFFFFF;                     // no call, connection, line or media session

// Clients know these numbers.
enum class CallState : uint32_t { idle, incoming, outgoing, live, held, ended, destroyed };

// What this side has asked for and waits to hear about: one thing at a time.
enum class Pending : uint32_t {
    none,
    hold,
    resume,
    blind_transfer,
    attended_transfer,
    mobile_extend,
    modify,
    transfer_to_conference,
    add_video,
    remove_video,
    join_conference,
};

// What the far end has asked for and this side has let through.
enum class PeerRequest {
    none,
    hold,
    resume,
    told_by_answer,  // to hold the call, to resume it or neither: it left the offer to this side
    pickup,
    add_video,
    remove_video,
};

struct MediaDirections {
    MediaDirection audio = send_and_receive, video = send_and_receive, data = send_and_receive;

    static MediaDirections all(MediaDirection direction) { return {direction, direction, direction}; }
};

enum class HoldType { hold, resume, hold_privately, hold_privately_notified, resume_notified };

// The other side of the call.
struct RemoteParty {
    std::string number;
    std::string name;
    std::string tel_number;  // the same as a tel URI
    std::string tel_name;
    std::string dialled_number;  // at most 127 characters
    std::string domain;
    bool addressed_by_domain = false;
    IpAddress address;                           // where its signalling comes from
    std::string display_name, product, version;  // of its terminal
};

struct SharedLine {
    bool is_shared = false;
    uint32_t id = no_id;
    uint32_t boss_line = 0;
    std::string boss_number;
    bool joins_talk = false;  // of a colleague on the same line
    bool in_bridge = false;   // the same where the telephone system mixes it

    void use_own(uint32_t line) {
        if (!is_shared) id = line;
    }
};

struct ForwardedBy {
    bool is_forwarded = false;
    uint32_t kind = 0;
    bool forbidden = false;  // to forward it once more
    std::string number, name;
};

struct HoldState {
    bool by_peer = false;
    bool only_local = false;  // in the media engine, without a word to the far end
    MediaDirections directions;
    bool back_to_video = false;  // the picture comes back with the sound
    // Hold or resume, when the user wants the opposite of what the far end hasn't answered yet, or the caller hasn't
    // heard the answer: it is asked then.
    Pending next = Pending::none;
    HoldType next_type = HoldType::hold;
};

// What the server records is its own business: nothing else in the call waits for its answer.
enum class RecordingWish { none, on, off };
struct ServerRecording {
    RecordingWish asked = RecordingWish::none;  // and not answered yet
    RecordingWish next = RecordingWish::none;   // the user has thought better of it
};

struct EndState {
    bool running = false;  // an end sequence is under way
    bool by_peer = true;
    bool timed_out = false;
    uint32_t refusal = 0;         // the status that a caller gets who still waits; 0: as the account is set
    uint32_t refusal_detail = 0;  // told beside it
    bool completed_elsewhere = false;
};

struct CallTimers {
    call_thread::TimerId call_io = 0, remote_control = 0, no_stream = 0, aux_token = 0, qos_report = 0, tell_rates = 0,
                         phone_answer = 0;
    uint32_t silent_seconds = 0;
};

// The same call on the desk phone that works together with this PC.
struct CallOnPhone {
    uint32_t id = 0;            // there; 0: the phone doesn't have it yet, or not any more
    bool voice_moves = false;   // from one of the two to the other
    bool brings_voice = false;  // of the phone's call to this side
    bool ends_soon = false;     // the user has hung up already
};

// What an outgoing call carries besides its number.
struct ExtraBody {
    std::string type, subtype, disposition, body;
};

struct Call {
    bool in_use = false;
    uint32_t id = 0;
    uint32_t account = 0;
    Protocol protocol = Protocol::sip;
    uint32_t connection = no_id;     // in the protocol adapter
    uint32_t media_session = no_id;  // the session in the media engine

    CallState state = CallState::idle;
    CallType type = CallType::unknown;
    Feature feature = Feature::none;
    CallAim aim = CallAim::normal;
    uint32_t bandwidth = 0;  // kbit/s
    uint32_t transport = 0;

    bool is_incoming = false;
    bool from_stranger = false;  // who didn't come through a server that this side uses
    bool is_expected = false;    // somebody here waits for it, and takes it whatever else goes on
    bool answered = false;
    bool accepts_video = false;
    bool video_requested = false;  // offered or accepted by this side
    bool needs_hold = true;        // the other calls are held before it goes on
    bool tone_playing = false;
    bool auto_re_call = false;  // may be tried again on the other protocol
    bool in_local_conference = false;
    bool joins_local_conference = false;  // as soon as it is answered, in the place of a member
    bool parked = false;

    UriType uri_type = UriType::person;
    uint32_t alert_kind = 0;  // 1 to 7
    std::string alert_text;
    bool paging = false;
    bool remote_control = false;
    bool emergency = false;                 // somebody calls for help ...
    call_thread::milliseconds went_out{0};  // ... since then
    bool rings_there = false;               // or he hears music
    bool auto_answer = false;
    uint32_t auto_answer_time = 0;
    bool have_sdp = false;

    bool is_replacing = false;
    uint32_t replaced_call = 0;
    bool client_is_unaware = false;  // the far end of another call wanted it, and it hasn't gone out yet
    std::string sent_to;             // the address that it named; dialled in place of the number

    Pending pending = Pending::none;
    Pending asked_before = Pending::none;  // what a far end that is sent on hasn't answered yet
    PeerRequest pending_of_peer = PeerRequest::none;
    bool modification_wanted = false;  // sent as soon as the call can be modified
    bool keep_directions = false;      // in the next modification
    bool pictures_wanted = false;      // asked for as soon as the far end has answered something else

    RemoteParty remote;
    SharedLine line;
    ForwardedBy forwarded;
    HoldState hold;
    ServerRecording recording;
    EndState end;
    CallOnPhone on_phone;
    CallTimers timers;
    ExtraBody extra_body;
    std::string chairman_name;
    std::string pickup_caller_number;

    uint32_t running_stages = 0;  // at this moment, one inside the other
    CallMediaState media;
    CallConferenceState conference;

    bool one_key_to_voicemail = false;                // the transfer under way leads to the voice mailbox
    std::shared_ptr<const call_s_ipt_data> ipt_data;  // how this call switches its feature
    bool feature_result_told = false;

    // As last told to the client.
    uint32_t mos_level = 0;  // 1 worst to 5 best, 0: none yet
    uint32_t video_quality = 0;
    uint32_t video_error = 0;

    // An ordinary conversation takes place, not only the dialling of a service's code.
    bool is_conversation() const;
    bool is_intercom() const { return uri_type == UriType::intercom || uri_type == UriType::paging; }
    bool is_video() const { return type == CallType::video; }
    // Also while it waits, with sound alone.
    bool belongs_with_pictures() const {
        return is_video() || ((hold.by_peer || state == CallState::held) && hold.back_to_video);
    }
    // In a conversation, or on its way there or out of it.
    bool busy() const { return state >= CallState::incoming && state <= CallState::held; }
    bool is_strangers_ringing() const { return from_stranger && state == CallState::incoming && !answered; }
    // The caller hasn't heard the answer yet.
    bool was_just_answered() const { return state == CallState::incoming && answered; }
    bool connected() const { return state == CallState::live || state == CallState::held; }
    // What the far end has been asked to change, also when it is sent on meanwhile.
    Pending& asked_change() { return asked_before == Pending::none ? pending : asked_before; }
};

}  // namespace zan
