// The messages with which the right to a floor is asked for, given and taken back (BFCP, RFC 8855), as data.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zan::bfcp {

enum class Primitive : uint8_t {
    floor_request = 1,
    floor_release,
    floor_request_query,
    floor_request_status,
    user_query,
    user_status,
    floor_query,
    floor_status,
    chair_action,
    chair_action_ack,
    hello,
    hello_ack,
    error,
    floor_request_status_ack,
    floor_status_ack,
    goodbye,
    goodbye_ack,
    conference_control = 200,  // our own: bytes for the conference control of the far end
    conference_control_ack,
};

enum class RequestStatus : uint8_t {
    unknown = 0,
    pending,
    accepted,
    granted,
    denied,
    cancelled,
    released,
    revoked,
};

enum class Error : uint8_t {
    none = 0,
    no_such_conference,
    no_such_user,
    unknown_primitive,
    unknown_mandatory_attribute,
    unauthorized,
    no_such_floor,
    no_such_request,
    too_many_requests,
    use_tls,
    unreadable,
    use_dtls,
    unsupported_version,
    wrong_length,
    other,
};

// Who asked for which floors, and how that stands.
struct FloorRequest {
    uint16_t id = 0;
    RequestStatus status = RequestStatus::unknown;
    std::vector<uint16_t> floors = {};
    uint16_t beneficiary = 0;  // 0: not said

    bool operator==(const FloorRequest&) const = default;
};

// Over connections that lose nothing, and over datagrams.
enum Version : uint8_t { for_streams = 1, for_datagrams = 2 };

struct Message {
    Primitive primitive{};
    uint8_t version = for_streams;
    bool is_answer = false;  // told only over datagrams
    uint32_t conference = 0;
    uint16_t transaction = 0;
    uint16_t user = 0;

    std::vector<uint16_t> floors = {};
    std::optional<uint16_t> request = {};      // which one is meant
    std::optional<uint16_t> beneficiary = {};  // somebody else, for whom the user asks
    std::vector<FloorRequest> requests = {};
    Error error = Error::none;
    std::string error_details = {};  // with an unknown attribute: which
    std::vector<Primitive> supported = {};
    std::string data = {};  // of the conference control

    bool operator==(const Message&) const = default;
};

std::string write(const Message& message);

// What is wrong with the message. Its first line is read even so, as far as it is there: the answer needs it.
Error read(std::string_view bytes, Message& message);

// The length of the message with which a stream goes on; nothing until that is known.
constexpr size_t header_size = 12;
std::optional<size_t> size_of_first(std::string_view stream);

}  // namespace zan::bfcp
