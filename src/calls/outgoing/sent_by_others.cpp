#include "calls/outgoing/sent_by_others.h"

#include <algorithm>
#include <string>
#include <vector>

#include "calls/feature_codes/codes.h"
#include "calls/find_call.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "platform/sip/sip_api.h"
#include "zan_call/config_ids.h"

namespace zan {

namespace {

bool is_emergency_number(std::string_view dialled) {
    char chosen[256] = "";
    logged(config::get(CALL_D_CFG_EMERGENCY_NUMBER, chosen, sizeof chosen));
    if (const std::string number = dialled_digits(text_of(chosen)); !number.empty()) return dialled == number;
    return dialled == "112" || dialled == "911";  // nearly everywhere
}

// What the telephone system takes off before it looks at the number may stand before it.
std::vector<std::string> readings(uint32_t account, std::string_view number) {
    const std::string whole = dialled_digits(sip::as_typed(account, number)),
                      code = dialled_digits(text_or_empty(config::outgoing_code(account)));
    const size_t mark = config::telephone_system(account).has_outgoing_prefix ? whole.find("***") : whole.npos;
    std::vector<std::string> all{whole};
    if (!code.empty() && whole.starts_with(code)) all.push_back(whole.substr(code.size()));
    if (mark != whole.npos) all.push_back(whole.substr(mark + 3));
    return all;
}

bool is_for_the_user_alone(uint32_t account, std::string_view number) {
    return std::ranges::any_of(readings(account, number), [account](const std::string& dialled) {
        return is_emergency_number(dialled) || switches_a_service(account, dialled);
    });
}

}  // namespace

bool calls_help(uint32_t account, std::string_view number) {
    return std::ranges::any_of(readings(account, number), is_emergency_number);
}

bool may_be_sent_to(uint32_t call_id, std::string_view number) {
    const Call* call = find_call(call_id);
    if (!call) return false;
    // Who has dialled such a number himself is led on by his server alone, as to the place where his call for help is
    // answered.
    const bool is_led_by_server =
        call->emergency || (!call->is_incoming && is_for_the_user_alone(call->account, call->remote.dialled_number));
    return is_led_by_server || !is_for_the_user_alone(call->account, number);
}

}  // namespace zan
