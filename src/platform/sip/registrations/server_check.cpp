#include "platform/sip/registrations/server_check.h"

#include <memory>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

namespace {

uint32_t first_server(const Line& line) {
    const std::vector<uint32_t> servers = line.servers();
    return servers.empty() ? 0 : servers.front();
}

// A question about the line's bindings: any answer shows that the server lives, and none changes anything.
void ask_server(Line& line, uint32_t server_index, std::vector<Target> addresses, const OnAnswer& on_answer) {
    // The line may be another user's since they were looked up.
    if (addresses.empty() || !line.is_servers_name(addresses.front().server_name)) return;
    auto probe = std::make_shared<Dialog>(line.id);
    probe->hop = addresses.front();
    probe->target = line.server_uri(server_index);
    probe->local = probe->remote = '<' + line.uri_at(server_index) + '>';
    addresses.erase(addresses.begin());
    probe->send("REGISTER", {}, {}, [&line, server_index, addresses, on_answer](const Answer& answer) {
        if (!answer.is_final()) return;
        answer.message ? on_answer(answer) : ask_server(line, server_index, addresses, on_answer);
    });
}

void ask_server(Line& line, uint32_t server_index, const SipServer& way, const OnAnswer& on_answer) {
    resolve(std::string(text_of(way.address)), way.port, line.transport(),
            [&line, server_index, on_answer](const std::vector<Target>& found) {
                ask_server(line, server_index, found, on_answer);
            });
}

}  // namespace

void return_to_first_server(Line& line) {
    const uint32_t first = first_server(line);
    const auto is_away = [&line] {
        return line.is_registered() && line.registration.registered_server != first_server(line);
    };
    if (line.service.recovery == stays_with_backup || !is_away()) return;
    ask_server(line, first, line.way_to_registrar(first), [&line, first, is_away](const Answer& answer) {
        if (!answer.accepted() || !is_away()) return;
        const SipServer& proxy = line.way_for_calls(first);
        if (is_same(proxy, line.way_to_registrar(first))) return call_control.may_return_to_first_server(line.id);
        // Calls need it, too, whatever it thinks of registrations.
        ask_server(line, first, proxy, [&line, is_away](const Answer& answer) {
            if (answer.status != 503 && is_away()) call_control.may_return_to_first_server(line.id);
        });
    });
}

Result register_to_test_server_link(uint32_t server_index) {
    Line& line = lines[0];
    if (server_index >= sip_server_count) return no_server;
    if (text_of(line.account.servers[server_index].address).empty()) return no_server;
    if (listening.addresses.empty()) return no_address;
    ask_server(line, server_index, line.way_to_registrar(server_index),
               [server_index](const Answer&) { call_control.server_answers(server_index); });
    return done;
}

}  // namespace zan::sip
