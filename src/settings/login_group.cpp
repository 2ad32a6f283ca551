// The log, and how people log in at the portal.

#include "log/log_routing.h"
#include "platform/crypto/crypto.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

void switch_log(bool on) { log::write_files(on); }
void choose_log_level(uint32_t level) { log::set_level_of_files(level); }

constexpr SettingRow log_rows[] = {
    setting<&LogSettings::enabled, switch_log>(CALL_D_CFG_LOG_ENABLE),
    setting<&LogSettings::level, choose_log_level>(CALL_D_CFG_LOG_LEVEL),
    setting<&LogSettings::number_print_rule>(CALL_D_CFG_CALLOUT_NUMBER_PRINT_RULE),
};

// The text is copied to its place first and protected there, with the key stored beside it. The
// outcome of that second step is what the client gets.
Result remember_password(uint32_t, const void* value) {
    ConferenceSettings& login = *conference_settings();
    put(login.previous_password, value);
    const uint32_t result = protect(login.previous_password, login.previous_password_key);
    if (result != 0) LOG_ERROR("Encrypt auth info failed!");
    return result;
}

// The stored form is protected, so it is revealed into a string of its own, which is wiped once
// the reader has its copy. A return added in between would have to wipe it too. Room of 0 bytes
// gets nothing and still counts as success.
Result previous_password(uint32_t, Buffer out) {
    const ConferenceSettings& login = *conference_settings();
    std::string password = reveal(login.previous_password, login.previous_password_key);
    if (out.size > 0) copy_text(static_cast<char*>(out.data), out.size, password);
    crypto::wipe(password);
    return 0;
}

// The password can't be a plain setting row, whose reader would copy out the protected form. As a
// row by hand it has no apply, so applying it again answers the group's error.
constexpr SettingRow login_rows[] = {
    setting<&ConferenceSettings::login_access_type>(CALL_D_CFG_LOGIN_ACCESS_TYPE),
    setting<&ConferenceSettings::logout_enabled>(CALL_D_CFG_LOGIN_ENABLE_LOGOUT),
    setting<&ConferenceSettings::previous_account>(CALL_D_CFG_LOGIN_PREACCCOUNT),
    {CALL_D_CFG_LOGIN_PREPASSWORD, remember_password, previous_password},
};

}  // namespace

constinit const SettingGroup log_group = group_of_rows<20, log_rows, CALL_E_ERR_CONFIG_ERROR>();
constinit const SettingGroup login_group = group_of_rows<21, login_rows, CALL_E_ERR_PARAM_ERROR>();

}  // namespace zan
