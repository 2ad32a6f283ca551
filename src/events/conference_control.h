// What goes to the module "confctrl" when the host has one: it then steers the conferences of calls itself.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "messages/call_message.h"
#include "zan_call/event_records.h"

namespace zan {

constexpr std::string_view conference_control_module = "confctrl";

struct SvcLabels {
    uint32_t places;
    uint8_t count;
    uint32_t labels[7];
};

// Told when a call is connected
struct ConnectedCall {
    uint32_t is_video;
    uint32_t has_data_conference;
    SvcLabels svc;
};

// Told about a conference that a call belongs to; what isn't known is 0.
struct ConferenceOfCall {
    uint32_t type;
    char number[128];
    char name[256];
    char group_uri[128];
    char index[16];
    char text[256];
    char last_text[256];
    char third_text[128];
    char pass_code[192];
    char fourth_text[128];
    SvcLabels svc;
    uint32_t account;
    uint32_t is_shared_line;
    uint32_t line;
    uint32_t is_video;
};

struct VideoParticipant {
    char number[16];
    uint8_t reserved[128];
    char full_number[256];
    uint8_t reserved2[168];
    uint32_t is_chairman;
    uint32_t state;
    uint32_t kind;
};

static_assert(sizeof(ConnectedCall) == 44 && sizeof(ConferenceOfCall) == 1544 && sizeof(VideoParticipant) == 580);
static_assert(offsetof(ConferenceOfCall, svc) == 1492 && offsetof(VideoParticipant, is_chairman) == 568);

namespace conference_control {

enum class Notice : uint32_t {
    incoming = 1,
    connected,
    ended,
    conference_info,
    transferred,
    transfer_result,
    data_conference_added,
    hold_result,
    resume_result,
    participant_added,
    participant_removed,
    access_result
};
void tell(Notice notice, uint32_t call_id, uint32_t result = 0, std::span<const std::byte> record = {});
// What the conference says to it, as it came.
enum class Relayed : uint32_t {
    over_bfcp = 10001,
    file_wanted = 10003,
    command = 10005,
    indication = 10006,
    request = 10007,
    response = 10008,
};
void hand_on(Relayed kind, Parameters parameters, std::span<const std::byte> message = {});
void tell_incoming(const CALL_S_SERVERCONF_INCOMING_CALL& call);

}  // namespace conference_control

}  // namespace zan
