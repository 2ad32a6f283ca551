/*
 * Fills one fixed record from a notice about the paired telephone and sends it as an event;
 * tell_client does the same and drops the result.
 */
#include "linkage/client_notices.h"

#include <tuple>

#include "common/text.h"
#include "events/paired_phone.h"

namespace zan::linkage {

Result try_to_tell_client(uint32_t event, const ClientNotice& notice) {
    CALL_S_JOINT_CMD_INFO record{};
    record.ulSipAccountID = notice.account;
    record.ulCallID = notice.call;
    record.ulTransferSourceID = notice.transferred_from;
    record.ulConfID = notice.conference;
    record.enCommand = static_cast<int32_t>(event);
    copy_text(record.acCallNum, notice.number);
    // Counted from the copied field, so that number and length agree in the record.
    record.ulCallNumLen = static_cast<uint32_t>(text_of(record.acCallNum).size());
    // Abilities of 0 count as none, and the result is sent.
    record.ulResult = notice.abilities ? notice.abilities : static_cast<uint32_t>(notice.result);
    copy_text(record.acConfID, notice.conference_id);
    copy_text(record.acConfPwd, notice.pass_code);
    return try_to_tell(events::PairedPhone{event}, notice.account, notice.service, record);
}

void tell_client(uint32_t event, const ClientNotice& notice) { std::ignore = try_to_tell_client(event, notice); }

}  // namespace zan::linkage
