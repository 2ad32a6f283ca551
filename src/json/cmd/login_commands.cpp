// Commands that log a user in and out.

#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"

namespace zan {

namespace {

constexpr JsonCmdEntry rows[] = {
    {111, "zan_call_register_for_account", plain<zan_call_register_for_account, U<"account_id">>},
    {112, "zan_call_deregister_for_account", plain<zan_call_deregister_for_account, U<"account_id">>},
    {157, "zan_call_reload_serviceright", plain<zan_call_reload_serviceright>},
    {161, "zan_call_authorize_account", plain<zan_call_authorize_account, S<"number">, S<"name">, S<"password">>},
    {188, "zan_call_cancel_login", plain<zan_call_cancel_login>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> login_commands = rows;

}  // namespace zan
