// Registration, and what gatekeepers tell.

#include <arpa/inet.h>

#include <algorithm>
#include <string>
#include <vector>

#include "common/text.h"
#include "platform/crypto/crypto.h"
#include "platform/h323/conversions.h"
#include "platform/h323/h323_api.h"
#include "platform/h323/listeners.h"

namespace zan::h323 {

namespace {

constexpr uint32_t only_account = 0;
constexpr uint32_t most_gatekeepers = 64;

void on_registered(uint32_t failed, uint32_t reason) {
    const CallEndInfo why = failed ? why_not_registered(reason) : CallEndInfo{};
    call_control.registered(only_account, Protocol::h323, why.reason, why.non_standard_reason);
}

void on_deregistered(uint32_t failed, uint32_t reason) {
    call_control.deregistered(only_account, Protocol::h323, failed != 0, reason);
}

void on_other_gatekeepers(uint32_t count, const StackAddress* gatekeepers) {
    if (!gatekeepers) return;
    std::vector<IpAddress> addresses(std::min(count, most_gatekeepers));
    std::transform(gatekeepers, gatekeepers + addresses.size(), addresses.begin(), from_stack);
    call_control.other_gatekeepers(static_cast<uint32_t>(addresses.size()), addresses.data());
}

void on_gatekeeper_found(const StackAddress* gatekeeper) {
    const IpAddress address = gatekeeper ? from_stack(*gatekeeper) : IpAddress{};
    call_control.gatekeeper_found(&address);
}

void on_convening_unsupported(const uint32_t* flag) { call_control.convening_unsupported(only_account, flag); }

std::string text_of_server(const ServerEntry& server) {
    if (server.has_name) return std::string(text_of(server.name));
    char text[INET6_ADDRSTRLEN] = "";
    inet_ntop(server.version == 6 ? AF_INET6 : AF_INET, server.address, text, sizeof text);
    return text;
}

// "files.example;10.0.0.2"
template <typename Servers>
std::string list_of(const Servers& servers) {
    std::string list;
    for (size_t i = 0; i < std::min<size_t>(servers.count, std::size(servers.entries)); ++i)
        list += (i ? ";" : "") + text_of_server(servers.entries[i]);
    return list;
}

template <size_t size>
std::string_view counted(const char (&text)[size], size_t length) {
    return {text, std::min(length, size - 1)};
}

template <typename Servers>
void tell_servers(const Servers* servers, uint32_t type, size_t text) {
    if (!servers) return;
    NetAddress address;
    address.type = type;
    copy_text(address.address, list_of(*servers));
    copy_text(address.user_name, counted(servers->user, servers->user_length));
    address.password_length = servers->password_length;
    std::copy_n(servers->password, servers->password_length, address.password);
    copy_text(address.texts[text], counted(servers->text, servers->text_length));
    address.reserved = servers->last;
    call_control.directory_addresses(only_account, 1, &address, true);
}

void on_file_servers(const FileServers* servers) { tell_servers(servers, 1, 0); }
void on_directory_servers(const DirectoryServers* servers) { tell_servers(servers, 0, 1); }

Result get_password(uint32_t account, uint8_t* buffer, uint32_t* length) {
    const auto read = call_control.password(account, Protocol::h323);
    if (!read || !buffer || !length) return 1;
    std::string password = read();
    const bool fits = password.size() <= *length;
    if (fits) {
        std::ranges::copy(password, buffer);
        *length = static_cast<uint32_t>(password.size());
    }
    crypto::wipe(password);
    return fits ? 0 : 1;
}

}  // namespace

Result get_registration_state(uint32_t account, RegistrationState* state, uint32_t* sub_state) {
    using enum RegistrationState;
    constexpr RegistrationState states[] = {unregistered, registering, registered, deregistering, unregistered};
    uint32_t number = std::size(states);
    if (account == only_account)
        if (const Result error = stack.H323C_GetRegState(account, &number, sub_state)) return error;
    if (state) *state = number < std::size(states) ? states[number] : unknown;
    return 0;
}

void listen_to_gatekeepers(StackEvents& events) {
    events.registered = on_registered;
    events.deregistered = on_deregistered;
    events.other_gatekeepers = on_other_gatekeepers;
    events.gatekeeper_found = on_gatekeeper_found;
    events.convening_unsupported = on_convening_unsupported;
    events.file_servers = on_file_servers;
    events.directory_servers = on_directory_servers;
    events.password = get_password;
}

}  // namespace zan::h323
