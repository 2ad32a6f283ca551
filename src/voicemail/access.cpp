#include "voicemail/access.h"

#include "common/log.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/crypto/crypto.h"

namespace zan {

Result get_voicemail_access(uint32_t account, VoicemailAccess* record) {
    const SipAccountSettings* own = config::sip_account(account);
    if (!own || !record) return 1;
    const call_s_service_param& numbers = own->rights.param;
    std::string pin = reveal(numbers.voicemailspin, own->voicemail_pin_key);
    std::string encoded = crypto::base64(crypto::bytes(pin));
    crypto::wipe(pin);
    const bool fits = copy_text(record->password, encoded);
    crypto::wipe(encoded);
    if (!fits) {
        // A cut PIN would be another PIN.
        crypto::wipe({reinterpret_cast<uint8_t*>(record->password), sizeof(record->password)});
        LOG_ERROR("the voicemail PIN is too long");
        return 1;
    }
    record->right = entry_of(ServiceRight::visual_voicemail, own->rights).right;
    copy_text(record->number, text_of(numbers.voicemailnumber));
    record->secure = numbers.vvmhttpssupport;
    return 0;
}

}  // namespace zan
