#include "portal/login_reply.h"

#include <pugixml.hpp>

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "common/text.h"
#include "platform/crypto/crypto.h"
#include "zan_call/errors.h"

namespace zan::portal {

namespace {

constexpr size_t most_accounts = 24;

// The document lies in the text itself, so that nothing is left of either.
struct Reply {
    explicit Reply(std::string xml) : text(std::move(xml)) {
        if (document.load_buffer_inplace(text.data(), text.size())) root = document.child("root");
    }
    ~Reply() { crypto::wipe(text); }

    std::string text;
    pugi::xml_document document;
    pugi::xml_node root;
};

// ---- One field after the other

struct RightsField {
    const char* element;
    void (*take)(pugi::xml_text value, SR_S_INF_RIGHTS& rights);
};

template <auto Member>
constexpr RightsField field(const char* element) {
    return {element, [](pugi::xml_text value, SR_S_INF_RIGHTS& rights) {
                auto& place = rights.*Member;
                if constexpr (std::is_array_v<std::remove_reference_t<decltype(place)>>)
                    copy_text(place, value.get());
                else
                    place = value.as_uint();
            }};
}

constexpr RightsField rights_fields[] = {
    field<&SR_S_INF_RIGHTS::funcId>("funcId"),
    field<&SR_S_INF_RIGHTS::MemberFeatureFlag>("sMemberFeatureFlag"),
    field<&SR_S_INF_RIGHTS::acForwardAlways>("sFwdUnconNum"),
    field<&SR_S_INF_RIGHTS::acForwardNoReply>("sFwdNoAnsNum"),
    field<&SR_S_INF_RIGHTS::acForwardBusy>("sFwdBusyNum"),
    field<&SR_S_INF_RIGHTS::acForwardOffline>("sFwdOfflineNum"),
    field<&SR_S_INF_RIGHTS::acStaffID>("sStaffID"),
    field<&SR_S_INF_RIGHTS::acIntercomNumber>("sIntercomNum"),
    field<&SR_S_INF_RIGHTS::acEnterpriseControl>("sEntControlFlag"),
    field<&SR_S_INF_RIGHTS::ulControlCFU>("sControlCFU"),
    field<&SR_S_INF_RIGHTS::ulMobilityStatus>("sMobilityStatus"),
    field<&SR_S_INF_RIGHTS::ulAutoLogoutTime>("nAutoLogOutTime"),
    field<&SR_S_INF_RIGHTS::acMailboxNumber>("sMailboxNumber"),
    field<&SR_S_INF_RIGHTS::acPIN>("sPIN"),
    field<&SR_S_INF_RIGHTS::ulCallLimitType>("sSelfCallLimitType"),
    field<&SR_S_INF_RIGHTS::ulTLSPolicy>("sTLSPolicy"),
    field<&SR_S_INF_RIGHTS::ulSRTPPolicy>("sSRTPPolicy"),
    field<&SR_S_INF_RIGHTS::ulHotLineDelay>("nHotLineDelayTime"),
    field<&SR_S_INF_RIGHTS::acHotLineNumber>("sHotLineNumber"),
    field<&SR_S_INF_RIGHTS::acTurnToMobile>("sSNRNumber"),
};

// In the order of their places; some stand in two.
struct CodeField {
    const char* element;
    size_t size = 32;
};
constexpr CodeField code_fields[] = {
    {"sPrivateActiveCode"},
    {"sPrivateDeactiveCode"},
    {"sCFBActive"},
    {"sCFBDeactive"},
    {"sCFNActive"},
    {"sCFNDeactive"},
    {"sCFUActive"},
    {"sCFUDeactive"},
    {"sCFOActive"},
    {"sCFODeactive"},
    {"sDNDActive"},
    {"sDNDDeactive"},
    {"sCFBVoiceMailActive"},
    {"sCFBVoiceMailDeactive"},
    {"sCFNVoiceMailActive"},
    {"sCFNVoiceMailDeactive"},
    {"sCFUVoiceMailActive"},
    {"sCFUVoiceMailDeactive"},
    {"sCFOVoiceMailActive"},
    {"sCFOVoiceMailDeactive"},
    {"sTurnPhoneAcc", 256},
    {"sACBActive"},
    {"sACBDeactive"},
    {"sACBActive"},
    {"sACBDeactive"},
    {"sCallParkCode"},
    {"sCallRetrieveCode"},
    {"sGroupPickupCode"},
    {"sDesignatedPickupPrefix"},
    {"sVoiceMailAccessCode", 256},
    {"OneNumberActive"},
    {"OneNumberDeactive"},
    {"sAlertSilenceActive"},
    {"sAlertSilenceDeactive"},
    {"sPrivateActiveCode"},
    {"sPrivateDeactiveCode"},
    {"sDenyFwdCallActive"},
    {"sDenyFwdCallDeactive"},
    {"sAbbreviativeDialActive"},
    {"sAbbreviativeDialDeactive"},
    {"sAbsenceActive"},
    {"sAbsenceDeactive"},
    {"sMcid"},
    {"sPasswdCallLimitActive"},
    {"sPasswdCallLimitDeactive"},
    {"sCallWaitActive"},
    {"sCallWaitDeactive"},
    {"sSNRCode", 256},
};

constexpr size_t size_of_codes = [] {
    size_t size = 0;
    for (const CodeField& code : code_fields) size += code.size;
    return size;
}();
static_assert(size_of_codes == sizeof(SR_S_AA_SERVICECODE));

void read_codes(pugi::xml_node codes, SR_S_AA_RESULT& result) {
    char* place = reinterpret_cast<char*>(&result.stCodes);
    for (const CodeField& code : code_fields) {
        copy_text(place, code.size, codes.child_value(code.element));
        place += code.size;
    }
    copy_text(result.stRights.acAbbreviatedDialCode, codes.child_value("sAbbDialCode"));
    copy_text(result.stRights.acCallLimitCode, codes.child_value("sPwdCallLimitCode"));
}

// ---- Addresses

void take_host_and_port(std::string_view text, SR_S_AA_SERVER& server) {
    const size_t colon = text.find(':');
    if (colon == std::string_view::npos) return;
    copy_text(server.address, text.substr(0, colon));
    server.port = static_cast<uint32_t>(std::strtoul(std::string(text.substr(colon + 1)).c_str(), nullptr, 10));
}

void take_url(std::string_view text, const Address& asked, SR_S_AA_SERVER& server) {
    SR_S_AA_SERVER plain{};
    take_host_and_port(text, plain);
    if (!plain.address[0]) return;
    const std::string url = asked.scheme() + plain.address;
    if (url.size() < sizeof(server.address)) copy_text(server.address, url), server.port = plain.port;
}

// A host with its port, or a URL: only one that goes on after its port tells the port.
void take_voicemail_server(std::string_view text, SR_S_AA_SERVER& server) {
    if (!text.starts_with("http")) return take_host_and_port(text, server);
    const size_t slashes = text.find("//");
    if (slashes == std::string_view::npos) return;
    text.remove_prefix(slashes + 2);
    const size_t colon = text.find(':'), path = text.find('/');
    if (colon == std::string_view::npos || colon > path) return;
    copy_text(server.address, text.substr(0, colon));
    if (path != std::string_view::npos) take_host_and_port(text.substr(0, path), server);
}

void take_portal(const Address& portal, SR_S_AA_SERVER& server) {
    if (!portal.host.empty()) copy_text(server.address, portal.site());
    server.port = portal.port;
}

// ---- An account

void read_account(pugi::xml_node info, const Servers& asked, AccountReply& account) {
    SR_S_AA_RESULT& result = account.record;
    const auto value = [info](const char* element) { return std::string_view(info.child_value(element)); };
    const auto before_domain = [](std::string_view text) { return text.substr(0, text.find('@')); };
    for (const RightsField& field : rights_fields)
        if (const pugi::xml_text text = info.child(field.element).text()) field.take(text, result.stRights);
    copy_text(result.stRights.acPcNumber, before_domain(value("sLinkageUser")));
    copy_text(result.stRights.acJointNumber, before_domain(value("sLinkagedUser")));

    SR_S_AA_LOGININFO& login = result.stLogin;
    const std::string_view number = value("sFullNumber");
    copy_text(login.acFullNumber, number);
    copy_text(login.acUserNumber, before_domain(number));
    if (const size_t at = number.find('@'); at != std::string_view::npos)
        copy_text(login.acSipDomain, number.substr(at + 1));
    copy_text(login.acSipPassword, value("Password"));
    copy_text(login.acUcAccount, value("ucAccount"));
    copy_text(login.acConfPassword, value("confpwd"));
    copy_text(login.acPgmMainNumber, value("sPGMMainNum"));
    copy_text(login.acCorporationID, value("corpID"));
    copy_text(login.acPhysicalLocation, value("sPhysicalLocation"));

    take_host_and_port(value("masterTRAQAddress"), login.stMaster);
    take_host_and_port(value("slaveTRAQAddress"), login.stSlave);
    take_host_and_port(value("localTRAQAddress"), login.stLocal);

    // Each has an address for those who came over https.
    const Address& portal = asked.active();
    const auto by_scheme = [&](const char* plain, const char* secure) { return value(portal.secure ? secure : plain); };
    take_url(by_scheme("southAPServerAddr", "southAPServerAddrTLS"), portal, login.stSouthAP);
    take_url(by_scheme("northAPServerAddr", "northAPServerAddrTLS"), portal, login.stNorthAP);
    take_voicemail_server(by_scheme("sDRELMAddress", "sDRELMSLAddress"), login.stVoicemail);
    login.bPortalHttps = asked.primary.secure || asked.backup.secure;
    take_portal(asked.primary, login.stPortal);
    take_portal(asked.backup, login.stPortalBackup);

    logged(protect(login.acSipPassword, account.sip_password));
    logged(protect(login.acConfPassword, account.conference_password));
    logged(protect(result.stRights.acPIN, account.mailbox_pin));
}

// Whatever names nobody would wipe out what is known already.
bool names_somebody(const AccountReply& account) { return account.record.stLogin.acUserNumber[0]; }

bool add_accounts(pugi::xml_node root, const Servers& asked, LoginReply& reply) {
    const size_t before = reply.accounts.size();
    for (const pugi::xml_node& info : root.children("logininfo")) {
        if (reply.accounts.size() == most_accounts) break;
        AccountReply account{reply.for_more, {}, {}, {}};
        read_account(info, asked, account);
        if (names_somebody(account)) reply.accounts.push_back(account);
    }
    return reply.accounts.size() > before;
}

void read_more_numbers(std::string_view list, std::vector<MoreNumber>& numbers) {
    while (!list.empty() && numbers.size() < most_accounts) {
        const size_t comma = list.find(',');
        numbers.push_back({std::string(list.substr(0, std::min<size_t>(comma, 255)))});
        list.remove_prefix(comma == std::string_view::npos ? list.size() : comma + 1);
    }
}

bool succeeded(pugi::xml_node root) {
    const pugi::xml_text result = root.child("return").text();
    if (result && result.as_int() == 0) return true;
    LOG_ERROR("lReturnValue fail: %d", result.as_int());
    return false;
}

Result refusal(int code) {
    switch (code) {
        case -2:
            return CALL_E_ERR_AA_PASSWORD_WRONG;
        case -3:
            return CALL_E_ERR_AA_USER_WRONG;
        case -4:
            return CALL_E_ERR_AA_USER_LOGIN_FAILED;
        case -5:
            return CALL_E_ERR_AA_ACCOUNT_LOCKED;
        case -10:
            return CALL_E_ERR_AA_TERMINAL_TYPE;
        default:
            return CALL_E_ERR_AA_LOGIN_FAILED;
    }
}

}  // namespace

Result open_reply(std::string_view xml, std::string& enciphered) {
    const Reply reply{std::string(xml)};
    enciphered = reply.root.child_value("body");
    if (!enciphered.empty()) return 0;
    const pugi::xml_text code = reply.root.child("return").text();
    if (!code) return CALL_E_ERR_AA_PARSE_XML_FAILED;
    LOG_ERROR("AA return fail, root.return=%s", code.get());
    return refusal(code.as_int());
}

bool read_login(std::string xml, const Servers& asked, LoginReply& reply) {
    const Reply inner(std::move(xml));
    if (!succeeded(inner.root)) return false;
    AccountReply account;
    read_account(inner.root.child("logininfo"), asked, account);
    read_codes(inner.root.child("servicecode"), account.record);
    reply.accounts.assign(1, account);
    return names_somebody(account);
}

bool read_uc_login(std::string xml, const Servers& asked, LoginReply& reply) {
    const Reply inner(std::move(xml));
    if (!succeeded(inner.root)) return false;
    read_codes(inner.root.child("servicecode"), reply.for_more);
    if (!add_accounts(inner.root, asked, reply)) return false;
    read_more_numbers(inner.root.child("numberinfo").child_value("NumberList"), reply.more_numbers);
    auto account = reply.accounts.begin();
    for (const pugi::xml_node& parameters : inner.root.children("srvparam"))
        if (account != reply.accounts.end())
            (account++)->record.bBranchNeedsSecurity =
                parameters.child("param").child("sIsBranchNeedSecurity").text().as_uint();
    return true;
}

bool read_more_logins(std::string xml, const Servers& asked, LoginReply& reply) {
    const Reply inner(std::move(xml));
    return succeeded(inner.root) && add_accounts(inner.root, asked, reply);
}

}  // namespace zan::portal
