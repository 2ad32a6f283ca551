#include "platform/sip/wire/transports.h"

#include <algorithm>

#include "common/log.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/certificate_check.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/needed_connections.h"
#include "platform/sip/wire/socket_options.h"
#include "platform/sip/wire/way_back.h"

namespace zan::sip {

namespace {

Ref<::tls> held;  // keeps its place from being given to another one

bool listens_everywhere = false;

bool add(enum sip_transp transport, const std::string& address, uint16_t port, ::tls* tls = nullptr) {
    sa local{};
    sa_set_str(&local, address.c_str(), port);
    // The library takes no address that stands for all.
    listens_everywhere = sa_is_any(&local);
    if (listens_everywhere) sa_set_str(&local, is_ipv6(address) ? "::1" : "127.0.0.1", port);
    const int error = sip_transp_add(engine::stack(), transport, &local, tls);
    listens_everywhere = false;
    if (error) LOG_ERROR("%s port %u: %s", sip_transp_name(transport), port, strerror(error));
    return error == 0;
}

}  // namespace

void listen_on(Listening listening, std::function<void(const std::vector<std::string>&)> on_failure) {
    engine::post([listening = std::move(listening), on_failure = std::move(on_failure)]() mutable {
        set_type_of_service(static_cast<uint8_t>(listening.dscp << 2));
        start_connections_from(listening.local_address);
        engine::close_transports();
        // Someone took a port between the look at it and now.
        std::vector<std::string> failed;
        const auto open = [&](enum sip_transp transport, uint16_t port, ::tls* tls = nullptr) {
            for (const std::string& address : listening.addresses)
                if (std::ranges::count(failed, address) == 0 && !add(transport, address, port, tls))
                    failed.push_back(address);
        };
        const auto open_all = [&] {
            open(SIP_TRANSP_UDP, listening.port);
            open(SIP_TRANSP_TCP, listening.tcp_port);
            // It takes a while to read all certificates: whoever calls meanwhile waits at an open port.
            if (!held && !listening.addresses.empty()) held = tls_context(listening.tls);
            if (held) open(SIP_TRANSP_TLS, listening.tls_port, held.get());
        };
        open_all();
        if (failed.empty()) return;

        // An address that is half open would keep its own ports from the next try.
        stop_listening();
        open_all();
        if (on_failure) call_thread::post([on_failure, failed] { on_failure(failed); });
    });
}

sa engine::place_to_listen(const sa& wanted) {
    sa place = wanted;
    if (listens_everywhere) sa_set_str(&place, sa_af(&wanted) == AF_INET6 ? "::" : "0.0.0.0", sa_port(&wanted));
    return place;
}

void engine::close_transports() {
    stop_listening();
    forget_tls_context();
    held.reset();
}

}  // namespace zan::sip
