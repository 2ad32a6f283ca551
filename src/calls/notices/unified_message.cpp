// Messages of the unified-messaging server. A system message brings a meeting notice along.

#include <optional>

#include "calls/notices/system_notices.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "platform/crypto/crypto.h"

namespace zan {

namespace {

constexpr std::string_view line_end = "\r\n", transfer_encoding = "content-transfer-encoding";

using TextField = char (CALL_S_UM_MSG::*)[256];

struct Header {
    std::string_view name;
    TextField field;
    bool declares_namespace = false;  // "NS: name value" instead of "name: value"
};

constexpr Header headers[] = {
    {"NS: MsgExt", &CALL_S_UM_MSG::acMsgExtNs, true},
    {"MsgExt.msgSvcType", &CALL_S_UM_MSG::acMsgSvcType},
    {"MsgExt.localMsgID", &CALL_S_UM_MSG::acLocalMsgID},
    {"MsgExt.msgSort", &CALL_S_UM_MSG::MsgSort},
    {"MsgExt.validTime", &CALL_S_UM_MSG::acValidTime},
    {"MsgExt.srcPrority", &CALL_S_UM_MSG::acSrcPrority},
    {"MsgExt.submitTime", &CALL_S_UM_MSG::acSubmitTime},
    {"MsgExt.hasAttachment", &CALL_S_UM_MSG::acHasAttachment},
    {"MsgExt.historyMsgNotify", &CALL_S_UM_MSG::acHistoryMsgNotify},
    {"MsgExt.anonMsg", &CALL_S_UM_MSG::acAnonMsg},
    {"NS: imdn", &CALL_S_UM_MSG::acImdnNs, true},
    {"content-type", &CALL_S_UM_MSG::acContentType},
    {transfer_encoding, &CALL_S_UM_MSG::acContentTransferEncoding},
};

// With the blank after the colon, as clients know it; "" when it is missing or doesn't fit.
std::string_view value_of(std::string_view text, std::string_view name, bool declares_namespace = false) {
    constexpr size_t longest = 255;
    const size_t found = text.find(name);
    if (found == text.npos) return {};
    size_t begin = found + name.size();
    if (!declares_namespace) begin = text.find(':', found) + 1;
    const size_t end = begin == 0 ? text.npos : text.find(line_end, begin);
    return end == text.npos || end - begin > longest ? std::string_view() : text.substr(begin, end - begin);
}

template <size_t size>
void take_tagged(char (&field)[size], std::string_view text, const std::string& tag) {
    const std::string opening = "<" + tag + ">", closing = "</" + tag + ">";
    const size_t found = text.find(opening), end = text.find(closing);
    const size_t begin = found + opening.size();
    if (found != text.npos && end != text.npos && end >= begin) copy_text(field, text.substr(begin, end - begin));
}

CALL_S_MEETING_MSG meeting_in(std::string_view text) {
    CALL_S_MEETING_MSG meeting{};
    take_tagged(meeting.meeting_topic, text, "TOPIC");
    take_tagged(meeting.meeting_time, text, "MeetingTime");
    take_tagged(meeting.converner, text, "Convener");
    take_tagged(meeting.access_number, text, "AccessNumber");
    take_tagged(meeting.host, text, "Host");
    take_tagged(meeting.security_code, text, "SecurityCode");
    take_tagged(meeting.start_data, text, "StartDate");
    take_tagged(meeting.validity_peroid_data, text, "ValidityPeriod");
    take_tagged(meeting.conf_id, text, "ConfID");
    take_tagged(meeting.host_id, text, "HostID");
    take_tagged(meeting.content, text, "IMContent");
    take_tagged(meeting.attendee, text, "Attendee");
    return meeting;
}

bool contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

enum MessageType : uint32_t { instant = 0, system = 1 };

std::optional<MessageType> type_of(std::string_view text) {
    const std::string_view type = value_of(text, "MsgExt.msgType");
    if (contains(type, "IM")) return instant;
    if (contains(type, "SYSTEM")) return system;
    return std::nullopt;
}

// What stands behind the last header.
std::optional<std::string_view> content_of(std::string_view text) {
    const size_t last_header = text.find(transfer_encoding);
    const size_t end = last_header == text.npos ? text.npos : text.find(line_end, last_header);
    if (end == text.npos) return std::nullopt;
    return text.substr(end + line_end.size());
}

bool tell_meeting(uint32_t account, std::string_view notice) {
    const auto decoded = crypto::from_base64(notice);
    if (!decoded) {
        LOG_ERROR("the meeting notice can't be decoded");
        return false;
    }
    tell(events::meeting_message, account, meeting_in(std::string(decoded->begin(), decoded->end())));
    return true;
}

}  // namespace

bool on_unified_message(uint32_t account, const char* sender, const char* body) {
    CALL_S_UM_MSG message{};
    if (!config::sip_account(account) || !sender || !body || !copy_text(message.acFromUserNum, sender)) {
        LOG_ERROR("a message for account %u has no sender or text", account);
        return false;
    }
    const std::string_view text = body;
    message.ulAccountID = account;
    for (const Header& header : headers)
        copy_text(message.*header.field, value_of(text, header.name, header.declares_namespace));

    const auto type = type_of(text);
    const auto content = content_of(text);
    if (!type || !content || contains(text_of(message.MsgSort), "3")) {
        LOG_ERROR("a message for account %u is of no kind that is shown", account);
        return false;
    }
    message.MsgType = *type;
    if (type == system && contains(sender, "@")) {
        LOG_WARNING("a meeting that %s announces isn't shown: only the account's own domain may do that", sender);
        return false;
    }
    copy_text(message.acContent, *content);
    // Not more than is there: anybody may write a long message.
    message.ulContentLen = static_cast<uint32_t>(line_end.size() + text_of(message.acContent).size());

    if (type == system && !tell_meeting(account, *content)) return false;
    tell(events::unified_message, account, message);
    return true;
}

}  // namespace zan
