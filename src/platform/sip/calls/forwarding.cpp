#include "platform/sip/calls/forwarding.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

struct Forwarding {
    NameAddress by;
    std::string reason;
};

// Who sends calls on may not want to be known by those who get them.
bool is_hidden(const NameAddress& party) {
    const auto hides = [](const std::string& privacy) {
        return !privacy.empty() && !same(privacy, "off") && !same(privacy, "none");
    };
    return hides(parameter(party.params, "privacy")) || hides(party.uri.header("Privacy"));
}

uint32_t reason_to_forward(const std::string& reason) {
    constexpr const char* reasons[][2] = {
        {"unconditional", "302"}, {"user-busy", "486"}, {"no-answer", "408"}, {"unavailable", "503"}};
    const auto known =
        std::ranges::find_if(reasons, [&](const auto& names) { return same(reason, names[0]) || reason == names[1]; });
    return known == std::end(reasons) ? 0 : static_cast<uint32_t>(known - std::begin(reasons));
}

// Whom the call has gone to so far, the newest last. No call goes a longer way, but anybody can write one: it would
// take the time of the other calls.
std::vector<NameAddress> steps_in(const Message& message) {
    constexpr size_t most = 32;
    const auto all = message.all("History-Info");
    std::vector<NameAddress> steps;
    for (size_t i = all.size() - std::min(all.size(), most); i < all.size(); ++i)
        steps.push_back(NameAddress::parse(all[i]));
    return steps;
}

// Most steps only write the last one in another way: a number from outside as an extension, or that as the telephone
// where it is registered. Where the call was forwarded there is a cause, in the address that was left or in the new
// one.
std::vector<Forwarding> forwardings_in(const std::vector<NameAddress>& steps) {
    std::vector<Forwarding> found;
    for (size_t i = 1; i < steps.size(); ++i) {
        const std::string origin = parameter(steps[i].params, "mp");
        const auto named = std::find_if(steps.begin(), steps.begin() + i, [&](const NameAddress& step) {
            return !origin.empty() && parameter(step.params, "index") == origin;
        });
        const NameAddress& left = named == steps.begin() + i ? steps[i - 1] : *named;
        std::string cause = parameter(steps[i].uri.params, "cause");
        // <sip:2000@pbx?Reason=SIP%3Bcause%3D486>
        if (cause.empty()) cause = parameter(left.uri.header("Reason"), "cause");
        if (!cause.empty()) found.push_back({left, cause});
    }
    return found;
}

std::optional<Forwarding> last_forwarding(const Line& line, const Message& invite) {
    auto all = forwardings_in(steps_in(invite));
    // A server that looks for the user at one telephone after the other forwards nothing.
    std::erase_if(all, [&](const Forwarding& one) { return one.by.uri.user == line.number(); });
    Forwarding last = all.empty() ? Forwarding() : all.back();
    if (const NameAddress diverting = NameAddress::parse(invite.header("Diversion")); diverting.uri.valid()) {
        last.by = diverting;
        if (const std::string reason = parameter(diverting.params, "reason"); !reason.empty()) last.reason = reason;
    }
    return last.by.uri.valid() ? std::optional(last) : std::nullopt;
}

}  // namespace

void describe_forwarding(const Line& line, const Message& invite, ConnectionInfo& info) {
    const auto forwarding = last_forwarding(line, invite);
    if (!forwarding) return;
    info.is_forwarded = true;
    if (!is_hidden(forwarding->by)) {
        copy_text(info.forwarder.from_name, forwarding->by.name);
        copy_text(info.forwarder.from_number, forwarding->by.uri.user);
    }
    info.forwarder.reason = reason_to_forward(forwarding->reason);
    const uint32_t most = number(parameter(forwarding->by.params, "limit"));
    info.forwarder.was_last = most && number(parameter(forwarding->by.params, "counter")) >= most;
}

void tell_forwarding(const Call& call, const Message& message) {
    constexpr uint32_t is_forwarded = 181;
    std::vector<NameAddress> steps = steps_in(message);
    if (message.status != is_forwarded && forwardings_in(steps).empty()) return;
    ForwardHistory history;
    std::string last;
    std::erase_if(steps, is_hidden);
    for (auto step = steps.rbegin(); step != steps.rend() && history.count < history.most; ++step)
        if (const std::string& number = step->uri.user; std::exchange(last, number) != number)
            copy_text(history.numbers[history.count++], number);
    if (history.count > 1) call_control.forwarded_before(call.line->id, call.app(), history);
}

}  // namespace zan::sip
