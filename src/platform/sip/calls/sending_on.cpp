#include "platform/sip/calls/sending_on.h"

#include "common/log.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/sender.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// The server has asked him for his password, or the user has called him there.
bool is_colleague(const Call& call, const Uri& far_end) {
    if (call.incoming) return call.dialog->entrance == Sender::server || is_at_home(*call.line, *call.message);
    return far_end.scheme == "tel" || same(far_end.host, call.line->domain()) ||
           call.line->is_servers_name(far_end.host);
}

// By TLS a name stands for another port, and that can be the user's server.
bool is_same_domain(const Uri& one, const Uri& other) {
    const bool names_tls = lower(one.params + other.params).find("tls") != std::string::npos;
    return !one.host.empty() && same(one.host, other.host) && one.port == other.port && one.scheme == other.scheme &&
           !names_tls;
}

}  // namespace

SendingOn sending_on(const Call& call, std::string_view target) {
    using enum SendingOn;
    const Line& line = *call.line;
    const auto destination = destination_of(line, target, CallAim::uri);
    if (!destination) return refused;
    // Not as it came: the server reads what goes out.
    if (!call_control.may_be_sent_to(call.app(), Uri::parse(destination->uri).user)) {
        LOG_WARNING("the far end of call %u wants to dial what is for the user alone", call.id);
        return refused;
    }
    if (line.domain().empty()) return allowed;
    const bool is_past_server = destination->hop && !line.has_server(destination->hop.address);
    const SendingOn otherwise = is_past_server ? past_server : into_a_call;
    if (!call.dialog->is_through_server()) return otherwise;
    // A domain that the server lets in without a password isn't its own: calls there cost the user nothing.
    const Uri far_end = call.incoming ? call.message->from.uri : Uri::parse(call.called);
    const bool pays = is_colleague(call, far_end) ||
                      (!line.is_servers_name(far_end.host) && is_same_domain(far_end, Uri::parse(destination->uri)));
    return pays ? allowed : otherwise;
}

}  // namespace zan::sip
