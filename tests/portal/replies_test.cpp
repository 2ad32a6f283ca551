// What the portal and this client say to each other, element by element.
#include <gtest/gtest.h>

#include <cstring>

#include "portal/login_key.h"
#include "portal/login_reply.h"
#include "portal/replies.h"
#include "portal/requests.h"
#include "zan_call/errors.h"

namespace zan::portal {
namespace {

TEST(PortalRequest, NamesItsElementsInTheirOrder) {
    requests::Login login{.number = "1001",
                          .random_number = "12345678",
                          .proof = "cHJvb2Y=",
                          .by_uc_account = false,
                          .own_address = "127.0.0.1",
                          .location = "",
                          .more_numbers = ""};
    EXPECT_EQ(requests::login(login),
              "<root><user>1001</user><skey>12345678</skey><secInfo>cHJvb2Y=</secInfo><authType>2</authType>"
              "<IPaddress>127.0.0.1</IPaddress><switchinfo/><terminalType>5</terminalType>"
              "<loginType>0</loginType></root>");
    login.by_uc_account = true;
    login.more_numbers = "'1002','1003'";
    EXPECT_TRUE(
        requests::login(login).ends_with("<loginType>1</loginType><queryNumber>'1002','1003'</queryNumber></root>"));
    EXPECT_EQ(requests::random_number("<&>"), "<root><user>&lt;&amp;&gt;</user></root>");
    EXPECT_EQ(requests::server_parameters("1001"),
              "<root><srv id=\"call\"/><user>1001</user><terminalType>5</terminalType></root>");
    EXPECT_EQ(requests::service_profile("1001"),
              "<root><SyncTypeName/><userid>1001</userid><StampName/><IsNeedIconName>0</IsNeedIconName></root>");
}

TEST(PortalReply, TellsWhyALoginIsRefused) {
    const struct {
        const char* reply;
        uint32_t error;
    } cases[] = {
        {"<root><return>-2</return></root>", CALL_E_ERR_AA_PASSWORD_WRONG},
        {"<root><return>-3</return></root>", CALL_E_ERR_AA_USER_WRONG},
        {"<root><return>-4</return></root>", CALL_E_ERR_AA_USER_LOGIN_FAILED},
        {"<root><return>-5</return></root>", CALL_E_ERR_AA_ACCOUNT_LOCKED},
        {"<root><return>-10</return></root>", CALL_E_ERR_AA_TERMINAL_TYPE},
        {"<root><return>-7</return></root>", CALL_E_ERR_AA_LOGIN_FAILED},
        {"<root><return/></root>", CALL_E_ERR_AA_PARSE_XML_FAILED},
        {"<root/>", CALL_E_ERR_AA_PARSE_XML_FAILED},
        {"", CALL_E_ERR_AA_PARSE_XML_FAILED},
        {"<root><return>-2</return><body>QUJD</body></root>", 0},
    };
    for (const auto& [reply, error] : cases) {
        std::string enciphered;
        EXPECT_EQ(open_reply(reply, enciphered), error) << reply;
        EXPECT_EQ(enciphered, error ? "" : "QUJD") << reply;
    }
}

// Every element holds its own name: each must turn up at its place in the client's record.
TEST(PortalReply, FillsEveryPlaceOfTheRecord) {
    const struct {
        size_t place;
        const char* element;
    } texts[] = {
        {0, "funcId"},
        {256, "sMemberFeatureFlag"},
        {512, "sFwdUnconNum"},
        {768, "sFwdNoAnsNum"},
        {1024, "sFwdBusyNum"},
        {1280, "sFwdOfflineNum"},
        {1536, "sLinkageUser"},
        {1792, "sLinkagedUser"},
        {2048, "sStaffID"},
        {2304, "sIntercomNum"},
        {2560, "sEntControlFlag"},
        {2868, "sMailboxNumber"},
        {3848, "sHotLineNumber"},
        {3976, "sSNRNumber"},
        {4488, "ucAccount"},
        {5256, "sPGMMainNum"},
        {5512, "corpID"},
        {5576, "sPhysicalLocation"},
        {2824, "sAbbDialCode"},
        {3388, "sPwdCallLimitCode"},
        {8944, "sPrivateActiveCode"},
        {8944 + 640, "sTurnPhoneAcc"},
        {8944 + 896, "sACBActive"},
        {8944 + 960, "sACBActive"},
        {8944 + 1024, "sCallParkCode"},
        {8944 + 1152, "sVoiceMailAccessCode"},
        {8944 + 1536, "sPrivateActiveCode"},
        {8944 + 1792, "sMcid"},
        {8944 + 1920, "sCallWaitDeactive"},
        {8944 + 1952, "sSNRCode"},
    };
    const struct {
        size_t place;
        const char* element;
        uint32_t value;
    } numbers[] = {
        {2816, "sControlCFU", 1},        {2856, "sMobilityStatus", 2}, {2860, "nAutoLogOutTime", 3},
        {3384, "sSelfCallLimitType", 4}, {3644, "sTLSPolicy", 5},      {3648, "sSRTPPolicy", 6},
        {3844, "nHotLineDelayTime", 7},
    };
    std::string fields;
    for (const auto& text : texts)
        fields += std::string("<") + text.element + ">" + text.element + "</" + text.element + ">";
    for (const auto& number : numbers)
        fields += std::string("<") + number.element + ">" + std::to_string(number.value) + "</" + number.element + ">";
    const std::string servers =
        "<sFullNumber>1001@home</sFullNumber><masterTRAQAddress>10.0.0.1:5060</masterTRAQAddress>"
        "<slaveTRAQAddress>nowhere</slaveTRAQAddress><southAPServerAddrTLS>10.0.0.2:443</southAPServerAddrTLS>"
        "<sDRELMSLAddress>https://10.0.0.3:8080/mail</sDRELMSLAddress><sPIN>" +
        std::string(300, '1') + "</sPIN>";
    const Servers asked{{"portal", 8443, true}, {}, false};
    LoginReply reply;
    ASSERT_TRUE(read_login("<root><return>0</return><logininfo>" + fields + servers + "</logininfo><servicecode>" +
                               fields + "</servicecode></root>",
                           asked, reply));

    const SR_S_AA_RESULT& record = reply.accounts[0].record;
    const char* bytes = reinterpret_cast<const char*>(&record);
    for (const auto& text : texts) EXPECT_STREQ(bytes + text.place, text.element) << text.place;
    for (const auto& number : numbers)
        EXPECT_EQ(std::memcmp(bytes + number.place, &number.value, 4), 0) << number.element;

    const SR_S_AA_LOGININFO& login = record.stLogin;
    EXPECT_STREQ(login.acSipDomain, "home");
    EXPECT_STREQ(login.acUserNumber, "1001");
    EXPECT_STREQ(login.stMaster.address, "10.0.0.1");
    EXPECT_EQ(login.stMaster.port, 5060u);
    EXPECT_STREQ(login.stSlave.address, "");
    EXPECT_STREQ(login.stSouthAP.address, "https://10.0.0.2");
    EXPECT_STREQ(login.stVoicemail.address, "10.0.0.3");
    EXPECT_EQ(login.stVoicemail.port, 8080u);
    EXPECT_STREQ(login.stPortal.address, "https://portal");
    EXPECT_EQ(login.bPortalHttps, 1u);
}

TEST(PortalReply, TakesNoMoreThanItsRecordsHold) {
    std::string numbers = "1";
    for (int i = 2; i <= 30; ++i) numbers += ',' + std::to_string(i);
    std::string accounts, secretaries, keys;
    for (int i = 0; i < 30; ++i) {
        accounts += "<logininfo><sFullNumber>" + std::to_string(i) + "</sFullNumber></logininfo>";
        secretaries += "<s index='" + std::to_string(i) + "' type='1'/>";
        keys += "<line><key>" + std::to_string(30 - i) + "</key></line>";
    }
    LoginReply reply;
    EXPECT_TRUE(read_uc_login("<root><return>0</return>" + accounts + "<numberinfo><NumberList>" + numbers +
                                  "</NumberList></numberinfo></root>",
                              {}, reply));
    EXPECT_EQ(reply.accounts.size(), 24u);
    EXPECT_EQ(reply.more_numbers.size(), 24u);

    SR_S_AA_RESULT result{};
    EXPECT_TRUE(read_server_parameters("<root><srv><param id='acb'><a>1</a><b>2</b><list>" + secretaries +
                                           "</list></param><param id='Secretary'><a>3</a><list>" + secretaries +
                                           "</list></param></srv></root>",
                                       result));
    EXPECT_EQ(result.stCallBacks.ulCount, 5u);
    EXPECT_EQ(result.stSecretaries.ulHead, 3u);
    EXPECT_EQ(result.stSecretaries.astEntry[23].ulIndex, 23u);

    SR_S_AA_DEVICE_INFO device{};
    EXPECT_TRUE(read_device("<root><device>" + keys + "</device></root>", device));
    EXPECT_EQ(device.ulLineCount, 24u);
    EXPECT_EQ(device.aulLineIndex[0], 1u);
    EXPECT_EQ(device.astLineKey[0].ulCallsPerLine, 2u);
}

TEST(PortalReply, FindsHowTheAddressBookIsSearched) {
    const std::string other = "<ComponentParam><Key>other</Key><Value>1</Value></ComponentParam>";
    const auto profile = [](const std::string& list) {
        return "<root><ServiceProfile><ComponentParamList>" + list + "</ComponentParamList></ServiceProfile></root>";
    };
    EXPECT_EQ(read_address_search(profile(other + "<ComponentParam><Key>queryentsearchtype</Key><Value>2</Value>"
                                                  "</ComponentParam>")),
              2u);
    EXPECT_FALSE(read_address_search(profile(other)));
}

TEST(LoginKey, RefusesWhatItCannotCarry) {
    EXPECT_FALSE(LoginKey::from(std::string(46, '1')));
    const auto key = LoginKey::from("12345678");
    ASSERT_TRUE(key);
    EXPECT_EQ(key->proof(""), "");
    EXPECT_EQ(key->proof(std::string(250, 'x')), "");
    EXPECT_EQ(key->open("QUJD"), "");
}

}  // namespace
}  // namespace zan::portal
