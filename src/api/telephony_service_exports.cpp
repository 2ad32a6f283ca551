// What an exchange does for a line: do not disturb, absence, forwarding, barring, hunt groups.

#include "calls/feature_codes/codes.h"
#include "calls/feature_codes/features.h"
#include "calls/find_call.h"
#include "calls/media/announcements.h"
#include "calls/outgoing/special_calls.h"
#include "common/log.h"
#include "common/text.h"
#include "events/client_names.h"
#include "service/client_work.h"
#include "zan_call/accounts.h"

using namespace zan;
using services::switch_on_registered_accounts, services::switch_plain_feature;

// Plain features need no data besides the account. On and off are two Feature values that take the
// same way through switch_plain_feature.
uint32_t zan_call_set_DND_for_account(uint32_t accountid) {
    return run<switch_plain_feature>(accountid, Feature::do_not_disturb_on);
}

uint32_t zan_call_cancel_DND_for_account(uint32_t accountid) {
    return run<switch_plain_feature>(accountid, Feature::do_not_disturb_off);
}

// Takes no account: switch_on_registered_accounts gets just the feature, and one result stands for
// all of them.
uint32_t zan_call_set_all_account_DND_on() { return run<switch_on_registered_accounts>(Feature::do_not_disturb_on); }
uint32_t zan_call_set_all_account_DND_off() { return run<switch_on_registered_accounts>(Feature::do_not_disturb_off); }

uint32_t zan_call_switch_DND_type(uint32_t, uint32_t) { return not_built(); }

uint32_t zan_call_set_absent_for_account(uint32_t accountid) {
    return run<switch_plain_feature>(accountid, Feature::absent_on);
}

uint32_t zan_call_cancel_absent_for_account(uint32_t accountid) {
    return run<switch_plain_feature>(accountid, Feature::absent_off);
}

uint32_t zan_call_set_all_account_absent_on() { return run<switch_on_registered_accounts>(Feature::absent_on); }
uint32_t zan_call_set_all_account_absent_off() { return run<switch_on_registered_accounts>(Feature::absent_off); }

uint32_t zan_call_set_alertsilence_on(uint32_t) { return not_built(); }
uint32_t zan_call_set_alertsilence_off(uint32_t) { return not_built(); }

uint32_t zan_call_set_privacy_on(uint32_t accountid) {
    return run<switch_plain_feature>(accountid, Feature::privacy_on);
}

uint32_t zan_call_set_privacy_off(uint32_t accountid) {
    return run<switch_plain_feature>(accountid, Feature::privacy_off);
}

uint32_t zan_call_set_MCID(uint32_t accountid) {
    return run<switch_plain_feature>(accountid, Feature::trace_malicious_call);
}

// Only exactly 1 switches it on. 0 switches it off, and so does another number such as 2.
uint32_t zan_call_set_DICF_switct(uint32_t accountid, uint32_t is_on) {
    return run<switch_plain_feature>(accountid,
                                     is_on == 1 ? Feature::refuse_forwarded_on : Feature::refuse_forwarded_off);
}

// The result of such a service comes later, to the client that asked for it.
static std::optional<call_s_ipt_data> from_this_client(const call_s_ipt_data* data, Feature feature) {
    // Missing data stays missing: the empty optional becomes a null pointer again in if_given, and
    // the service that is run decides what to answer.
    if (!data) return {};
    call_s_ipt_data request = *data;
    // Replaces whatever type the client wrote into its data, so the exported function that was
    // called decides the feature.
    request.enIPTServiceType = as_number(feature);
    // Written into the copy, since the client's own data is const. A name the client put there
    // itself is lost.
    copy_text(request.acRecvNotifyApp, client_name());
    return request;
}

static std::optional<call_s_ipt_data> from_this_client(const call_s_ipt_data* data) {
    // The 0 only keeps a null pointer from being read. No request is made with it, because the
    // other overload returns on null before it uses the feature.
    return from_this_client(data, Feature{data ? data->enIPTServiceType : 0});
}

// The pointer leads into the optional and is good only as long as that lives. The callers make the
// optional within the same expression as run, so it lasts until run has returned. Kept in a
// variable for a later statement, the pointer would dangle.
static const call_s_ipt_data* if_given(const std::optional<call_s_ipt_data>& data) { return data ? &*data : nullptr; }

