// Where calls go when the user is busy, away or doesn't answer: the telephone system is told by codes.

#include <algorithm>

#include "accounts/account_rights.h"
#include "calls/feature_codes/code_series.h"
#include "calls/feature_codes/codes.h"
#include "calls/feature_codes/features.h"
#include "calls/steps/refusals.h"
#include "common/log.h"
#include "common/text.h"
#include "events/telephone_services.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// settings_done writes one entry of astEntry per setting without looking at its size, so this must
// not exceed the length of that array.
constexpr uint32_t most_settings = 24;

void fill_entry(CALL_S_FORWARD_RESULT_ENTRY& entry, const FeatureSwitch& feature) {
    entry.ulSipAccountID = feature.account;
    copy_text(entry.acNumber, text_of(feature.request.data.forward.number));
    entry.ulResult = feature.result;
    const Feature switched{feature.request.enIPTServiceType};
    // A setting that doesn't exist is still reported with its account, number and result; its
    // other fields keep the values settings_done filled in beforehand.
    if (!is_forwarding(switched)) return;
    const Forwarding forwarding = forwarding_of(switched);
    entry.enForwardType = static_cast<int32_t>(forwarding.when);
    entry.enDestinationType = static_cast<int32_t>(forwarding.target);
    entry.enOnOff = forwarding.on ? CALL_E_FORWARD_SWITCH_ON : CALL_E_FORWARD_SWITCH_OFF;
}

void settings_done(const CodeSeries& series) {
    constexpr CALL_S_FORWARD_RESULT_ENTRY unknown{0xFFFFFFFF, 0xFFFFFFFF, 4, 2, 2, "0", 1};
    CALL_S_FORWARD_RESULT result{};
    // switch_of writes the same client into each switch, and set_forwarding turns away an empty
    // list, so the first one can be asked.
    copy_text(result.acRecvNotifyApp, text_of(series.switches.front().request.acRecvNotifyApp));
    result.ulCount = static_cast<uint32_t>(series.switches.size());
    // Has to come before fill_entry, which doesn't set every field. Entries beyond ulCount stay
    // like this.
    std::ranges::fill(result.astEntry, unknown);
    for (size_t i = 0; i < series.switches.size(); ++i) fill_entry(result.astEntry[i], series.switches[i]);
    tell_only(text_of(result.acRecvNotifyApp), events::forward_result, result);
}

// Unknown: there is no such setting.
Feature feature_in(const call_s_forward_info& setting) {
    // Without this check any larger value would pass for "off" in the negation below.
    if (setting.is_off > CALL_E_FORWARD_SWITCH_OFF) return Feature::unknown;
    return feature_of({ForwardedWhen{setting.forward_type}, ForwardedTo{setting.destination_type}, !setting.is_off});
}

FeatureSwitch switch_of(const call_s_forward_info& setting, const char* client) {
    FeatureSwitch feature;
    feature.account = setting.account_id;
    copy_text(feature.request.acRecvNotifyApp, text_or_empty(client));
    feature.request.enIPTServiceType = as_number(feature_in(setting));
    copy_text(feature.request.data.forward.number, text_of(setting.number));
    // Measured on the copy, so that the length agrees with the number the request really holds.
    feature.request.data.forward.length = static_cast<uint32_t>(text_of(feature.request.data.forward.number).size());
    return feature;
}

bool is_allowed(const call_s_forward_info& setting) {
    call_s_service_info info{};
    const FeatureCode* code = find_feature_code(feature_in(setting));
    // code is null for a setting that doesn't exist, so it is tested before its right is read.
    // Reading the right must succeed, and the right must be there.
    return code && get_service_right(setting.account_id, code->right, &info) == 0 && info.right != 0;
}

// A kind of its own, so a batch on all accounts doesn't queue behind a list of settings: it waits
// only behind its own kind.
const OperationKind forwarding{.number = 14, .rows = code_series_rows};

}  // namespace

Result services::set_forwarding(const char* client, std::span<const call_s_forward_info> settings) {
    if (settings.empty() || settings.size() > most_settings) {
        LOG_ERROR("Invalid param, %zu forward settings", settings.size());
        return CALL_E_ERR_PARAM_ERROR;
    }
    // One allowed setting is enough to start. For the others code_to_forward gives "", so with one
    // of three not allowed, two are dialled and the third is reported as failed.
    if (std::ranges::none_of(settings, is_allowed)) {
        LOG_ERROR("no account may set call forwarding");
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    }
    if (const uint32_t refused = refuse_another_code_series()) return refused;

    CodeSeries series;
    series.code_of = [](const FeatureSwitch& feature) { return code_to_forward(feature.account, feature.request); };
    series.tell = settings_done;
    for (const call_s_forward_info& setting : settings) series.switches.push_back(switch_of(setting, client));
    return start_code_series(forwarding, std::move(series));
}

}  // namespace zan
