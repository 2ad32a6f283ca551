// What a telephone system may let an account do.
#pragma once

#include "common/as_number.h"
#include "zan_call/service_rights.h"

namespace zan {

// Each value is taken from the constant of the C interface, so a number from there becomes a right
// by a mere cast, without a table. The same value is the index that entry_of() uses. A new right
// therefore needs its constant first, and one below the end marker, or is_service_right() refuses
// it.
enum class ServiceRight : uint32_t {
    abbreviated_dialling = CALL_E_SERVICE_RIGHT_TYPE_ABBRDIAL,
    click_to_dial = CALL_E_SERVICE_RIGHT_TYPE_CTD,
    call_deflection = CALL_E_SERVICE_RIGHT_TYPE_CALLDEFLECTION,
    attendant = CALL_E_SERVICE_RIGHT_TYPE_ATTENDANT,
    secretary = CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE,
    secretary_station = CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSTATIONSERVICE,
    group_pickup = CALL_E_SERVICE_RIGHT_TYPE_GROUPPICKUP,
    directed_pickup = CALL_E_SERVICE_RIGHT_TYPE_DESIGNATEPICKUP,
    call_back = CALL_E_SERVICE_RIGHT_TYPE_ACB,
    recording = CALL_E_SERVICE_RIGHT_TYPE_RECORDING,
    transfer = CALL_E_SERVICE_RIGHT_TYPE_CALLTRANSFER,
    // Apart from park_at_place: each has its own entry, so a look at one says nothing of the
    // other.
    park = CALL_E_SERVICE_RIGHT_TYPE_CALLPARK,
    hold = CALL_E_SERVICE_RIGHT_TYPE_CALLHOLD,
    do_not_disturb = CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB,
    three_party_conference = CALL_E_SERVICE_RIGHT_TYPE_THREEPARTYCONFERENCE,
    // Four cases of forwarding: always, busy, no reply, offline. The next four are the same cases
    // with voicemail as the target, and are rights of their own.
    forward_always = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL,
    forward_on_busy = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY,
    forward_no_reply = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_NOREPLY,
    forward_offline = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_OFFLINE,
    voicemail_always = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_UNCONDITIONAL,
    voicemail_on_busy = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_ONBUSY,
    voicemail_no_reply = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_NOREPLY,
    voicemail_offline = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_OFFLINE,
    voice_conference = CALL_E_SERVICE_RIGHT_TYPE_VOICECONFERENCE,
    corporate_directory = CALL_E_SERVICE_RIGHT_TYPE_CORPORATEDIRECTORY,
    individual_directory = CALL_E_SERVICE_RIGHT_TYPE_INDIVIDUALDIRECTORY,
    turn_to_phone = CALL_E_SERVICE_RIGHT_TYPE_TURNPHONE,
    voice_call = CALL_E_SERVICE_RIGHT_TYPE_VOICECALL,
    busy_lamps = CALL_E_SERVICE_RIGHT_TYPE_BLF,
    presence = CALL_E_SERVICE_RIGHT_TYPE_PRESENCE,
    intercom = CALL_E_SERVICE_RIGHT_TYPE_INTERCOM,
    refuse_forwarded_calls = CALL_E_SERVICE_RIGHT_TYPE_DICF,
    absent = CALL_E_SERVICE_RIGHT_TYPE_ABSENT,
    turn_to_voicemail = CALL_E_SERVICE_RIGHT_TYPE_TURN_VM,
    hot_line = CALL_E_SERVICE_RIGHT_TYPE_HOT_LINE,
    trace_malicious_call = CALL_E_SERVICE_RIGHT_TYPE_MCID,
    barring = CALL_E_SERVICE_RIGHT_TYPE_CALL_LIMIT,
    call_waiting = CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT,
    visual_voicemail = CALL_E_SERVICE_RIGHT_TYPE_VVM,
    barge_in = CALL_E_SERVICE_RIGHT_TYPE_BARGE,
    location = CALL_E_SERVICE_RIGHT_TYPE_LBS,
    privacy = CALL_E_SERVICE_RIGHT_TYPE_PRIVACY,
    voicemail = CALL_E_SERVICE_RIGHT_TYPE_VOICE_MAIL,
    hunt_group = CALL_E_SERVICE_RIGHT_TYPE_HUNTGROUP,
    virtual_voicemail = CALL_E_SERVICE_RIGHT_TYPE_VIRTUALVM,
    // Not the same as voice_conference, though both constants end alike.
    conference_with_busy_lamps = CALL_E_SERVICE_RIGHT_TYPE_OVEX2X_VOICECONFERENCE,
    call_alert = CALL_E_SERVICE_RIGHT_TYPE_CALL_ALERT,
    park_at_place = CALL_E_SERVICE_RIGHT_TYPE_DESIGNATE_CALLPARK,
};

// The end marker itself is no right. The number is unsigned, so a -1 arrives as 4294967295 and is
// refused by the same comparison. Ask this before a foreign number is cast to ServiceRight.
constexpr bool is_service_right(uint32_t number) { return number < CALL_E_SERVICE_RIGHT_TYPE_BUTT; }

// Whether an account has the right, and its codes.
template <typename Rights>
constexpr auto& entry_of(ServiceRight right, Rights& rights) {
    // The index isn't checked here. The result refers into the caller's record, so it can be
    // written through if the record may be, and lasts no longer than that record.
    return rights.rights[as_number(right)];
}

}  // namespace zan
