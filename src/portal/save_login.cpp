/*
 * Turns the portal's answer to a login into stored settings and rights, and tells the client about
 * it in events. save_reply writes the settings one by one, goes on after a failed write, and saves
 * the rights last through save_rights, which can also be called alone. tell_reply reads the rights
 * back from the settings, so it has to run after they were saved. Passwords and the PIN go through
 * reveal into local copies, which are wiped as soon as they have been handed on.
 */
#include "portal/save_login.h"

#include <algorithm>
#include <cstring>
#include <memory>

#include "common/log.h"
#include "common/protocol.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/pairings.h"
#include "config/telephone_system.h"
#include "events/service.h"
#include "events/telephone_services.h"
#include "platform/crypto/crypto.h"
#include "service_rights/rights_of_reply.h"
#include "zan_call/config_ids.h"

namespace zan::portal {

namespace {

// Writes settings one after another, and remembers the first that failed: the others are saved all the same.
class Settings {
public:
    explicit Settings(uint32_t account) : account_(account) {}

    template <typename T>
    void set(uint32_t id, const T& value) {
        // The account is or-ed into the id, so each account has its own record: for account 2 the
        // record is id | 2. The ids must leave those low bits clear. T follows from the argument,
        // so the caller's type decides what lies at the address: 1U hands over a uint32_t, true
        // would hand over a bool.
        const uint32_t result = config::set(id | account_, &value);
        if (result == 0) return;
        LOG_ERROR("the portal's value of %#x can't be saved: %#x", id, result);
        if (first_failure == 0) first_failure = result;
    }