uint32_t zan_call_set_IPTservice(uint32_t service_type, const char* data) {
    call_s_ipt_data request{};
    request.enIPTServiceType = service_type;
    // Types 25 to 31, 51 and 52 carry a number, which goes into the forwarding part of the
    // request. Type 25 without data is refused, type 3 without data goes on, and data given with
    // type 3 is ignored.
    const bool needs_number = (service_type >= 25 && service_type <= 31) || service_type == 51 || service_type == 52;
    if (needs_number && !data) {
        LOG_ERROR("input NULL data, type:%u", service_type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    // Only a warning for type 0 and for types above 4 that take no number: type 5 is logged and
    // still sent on like the others.
    if (needs_number)
        copy_text(request.data.forward.number, data);
    else if (service_type == 0 || service_type > 4)
        LOG_WARNING("Unkonw IPT service type, type:%u", service_type);
    // Goes on with account 0. The client's name isn't filled in here, because the called function
    // does that in its own copy.
    return zan_call_set_IPTservice_for_accout(0, &request);
}

uint32_t zan_call_set_IPTservice_for_accout(uint32_t accountid, const call_s_ipt_data* data) {
    return run<services::switch_feature>(accountid, if_given(from_this_client(data)));
}

// Has no account to pass; apart from that the request is prepared just as for a single one.
uint32_t zan_call_set_IPTservice_batch(const call_s_ipt_data* data) {
    return run<services::switch_feature_everywhere>(if_given(from_this_client(data)));
}

// Limits of 4 and more turn the data into null, so a bad limit and missing data take the same way
// from here on. 3 is the highest that passes.
static const call_s_ipt_data* with_valid_limit(const call_s_ipt_data* data) {
    return data && data->data.barring.limit_type < 4 ? data : nullptr;
}

// The type in the client's data doesn't matter: barring_on is written over it. Cancelling does the
// same with barring_off and checks the limit too.
uint32_t zan_call_set_callbarring_for_account(uint32_t accountid, const call_s_ipt_data* data) {
    return run<services::switch_feature>(accountid,
                                         if_given(from_this_client(with_valid_limit(data), Feature::barring_on)));
}

uint32_t zan_call_cancel_callbarring_for_account(uint32_t accountid, const call_s_ipt_data* data) {
    return run<services::switch_feature>(accountid,
                                         if_given(from_this_client(with_valid_limit(data), Feature::barring_off)));
}

uint32_t zan_call_forward_config(const call_s_forward_info* settings, uint32_t count) {
    constexpr uint32_t most_settings = 24;
    // Checked before the span is made from pointer and count: 1 to 24 settings pass, 0 and 25
    // don't.
    if (count == 0 || count > most_settings) return CALL_E_ERR_PARAM_ERROR;
    return run<services::set_forwarding>(client_name().c_str(), {settings, count});
}

static Result get_feature_code(uint32_t account, const call_s_ipt_data& request, std::array<char, 256>* text) {
    std::string code;
    const uint32_t result = code_for_client(account, request, &code);
    // Copied whatever the result is, so after a failure the text holds what code_for_client left
    // in the string, if anything.
    copy_text(text->data(), text->size(), code);
    return result;
}

uint32_t zan_call_get_service_code(uint32_t accountid, const call_s_ipt_data* data, char* code, uint32_t size) {
    if (!data || !code || size == 0) return CALL_E_ERR_PARAM_ERROR;
    // The work fills this buffer of fixed size, and the client's own is written only afterwards,
    // with the size the client gave. That happens after a failure too, so the result has to be
    // checked before the code is used.
    std::array<char, 256> found{};
    const uint32_t result = run<get_feature_code>(accountid, if_given(from_this_client(data)), &found);
    copy_text(code, size, found.data());
    return with_call_codes(result);
}

uint32_t zan_call_paging_accept(uint32_t groupid) { return run<play_announcement>(groupid); }
uint32_t zan_call_paging_end(uint32_t groupid) { return run<end_announcement>(groupid); }

// Signing in and out share sign_hunt_group and differ only in the flag: true here, false below.
uint32_t zan_call_huntgroup_signin(uint32_t callid, const char* group_number) {
    return run<for_call<services::sign_hunt_group>>(callid, true, group_number);
}

uint32_t zan_call_huntgroup_signout(uint32_t callid, const char* group_number) {
    return run<for_call<services::sign_hunt_group>>(callid, false, group_number);
}

uint32_t zan_call_huntgroup_getstatus(uint32_t, CALL_S_HUNTGROUP_STATUS* status) {
    // With a status given, nothing is written into it; the client has only the returned code to go
    // by.
    return status ? not_built() : uint32_t{CALL_E_ERR_PARAM_ERROR};
}
