// Tells call control which channels of media to open, with which parameters, and which to close.
#pragma once

#include "platform/sip/sdp/negotiation.h"

namespace zan::sip {

void report_channels(MediaState& state);      // as they were agreed last
bool report_presentation(MediaState& state);  // who presents has changed; whether this side now can
void close_channels(MediaState& state);

}  // namespace zan::sip
