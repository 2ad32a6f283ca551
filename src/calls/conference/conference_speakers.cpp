/*
 * Turns an XML notice about a call's conference into an event that names the first two speakers.
 * Notices of another kind are logged and answered with false, and the client isn't told.
 */
#include "calls/conference/conference_speakers.h"

#include <pugixml.hpp>

#include "common/log.h"
#include "common/text.h"
#include "events/conference_of_call.h"

namespace zan {

namespace {

constexpr size_t longest_name = 64;

// "2001/1/2/3#2002/4/5/6": who speaks, and how well each is heard.
std::string_view name_of_next(std::string_view& speakers) {
    // From the example above, the first call gives "2001" and leaves "2002/4/5/6", the second
    // gives "2002" and leaves nothing. Further calls give empty names.
    const size_t end = speakers.find('#');
    const std::string_view speaker = speakers.substr(0, end);
    speakers = end == speakers.npos ? std::string_view() : speakers.substr(end + 1);
    return speaker.substr(0, speaker.find('/')).substr(0, longest_name);
}

}  // namespace

bool tell_conference_speakers(uint32_t call_id, const char* body) {
    pugi::xml_document document;
    if (!document.load_string(body ? body : "")) {
        LOG_ERROR("what was said of the speakers isn't XML");
        return false;
    }
    const pugi::xml_node notice = document.child("NorlayTAS");
    const pugi::xml_node quality = notice.child("network-quality");
    // Missing elements need no test of their own: pugixml gives empty texts for them, which fail
    // these comparisons.
    if (std::string_view(notice.child_value("service")) != "9" ||
        std::string_view(notice.child_value("cmd-type")) != "260" || !quality) {
        LOG_ERROR("a notice of another kind than speakers");
        return false;
    }
    std::string_view speakers = quality.child_value();
    CALL_S_CONF_SPEAKER heard{};
    copy_text(heard.acSpeakerNum, name_of_next(speakers));
    // With a single speaker this text stays empty.
    copy_text(heard.acSecondText, name_of_next(speakers));
    tell(events::speakers_in_call, call_id, heard);
    return true;
}

}  // namespace zan
