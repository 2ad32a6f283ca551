/*
 * Tells the conference server, over the connection of the conference's call, the number of the
 * account and the local address of that connection. If sending fails, a wait of 3 seconds is set
 * for another try.
 */
#include "conferences/join_information.h"

#include "calls/find_call.h"
#include "common/text.h"
#include "conferences/control_text.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"

namespace zan::conferences {

void tell_own_address(Conference& conference) {
    constexpr std::chrono::seconds until_next_try{3};
    const Call* call = find_call(conference.call);
    const SipAccountSettings* settings = config::sip_account(conference.account);
    if (!call || call->connection == no_id || !settings) return;  // the desk phone has the call, and tells
    char address[64] = "";
    logged(sip::get_local_address_of_connection(call->connection, address, sizeof address));
    const auto text = ControlRequest()
                          .add("request", "join")
                          .add("number", text_of(settings->account.auth.number))
                          .add("ip", address)
                          .text();
    // A request that has no text isn't waited for: the same number would spoil it again.
    if (text && sip::tell_conference_server(call->connection, *text)) wait(conference, until_next_try);
}

}  // namespace zan::conferences
