/*
 * Turns a Message into the bytes of BFCP and back. write() lays down the 12-byte header, appends
 * attributes for what the message holds and sets the length last. read() takes the header, checks
 * version and size, then hands the attributes one by one to take(), which passes the nested ones
 * on to read_request(). Both directions use the types and sizes at the top, and no state is kept
 * between calls.
 */
#include "platform/bfcp/message.h"

#include <algorithm>

namespace zan::bfcp {

namespace {

enum class Attribute : uint8_t {
    beneficiary_id = 1,
    floor_id,
    floor_request_id,
    priority,
    request_status,
    error_code,
    error_info,
    participant_provided_info,
    status_info,
    supported_attributes,
    supported_primitives,
    user_display_name,
    user_uri,
    beneficiary_information,
    floor_request_information,
    requested_by_information,
    floor_request_status,
    overall_request_status,
    conference_control_data = 120,  // our own
};
constexpr uint8_t last_known = 18;

constexpr size_t word = 4;  // everything begins at a whole one
// The length is a single byte and counts the type and itself too, so 253 + 2 = 255 is the most it
// can tell.
constexpr size_t most_in_attribute = 253;

size_t padded(size_t size) { return (size + word - 1) / word * word; }

// ---- Writing

void add16(std::string& bytes, size_t value) {
    bytes += static_cast<char>(value >> 8);
    bytes += static_cast<char>(value);
}

void add32(std::string& bytes, uint32_t value) {
    add16(bytes, value >> 16);
    add16(bytes, value & 0xFFFF);
}

void add(std::string& bytes, Attribute type, std::string_view value) {
    // Our own attribute goes out without the mandatory bit, so that a far end may pass over it:
    // 120 becomes 240, while floor_id becomes 2 << 1 | 1 = 5.
    const bool is_mandatory = static_cast<uint8_t>(type) <= last_known;
    bytes += static_cast<char>(static_cast<uint8_t>(type) << 1 | is_mandatory);
    // The padding isn't counted: three bytes of value give 5, though 8 are taken up. It is
    // reckoned from the whole string, so the attribute has to begin at a multiple of four.
    bytes += static_cast<char>(value.size() + 2);
    bytes += value;
    bytes.resize(padded(bytes.size()));
}

void add(std::string& bytes, Attribute type, uint16_t value) {
    std::string two;
    add16(two, value);
    add(bytes, type, two);
}

// A number, and attributes that say more of it.
template <typename AddInner>
void add_group(std::string& bytes, Attribute type, uint16_t id, AddInner add_inner) {
    std::string inner(2, '\0');  // so that the padding inside fits
    add16(inner, id);
    add_inner(inner);
    // add() puts the real type and length where the two zeros were. Without them the id would end
    // at byte 2 instead of 4, and nested attributes would be padded two bytes off.
    add(bytes, type, std::string_view(inner).substr(2));
}

void add(std::string& bytes, const FloorRequest& request) {
    add_group(bytes, Attribute::floor_request_information, request.id, [&](std::string& inner) {
        add_group(inner, Attribute::overall_request_status, request.id, [&](std::string& status) {
            // The status is the upper byte and the place in the queue, left at 0, the lower one:
            // granted gives 0x0300.
            add(status, Attribute::request_status, static_cast<uint16_t>(static_cast<uint8_t>(request.status) << 8));
        });
        for (const uint16_t floor : request.floors)
            add_group(inner, Attribute::floor_request_status, floor, [](std::string&) {});
        if (request.beneficiary)
            add_group(inner, Attribute::beneficiary_information, request.beneficiary, [](std::string&) {});
    });
}

void add_supported(std::string& bytes, const std::vector<Primitive>& supported) {
    if (supported.empty()) return;
    std::string primitives, attributes;
    for (const Primitive primitive : supported) primitives += static_cast<char>(primitive);
    for (uint8_t attribute = 1; attribute <= last_known; ++attribute) attributes += static_cast<char>(attribute << 1);
    add(bytes, Attribute::supported_primitives, primitives);
    add(bytes, Attribute::supported_attributes, attributes);
}

// ---- Reading

uint16_t number16(std::string_view bytes) {
    // A plain char may be signed, and a byte such as 0xF0 would then fill the upper bits with
    // ones. 0x01 0x2C gives 300. Callers make sure beforehand that both bytes are there.
    return static_cast<uint16_t>(static_cast<uint8_t>(bytes[0]) << 8 | static_cast<uint8_t>(bytes[1]));
}

uint32_t number32(std::string_view bytes) {
    return static_cast<uint32_t>(number16(bytes)) << 16 | number16(bytes.substr(2));
}

// Calls `take(type, value, is_mandatory)` for each attribute, until it objects to one.
template <typename Take>
Error read_attributes(std::string_view bytes, Take take) {
    while (!bytes.empty()) {
        if (bytes.size() < 2) return Error::unreadable;
        const auto type = static_cast<uint8_t>(bytes[0]), length = static_cast<uint8_t>(bytes[1]);
        // Below 2 the subtraction for the value would wrap, and 0 would never move the loop on.
        // More than what is left would reach past the end.
        if (length < 2 || length > bytes.size()) return Error::unreadable;
        const bool is_mandatory = type & 1;
        const std::string_view value = bytes.substr(2, length - 2u);
        if (const Error error = take(static_cast<Attribute>(type >> 1), value, is_mandatory); error != Error::none)
            return error;
        // The last attribute may come without its padding: with length 5 and 5 bytes left,
        // removing 8 would be too many.
        bytes.remove_prefix(std::min(padded(length), bytes.size()));
    }
    return Error::none;
}

bool is_group(Attribute type) {
    return type >= Attribute::beneficiary_information && type <= Attribute::overall_request_status;
}

// The shortest value with which an attribute makes sense.
size_t least_size(Attribute type) {
    // number16(), value[0] and substr(2) rely on this check, which take() and read_request() make
    // first. It goes by the order of the enumeration: types up to 5 hold a 16-bit value.
    if (type <= Attribute::request_status || is_group(type)) return 2;
    return type == Attribute::error_code ? 1 : 0;
}

Error read_request(std::string_view bytes, FloorRequest& request, int depth = 0) {
    return read_attributes(bytes, [&](Attribute type, std::string_view value, bool) {
        if (value.size() < least_size(type)) return Error::unreadable;
        switch (type) {
            case Attribute::request_status:
                request.status = static_cast<RequestStatus>(value[0]);
                return Error::none;
            case Attribute::beneficiary_information:
                request.beneficiary = number16(value);
                return Error::none;
            case Attribute::floor_request_status:
                request.floors.push_back(number16(value));
                [[fallthrough]];
            case Attribute::overall_request_status:
                // The status lies one level deeper, so the function calls itself once and fills
                // the same request. At depth 1 a further group of this kind is refused, which
                // keeps input from driving the recursion on.
                return depth ? Error::unreadable : read_request(value.substr(2), request, depth + 1);
            default:
                return Error::none;
        }
    });
}

Error take(Message& message, Attribute type, std::string_view value, bool is_mandatory) {
    if (value.size() < least_size(type)) return Error::unreadable;
    switch (type) {
        case Attribute::beneficiary_id:
            message.beneficiary = number16(value);
            break;
        case Attribute::floor_id:
            message.floors.push_back(number16(value));
            break;
        case Attribute::floor_request_id:
            message.request = number16(value);
            break;
        case Attribute::error_code:
            message.error = static_cast<Error>(value[0]);
            message.error_details = value.substr(1);
            break;
        case Attribute::supported_primitives:
            for (const char primitive : value) message.supported.push_back(static_cast<Primitive>(primitive));
            break;
        case Attribute::floor_request_information:
            message.requests.push_back({.id = number16(value)});
            return read_request(value.substr(2), message.requests.back());
        case Attribute::conference_control_data:
            message.data += value;
            break;
        default:
            // Known types without a case here and foreign optional ones are passed over. A foreign
            // mandatory one ends the reading, and its type is kept, shifted as on the wire: 30
            // gives 60.
            if (static_cast<uint8_t>(type) <= last_known || !is_mandatory) break;
            message.error_details = static_cast<char>(static_cast<uint8_t>(type) << 1);
            return Error::unknown_mandatory_attribute;
    }
    return Error::none;
}

}  // namespace

std::string write(const Message& message) {
    std::string bytes;
    const bool tells_answers = message.version == for_datagrams;
    // Version 2 gives 0x50 for an answer and 0x40 otherwise; version 1 gives 0x20 whatever
    // is_answer says.
    bytes += static_cast<char>(message.version << 5 | (tells_answers && message.is_answer) << 4);
    bytes += static_cast<char>(message.primitive);
    add16(bytes, 0);
    add32(bytes, message.conference);
    add16(bytes, message.transaction);
    add16(bytes, message.user);

    for (const uint16_t floor : message.floors) add(bytes, Attribute::floor_id, floor);
    if (message.request) add(bytes, Attribute::floor_request_id, *message.request);
    if (message.beneficiary) add(bytes, Attribute::beneficiary_id, *message.beneficiary);
    for (const FloorRequest& request : message.requests) add(bytes, request);
    if (message.error != Error::none)
        add(bytes, Attribute::error_code, static_cast<char>(message.error) + message.error_details);
    add_supported(bytes, message.supported);
    // 600 bytes go out as 253, 253 and 94, which take() joins again in the order they come.
    for (std::string_view rest = message.data; !rest.empty();
         rest.remove_prefix(std::min(rest.size(), most_in_attribute)))
        add(bytes, Attribute::conference_control_data, rest.substr(0, most_in_attribute));

    std::string length;
    // The header doesn't count, and add() pads each attribute, so the division leaves no rest:
    // with one floor_id there are 16 bytes, and the length is 1.
    add16(length, (bytes.size() - header_size) / word);
    return bytes.replace(2, 2, length);
}

Error read(std::string_view bytes, Message& message) {
    message = {};
    if (bytes.size() < header_size) return Error::wrong_length;
    const auto first = static_cast<uint8_t>(bytes[0]);
    message.version = first >> 5;
    message.is_answer = first >> 4 & 1;
    message.primitive = static_cast<Primitive>(bytes[1]);
    message.conference = number32(bytes.substr(4));
    message.transaction = number16(bytes.substr(8));
    message.user = number16(bytes.substr(10));
    if (message.version != for_streams && message.version != for_datagrams) return Error::unsupported_version;
    const bool is_part = first >> 3 & 1;
    if (is_part) return Error::unreadable;
    // Neither a missing end nor extra bytes will do: a length of 1 means exactly 16 bytes.
    if (bytes.size() != size_of_first(bytes)) return Error::wrong_length;
    return read_attributes(bytes.substr(header_size), [&](Attribute type, std::string_view value, bool is_mandatory) {
        return take(message, type, value, is_mandatory);
    });
}

std::optional<size_t> size_of_first(std::string_view stream) {
    // The length stands in the third and fourth byte, so the first word is enough. The most it can
    // tell is 12 + 65535 * 4 = 262152 bytes.
    if (stream.size() < word) return std::nullopt;
    return header_size + number16(stream.substr(2)) * word;
}

}  // namespace zan::bfcp
