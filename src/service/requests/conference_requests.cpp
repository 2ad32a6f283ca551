// A client creates conferences on a server, comes into them, and steers those that it chairs.
#include "calls/conference/ims_conference.h"
#include "calls/find_call.h"
#include "platform/sip/sip_api.h"
#include "service/requests/request_rows.h"
#include "zan_call/conferences.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void set_ims_conference(Request& request) {
    const auto* wanted = request.record<CALL_S_IMS_CONF_PARAM>();
    const FoundCall call = look_up(request.p1());
    if (!wanted || !call) return request.reply(wanted ? call.error : uint32_t{CALL_E_ERR_PARAM_ERROR});
    // The members stand behind the record.
    const auto behind = request.body().subspan(sizeof(*wanted));
    if (behind.size() / sizeof(CALL_S_IMS_CONF_MEMBER) < wanted->ulMemberNum)
        return request.reply(CALL_E_ERR_PARAM_ERROR);
    const auto* first = reinterpret_cast<const CALL_S_IMS_CONF_MEMBER*>(behind.data());
    request.reply(ask_for_ims_conference(*call, *wanted, {first, wanted->ulMemberNum}));
}

uint32_t ask_for_information(const Call& call) {
    const uint32_t result = sip::request_conference_information(call.connection);
    return result ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_SERVERCONF_SET_IMSCONF, set_ims_conference},
    {CALL_E_MSG_REQUEST_IMS_CONFINFO, answer<for_call<ask_for_information>>},
};

}  // namespace

constinit const std::span<const RequestRow> conference_requests(rows);

}  // namespace zan
