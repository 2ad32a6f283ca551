// What conference servers write about a conference, in digits or in words.
#pragma once

#include <string_view>

namespace zan {

struct CallConferenceState;

// "00000110": five digits for the kind of meeting, then sound, picture and data. False: too short, nothing is known.
bool read_conference_type(std::string_view digits, CallConferenceState& conference);

// "Conf-serv/1 (MediaTypes/Voice.Data role/chairman Subject/RGFpbHk= groupuri/sip:team@company)". False: empty.
bool read_conference_words(std::string_view words, CallConferenceState& conference);

}  // namespace zan