    // Stays 0 while every write succeeds. save_reply reads it after the last one.
    uint32_t first_failure = 0;

private:
    uint32_t account_;
};

void save_credentials(Settings& settings, const AccountReply& reply) {
    const SR_S_AA_LOGININFO& login = reply.record.stLogin;
    CALL_S_CFG_ACCOUNT_AUTH own{};
    copy_text(own.number, login.acUserNumber);
    copy_text(own.username, login.acFullNumber);
    std::string password = reveal(login.acSipPassword, reply.sip_password);
    copy_text(own.password, password);
    // The record has its own copy by now, so the string is wiped before the write and not after
    // it.
    crypto::wipe(password);
    settings.set(CALL_D_CFG_ACCOUNT_AUTH_SIP, own);
    // A plain memset of a local that nobody reads again may be optimised away; explicit_bzero may
    // not.
    explicit_bzero(&own, sizeof(own));

    SecretText conference{};
    // The string is used a second time. It was wiped first, because an assignment alone may leave
    // characters of the longer password behind.
    password = reveal(login.acConfPassword, reply.conference_password);
    copy_text(conference, password);
    crypto::wipe(password);
    settings.set(CALL_D_CFG_ACCOUNT_CONFPWD, conference);
    explicit_bzero(conference, sizeof(conference));
}

void save_servers(Settings& settings, const SR_S_AA_LOGININFO& login) {
    const auto of_domain = [&login](const SR_S_AA_SERVER& server) {
        SR_S_AA_SERVER registrar{};
        copy_text(registrar.address, login.acSipDomain);
        registrar.port = server.port;
        return registrar;
    };
    // The domain alone would be the first server once more, at its usual port.
    const auto further = [&](const SR_S_AA_SERVER& server) {
        return server.address[0] ? of_domain(server) : SR_S_AA_SERVER{};
    };
    // A number without a domain says nothing about registrars: those that are known stay.
    if (login.acSipDomain[0]) {
        settings.set(CALL_D_CFG_SERVER_REG_PRIMARY, of_domain(login.stMaster));
        // A missing slave or local server is written as an empty record and not left out, so that
        // one from an earlier login doesn't stay behind.
        settings.set(CALL_D_CFG_SERVER_REG_BACKUP1, further(login.stSlave));
        settings.set(CALL_D_CFG_SERVER_REG_LOCAL, further(login.stLocal));
    }
    // These are written with or without a domain. An empty server in the reply therefore clears
    // the stored one.
    settings.set(CALL_D_CFG_SERVER_PROXY_PRIMARY, login.stMaster);
    settings.set(CALL_D_CFG_SERVER_PROXY_BACKUP1, login.stSlave);
    settings.set(CALL_D_CFG_SERVER_PROXY_LOCAL, login.stLocal);
    settings.set(CALL_D_CFG_SERVER_DRELM_PRIMARY, login.stVoicemail);
    settings.set(CALL_D_CFG_SERVER_DRELM_BACKUP, login.stVoicemailBackup);
}

// What the user has once, however many accounts there are.
void save_for_user(Settings& settings, const SR_S_AA_RESULT& reply, const SR_S_AA_DEVICE_INFO& device) {
    // A device record that says nothing about do-not-disturb leaves the stored mode as it is.
    if (device.bHasDnd) {
        // Only 1 means on; every other number is stored as off. The value fills the first two
        // fields alike: {1, 1, 0} or {0, 0, 0}.
        const uint32_t on = device.ulDnd == 1;
        settings.set(CALL_D_CFG_DND_MODE, CALL_S_CFG_DND_MODE{{on, on, 0}});
    }
    // The portal numbers the two kinds of encryption the other way round.
    constexpr uint32_t srtp_modes[] = {0, 2, 1};
    const uint32_t policy = reply.stRights.ulSRTPPolicy;
    // Policy 1 is stored as 2 and policy 2 as 1. From 3 on the number lies outside the table and
    // becomes 0, just as policy 0 does.
    settings.set(CALL_D_CFG_MEDIA_SRTP_MODE, policy < std::size(srtp_modes) ? srtp_modes[policy] : 0U);
    settings.set(CALL_D_CFG_ACCOUNT_ENABLE_SIP, 1U);
}

// ---- Rights

struct CodeRow {
    ServiceRight right;
    // Pointers to members, so that one table serves for every reply. The array length is part of
    // the type: a code field of another length doesn't compile here.
    char (SR_S_AA_SERVICECODE::*activate)[32];
    char (SR_S_AA_SERVICECODE::*deactivate)[32];  // null: there is none
};

using Codes = SR_S_AA_SERVICECODE;
// Ties each right to its code fields. A right without a row gets no code from the loop in
// save_rights. For park, the second code is the one that retrieves the call.
constexpr CodeRow code_rows[] = {
    {ServiceRight::forward_always, &Codes::sCFUActive, &Codes::sCFUDeactive},
    {ServiceRight::forward_on_busy, &Codes::sCFBActive, &Codes::sCFBDeactive},
    {ServiceRight::forward_no_reply, &Codes::sCFNActive, &Codes::sCFNDeactive},
    {ServiceRight::forward_offline, &Codes::sCFOActive, &Codes::sCFODeactive},
    {ServiceRight::voicemail_always, &Codes::sCFUVoiceMailActive, &Codes::sCFUVoiceMailDeactive},
    {ServiceRight::voicemail_on_busy, &Codes::sCFBVoiceMailActive, &Codes::sCFBVoiceMailDeactive},
    {ServiceRight::voicemail_no_reply, &Codes::sCFNVoiceMailActive, &Codes::sCFNVoiceMailDeactive},
    {ServiceRight::voicemail_offline, &Codes::sCFOVoiceMailActive, &Codes::sCFOVoiceMailDeactive},
    {ServiceRight::do_not_disturb, &Codes::sDNDActive, &Codes::sDNDDeactive},
    {ServiceRight::call_back, &Codes::sACBActive, &Codes::sACBDeactive},
    {ServiceRight::park, &Codes::sCallParkCode, &Codes::sCallRetrieveCode},
    {ServiceRight::group_pickup, &Codes::sGroupPickupCode, nullptr},
    {ServiceRight::directed_pickup, &Codes::sDesignatedPickupPrefix, nullptr},
    {ServiceRight::secretary, &Codes::sPrivateActiveCode, &Codes::sPrivateDeactiveCode},
    {ServiceRight::refuse_forwarded_calls, &Codes::sDenyFwdCallActive, &Codes::sDenyFwdCallDeactive},
    {ServiceRight::trace_malicious_call, &Codes::sMcid, nullptr},
    {ServiceRight::barring, &Codes::sPasswdCallLimitActive, &Codes::sPasswdCallLimitDeactive},
    {ServiceRight::absent, &Codes::sAbsenceActive, &Codes::sAbsenceDeactive},
    {ServiceRight::call_waiting, &Codes::sCallWaitActive, &Codes::sCallWaitDeactive},
};

}  // namespace

// Gathers the rights from two records of the reply, the rights and the service codes, and leaves
// the storing to save_rights_of_reply.
Result save_rights(uint32_t account, const AccountReply& reply) {
    const SR_S_INF_RIGHTS& from = reply.record.stRights;
    const Codes& codes = reply.record.stCodes;
    RightsOfReply rights;
    rights.granted = from.funcId;
    rights.switched_on = from.MemberFeatureFlag;
    // A null member pointer must not be applied to the record, so such a row gets an empty text as
    // its second code.
    for (const CodeRow& row : code_rows)
        rights.codes.push_back({row.right, codes.*row.activate, row.deactivate ? codes.*row.deactivate : ""});
    // This code is in the rights record, where the table's pointers can't reach. The reply has a
    // single field for it, which serves both to activate and to deactivate.
    rights.codes.push_back(
        {ServiceRight::abbreviated_dialling, from.acAbbreviatedDialCode, from.acAbbreviatedDialCode});

    rights.forward_always = from.acForwardAlways;
    rights.forward_busy = from.acForwardBusy;
    rights.forward_no_reply = from.acForwardNoReply;
    rights.forward_offline = from.acForwardOffline;
    rights.voicemail_access = codes.sVoiceMailAccessCode;
    rights.mailbox_number = from.acMailboxNumber;
    rights.mailbox_pin = reveal(from.acPIN, reply.mailbox_pin);
    // Which code applies depends on the telephone system configured for the account, not on the
    // reply.
    rights.turn_to_phone = config::telephone_system(account).has_reach_number ? codes.sSNRCode : codes.sTurnPhoneAcc;
    rights.turn_to_mobile = from.acTurnToMobile;
    rights.abbreviated_dial = from.acAbbreviatedDialCode;
    rights.call_limit_type = from.ulCallLimitType;
    rights.call_limit_code = from.acCallLimitCode;
    rights.address_search = reply.record.ulAddressSearchType;
    rights.may_change_forwarding = from.ulControlCFU;
    const uint32_t result = save_rights_of_reply(account, rights);
    // The result is kept in a variable so that the PIN is wiped whether or not the rights could be
    // saved.
    crypto::wipe(rights.mailbox_pin);
    return result;
}

Result save_reply(uint32_t account, const AccountReply& reply, const SR_S_AA_DEVICE_INFO& device) {
    const SR_S_AA_RESULT& record = reply.record;
    Settings settings(account);
    // The reply for any other account leaves do-not-disturb and media encryption alone: they are
    // kept once, under the main account.
    if (account == main_account) save_for_user(settings, record, device);
    settings.set(CALL_D_CFG_ACCOUNT_UCACCOUNT, record.stLogin.acUcAccount);
    settings.set(CALL_D_CFG_ACCOUNT_PGMNUMBER, record.stLogin.acPgmMainNumber);
    settings.set(CALL_D_CFG_ACCOUNT_STAFFID, record.stRights.acStaffID);
    settings.set(CALL_D_CFG_SIP_TRANS_MODE, record.stRights.ulTLSPolicy ? 1U : 0U);
    save_credentials(settings, reply);
    save_servers(settings, record.stLogin);

    // This goes straight into the pairing and not through Settings, so it never counts as a
    // failure. The account is an index here and must be a valid one.
    copy_text(config::pairings()[account].pc_number, record.stRights.acPcNumber);

    const uint32_t rights = save_rights(account, reply);
    // The rights are saved even after a setting has failed, but the setting's failure is the one
    // returned. If a setting fails with 5 and the rights with 7, the caller gets 5.
    return settings.first_failure ? settings.first_failure : rights;
}

void tell_reply(uint32_t account, const AccountReply& reply, const SR_S_AA_DEVICE_INFO& device) {
    constexpr uint32_t everything = 1, rights_alone = 3;
    // As they are stored: the PIN stays enciphered.
    call_s_serviceright_cfg rights{};
    // If the rights can't be read back, only this event is left out; the two others are still
    // told.
    if (config::get_service_rights(account, &rights) == 0)
        tell(events::new_config, account, rights_alone, std::as_bytes(std::span(&rights, 1)));

    // The secrets are blanked in a copy, since the caller's reply is const and keeps them.
    const auto all = std::make_unique<SR_S_AA_NEW_CONFIG>(reply.record, device);
    std::memset(all->stResult.stLogin.acSipPassword, 0, sizeof(SecretText));
    std::memset(all->stResult.stLogin.acConfPassword, 0, sizeof(SecretText));
    std::memset(all->stResult.stRights.acPIN, 0, sizeof(SecretText));
    tell(events::new_config, account, everything, std::as_bytes(std::span(all.get(), 1)));

    const SR_S_AA_ACB_LIST& list = reply.record.stCallBacks;
    std::array<CALL_S_ACB_ENTRY, std::size(decltype(list.astEntry){})> entries{};
    // The count comes from the reply, so it is cut to the size of the array before it is used as a
    // bound.
    const uint32_t count = std::min<uint32_t>(list.ulCount, entries.size());
    for (uint32_t i = 0; i < count; ++i) {
        entries[i] = {list.ulFirst, {}, list.astEntry[i].ulTime};
        copy_text(entries[i].acNumber, list.astEntry[i].acCallee);
    }
    // An empty list is told with the count 0 but still with one zeroed entry, so the event always
    // carries a whole record. With three entries both numbers are 3.
    tell(events::call_back_list, account, count,
         std::span<const CALL_S_ACB_ENTRY>(entries.data(), std::max(count, 1U)));
}

}  // namespace zan::portal
