#include "portal/servers.h"

#include <gtest/gtest.h>

#include "common/text.h"

using namespace zan;

TEST(PortalAddress, IsReadAsPeopleWriteIt) {
    constexpr struct {
        const char *written, *url;
    } cases[] = {
        {"portal.example.org", "http://portal.example.org:80/login"},
        {"HTTPS://portal.example.org:8443", "https://portal.example.org:8443/login"},
        {"https://portal.example.org:8443/", "https://portal.example.org:8443/login"},
        {"http://10.0.0.1/", "http://10.0.0.1:80/login"},
        {"fd00::1", "http://[fd00::1]:80/login"},
        {"https://[fd00::1]", "https://[fd00::1]:80/login"},
        {"[fd00::1]:8443", "http://[fd00::1]:8443/login"},
    };
    for (const auto& [written, url] : cases) {
        CALL_S_CFG_SERVER server{};
        server.port = 80;
        copy_text(server.address, written);
        const auto address = portal::read_address(server);
        EXPECT_EQ(address ? portal::url(*address, "/login") : "", url) << written;
    }
    CALL_S_CFG_SERVER misspelt{};
    copy_text(misspelt.address, "htps://portal.example.org");
    EXPECT_FALSE(portal::read_address(misspelt));
}
