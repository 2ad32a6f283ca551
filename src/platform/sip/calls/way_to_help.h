// Who calls for help and hears nothing ring calls once more: then by another server, or another line. The first call
// isn't taken from its server by itself, as some centres take 13 s to ring.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void on_help_called(const Call& call);
void on_help_rings(const Call& call);
void on_help_given_up(const Call& call);

bool rings_nowhere(const Line& line, const Target& hop);  // help was called there lately, and nothing rang
void forget_calls_for_help();

}  // namespace zan::sip
