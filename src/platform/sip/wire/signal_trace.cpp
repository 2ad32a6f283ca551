/*
 * Hangs a handler into the SIP library that writes each message it reports, with transport, both
 * addresses and full text, to the log.
 */
#include "platform/sip/wire/signal_trace.h"

#include "common/log.h"
#include "platform/sip/wire/library.h"

namespace zan::sip {

static void show(bool is_sent, sip_transp transport, const sa* source, const sa* destination, const uint8_t* message,
                 size_t length, void*) {
    // Asked first, so nothing is formatted while nobody wants signals.
    if (!log::signals_wanted()) return;
    char from[64], to[64];
    re_snprintf(from, sizeof from, "%J", source);
    re_snprintf(to, sizeof to, "%J", destination);
    // The message comes with a length, hence "%.*s".
    log::write("SipSignal", log::signal_level, is_sent ? "sent" : "received", "signal_trace.cpp", __LINE__,
               "%s %s -> %s\r\n%.*s", sip_transp_name(transport), from, to, static_cast<int>(length),
               reinterpret_cast<const char*>(message));
}

void trace_signals(struct ::sip* library) { sip_set_trace_handler(library, show); }

}  // namespace zan::sip
