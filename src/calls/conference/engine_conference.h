// The mode of the media engine that some terminals' conferences need.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicStartVantorConf(const CALL_S_BASIC_CALL& call, uint32_t flag);
void CallBasicEndVantorConf(const CALL_S_BASIC_CALL& call);

}  // namespace zan
