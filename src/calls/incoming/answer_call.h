// Somebody calls this side: it rings, and answers.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

struct OperationKind;
extern const OperationKind answering;

namespace services {

// Whoever talks is held first; then it goes on by itself, and its outcome arrives as an event.
Result answer(Call& call, uint32_t line, bool with_video);

}  // namespace services

Result alert_caller(Call& call);
Result remember_answer(Call& call, uint32_t line, bool accept_video);
Result answer_call(Call& call);

}  // namespace zan
