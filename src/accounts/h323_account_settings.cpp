// An account's settings, as the H.323 stack takes them.

#include "accounts/account_settings.h"
#include "adapters/protocol/h323_operations.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/h323/stack_records.h"

namespace zan {

// Policies 0 and 1 pass as they are, and whatever is 2 or more becomes 2: 1 stays 1, 7 becomes 2.
uint32_t h235_policy_of(uint32_t policy) { return policy < 2 ? policy : 2; }

// All four settings are looked up before the first setter runs, so a missing one ends in 1 with
// nothing handed over. After that the result is the one of set_site_name alone.
Result hand_over_to_h323(uint32_t account) {
    const H323AccountSettings* own = config::h323_account(account);
    const CallSettings* calls = config::call_settings_of(account);
    const CALL_S_CFG_H323_PRODUCT_INFO* product = config::h323_product(account);
    const char* site = config::h323_site_name(account);
    if (!own || !calls || !product || !site) return 1;

    // The port is narrowed to 16 bits here, so the settings have to keep it at 65535 or below to
    // arrive unchanged.
    signalling::set_gatekeeper(own->gatekeeper.address, static_cast<uint16_t>(own->gatekeeper.port));
    signalling::set_stack_version(own->stack_version);
    signalling::set_q931_keepalive(own->q931_keepalive);
    signalling::set_product_info(product->product_id, product->version_id, product->endpoint_id);
    signalling::set_h323_signal_port(own->ports.q931_port, own->ports.h245_port, own->ports.ras_port);
    signalling::set_h460(own->h460);
    signalling::set_h235_policy(h235_policy_of(own->h235_policy));
    signalling::set_ras_parameters(own->time_to_live, own->rrq_interval);

    h323::User user;
    user.single_screen = 1;
    copy_text(user.number, text_of(own->account.auth.number));
    copy_text(user.user_id, text_of(own->account.auth.username));
    copy_text(user.h323_id, text_of(own->id));
    signalling::set_h323_user_info(&user);

    signalling::set_snp(own->snp);
    signalling::set_keda_switch(calls->h323_keda_mode);
    // The result is kept instead of returned at once, so that a refused site name doesn't hold
    // back the settings that follow it.
    const uint32_t result = signalling::set_site_name(site);
    signalling::set_polycom_presentation_mode(calls->h323_polycom_aux_mode);
    signalling::set_qos(own->dscp);
    signalling::use_remote_bandwidth(own->use_remote_bandwidth);
    signalling::set_domain_call(own->domain_call);
    signalling::set_h323_fast_start(own->fast_start, own->tunneling, own->video_fast_start);
    signalling::set_media_loop(own->media_loop, own->media_loop_answer);
    return result;
}

}  // namespace zan
