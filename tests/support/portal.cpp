#include "support/portal.h"

#include <openssl/evp.h>

namespace zan::test {

namespace {

std::string base64(const std::string& data) {
    std::string text(4 * ((data.size() + 2) / 3) + 1, '\0');
    const int length =
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                        reinterpret_cast<const unsigned char*>(data.data()), static_cast<int>(data.size()));
    text.resize(static_cast<size_t>(length));
    return text;
}

std::string from_base64(const std::string& text) {
    std::string data(text.size(), '\0');
    const int length =
        EVP_DecodeBlock(reinterpret_cast<unsigned char*>(data.data()),
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    const size_t filling = text.ends_with("==") ? 2 : text.ends_with('=');
    data.resize(length < 0 ? 0 : static_cast<size_t>(length) - filling);
    return data;
}

std::string aes(bool encrypt, std::string key, std::string vector, const std::string& text) {
    key.resize(16);
    vector.resize(16);
    std::string result(text.size() + 16, '\0');
    const auto bytes = [](const std::string& from) { return reinterpret_cast<const unsigned char*>(from.data()); };
    auto* out = reinterpret_cast<unsigned char*>(result.data());
    EVP_CIPHER_CTX* cipher = EVP_CIPHER_CTX_new();
    int length = 0, rest = 0;
    const bool done = EVP_CipherInit_ex(cipher, EVP_aes_128_cbc(), nullptr, bytes(key), bytes(vector), encrypt) &&
                      EVP_CipherUpdate(cipher, out, &length, bytes(text), static_cast<int>(text.size())) &&
                      EVP_CipherFinal_ex(cipher, out + length, &rest);
    EVP_CIPHER_CTX_free(cipher);
    result.resize(done ? static_cast<size_t>(length + rest) : 0);
    return result;
}

}  // namespace

std::string element(const std::string& xml, const std::string& name) {
    const size_t begin = xml.find('<' + name + '>');
    if (begin == std::string::npos) return "";
    const size_t text = begin + name.size() + 2;
    return xml.substr(text, xml.find("</" + name + '>', text) - text);
}

std::string login_info(const std::string& number, const std::string& sip_password, const std::string& sip_server,
                       const std::string& more) {
    return "<sFullNumber>" + number + '@' + sip_server + "</sFullNumber><Password>" + sip_password +
           "</Password><masterTRAQAddress>" + sip_server + ":5060</masterTRAQAddress>" + more;
}

Portal::Portal(std::string host, uint16_t port)
    : server([this](const HttpRequest& request) { return answer(request); }, std::move(host), port) {}

std::string Portal::text_for(const HttpRequest& login, const std::string& plain) const {
    const std::string random = element(login.body, "skey");
    return "<root><return>0</return><body>" + base64(aes(true, base64(random) + key_suffix, random, plain)) +
           "</body></root>";
}

std::string Portal::answer(const HttpRequest& request) {
    if (instead)
        if (const auto other = instead(request)) return *other;
    const std::string& path = request.path;
    if (path == "/Xandport/client/getRandom.action")
        return http_reply("<root><return>0</return><random>" + random_number + "</random></root>");
    if (path == "/Xandport/client/login.action") return http_reply(answer_login(request));
    if (path == "/Xandport/client/getSrvParam.action") return http_reply(server_parameters);
    if (path == "/Xandport/client/serviceprofile.action") return http_reply(service_profile);
    if (path == "/Xandport/client/getDeviceInfo.action") return http_reply(device);
    if (path == "/appServer/appserver/authProxy.action") return http_reply(directory);
    return http_reply("", "404 Not Found");
}

std::string Portal::answer_login(const HttpRequest& request) {
    const std::string random = element(request.body, "skey");
    const std::string proven = aes(false, base64(random), random, from_base64(element(request.body, "secInfo")));
    if (element(request.body, "user") != number) return "<root><return>-3</return></root>";
    if (random != random_number || proven != password) {
        ++refused_;
        return "<root><return>-2</return></root>";
    }
    ++logins_;
    return text_for(request, "<return>0</return><logininfo>" + login_info + "</logininfo><servicecode>" +
                                 service_codes + "</servicecode>" + more);
}

}  // namespace zan::test
