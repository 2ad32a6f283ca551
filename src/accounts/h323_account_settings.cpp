// An account's settings, as the H.323 stack takes them.

#include "accounts/account_settings.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"

namespace zan {

uint32_t callAccountConvertH235Policy(uint32_t policy) { return policy < 2 ? policy : 2; }

uint32_t CallAccountSetAllH323Info(uint32_t account) {
    const H323AccountSettings* own = CallConfigGetH323Account(account);
    const CallSettings* calls = CallConfigGetCallRegion(account);
    const CALL_S_CFG_H323_PRODUCT_INFO* product = CallConfigGetH323ProductInfo(account);
    const char* site = CallConfigGetH323SiteName(account);
    if (!own || !calls || !product || !site) return 1;

    PA_SetStackVersion(own->stack_version);
    PA_SetQ931Keepalive(own->q931_keepalive);
    PA_SetProductInfo(product->product_id, product->version_id, product->endpoint_id);
    PA_SetH323SignalPort(own->ports.q931_port, own->ports.h245_port, own->ports.ras_port);
    PA_SetH460Param(own->h460);
    PA_SetH235Policy(callAccountConvertH235Policy(own->h235_policy));
    PA_SetRasParam(own->time_to_live, own->rrq_interval);

    PA_S_H323_USER_INFO user;
    user.bSingleScreen = 1;
    copy_text(user.acNumber, text_of(own->account.auth.number));
    copy_text(user.acUserID, text_of(own->account.auth.username));
    copy_text(user.acH323ID, text_of(own->id));
    PA_SetH323UserInfo(&user);

    PA_SetSNP(own->snp);
    PA_SetKedaSwtich(calls->h323_keda_mode);
    const uint32_t result = PA_SetSiteName(site);
    PA_SetPolycomAuxMode(calls->h323_polycom_aux_mode);
    PA_SetQosParam(own->dscp);
    PA_UseRemoteBandWidth(own->use_remote_bandwidth);
    PA_SetDomainCall(own->domain_call);
    PA_SetH323FastStart(own->fast_start, own->tunneling, own->video_fast_start);
    PA_SetMediaLoopParam(own->media_loop, own->media_loop_answer);
    return result;
}

}  // namespace zan
