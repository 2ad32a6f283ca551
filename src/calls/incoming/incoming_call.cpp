// Somebody calls: the call is taken in and told to the client, or refused.
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_life.h"
#include "calls/call_party_info.h"
#include "calls/call_refusals.h"
#include "calls/call_table.h"
#include "calls/call_timers.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/incoming/answer_call.h"
#include "calls/incoming/incoming_admission.h"
#include "calls/incoming/offered_call.h"
#include "calls/media/mutes.h"
#include "calls/media/negotiation.h"
#include "calls/media/session.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/addresses.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

// Empty until use_offer_rows is called, and then each call goes straight to the checks. Only the
// view is kept, so the rows must live as long as calls come in.
std::span<const OfferRow> first_lookers;

// What the far end is told, and what the client hears beside it.
struct TurnedAway {
    // Goes to the far end as the connection is closed, while client_cause becomes ulCause in the
    // client's event.
    Refusal refusal;
    uint32_t client_cause;
};
// The client can't tell some of these apart: busy and no_account carry the same refusal and the
// same cause 4.
constexpr TurnedAway unregistered_line{{480, 0}, 0}, no_account{{486, 1}, 4}, no_direct_calls{{403, 4}, 4},
    busy{{486, 1}, 4}, out_of_calls{{480, 1}, 4}, no_common_media{{488, 5}, 0};

Result refuse(const ConnectionInfo& info, const TurnedAway& why, uint32_t result) {
    // A connection that can't be closed is only logged, so that the client hears of the refusal in
    // any case. The result is handed back as it came.
    logged(signalling::end_connection(info.connection, info.protocol, why.refusal));
    tell_call_rejected(info, why.client_cause);
    return result;
}

bool account_exists(const ConnectionInfo& info) {
    return info.protocol == Protocol::sip ? config::sip_account(info.account) != nullptr
                                          : config::h323_account(info.account) != nullptr;
}

// A server that was too busy to renew a registration goes on sending calls to it.
bool may_be_called(const ConnectionInfo& info) {
    // Registration matters for SIP only; an H.323 call passes whatever state its account is in.
    if (info.protocol != Protocol::sip) return true;
    RegistrationState state{};
    logged(get_registration_state(info.account, Protocol::sip, &state));
    return state == RegistrationState::registering || state == RegistrationState::registered ||
           (state == RegistrationState::unregistered && sip::tries_to_register(info.account));
}

FoundCall record_for(const ConnectionInfo& info) {
    // A record that was prepared for this call is used only while it is still idle. If it is gone
    // or has moved on, the call gets a new one, and only a new one has its protocol set here.
    if (Call* awaiting = info.call_id ? find_call(info.call_id) : nullptr;
        awaiting && awaiting->state == CallState::idle)
        return {awaiting};
    const FoundCall call = open_call(info.account);
    if (call)
        call->protocol = info.protocol;
    else
        LOG_ERROR("Create Call Block Fail, ret:0x%x", call.error);
    return call;
}

// The new call takes the line of the one it replaces.
void take_over_line(Call& call) {
    Call* replaced = call.is_replacing ? find_call(call.replaced_call) : nullptr;
    if (!replaced) return;
    call.line.is_shared = replaced->line.is_shared;
    call.line.id = replaced->line.id;
    replaced->line.is_shared = false;
    replaced->line.id = no_id;
}

// Refuses a call that has a record already. Whoever refused it may have ended it as well, with its own answer.
Result refuse_call(uint32_t call_id, const ConnectionInfo& info, const TurnedAway& why, uint32_t result) {
    // A stage may have ended the call already. Then the far end gets no second answer, and only
    // the client is still told.
    Call* call = find_call(call_id);
    if (!call) {
        tell_call_rejected(info, why.client_cause);
        return result;
    }
    const uint32_t refused = refuse(info, why, result);
    destroy_call(*call);
    return refused;
}

// Why a call isn't even looked at; null: it is.
const TurnedAway* refusal_unseen(const ConnectionInfo& info) {
    // Comes first because the later checks read the registration and the settings of this very
    // account.
    if (!account_exists(info)) {
        LOG_ERROR("no account %u for this call", info.account);
        return &no_account;
    }
    if (info.through_server) return may_be_called(info) ? nullptr : &unregistered_line;
    // The far end has sent him, in its place: nobody else knows the marks of a running call.
    if (info.is_replacing || config::ip_calls_enabled(info.account)) return nullptr;
    LOG_WARNING("ipaddr call not allowed, reject the call, accountID:0x%x: %s is none of its servers", info.account,
                sip::address_text(info.remote_address).c_str());
    return &no_direct_calls;
}

