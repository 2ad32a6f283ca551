// Calls move into a conference.

#include "calls/call_record.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/steps/operation_kinds.h"
#include "calls/transfer/transfer_call.h"
#include "calls/transfer/transfer_result.h"
#include "conferences/conferences.h"
#include "conferences/other_telephone.h"
#include "conferences/two_party.h"
#include "platform/sip/sip_api.h"
#include "zan_call/event_ids.h"

namespace zan::conferences {

namespace {

using namespace operation_rows;

// The target is copied because destroying the operation takes the original with it. The other
// telephone hears of the result only if the call still exists; the client hears of it in either
// case.
void tell_result(Operation& operation, uint32_t result) {
    const OperationTarget target = operation;
    destroy_operation(&operation);
    if (const Call* call = find_call(target.main_call)) other_telephone.hears_of_move(*call, result);
    tell_transferred_to_conference(target.conference, target.main_call, result);
}

// A call that ends before the server has answered counts as a failed move.
void moved_call_ended(Operation& operation, uint32_t) { tell_result(operation, failed); }

// The result is a template argument because the rows below hold plain handlers: one function
// serves success with 0 and failure with 1.
template <uint32_t result>
void transfer_answered(Operation& operation, uint32_t call_id) {
    tell_result(operation, result);
    // Its far end is in the conference now, or talks to nobody.
    hang_up_later(call_id);
}

constexpr OperationRow moving_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, moved_call_ended},
    {CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS, Party::main_call, transfer_answered<0>},
    {CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED, Party::main_call, transfer_answered<failed>},
};

// The other telephone is asked first. If it takes the matter on, no transfer is sent from here,
// but the operation stays open for the result.
Result send_transfer(const OperationTarget& target) {
    if (const Call* call = find_call(target.main_call); call && other_telephone.moves_call_in(*call)) return 0;
    return for_call<transfer_call_to_server_conference>(target.main_call, target.number.c_str());
}

constexpr OperationKind moving{.number = 13, .step = send_transfer, .ends_with_step = false, .rows = moving_rows};

// With "7001" as the account part, a booked conference reached by dialling 9000 gives
// "tel:9000;conference-id=7001". Any other with access code 55 gives "conf_557001", as does a
// booked one whose call is gone, with its own code.
std::string number_of(const Conference& conference) {
    char name[256] = "";
    logged(sip::account_of_uri(conference.name.c_str(), name, sizeof name));
    if (const Call* call = conference.was_booked ? find_call(conference.call) : nullptr)
        return "tel:" + call->remote.dialled_number + ";conference-id=" + name;
    return "conf_" + conference.access_code + name;
}

}  // namespace

// A conference named after its chairman takes the call in on this side, without a transfer. For
// the others, a call that already belongs to a conference is refused.
Result move_call(uint32_t id, uint32_t call_id) {
    return with(id, [=](Conference& conference) -> Result {
        const FoundCall call = look_up(call_id);
        if (!call) return call.error;
        if (conference.named_after_chairman) return join_here(conference, *call);
        if (find_by_call(call_id)) return CALL_E_ERR_PARAM_ERROR;
        return run_operation(moving, {.main_call = call_id, .number = number_of(conference), .conference = id});
    });
}

Result create_from_call(uint32_t call_id, const char* group_uri, uint32_t* id) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    if (find_by_call(call_id)) return CALL_E_ERR_PARAM_ERROR;
    const Opened opened = reserve_for(*call);
    if (!opened.conference) return opened.error;
    // Set before create(), because the waiting that begins there depends on it: no call from the
    // server is needed, and its time-out must not mistake the user's call for one.
    opened.conference->made_of_call = true;
    *id = opened.conference->id;
    const uint32_t refused = create(*id, group_uri);
    if (refused) give_up(*opened.conference);
    return refused;
}

}  // namespace zan::conferences
