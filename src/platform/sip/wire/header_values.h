// Values of headers that the SIP library needs, read from their beginning. The library itself looks for them at each
// letter of a line: its time would grow with the square of the length.
#pragma once

#include "platform/sip/wire/library.h"

namespace zan::sip {

// 0, or what is wrong with the value. Of addresses nobody reads more than where their parameters begin.
int check_uri(const pl& text);                            // sip:1001@a
int read_party(const pl& text, ::sip_addr& party);        // "Alice" <sip:1001@a>;tag=1
int read_request_number(const pl& text, sip_cseq& cseq);  // 1 INVITE
int read_content_type(const pl& text, msg_ctype& type);   // application/sdp;charset=utf-8

}  // namespace zan::sip
