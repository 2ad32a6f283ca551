#include "platform/sip/wire/needed_connections.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/sip/wire/engine.h"

namespace zan::sip {

namespace {

// The library gives back each connection when it forgets it, and those that live on once more when they end: they are
// counted here for that, and for us.
std::vector<void*> needed;
bool stops_listening = false;
tmr next_look{};

bool is_open(void* connection) {
    sip_msg any{};
    any.tp = SIP_TRANSP_TCP;
    any.sock = connection;
    return sip_msg_tcpconn(&any) != nullptr;
}

void give_back(void* connection) {
    if (is_open(connection)) mem_deref(connection);
    mem_deref(connection);
}

void end_unneeded(void*) {
    constexpr uint64_t pause = 10000;  // ms
    std::erase_if(needed, [](void* connection) {
        constexpr uint32_t by_nobody_else = 2;
        const bool is_over = !is_open(connection) || mem_nrefs(connection) == by_nobody_else;
        if (is_over) give_back(connection);
        return is_over;
    });
    if (!needed.empty()) tmr_start(&next_look, pause, end_unneeded, nullptr);
}

}  // namespace

void stop_listening() {
    stops_listening = true;
    sip_transp_flush(engine::stack());
    stops_listening = false;
}

void keep_needed_connections(const hash* all) {
    if (!stops_listening) return;
    const auto keep = [](le* entry, void*) {
        void* const connection = list_ledata(entry);
        if (mem_nrefs(connection) > 1) needed.push_back(mem_ref(mem_ref(connection)));
        return false;
    };
    hash_apply(all, keep, nullptr);
    end_unneeded(nullptr);
}

void forget_needed_connections() {
    tmr_cancel(&next_look);
    std::ranges::for_each(std::exchange(needed, {}), give_back);
}

}  // namespace zan::sip
