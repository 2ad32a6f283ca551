// The smaller things that the far end, or a server, says about a call.
#include <strings.h>

#include "calls/call_record.h"
#include "calls/conference/conference_speakers.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"

namespace zan {

void on_answered_elsewhere(Call& call) { call.end.completed_elsewhere = true; }

// A body can serve twice: a list of speakers is evaluated first, and goes to the client as dialog
// info as well if its type is registered for the account. With an unregistered type the result is
// 0 if it told the speakers, and 1 otherwise.
Result on_dialog_info(Call& call, const ContentType& type, const char* body) {
    const bool tells_speakers =
        !strcasecmp(type.subtype, conference_speakers_type) && tell_conference_speakers(call.id, body);
    CALL_S_DIALOG_INFO info{};
    copy_text(info.media_type, text_of(type.type));
    copy_text(info.sub_media_type, text_of(type.subtype));
    copy_text(info.body, text_or_empty(body));
    if (!config::content_type_is_registered(call.account, info.media_type, info.sub_media_type)) {
        if (tells_speakers) return 0;
        LOG_ERROR("not find same content type in config");
        return 1;
    }
    return try_to_tell(events::dialog_info, call.id, call.account, info);
}

void on_check_sync(uint32_t account, bool need_reboot) {
    LOG_INFO("CALL_NotifyCheckSync accountid[%u], bNeedReboot[%u]", account, need_reboot);
}

// The label lets on_presentation_released recognise a release that concerns this side, and focus
// makes fit_slides choose the formats for a conference. Both are set before on_multipoint_reported
// runs.
void on_conference_label(Call& call, uint8_t m, uint8_t t) {
    call.media.presentation.own_label = {m, t};
    call.conference.focus = true;
    on_multipoint_reported(call);
}

void on_busy_there(Call& call) { tell(events::call_busy, call.id); }
void on_portrait(Call& call, const char* address) { tell(events::portrait, call.id, address); }

// Unlike the handlers above, these two get a bare id and pass it on without looking up the call.
void on_site_call(uint32_t call_id) { tell(events::paying_site_indicated, call_id); }
void on_empty_capabilities(uint32_t call_id) { tell(events::null_capabilities_received, call_id); }

}  // namespace zan
