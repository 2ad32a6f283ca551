// A portal with one user. It knows the ciphers by itself: whoever logs in here has really proven the password.
#pragma once

#include <functional>
#include <string>

#include "support/http_server.h"

namespace zan::test {

class Portal {
public:
    explicit Portal(std::string host = own_address(5), uint16_t port = 8080);

    // ---- The user; set before the first login
    std::string number = "1001", password = "door-secret";
    std::string random_number = "12345678";
    std::string login_info;     // what stands in the element of this name
    std::string service_codes;  // and in this
    std::string more;           // and beside them
    std::string server_parameters = "<root/>", service_profile = "<root/>", device = "<root/>", directory = "<root/>";
    std::string key_suffix = "pqmtrbvnoeagsyuz";

    // Something else than the right answer; nothing for those it doesn't change.
    std::function<std::optional<std::string>(const HttpRequest&)> instead;

    int logins() const { return logins_; }  // with the right password
    int refused() const { return refused_; }
    std::string text_for(const HttpRequest& login, const std::string& plain) const;  // as a login reply

private:
    std::string answer(const HttpRequest& request);
    std::string answer_login(const HttpRequest& request);

    std::atomic<int> logins_ = 0, refused_ = 0;

public:
    HttpServer server;
};

// What a portal says of a telephone number at a SIP server.
std::string login_info(const std::string& number, const std::string& sip_password, const std::string& sip_server,
                       const std::string& more = "");

// The text of the first element with this name.
std::string element(const std::string& xml, const std::string& name);

}  // namespace zan::test
