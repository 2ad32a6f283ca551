/*
 * Reads the two ways in which a server describes a conference, a row of digits and a line of
 * words, into the state kept with the call. The words are cut into pieces step by step as views of
 * the caller's text, and only what is kept gets copied.
 */
#include "calls/conference/conference_texts.h"

#include "calls/call_conference_state.h"
#include "common/log.h"
#include "platform/crypto/crypto.h"

namespace zan {

namespace {

constexpr size_t longest_words = 255, longest_subject = 128;

// The end of the piece may be the end of the brackets around all of them.
std::string_view without_bracket(std::string_view value) {
    if (value.ends_with(')')) value.remove_suffix(1);
    return value;
}

// Without a separator the whole text is the piece and nothing is left, which is what ends the
// loops of the callers.
std::string_view next_piece(std::string_view& text, char separator) {
    const size_t end = text.find(separator);
    const std::string_view piece = text.substr(0, end);
    text = end == text.npos ? std::string_view() : text.substr(end + 1);
    return piece;
}

uint32_t media_named(std::string_view names) {
    constexpr struct {
        std::string_view name;
        uint32_t media;
    } known[] = {{"Voice", conference_sound},     {"Video", conference_picture},
                 {"HDVideo", conference_picture}, {"Telepresence", conference_picture},
                 {"Data", conference_data},       {"DesktopSharing", conference_desktop}};
    uint32_t media = 0;
    while (!names.empty()) {
        const std::string_view name = next_piece(names, '.');
        // Only the start of a name has to match, so the closing bracket in "Voice.Video)" does no
        // harm and both are found. HDVideo needs its own row because it doesn't start with Video.
        // Unknown names add nothing.
        for (const auto& row : known)
            if (name.starts_with(row.name)) media |= row.media;
    }
    return media;
}

std::string subject_in(std::string_view base64, const std::string& otherwise) {
    const auto subject = crypto::from_base64(without_bracket(base64));
    if (!subject) return otherwise;
    return std::string(subject->begin(), subject->end()).substr(0, longest_subject);
}

}  // namespace

bool read_conference_type(std::string_view digits, CallConferenceState& conference) {
    // The seventh and eighth digits are read below, so shorter texts must stop here.
    if (digits.size() < 8) {
        LOG_DEBUG("conference type %.*s is too short", static_cast<int>(digits.size()), digits.data());
        conference.topology = unknown_topology;
        return false;
    }
    // "00000011" gives the simple topology with sound, picture and data; "10000010" gives the
    // topology of one picture, with sound and picture.
    conference.topology = digits.starts_with("00000") ? simple_topology : topology_of_one_picture;
    conference.media = conference_sound;
    if (digits[6] == '1') conference.media |= conference_picture;
    if (digits[7] == '1') conference.media |= conference_data;
    return true;
}

bool read_conference_words(std::string_view words, CallConferenceState& conference) {
    if (words.empty()) return false;
    words = words.substr(0, longest_words);
    // An address from earlier words doesn't outlive new ones without it, whereas the subject stays
    // when it is missing or can't be decoded.
    conference.group_uri.clear();
    while (!words.empty()) {
        std::string_view value = next_piece(words, ' ');
        // Only the first slash parts key from value, so an address keeps its own slashes.
        const std::string_view key = next_piece(value, '/');
        if (key == "(MediaTypes") {
            // If no name is known, the media read earlier, perhaps from the digits, stay as they
            // are.
            if (const uint32_t media = media_named(value)) conference.media = media;
        } else if (key == "Subject") {
            conference.text = subject_in(value, conference.text);
        } else if (key == "groupuri") {
            conference.group_uri = without_bracket(value);
        }
    }
    conference.topology = topology_in_words;
    return true;
}

}  // namespace zan
