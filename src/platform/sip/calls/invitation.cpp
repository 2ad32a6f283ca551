#include "platform/sip/calls/invitation.h"

#include "common/text.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/session_timer.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/wire/random.h"

namespace zan::sip {

// What a telephone system wants to know beside the number that was dialled.
static void tell_service(const Call& call, Headers& headers) {
    const CallDestination& start = call.start;
    headers.add(place_of(call));
    if (const std::string_view caller = text_of(start.pickup_caller_number); !caller.empty())
        headers.add("Call-Info", '<' + uri_of_number(*call.line, caller) + ">;purpose=pickup");
    if (const std::string_view chairman = text_of(start.chairman_name); !chairman.empty())
        headers.add("Call-Info", '<' + call.dialog->target + ">;purpose=conference;chairman=" + quoted(chairman));
    if (start.aim == CallAim::intercom) {  // each make of telephone answers by itself for another one of these
        headers.add("Answer-Mode", "Auto");
        headers.add("Call-Info", '<' + call.dialog->target + ">;answer-after=0");
        headers.add("Alert-Info", '<' + call.dialog->target + ">;info=intercom");
    }
    if (const std::string_view text = text_of(start.service_text); !text.empty()) headers.add("Subject", text);
}

Headers headers_of_invite(const Call& call) {
    Headers headers = abilities(call);
    add_session_timer(call, headers);
    if (call.line->signalling.requires_100rel) headers.add("Require", "100rel");
    if (call.start.aim == CallAim::anonymous) {
        headers.add("Privacy", "id");
        // The own server may know who calls; somebody who is called directly may not.
        if (leads_to_server(*call.line, call.dialog->hop)) headers.add("P-Preferred-Identity", call.line->address());
    }
    if (call.start.aim == CallAim::emergency) headers.add("Priority", "emergency");
    if (const std::string_view location = text_of(call.start.location); !location.empty())
        headers.add("P-Access-Network-Info", "IEEE-802.3; eth-location=" + quoted(location));
    if (call.line->manner.p_early_media) headers.add("P-Early-Media", "supported");
    tell_service(call, headers);
    if (!call.transfer.replaces.empty()) headers.add("Replaces", call.transfer.replaces);
    if (call.transfer.only_replaces) headers.add("Require", "replaces");
    if (const CallPtr referrer = find_call(call.referred_by)) headers.add("Referred-By", referrer->dialog->remote);
    return headers;
}

Body body_of_invite(const Call& call) {
    Body description = sdp_body(call.media.offered->own);
    if (!call.extra) return description;
    const std::string border = "--" + new_token();
    std::string text = border + "\r\nContent-Type: " + description.type + "\r\n\r\n" + description.text + "\r\n";
    text += border + "\r\nContent-Type: " + call.extra.type + "\r\n";
    if (!call.extra_disposition.empty()) text += "Content-Disposition: " + call.extra_disposition + "\r\n";
    text += "\r\n" + call.extra.text + "\r\n" + border + "--\r\n";
    return {"multipart/mixed;boundary=" + border.substr(2), text};
}

// Some companies show everybody by one number instead of none.
std::string hidden_caller(const Line& line, const CallDestination& start) {
    const std::string_view number = text_of(start.anonymous_number);
    return "\"Anonymous\" <" +
           (number.empty() ? std::string("sip:anonymous@anonymous.invalid") : uri_of_number(line, number)) + '>';
}

}  // namespace zan::sip
