// Requests that concern all accounts, or that older clients still send.

#include "calls/feature_codes/features.h"
#include "common/account_of_call.h"
#include "common/protocol.h"
#include "service/requests/request.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

// Every registered account tells its server; the first failure is the answer.
template <uint32_t ipt_type>
void switch_everywhere(Request& request) {
    uint32_t result = CALL_E_ERR_UNREGISTERED;
    for (uint32_t account = 0; account < account_count; ++account) {
        uint32_t state = unregistered;
        if (get_registration_state(account, protocol_sip, &state) != 0 || state != registered) continue;
        call_s_ipt_data data{};
        data.enIPTServiceType = ipt_type;
        const uint32_t switched = services::switch_feature(account, data);
        if (result == CALL_E_ERR_UNREGISTERED || result == 0) result = switched;
    }
    request.reply(result);
}

// Clients send these in their usual course and expect nothing but an answer.
void only_answer(Request& request) { request.reply(0); }

constexpr uint32_t do_not_disturb_on = 1, do_not_disturb_off = 2, absent_on = 42, absent_off = 43;

constexpr RequestRow rows[] = {
    {CALL_E_MSG_SET_DND_ALL_ON, switch_everywhere<do_not_disturb_on>},
    {CALL_E_MSG_SET_DND_ALL_OFF, switch_everywhere<do_not_disturb_off>},
    {CALL_E_MSG_SET_ABSENT_ALL_ON, switch_everywhere<absent_on>},
    {CALL_E_MSG_SET_ABSENT_ALL_OFF, switch_everywhere<absent_off>},
    {CALL_E_MSG_CALL_DEL_VIDEO_RESPONSE, only_answer},
    {CALL_E_MSG_ACCEPT_PAGING, only_answer},
    {CALL_E_MSG_END_PAGING, only_answer},
    {CALL_E_MSG_VIDEOCONF_SET_VIDEO_WND_POS, only_answer},
    {CALL_E_MSG_SET_VPUORDER_ENABLE, only_answer},
    {CALL_E_MSG_SET_BLFLIST, only_answer},
    {CALL_E_MSG_INIT_VYRE_AUDIO, only_answer},
    {CALL_E_MSG_UINIT_VYRE_AUDIO, only_answer},
};

}  // namespace

constinit const std::span<const RequestRow> core_requests = rows;

}  // namespace zan
