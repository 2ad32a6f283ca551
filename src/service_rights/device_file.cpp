/*
 * Copies settings that a phone's XML file holds once for the device into its 24 numbered accounts.
 * Switches in the file decide what is shared: server addresses, service rights, access codes, or
 * the whole service node. The work is done on the document in memory, and the first missing piece
 * ends it with false, so the file is written only after every wanted copy has succeeded.
 */
#include "service_rights/device_file.h"

#include <pugixml.hpp>

#include <sstream>
#include <string_view>

#include "common/log.h"
#include "common/private_file.h"
#include "common/service_right.h"

namespace zan {

namespace {

// As the file spells them.
constexpr const char* server_attributes[] = {
    "PrimaryRegServerAddress",     "PrimaryRegServerPort",    "BackupRegServerAddress",      "BackupRegServerPort",
    "BackupRegServer2Address",     "BackupRegServer2Port",    "BackupRegServer3Address",     "BackupRegServer3Port",
    "LocalRegServerAddress",       "LocalRegServerPort",      "CallOutProxyServerAddress",   "CallOutProxyServerPort",
    "CallOutBackupServerAddress",  "CallOutBackuServerPort",  "CallOutBackupServer2Address", "CallOutBackuServer2Port",
    "CallOutBackupServer3Address", "CallOutBackuServer3Port", "CallOutLocalServerAddress",   "CallOutLocalServerPort",
};

// False if the source lacks the attribute or there is no target node. By then an empty attribute
// may have been added to the target; that does no harm as long as the caller drops the document
// after a failure.
bool copy_attribute(pugi::xml_node from, pugi::xml_node to, const char* name) {
    const pugi::xml_attribute source = from.attribute(name);
    pugi::xml_attribute target = to.attribute(name);
    if (!target && to) target = to.append_attribute(name);
    return source && target && target.set_value(source.value());
}

bool share_servers(pugi::xml_node shared, pugi::xml_node account) {
    for (const char* name : server_attributes)
        if (!copy_attribute(shared, account.child("Server"), name)) return false;
    return true;
}

bool share_whole_services(pugi::xml_node shared, pugi::xml_node account) {
    const pugi::xml_node own = account.child("Service");
    // The old node marks the place for the copy, so it can be removed only afterwards.
    return own && account.insert_copy_after(shared, own) && account.remove_child(own);
}

// An account may lack a service.
bool share_services(pugi::xml_node shared, pugi::xml_node account, const char* attribute) {
    const pugi::xml_node own = account.child("Service");
    for (const pugi::xml_node& service : shared.children()) {
        // A service that the account lacks is passed over. One that it has must find the attribute
        // in the shared node, or the whole run fails.
        const pugi::xml_node same = own.child(service.name());
        if (same && !copy_attribute(service, same, attribute)) return false;
    }
    // Without a Service node the loop finds nothing to copy; this is where such an account is
    // refused.
    return static_cast<bool>(own);
}

bool share_settings(pugi::xml_node device, bool whole_services) {
    const pugi::xml_node common = device.child("ComCfg"), services = common.child("Service");
    const pugi::xml_node wanted = common.child("UserServieceParaAssignSwitch");
    // A missing attribute reads as 0 and so counts as off, as does any number but 1.
    const auto wants = [wanted](const char* what) { return wanted.attribute(what).as_int() == 1; };
    const bool rights = wants("ServiceRightEnable"), codes = wants("AccessCodeEnable"),
               servers = wants("ServerAddrSync");
    if (!wanted || !services) return false;

    constexpr int accounts = 24;
    // As soon as something is to be shared, Account1 to Account24 must all be there: a missing one
    // is a null node, on which the copying fails.
    for (int number = 1; number <= accounts; ++number) {
        const pugi::xml_node account = device.child("UserCfg").child(("Account" + std::to_string(number)).c_str());
        if (servers && !share_servers(common.child("Phone").child("Server"), account)) return false;
        // Rights and codes together are shared by replacing the whole node, as if whole_services
        // were set. With one of the two, just its attributes are copied and the rest of the
        // account's services stays.
        if (whole_services || (rights && codes)) {
            if (!share_whole_services(services, account)) return false;
            continue;
        }
        if (rights && !share_services(services, account, "ServiceRight")) return false;
        if (codes && !(share_services(services, account, "ActiveAccessCode") &&
                       share_services(services, account, "DeactiveAccessCode")))
            return false;
    }
    return true;
}

}  // namespace

bool share_settings_in(const std::string& path, bool whole_services) {
    pugi::xml_document file;
    if (const pugi::xml_parse_result read = file.load_file(path.c_str()); !read) {
        LOG_ERROR("the phone's settings can't be read: %s", read.description());
        return false;
    }
    if (!share_settings(file.child("InternetGatewayDeviceConfig").child("Device"), whole_services)) {
        LOG_ERROR("the phone's settings lack an account or a value: none is changed");
        return false;
    }
    // The text is complete in memory before the file is touched.
    std::ostringstream text;
    file.save(text);
    return write_private_file(path, text.str());
}

}  // namespace zan
