/*
 * Fills a Mailbox from the account's service rights and from the server settings, once the account
 * is known to exist and to have the right to visual voicemail.
 */
#include "voicemail/access.h"

#include "common/log.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/crypto/crypto.h"
#include "zan_call/config_ids.h"

namespace zan::voicemail {

bool read_mailbox(uint32_t account, Mailbox& mailbox) {
    const SipAccountSettings* own = config::sip_account(account);
    if (!own || !entry_of(ServiceRight::visual_voicemail, own->rights).right) {
        LOG_ERROR("voicemail NOT SUPPORT, account %u", account);
        return false;
    }
    const call_s_service_param& numbers = own->rights.param;
    // The PIN is in the clear just long enough to be encoded as Base64; the encoded form is wiped
    // by the mailbox's destructor.
    std::string pin = reveal(numbers.voicemailspin, own->voicemail_pin_key);
    mailbox.password = crypto::base64(crypto::bytes(pin));
    crypto::wipe(pin);
    mailbox.number = text_of(numbers.voicemailnumber);
    mailbox.secure = numbers.vvmhttpssupport == 1;
    // All accounts have their messages at the servers of the first one.
    for (const uint32_t id : {CALL_D_CFG_SERVER_DRELM_PRIMARY, CALL_D_CFG_SERVER_DRELM_BACKUP}) {
        // Servers that can't be read or have no address are left out, so the list may be empty
        // though the result is true.
        CALL_S_CFG_SERVER server{};
        if (config::get(id, &server) == 0 && server.address[0]) mailbox.servers.push_back(server);
    }
    return true;
}

}  // namespace zan::voicemail
