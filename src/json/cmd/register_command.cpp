// Command 2: an account registers, with a password in clear or enciphered.

#include <cstring>

#include "json/cmd/command_rows.h"
#include "platform/crypto/password_text.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"

namespace zan {

void register_account(const Command& command) {
    const Json::Value& param = command.param();
    std::string password = member_of(param, "pwd").asCString();
    if (password.size() >= 256) return command.reply(CALL_E_ERR_PARAM_ERROR);
    if (const Json::Value& enciphered = param["drav_text"]; password.empty() && enciphered.isString()) {
        if (const uint32_t result = password_text::decrypt(enciphered.asString(), password); result != 0)
            return command.service.push_response(result, command.request, "zan_login_authorize");
    }
    struct Wipe {
        std::string& text;
        ~Wipe() { explicit_bzero(text.data(), text.size()); }
    } wipe{password};
    const char* number = member_of(param, "number").asCString();
    const char* name = member_of(param, "name").asCString();
    command.reply(zan_call_register(number, name, password.c_str()));
}

}  // namespace zan
