/*
 * Answers registrations and lookups over UDP from a process of its own. A stack first registers
 * with its name and a proof of its password; its sender address is then kept, and others can ask
 * for it by that name. Each answer is the received message itself, changed in a few fields and
 * sent back to where it came from.
 */
#include "support/h323_gatekeeper.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>
#include <memory>

#include "platform/crypto/http_digest.h"
#include "support/addresses.h"
#include "support/h323_module/wire.h"

namespace zan::test {

namespace {

// Who asks before it runs finds his question waiting.
int open_socket(const std::string& address) {
    const int opened = socket(AF_INET, SOCK_DGRAM, 0);
    const sockaddr_in place = address_of(address, H323Gatekeeper::port);
    EXPECT_EQ(bind(opened, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
    return opened;
}

// The password itself isn't in the message: the digest is calculated again from the known one,
// with "gatekeeper" as the realm, and compared as text.
bool has_password(const Message& said, const std::string& password) {
    char proof[65] = "";
    digest_ha1("MD5", said.name, "gatekeeper", password.c_str(), "", "", proof);
    return std::strcmp(proof, said.proof) == 0;
}

// The loop has no end of its own, so it runs until its process is stopped. Addresses live only in
// that process.
int serve(int socket, const std::map<std::string, std::string>& passwords) {
    std::map<std::string, uint32_t> addresses;
    const auto said = std::make_unique<Message>();
    for (;;) {
        sockaddr_in from{};
        socklen_t size = sizeof from;
        recvfrom(socket, said.get(), sizeof *said, 0, reinterpret_cast<sockaddr*>(&from), &size);
        if (said->says == Says::i_am) {
            constexpr uint32_t not_allowed = 13;
            const auto user = passwords.find(said->name);
            // Here 0 means success, and only then is the address kept. An unknown name and a wrong
            // password get the same refusal.
            said->first = user != passwords.end() && has_password(*said, user->second) ? 0 : not_allowed;
            if (!said->first) addresses[said->name] = from.sin_addr.s_addr;
            said->says = Says::known;
        } else if (said->says == Says::where_is) {
            const auto found = addresses.find(said->name);
            // The other way round than for a registration: 1 means found and 0 unknown, in which
            // case the address stays as it was received.
            said->first = found != addresses.end();
            if (said->first) said->address = found->second;
            said->call = said->sender;
            said->says = Says::it_is_at;
        } else {
            // Any other message takes the name off the list and gets no answer.
            addresses.erase(said->name);
            continue;
        }
        sendto(socket, said.get(), sizeof *said, 0, reinterpret_cast<sockaddr*>(&from), size);
    }
}

}  // namespace

// The socket is bound before the process starts, which relies on the members' order: address,
// socket_, process_.
H323Gatekeeper::H323Gatekeeper(std::string own, std::map<std::string, std::string> passwords)
    : address(std::move(own)),
      socket_(open_socket(address)),
      process_([=, this] { return serve(socket_, passwords); }) {}

H323Gatekeeper::~H323Gatekeeper() { close(socket_); }

}  // namespace zan::test
