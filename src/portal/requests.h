// What the portal is asked, as XML.
#pragma once

#include <string>

namespace zan::portal::requests {

std::string random_number(const std::string& number);

struct Login {
    std::string number;
    std::string random_number;
    std::string proof;  // the enciphered password
    bool by_uc_account = false;
    std::string own_address;
    std::string location;      // where an emergency call comes from; may be empty
    std::string more_numbers;  // of the same user, in quotes, with commas between; empty: the user's own login
};
std::string login(const Login& login);

std::string server_parameters(const std::string& number);
std::string service_profile(const std::string& number);
std::string device(const std::string& number);
std::string directory(const std::string& account, const std::string& password);

}  // namespace zan::portal::requests
