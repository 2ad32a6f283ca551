// What a phone's file says for all accounts reaches each of them, where the file asks for it.

#include <gtest/gtest.h>

#include <pugixml.hpp>

#include <fstream>

#include "service_rights/device_file.h"

namespace zan {
namespace {

// Writes a phone's XML file with one common set of services and old values in each account, lets
// share_settings_in rewrite it, and reads the last account back as a short text to compare.
class DeviceFile : public testing::Test {
protected:
    // Puts the given attributes on the element that says what is to be shared. The accounts hold
    // old values and no ACB, so an ACB found in one of them later must have come from the common
    // part.
    void write(const std::string& wanted, int accounts = 24) const {
        std::string own;
        for (int number = 1; number <= accounts; ++number) {
            const std::string name = "Account" + std::to_string(number);
            own.append("<").append(name).append("><Service>");
            own += R"(<DND ServiceRight="0" ActiveAccessCode="old" DeactiveAccessCode="old"/></Service><Server/>)";
            own.append("</").append(name).append(">");
        }
        std::ofstream(path) << "<InternetGatewayDeviceConfig><Device><ComCfg><UserServieceParaAssignSwitch " << wanted
                            << R"(/><Service><DND ServiceRight="1" ActiveAccessCode="*56" DeactiveAccessCode="#56"/>)"
                            << R"(<ACB ServiceRight="1" ActiveAccessCode="*1" DeactiveAccessCode="#1"/></Service>)"
                            << "</ComCfg><UserCfg>" << own << "</UserCfg></Device></InternetGatewayDeviceConfig>";
    }
    // Reading the last account shows that the sharing got to the end of the list. Missing nodes
    // read as empty text in pugixml, so a damaged file gives a mismatch and no crash.
    std::string last_account() const {
        pugi::xml_document file;
        file.load_file(path.c_str());
        const pugi::xml_node service = file.first_child().child("Device").child("UserCfg").last_child().first_child();
        const pugi::xml_node dnd = service.child("DND");
        return std::string(dnd.attribute("ServiceRight").value()) + ' ' + dnd.attribute("ActiveAccessCode").value() +
               ' ' + dnd.attribute("DeactiveAccessCode").value() + (service.child("ACB") ? " and ACB" : "");
    }

    // The process number keeps test processes that run at once from writing the same file.
    const std::string path = testing::TempDir() + "phone" + std::to_string(getpid()) + ".xml";
};

TEST_F(DeviceFile, SharesWhatItAsksFor) {
    // Either switch alone changes just its own attributes. Both together bring the whole service,
    // ACB included, and so does the flag without any switch.
    const struct {
        const char* wanted;
        bool whole;
        const char* becomes;
    } cases[] = {
        {"", false, "0 old old"},
        {"ServiceRightEnable='1'", false, "1 old old"},
        {"AccessCodeEnable='1'", false, "0 *56 #56"},
        {"ServiceRightEnable='1' AccessCodeEnable='1'", false, "1 *56 #56 and ACB"},
        {"", true, "1 *56 #56 and ACB"},
    };
    for (const auto& [wanted, whole, becomes] : cases) {
        write(wanted);
        EXPECT_TRUE(share_settings_in(path, whole)) << wanted;
        EXPECT_EQ(last_account(), becomes) << wanted;
    }
}

TEST_F(DeviceFile, StaysAsItWasWhenAnAccountOrTheServersAreMissing) {
    // One account short of the 24 that the other cases write, which is enough for a refusal.
    write("ServiceRightEnable='1'", 23);
    EXPECT_FALSE(share_settings_in(path, false));
    EXPECT_EQ(last_account(), "0 old old");
    // The common part has no servers to share, so the right that was asked for as well must stay
    // unshared too.
    write("ServiceRightEnable='1' ServerAddrSync='1'");
    EXPECT_FALSE(share_settings_in(path, false));
    EXPECT_EQ(last_account(), "0 old old");
    EXPECT_FALSE(share_settings_in(path + ".none", false));
}

}  // namespace
}  // namespace zan
