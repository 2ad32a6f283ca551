// Records of the adapter as the SIP stack reads them, and back.
#pragma once

#include "adapters/protocol/adapter_records.h"

namespace zan {

SIP_S_LOCAL_ADDR to_sip(const LocalAddress& address);
SIP_S_START_INFO to_sip(const PA_S_DST_INFO& destination);
SIP_S_TRANSFER_INFO to_sip(const PA_S_TRANSFER_INFO& transfer);

PA_S_TRANSFER_INFO from_sip(const SIP_S_TRANSFER_INFO& transfer);
void incoming_from_sip(const SIP_S_CONNECTION_INFO& from, PA_S_CONNECTION_INFO& to);
void connected_from_sip(const SIP_S_CONNECTION_INFO& from, PA_S_CONNECTION_INFO& to);

}  // namespace zan
