// What a conference server says during a call.
#include "calls/changes/change_notices.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/far_end.h"
#include "common/text.h"
#include "events/conference_of_call.h"
#include "events/conferences.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

// The flag is noted before the branch, so the call knows of the data conference whoever is told. A
// notice without data doesn't clear it. With the conference control on, only that control is told
// and the client hears nothing.
void on_data_conference(Call& call, const DataConferenceNotice& notice) {
    if (notice.has_data) call.conference.media |= conference_data;
    if (conference_control_is_on()) return tell_conference_control_of_data(call, notice);
    CALL_S_DATACONF_PARAM parameters{};
    parameters.ulCallID = call.id;
    copy_text(parameters.data_conf_id, text_of(notice.conference_id));
    copy_text(parameters.pass_code, text_of(notice.pass_code));
    parameters.be_p2p_data_conf = notice.has_data;
    tell(events::data_conference, call.id, parameters);
}

void on_conference_information(uint32_t call_id, const ConferenceInformation& information) {
    constexpr uint32_t not_found = 404;
    // Telephones that don't know the question may say yes to it all the same.
    const bool says_nothing = information.result == 0 && !information.address[0] && !information.conference_id[0];
    CALL_S_IMS_CONF_INFO answer{};
    // A result of 0 with neither address nor conference id becomes 404 with the text "No
    // Conference". If either of them is there, the 0 stands, and an error from the server is
    // passed on with its own text.
    answer.ulResult = says_nothing ? not_found : information.result;
    copy_text(answer.acErrorText, says_nothing ? "No Conference" : text_of(information.error));
    copy_text(answer.acConfUrl, text_of(information.address));
    copy_text(answer.acConfID, text_of(information.conference_id));
    copy_text(answer.acTerminalID, text_of(information.terminal_id));
    copy_text(answer.acConfPwd, text_of(information.password));
    tell(events::conference_information, call_id, answer);
}

}  // namespace zan
