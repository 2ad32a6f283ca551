// In multi-user mode the stacks and the engine serve one user at a time: before his call they get his settings.

#include <algorithm>

#include "adapters/media/media_adapter.h"
#include "calls/media/devices.h"
#include "calls/media/engine.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_api.h"
#include "settings/account_reload.h"
#include "settings/line_push.h"
#include "settings/sip_changes.h"
#include "settings/stack_settings.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

using namespace config;

namespace {

// In this order.
constexpr uint32_t applied_before_a_call[] = {
    CALL_D_CFG_CALL_PREOPENCHAN_ENABLE,
    CALL_D_CFG_MAX_BAND_WIDTH,

    CALL_D_CFG_SIP_MEDIA_COMPARE_MODE,
    CALL_D_CFG_SIP_NTF_180_INSTEAD,

    CALL_D_CFG_MEDIA_SRTPMKI,
    CALL_D_CFG_MEDIA_SRTP_MODE,
    CALL_D_CFG_MEDIA_CRYPTOSUITE,
    CALL_D_CFG_MEDIA_ENABLE_SRTP_ONLY_SIPS,

    CALL_D_CFG_MEDIA_LOOSE_PORT_NEGO,
    CALL_D_CFG_MEDIA_LOOSE_IP_NEGO,
    CALL_D_CFG_MEDIA_FORCE_IDR_INFO,
    CALL_D_CFG_MEDIA_VIDEO_MTU,
    CALL_D_CFG_AUDIO_PORT_RANGE,

    CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL,
    CALL_D_CFG_VIDEO_ARQ_LATENCY,
    CALL_D_CFG_VIDEO_CAPTURE_ROTATION,
    CALL_D_CFG_VIDEO_NETLOSSRATE,
    CALL_D_CFG_VIDEO_DEFAULT_IMAGE,
    CALL_D_CFG_VIDEO_PORT_RANGE,
    CALL_D_CFG_VIDEO_ARS,

    CALL_D_CFG_DATA_KEYFRAMEINTERVAL,
    CALL_D_CFG_DATA_ARQ_LATENCY,
    CALL_D_CFG_DATA_NETLOSSRATE,
    CALL_D_CFG_DATA_PORT_RANGE,
    CALL_D_CFG_DATA_ARS,
};

void apply_again(uint32_t id) {
    const auto group = std::ranges::find(setting_groups, id >> 24, &SettingGroup::number);
    if (group->apply(id) != 0) LOG_ERROR("%s: [ulAccountID:%u] error!", setting_name(id), id & 0xFF);
}

void check(const char* what, uint32_t account, uint32_t result) {
    if (result != 0) LOG_ERROR("%s: [ulAccountID:%u] error!", what, account);
}

// 0: there is something to reload.
Result refusal(uint32_t account) {
    if (!has_several_users()) return 1;
    return account < account_count ? 0 : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

}  // namespace

bool can_be_set_now(uint32_t account) {
    if (!has_several_users() || !other_accounts_have_calls(account) || !account_is_idle(account)) return true;
    LOG_INFO("somebody else has a call: the setting of account %u waits for its own", account);
    return false;
}

Result reload_environment(uint32_t account) {
    if (const uint32_t refused = refusal(account)) return refused;
    const PhoneEnvironment& own = *environment_of(account);
    sip::set_user_agent(own.user_agent);
    if (own.tls_root_certificate[0])
        check("PA_SetTlsRootCert", account, sip::set_tls_root_certificate(own.tls_root_certificate));
    return 0;
}

static Result reload_devices(uint32_t account) {
    if (const uint32_t refused = refusal(account)) return refused;
    const MediaSettings& own = *media_settings_of(account);
    check("CallBasicSetVideoIndex", account, choose_camera(own.chosen.camera));
    check("MprocSetInputAudioIndex", account, engine::choose_microphone(own.chosen.microphone));
    check("MprocSetOutputAudioIndex", account, engine::choose_loudspeaker(own.chosen.loudspeaker));
    check("MprocSetMobileAudioRoute", account, media::set_audio_route(own.mobile_audio_route));
    return 0;
}

Result reload_account(uint32_t account) {
    if (const uint32_t refused = refusal(account)) return refused;
    logged(push_line(account));
    logged(subscribe_presence(presence_subscription_enabled(account), account));
    logged(push_session_timer(account));
    logged(push_repetition(account));
    logged(sip::set_dscp(config::sip_dscp(account)));
    logged(apply_floor_certificates(account));

    for (uint32_t id : applied_before_a_call) apply_again(id | account);

    hand_over_media_settings(account);
    return reload_devices(account);
}

}  // namespace zan
