// Commands for what stands beside the client: a desk phone on the same account, the terminal controller of a room.

#include <arpa/inet.h>

#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/video.h"

namespace zan {

namespace {

Json::Value address_text(const CALL_S_TC_ADDRESS& address, size_t offset) {
    char text[INET6_ADDRSTRLEN] = "";
    inet_ntop(address.ip_type == 0 ? AF_INET : AF_INET6, reinterpret_cast<const char*>(&address) + offset, text,
              sizeof text);
    return text;
}

void get_controller_address(const Command& command) {
    // With IPv6 each of the three takes 16 bytes.
    struct {
        CALL_S_TC_ADDRESS address{};
        uint8_t further[16]{};
    } record;
    const uint32_t result = zan_call_get_tc_ipaddr(&record.address);
    Json::Value param;
    param["type"] = record.address.ip_type;
    param["uAddress"] = address_text(record.address, offsetof(CALL_S_TC_ADDRESS, address));
    param["uGateWay"] = address_text(record.address, offsetof(CALL_S_TC_ADDRESS, gateway));
    param["uMask"] = address_text(record.address, offsetof(CALL_S_TC_ADDRESS, mask));
    command.reply_data(result, std::move(param));
}

constexpr JsonCmdEntry rows[] = {
    {54, "zan_call_joint_setting", plain<zan_call_joint_setting, U<"account_id">, B<"has_right">, S<"linkage_number">>},
    {55, "zan_call_joint_start", plain<zan_call_joint_start>},
    {56, "zan_call_joint_stop", plain<zan_call_joint_stop>},
    {57, "zan_call_joint_switch", plain<zan_call_joint_switch>},
    {58, "zan_call_joint_uptoconference", plain<zan_call_joint_uptoconference>},
    {59, "zan_call_joint_conf_result", plain<zan_call_joint_conf_result, U<"result">>},
    {95, "zan_call_connect_tc", plain<zan_call_connect_tc>, not_served},
    {96, "zan_call_disconnect_tc", plain<zan_call_disconnect_tc>, not_served},
    {97,
     "zan_call_get_tc_ipaddr",
     {get_controller_address, {}, answers<Out<"type">, OutText<"uAddress">, OutText<"uGateWay">, OutText<"uMask">>},
     not_served},
    {99, "zan_call_get_tc_log", plain<zan_call_get_tc_log>, not_served},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> linkage_commands = rows;

}  // namespace zan
