#include "portal/requests.h"

#include <pugixml.hpp>

#include "common/xml_text.h"

namespace zan::portal::requests {

namespace {

constexpr auto this_kind_of_client = "5";

struct Body {
    explicit Body(const char* root) : root(document.append_child(root)) {}

    std::string text() const { return xml_text(document); }

    pugi::xml_document document;
    pugi::xml_node root;
};

pugi::xml_node add(pugi::xml_node parent, const char* name, const std::string& value = {}) {
    pugi::xml_node child = parent.append_child(name);
    if (!value.empty()) child.text().set(value.c_str());
    return child;
}

}  // namespace

std::string random_number(const std::string& number) {
    Body body("root");
    add(body.root, "user", number);
    return body.text();
}

std::string login(const Login& login) {
    Body body("root");
    add(body.root, "user", login.number);
    add(body.root, "skey", login.random_number);
    add(body.root, "secInfo", login.proof);
    add(body.root, "authType", login.by_uc_account ? "1" : "2");
    add(body.root, "IPaddress", login.own_address);
    add(body.root, "switchinfo", login.location);
    add(body.root, "terminalType", this_kind_of_client);
    add(body.root, "loginType", login.more_numbers.empty() ? "0" : "1");
    if (!login.more_numbers.empty()) add(body.root, "queryNumber", login.more_numbers);
    return body.text();
}

std::string server_parameters(const std::string& number) {
    Body body("root");
    add(body.root, "srv").append_attribute("id") = "call";
    add(body.root, "user", number);
    add(body.root, "terminalType", this_kind_of_client);
    return body.text();
}

std::string service_profile(const std::string& number) {
    Body body("root");
    add(body.root, "SyncTypeName");
    add(body.root, "userid", number);
    add(body.root, "StampName");
    add(body.root, "IsNeedIconName", "0");
    return body.text();
}

std::string device(const std::string& number) {
    Body body("root");
    add(body.root, "user", number);
    add(body.root, "clientType", this_kind_of_client);
    return body.text();
}

std::string directory(const std::string& account, const std::string& password) {
    Body body("message");
    pugi::xml_node parameters = add(add(body.root, "body"), "params");
    add(parameters, "authtype", "adAuth");
    add(parameters, "account", account);
    add(parameters, "pwd", password);
    return body.text();
}

}  // namespace zan::portal::requests