// The user hears of the call, unless somebody has a reason against it.
Result ring(Call& call, const ConnectionInfo& info) {
    // Kept apart from the record, because the stages may destroy the call. After each of them it
    // is looked up by this id before the reference is used again.
    const uint32_t call_id = call.id;
    if (const uint32_t result = run_stage(call, CallStage::before_incoming, &info))
        return refuse_call(call_id, info, busy, result);
    // The stage may succeed and the call be gone nevertheless; then there is nothing left to
    // refuse.
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // Compared before the user hears anything, so that a call without common media is turned away
    // as no_common_media instead of ringing first.
    if (config::compares_capabilities_early(info.account) && !info.on_paired_phone) {
        const CapabilityControl control{.sets_video = call.is_video()};
        if (const uint32_t result = for_call<offer_capabilities>(call_id, &control))
            return refuse_call(call_id, info, no_common_media, result);
    }
    limit_ringing(call);
    if (const uint32_t result = run_stage(call, CallStage::incoming, &info)) {
        LOG_ERROR("After imcomming call process fail, protocol:%u, callID:0x%x, ret:0x%x", as_number(info.protocol),
                  call_id, result);
        return refuse_call(call_id, info, busy, result);
    }
    // The line is taken over only when the call has got through both stages. A call that is
    // refused on the way leaves the replaced one its line.
    if (find_call(call_id)) take_over_line(call);
    return 0;
}

}  // namespace

void use_offer_rows(std::span<const OfferRow> rows) { first_lookers = rows; }

Result on_incoming_call(ConnectionInfo& info) {
    // Each looker gets the info itself and not a copy, so a call_id that it writes there is the
    // one record_for looks for later. The first that gives an answer ends the matter, and no
    // record is opened here.
    for (const OfferRow look : first_lookers)
        if (const std::optional<Result> done = look(info)) return *done;
    if (const TurnedAway* why = refusal_unseen(info)) return refuse(info, *why, 1);

    // Room is made before the record is opened, and only for calls through a server: a direct call
    // has to find a free place by itself.
    if (info.through_server) make_room_for_call();
    const FoundCall found = record_for(info);
    // Without a record there is nothing to destroy, so this is refuse and not refuse_call.
    if (!found) return refuse(info, config::has_several_users() ? busy : out_of_calls, found.error);
    Call& call = *found;
    // From here on info and connection both name the call. This has to be done before ring, whose
    // refusals and stages work with the id.
    info.call_id = call.id;
    signalling::set_call_of_connection(info.protocol, info.connection, call.id);
    save_caller_and_line(call, info);
    if (const Call* replaced = call.is_replacing ? find_call(call.replaced_call) : nullptr)
        take_over_mutes(*replaced, call);
    // Set before ring, since admit_incoming_call reads it there to let strangers ring one at a
    // time.
    call.from_stranger = !info.through_server;
    // Has to be incoming before the stages run: admission may forward the call, and divert_call
    // refuses it in any other state.
    call.state = CallState::incoming;
    LOG_INFO("Incoming call callID:0x%x, lineType:%u", call.id, call.line.is_shared);
    return ring(call, info);
}

Result alert_caller(Call& call) {
    if (call.state != CallState::incoming && call.state != CallState::held) return refuse_in_state(call);
    // Queued needs all three: call waiting enabled, another call that is busy, and the setting for
    // it. If one is missing, the caller is alerted in the ordinary way.
    const bool queued = config::call_waiting_enabled(call.account) && another_call_is_busy(call.id) &&
                        config::setting_number(CALL_D_CFG_SIP_SUPPORT_RING_QUEUE);
    if (const uint32_t result = signalling::alert_connection(call.connection, call.protocol, call.id, queued,
                                                             config::preset_message(call.account))) {
        LOG_ERROR("Alert Call Failed lRet=0x%x", result);
        return result;
    }
    return 0;
}

static bool isnt_expected(const Call& call) { return !call.is_expected; }
static bool is_for_user(const Call& call) { return !call.conference.is_invitation; }

using namespace stage_rows;
// A 1 from admit_incoming_call counts as an error, which stops its stage and makes ring refuse the
// call as busy. An expected call skips admission, and an invitation to a conference skips
// tell_incoming.
constexpr StageRow rows[] = {
    {CallStage::before_incoming, always, in_stage<create_media_session>, stop_on_error},
    {CallStage::before_incoming, isnt_expected, in_stage<admit_incoming_call>, stop_on_error},
    {CallStage::incoming, is_for_user, in_stage<tell_incoming>, stop_on_error},
};

constinit const StageTable incoming_stages = rows;

}  // namespace zan
