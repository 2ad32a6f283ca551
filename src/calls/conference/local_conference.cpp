#include "calls/conference/local_conference.h"

#include "calls/conference/conference_record.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

Result create_local_conference(Call& call) {
    if (const uint32_t refused = refuse_sound_elsewhere(call)) return refused;
    LocalConference& conference = local_conference();
    if (conference.state == CALL_E_LOCAL_CONF_STATE_CREATED)
        set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    if (conference.created) {
        LOG_ERROR("Local conf has been created !");
        return CALL_E_ERR_LOCALCONF_EXISTS;
    }
    if (!config::sip_account(call.account)) {
        LOG_ERROR("Get SIP Account (ID=%u) Error!", call.account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    uint32_t type = 0;
    if (const uint32_t result = config::get_local_conference_type(&type)) return result;
    constexpr uint32_t by_desk_phone = 2;
    conference = {.created = true,
                  .type = type == by_desk_phone ? 0 : type,
                  .account = call.account,
                  .creator_call = call.id,
                  .creator_line = call.line.id,
                  .state = CALL_E_LOCAL_CONF_STATE_CREATED};
    return conference.add(call.id);
}

Result drop_local_conferee(Call& call) { return end_call(call); }

void end_local_conference() {
    // Who has only been asked to come belongs to it, too. The call that it was prepared for goes on without others.
    std::vector<uint32_t> members = local_conference().call_ids();
    const std::vector prepared_for{local_conference().creator_call};
    if (members == prepared_for && local_conference().state == CALL_E_LOCAL_CONF_STATE_CREATED) members.clear();
    for (const Call& call : all_calls())
        if (call.joins_local_conference) members.push_back(call.id);
    set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    for (const uint32_t call_id : members)
        if (Call* call = find_call(call_id)) logged(end_call(*call));
}

}  // namespace zan
