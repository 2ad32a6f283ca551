// Where the portal is, and what is asked for at which address.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "zan_call/config_records.h"

namespace zan::portal {

struct Address {
    std::string host;
    uint32_t port = 0;
    bool secure = false;

    std::string scheme() const { return secure ? "https://" : "http://"; }
    std::string site() const;  // the scheme and the host
};

struct Servers {
    Address primary, backup;
    bool uses_backup = false;

    const Address& active() const { return uses_backup ? backup : primary; }
};

// "http://host", "https://host" or a host alone. Nothing for another scheme.
std::optional<Address> read_address(const CALL_S_CFG_SERVER& server);

namespace paths {
constexpr std::string_view random_number = "/Xandport/client/getRandom.action";
constexpr std::string_view login = "/Xandport/client/login.action";
constexpr std::string_view server_parameters = "/Xandport/client/getSrvParam.action";
constexpr std::string_view service_profile = "/Xandport/client/serviceprofile.action";
constexpr std::string_view device = "/Xandport/client/getDeviceInfo.action";
constexpr std::string_view directory = "/appServer/appserver/authProxy.action";
}  // namespace paths

std::string url(const Address& server, std::string_view path);

}  // namespace zan::portal
