// Shows whole SIP messages to a diagnosis.
#pragma once

struct sip;

namespace zan::sip {

void trace_signals(struct ::sip* library);

}  // namespace zan::sip
