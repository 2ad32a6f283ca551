// Settings by id, and several users at once.

#include <vector>

#include "adapters/protocol/local_network.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "events/client_names.h"
#include "events/service.h"
#include "service/h323_start.h"
#include "service/requests/request.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

void set_setting(Request& request) {
    // The first number is the id of the setting; its value is the whole body, in packed form.
    const uint32_t result = set_packed_setting(request.p1(), request.body());
    if (result != 0) LOG_ERROR("CallConfigSetVal Error: %u", result);
    request.reply(result);
}

void get_setting(Request& request) {
    const uint32_t size = request.p2();
    // The size is the client's own number, so it is checked before a buffer of that size is made.
    if (size > longest_body) {
        LOG_ERROR("%u bytes are too many for an answer", size);
        request.reply(CALL_E_ERR_PARAM_ERROR);
        return;
    }
    // The buffer starts as zeros, so bytes that config::get() leaves alone go out as zero. It is
    // sent in full length even when the reading failed, and the client has to look at the result
    // first.
    std::vector<std::byte> value(size);
    const uint32_t result = config::get(request.p1(), value.data(), size);
    if (result != 0) LOG_ERROR("CallConfigGetVal Error");
    constexpr uint32_t kind_of_answer = 24;
    request.reply(result, kind_of_answer, 0, 0, value);
}

void name_users(Request& request) {
    // The first number says how many names the body holds. A count of zero, or a body too short
    // for that many, gives null and so a parameter error.
    const auto* names = request.record<config::AccountUserName>(request.p1());
    request.reply(names ? config::set_user_names(names, request.p1()) : Result{CALL_E_ERR_PARAM_ERROR});
}

void name_client(Request& request) {
    set_client_name(request.text(), request.p1(), request.p2());
    request.reply(0);
}

void start_h323(Request& request) {
    const uint32_t result = start_h323_stack();
    // The same result goes out twice, first as an event and then as the reply to the one who
    // asked.
    tell(events::start_h323_stack_result, result);
    request.reply(result);
}

// Lambdas without captures turn into the plain function pointers that RequestRow holds, which is
// why they can stand in a constexpr table.
constexpr RequestRow rows[] = {
    {CALL_E_MSG_SET_CFG, set_setting},
    {CALL_E_MSG_GET_CFG, get_setting},
    {CALL_E_MSG_SET_ACCOUNT_USERNAME, name_users},
    {CALL_E_MSG_SET_ENABLE_MUTI_USED, [](Request& request) { request.reply(config::set_several_users(request.p1())); }},
    {CALL_E_MSG_RELEASE_ACCOUNT_BY_ID,
     [](Request& request) { request.reply(config::release_account(request.p1(), request.p2())); }},
    // These two answer with the result itself.
    {CALL_E_MSG_GET_NOT_USED_ACCOUNTID, [](Request& request) { request.reply(config::unused_account(request.p1())); }},
    {CALL_E_MSG_GET_IS_MUTI_USER, [](Request& request) { request.reply(config::has_several_users()); }},
    {CALL_E_MSG_START_H323_STACK, start_h323},
    {CALL_E_MSG_SET_CLIENT_NAME, name_client},
    {CALL_E_MSG_STOP_LOCAL_SERVER, [](Request& request) { request.reply(stop_listening()); }},
};

}  // namespace

constinit const std::span<const RequestRow> configuration_requests = rows;

}  // namespace zan
