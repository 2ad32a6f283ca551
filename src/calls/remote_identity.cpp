// The far end turns out to be somebody else than was dialled, or says more about itself.
#include <algorithm>

#include "calls/call_info.h"
#include "calls/far_end.h"
#include "calls/feature_codes/codes.h"
#include "calls/find_call.h"
#include "calls/stages.h"
#include "calls/steps/tell_operations.h"
#include "common/quotes.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/calls.h"
#include "events/telephone_services.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

namespace {

void tell_client(Call& call) {
    const uint32_t call_id = call.id;
    CALL_S_CALL_INFO info = info_of(call);
    tell(events::remote_info_updated, call_id, info);
    tell_operations(CALL_E_EVT_CALL_UPATE_REMOTEINFO, call_id);
}

}  // namespace

void on_remote_info(Call& call, const RemoteInfo& info) {
    const uint32_t call_id = call.id;
    RemoteParty& peer = call.remote;
    peer.product = text_of(info.product);
    if (find_feature_code(call.feature)) return;  // the client doesn't know of this call

    const std::string name = without_quotes(text_of(info.display_name));
    const bool same_number = peer.number == text_of(info.number) && peer.tel_number == text_of(info.tel_number);
    const bool nothing_new = name == peer.name || (name.empty() && !peer.name.empty());
    if (same_number && nothing_new) return;

    logged(run_stage(call, CallStage::remote_info, &info));
    if (!find_call(call_id)) return;
    peer.number = text_of(info.number);
    peer.name = name;
    peer.tel_number = text_of(info.tel_number);
    peer.tel_name = without_quotes(text_of(info.tel_display_name));
    tell_client(call);
}

void on_remote_product(Call& call, uint32_t bandwidth, const char* display_name, const char* product,
                       const char* version) {
    if (bandwidth) call.bandwidth = bandwidth;
    call.remote.display_name = text_or_empty(display_name);
    call.remote.product = text_or_empty(product);
    call.remote.version = text_or_empty(version);
    LOG_INFO("RemProductID = %s", call.remote.product.c_str());
}

void on_forwarded(uint32_t account, uint32_t call_id, const ForwardHistory& history) {
    if (!config::sip_account(account)) {
        LOG_ERROR("Input Param error, pstAccount is NULL");
        return;
    }
    CALL_S_HISTORY_INFO info{};
    info.ulCount = std::min<uint32_t>(history.count, std::size(info.acNumber));
    if (info.ulCount < history.count) LOG_WARNING("history num over flow[%u]", history.count);
    for (uint32_t i = 0; i < info.ulCount; ++i) copy_text(info.acNumber[i], text_of(history.numbers[i]));
    tell(events::ims_forward_result, account, call_id, info);
}

void on_picked_up_party(Call& call, const char* number, const char* name) {
    if (!config::telephone_system(call.account).tells_picked_up_caller) return;
    if (!number || !name) return;
    if (call.feature != Feature::group_pickup && call.feature != Feature::directed_pickup) return;
    CALL_S_REMOTE_PARTY party{};
    copy_text(party.acNumber, number);
    copy_text(party.acName, without_quotes(name));
    tell(events::pickup_remote_info, call.id, party);
}

}  // namespace zan
