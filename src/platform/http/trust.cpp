/*
 * Readies a curl handle for https: TLS 1.2 or newer, suites from a list that callers can change,
 * and a server whose certificate and host name hold against one file of authorities. The list
 * keeps numbers but curl wants names, so trust translates it anew for each handle. A change
 * therefore reaches handles that are readied afterwards, not earlier ones.
 */
#include "platform/http/trust.h"

#include <openssl/ssl.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "common/device_path.h"
#include "common/log.h"
#include "platform/http/http.h"
#include "zan_call/errors.h"

namespace zan::http {

namespace {

// 0x03000000 and the number that a suite has in TLS. Hardened portals speak only the first ones, with fresh keys for
// each connection, and old ones only the last three.
const std::vector<uint32_t> usual_ciphers = {0x0300C02C, 0x0300C030, 0x0300CCA9, 0x0300CCA8, 0x0300C02B,
                                             0x0300C02F, 0x03000035, 0x0300003C, 0x0300003D};

std::mutex ciphers_lock;
std::vector<uint32_t> ciphers = usual_ciphers;

struct ContextEnd {
    void operator()(SSL_CTX* context) const { SSL_CTX_free(context); }
};
struct SessionEnd {
    void operator()(SSL* session) const { SSL_free(session); }
};

// The names by which the TLS library knows them; one that it doesn't know is left out.
std::string cipher_names() {
    const std::unique_ptr<SSL_CTX, ContextEnd> context(SSL_CTX_new(TLS_client_method()));
    // The lookup below needs a session, though this one never connects. Without it the names stay
    // empty, and trust refuses.
    const std::unique_ptr<SSL, SessionEnd> session(context ? SSL_new(context.get()) : nullptr);
    if (!session) return {};
    std::string names;
    std::lock_guard guard(ciphers_lock);
    for (const uint32_t id : ciphers) {
        // The library wants the two bytes as TLS sends them, high one first; 0x0300C02C gives C0
        // and 2C.
        const unsigned char number[] = {static_cast<unsigned char>(id >> 8), static_cast<unsigned char>(id)};
        if (const SSL_CIPHER* cipher = SSL_CIPHER_find(session.get(), number))
            names.append(names.empty() ? "" : ":").append(SSL_CIPHER_get_name(cipher));
        else
            LOG_WARNING("cipher 0x%x isn't known", id);
    }
    return names;
}

std::string certificates() {
    const char* chosen = std::getenv("ZAN_CALL_PORTAL_CA");
    return chosen ? chosen : device_path("/data/CorvelQ7/system/cacert.pem");
}

}  // namespace

bool trust(CURL* easy) {
    const auto set = [easy](CURLoption option, auto value) {
        return curl_easy_setopt(easy, option, value) == CURLE_OK;
    };
    const std::string names = cipher_names(), file = certificates();
    // The first option that curl refuses ends the chain. CAPATH is cleared so that no directory of
    // authorities counts besides the file.
    return !names.empty() && set(CURLOPT_SSL_CIPHER_LIST, names.c_str()) && set(CURLOPT_CAINFO, file.c_str()) &&
           set(CURLOPT_CAPATH, nullptr) && set(CURLOPT_SSL_VERIFYPEER, 1L) && set(CURLOPT_SSL_VERIFYHOST, 2L) &&
           set(CURLOPT_SSLVERSION, static_cast<long>(CURL_SSLVERSION_TLSv1_2));
}

Result use_ciphers(const uint32_t* ids, uint32_t count) {
    if (!ids || count == 0) {
        LOG_ERROR("input callctrl cipher list is empty !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::lock_guard guard(ciphers_lock);
    // Numbers aren't checked here: an unknown one is left out when a handle is readied.
    ciphers.assign(ids, ids + count);
    return 0;
}

Result add_ciphers(const uint32_t* ids, uint32_t count) {
    if (!ids && count > 0) return CALL_E_ERR_PARAM_ERROR;
    std::lock_guard guard(ciphers_lock);
    // New suites go behind those already there, so the order of preference stays.
    for (uint32_t i = 0; i < count; ++i)
        if (std::ranges::find(ciphers, ids[i]) == ciphers.end()) ciphers.push_back(ids[i]);
    return 0;
}

}  // namespace zan::http
