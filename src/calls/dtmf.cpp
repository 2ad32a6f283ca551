/*
 * Sends a pressed key to the far end. send_dtmf checks the call and the key, then runs the dtmf
 * stage, whose row leads to send_dtmf_in_call. That one chooses between the media stream, which
 * takes the tone number, and signalling, which takes the character.
 */
#include "calls/dtmf.h"

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/h323_operations.h"
#include "calls/call_refusals.h"
#include "calls/policy/call_policy.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "config/config_readers.h"

namespace zan {
namespace {

// The position is the key number that callers pass: 10 is '*', 11 is '#', 16 is '/'.
constexpr std::string_view keys = "0123456789*#ABCD/";
constexpr uint32_t first_tone = 9;
constexpr uint32_t not_a_key = 17;

// The order inband, rfc2833, H245 is what gives each entry its meaning; both arrays must keep to
// it.
uint32_t dtmf_method(const CALL_S_USER_CAP_SET& negotiated) {
    constexpr uint32_t equal[3] = {};
    const uint32_t agreed[3] = {negotiated.inband, negotiated.rfc2833, negotiated.H245};
    return preferred_dtmf_method(equal, agreed);
}

}  // namespace

Result send_dtmf(Call& call, uint32_t key) {
    if (!call.busy()) return refuse_in_state(call);
    if (key >= keys.size()) {
        LOG_ERROR("The envt type unknown!!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    // Key 5 becomes '5' with tone 14, key 16 becomes '/' with tone 25. The stage gets a pointer to
    // this local, so it must not be kept.
    const DtmfParameters parameters{keys[key], key + first_tone};
    return run_stage(call, CallStage::dtmf, &parameters);
}

static Result send_dtmf_in_call(Call& call, const DtmfParameters& parameters) {
    const MediaSettings* media = config::media_settings_of(call.account);
    if (!media) {
        LOG_ERROR("Global config null, Call ID(0x%x)", call.id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t method = dtmf_method(call.media.negotiated);
    // On H.323 the setting dtmf_signal_input forces signalling, whatever was negotiated.
    const bool by_signalling =
        method == dtmf_signalling || (call.protocol == Protocol::h323 && media->dtmf_signal_input);
    if (!by_signalling) return engine::send_dtmf(call.media_session, parameters.tone, method == dtmf_rfc2833);
    // '/' can go through the media only.
    if (parameters.key == '/') {
        LOG_ERROR("unsupport dtmf: %u", parameters.tone);
        return 1;
    }
    return signalling::send_dtmf(call.connection, static_cast<uint32_t>(parameters.key));
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::dtmf, always, in_stage<send_dtmf_in_call>, stop},
};

// constinit has the compiler reject a table that would need work at start-up, so it is ready
// before any such work begins.
constinit const StageTable key_stages = rows;

}  // namespace zan
