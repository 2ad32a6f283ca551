// A client switches features of the telephone system, diverts, parks and picks up calls.

#include "accounts/shared_lines.h"
#include "calls/feature_codes/features.h"
#include "calls/feature_codes/service_codes.h"
#include "calls/find_call.h"
#include "calls/incoming/divert_call.h"
#include "calls/outgoing/special_calls.h"
#include "calls/pickup_and_park/park_and_call_back.h"
#include "calls/pickup_and_park/pickup.h"
#include "calls/recording.h"
#include "calls/transfer/transfer.h"
#include "calls/transfer/transfer_call.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "service/requests/request_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/event_ids.h"
#include "zan_call/service_rights.h"

namespace zan {
namespace {

template <uint32_t ipt_type>
void switch_feature(Request& request) {
    call_s_ipt_data data{};
    data.enIPTServiceType = ipt_type;
    request.reply(services::switch_feature(request.p1(), data));
}

void switch_given_feature(Request& request) {
    const auto* data = request.record<call_s_ipt_data>();
    request.reply(data ? services::switch_feature(request.p1(), *data) : Result{CALL_E_ERR_PARAM_ERROR});
}

void switch_any_feature(Request& request) {
    call_s_ipt_data data{};
    data.enIPTServiceType = request.p2();
    request.reply(services::switch_feature(request.p1(), data));
}

template <uint32_t ipt_type>
void switch_barring(Request& request) {
    const auto* record = request.record<call_s_ipt_data>();
    if (!record) return request.reply(CALL_E_ERR_PARAM_ERROR);
    call_s_ipt_data data = *record;
    data.enIPTServiceType = ipt_type;
    request.reply(services::switch_feature(request.p1(), data));
}

// A forward to the voice mailbox takes the place of a forward to a number.
call_s_ipt_data replaced_forward(const call_s_ipt_data& data, const char* client) {
    call_s_ipt_data former{};
    const ForwardKind forward = forward_kind_of(data.enIPTServiceType);
    call_s_serviceright_cfg rights{};
    if (forward.destination != 1 || forward.off != 0 || config::get_service_rights(0, &rights)) return former;
    const call_s_service_param& numbers = rights.param;
    const char* number[] = {numbers.callforwardunconditionnum, numbers.callforwardonbusynum,
                            numbers.callforwardnoreplynum, numbers.callforwardofflinenum};
    copy_text(former.acRecvNotifyApp, client);
    former.enIPTServiceType = ipt_type_of({forward.kind, 0, 1});
    copy_text(former.data.forward.number, text_of(number[forward.kind], sizeof(numbers.callforwardonbusynum)));
    former.cancel_next_if_failed = 1;
    return former;
}

void switch_feature_everywhere(Request& request) {
    const auto* data = request.record<call_s_ipt_data>();
    if (!data) return request.reply(CALL_E_ERR_PARAM_ERROR);
    if (request.p1() == 1) {
        const call_s_ipt_data former = replaced_forward(*data, request.sender());
        if (former.data.forward.number[0]) logged(services::switch_feature_everywhere(former));
    }
    request.reply(services::switch_feature_everywhere(*data));
}

void set_forward(Request& request) {
    constexpr uint32_t most_settings = 24;
    const uint32_t count = request.p1();
    const auto* settings = count <= most_settings ? request.record<call_s_forward_info>(count) : nullptr;
    request.reply(services::set_forwarding(request.sender(), {settings, settings ? count : 0}));
}

// The client learns of a failure by an event.
void divert(Request& request) {
    const uint32_t result = for_call<services::divert_call>(request.p1(), request.text());
    if (result) tell(events::call_divert_failed, request.p1(), result);
    if (request.waits()) request.reply(result);
}

void divert_to_voicemail(Request& request) {
    const uint32_t result = for_call<services::divert_call>(request.p1(), request.text());
    if (result) tell(events::one_key_to_voicemail_refused, request.p1(), result);
    request.reply(result);
}

void transfer_to_voicemail(Request& request) {
    request.reply(for_call<services::blind_transfer>(request.p1(), request.text(), true));
}

uint32_t join_bridge(Call& call) {
    call.line.in_bridge = true;
    return 0;
}

Result park(Call& call) {
    const uint32_t call_id = call.id;
    call_s_service_info codes{};
    if (config::get_service_right(call.account, CALL_E_SERVICE_RIGHT_TYPE_CALLPARK, &codes))
        return CALL_E_ERR_PARAM_ERROR;
    if (codes.right != 1) return CALL_E_ERR_NO_SERVICE_RIGHT;
    call.parked = true;
    const uint32_t result = services::blind_transfer(call, codes.activeaccesscode);
    if (result && find_call(call_id)) call.parked = false;
    return result;
}

void park_at(Request& request) {
    const Call* call = find_call(request.p1());
    request.reply(services::park(call ? call->account : 0, request.text()));
}

template <auto pick_up>
void pick_up_call(Request& request) {
    request.reply(for_call<pick_up>(request.p1(), request.p2(), request.record<CALL_S_GROUP_RING>()));
}

template <bool in>
void sign_hunt_group(Request& request) {
    request.reply(for_call<services::sign_hunt_group>(request.p1(), in, request.text()));
}

void get_service_code(Request& request) {
    const auto* data = request.record<call_s_ipt_data>();
    std::string code;
    const uint32_t result =
        data ? services::hunt_group_code(request.p1(), *data, &code) : Result{CALL_E_ERR_PARAM_ERROR};
    char text[256] = "";
    copy_text(text, code);
    request.reply(result, request.p1(), 0, 0, bytes_of(text));
}

void echo(Request& request) { request.reply(0, request.p1(), request.p2(), request.p3(), request.body()); }

constexpr RequestRow rows[] = {
    {CALL_E_MSG_SET_DND_ON, switch_feature<1>},
    {CALL_E_MSG_SET_DND_OFF, switch_feature<2>},
    {CALL_E_MSG_SET_ALERT_SILENCE_ON, switch_feature<7>},
    {CALL_E_MSG_SET_ALERT_SILENCE_OFF, switch_feature<8>},
    {CALL_E_MSG_SET_PRIVACY_ON, switch_feature<9>},
    {CALL_E_MSG_SET_PRIVACY_OFF, switch_feature<10>},
    {CALL_E_MSG_SET_DICF_ON, switch_feature<40>},
    {CALL_E_MSG_SET_DICF_OFF, switch_feature<41>},
    {CALL_E_MSG_SET_ABSENT_ON, switch_feature<42>},
    {CALL_E_MSG_SET_ABSENT_OFF, switch_feature<43>},
    {CALL_E_MSG_SET_MCID, switch_feature<44>},
    {CALL_E_MSG_SCAPRIVATE_SERVICE, switch_any_feature},
    {CALL_E_MSG_CALL_LIMIT_ON, switch_barring<ipt_barring_on>},
    {CALL_E_MSG_CALL_LIMIT_OFF, switch_barring<ipt_barring_off>},
    {CALL_E_MSG_SET_IPT_SERVICE, switch_given_feature},
    {CALL_E_MSG_SET_IPT_SERVICE_BATCH, switch_feature_everywhere},
    {CALL_E_MSG_SET_FORWARD, set_forward},
    {CALL_E_MSG_GET_SERVEICE_CODE, get_service_code},

    {CALL_E_MSG_RECORD_ON, answer<services::record_on>},
    {CALL_E_MSG_RECORD_OFF, answer<services::record_off>},
    {CALL_E_MSG_REGISTER_CALLBACK, answer<services::register_call_back>},
    {CALL_E_MSG_UNREGISTER_CALLBACK, answer<services::cancel_call_back>},
    {CALL_E_MSG_DIVERT_CALL, divert},
    {CALL_E_MSG_CALL_ONEKEY_TO_WM_ON_RINGING, divert_to_voicemail},
    {CALL_E_MSG_CALL_ONEKEY_TO_WM_ON_CALL, transfer_to_voicemail},
    {CALL_E_MSG_SET_CALLPARK, answer<for_call<park>>},
    {CALL_E_MSG_SET_DIRECTCALLPARK, park_at},
    {CALL_E_MSG_GET_CALLPARK, answer<for_call<services::retrieve_parked_call>>},
    {CALL_E_MSG_GROUP_PICKUP, pick_up_call<services::pick_up_group>},
    {CALL_E_MSG_DES_PICKUP, pick_up_call<services::pick_up_colleague>},
    {CALL_E_MSG_SERVERCONF_TRANSFERTOCONF_EX, answer<for_call<transfer_call_to_conference>>},

    {CALL_E_MSG_SHARELINE_PICKUP, answer<seize_line>},
    {CALL_E_MSG_SHARELINE_PICKUP_UNSUB, answer<release_line>},
    {CALL_E_MSG_SHARELINE_RETRIEVE, answer<for_call<services::call_shared_line>>},
    {CALL_E_MSG_SHARELINE_INSERT, answer<for_call<services::join_shared_line>>},
    {CALL_E_MSG_SHARELINE_IN_BRIDGE_CONF, answer<for_call<join_bridge>>},

    {CALL_E_MSG_HUNTGROUP_SIGNIN, sign_hunt_group<true>},
    {CALL_E_MSG_HUNTGROUP_SIGNOUT, sign_hunt_group<false>},
    {CALL_E_MSG_HUNTGROUP_GETSTATUS, echo},
};

}  // namespace

constinit const std::span<const RequestRow> supplementary_requests(rows);

}  // namespace zan
