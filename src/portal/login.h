// A login as the portal's thread runs it: the questions in their order, and again where it's worth it.
#pragma once

#include <cstdint>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>

#include "common/result.h"
#include "platform/crypto/crypto.h"
#include "platform/http/http.h"
#include "portal/login_reply.h"
#include "zan_call/event_records.h"

namespace zan::portal {

// Everything that the portal's thread has to know, so that it needs no setting.
struct Attempt {
    uint32_t account = 0;
    std::string number, name, password;
    bool address_changed = false;

    bool by_uc_account = false;  // the user's, behind which there may be several telephone numbers
    Servers servers;
    http::Credentials for_server;  // when the web server itself asks who comes
    std::string own_address, location;

    Attempt() = default;
    Attempt(const Attempt&) = default;
    Attempt& operator=(const Attempt&) = default;
    ~Attempt() {
        crypto::wipe(password);
        crypto::wipe(for_server.password);
    }
};

struct LoginResult {
    uint32_t error = 0;
    bool portal_is_down = false;  // then the account may register with what it has
    Servers servers;              // the one that answered is the active one
    LoginReply reply{};
    SR_S_AA_DEVICE_INFO device{};
};

LoginResult log_in_at_portal(const Attempt& attempt, const std::stop_token& stop);

// What the portal tells about an account only when asked for it: who waits to be called back, the secretaries, how the
// address book is searched.
struct AccountParameters {
    SR_S_AA_SECRETARY_LIST secretaries{}, secretary_stations{};
    SR_S_AA_ACB_LIST call_backs{};
    uint32_t address_search = 0;

    void add_to(SR_S_AA_RESULT& record) const {
        record.stSecretaries = secretaries;
        record.stSecretaryStations = secretary_stations;
        record.stCallBacks = call_backs;
        record.ulAddressSearchType = address_search;
    }
};
AccountParameters ask_for_parameters(const Attempt& attempt, const Address& server, const std::string& number,
                                     const std::stop_token& stop);

// Logs in the user's other numbers, some at a time; what comes is added to the reply.
void log_in_more_numbers(const Attempt& attempt, LoginReply& reply, const std::stop_token& stop);

// The portal has named this number, and told nothing more of it.
bool waits_for_its_login(std::span<const MoreNumber> named, std::string_view number);

// The SIP account behind an account of the company's directory. 0, or why there is none.
Result ask_directory(const Attempt& attempt, CALL_S_AD_AUTH_RESULT& found, const std::stop_token& stop);

}  // namespace zan::portal
