// The stages of a call's life. Whoever takes part in them has a table of rows that say when, and what to do.
#pragma once

#include <span>

#include "calls/stage_arguments.h"
#include "common/result.h"

namespace zan {

struct Call;

enum class CallStage : uint32_t {
    created,  // by the user, who is about to dial
    start,
    started,
    connected,
    before_end,  // this side hangs up; a result keeps the call
    end,
    ended_by_peer,  // a result keeps the call
    ended,
    destroyed,
    before_incoming,
    incoming,
    answer,
    hold,
    hold_result,
    resume,
    resume_result,
    held_by_peer,
    resumed_by_peer,
    change_video,  // adds pictures or removes them
    video_result,  // of adding or removing pictures, whoever wanted that
    blind_transfer,
    divert,
    dtmf,
    remote_info,
};

enum class AfterRow : uint32_t {
    next,           // whatever the result
    stop_on_error,  // a failure is the stage's result
    stop,           // its result is the stage's
};

struct StageRow {
    CallStage stage;
    bool (*concerns)(const Call& call);  // null: every call
    Result (*act)(Call& call, const StageArgument& argument);
    AfterRow mode;
};

using StageTable = std::span<const StageRow>;

// Who acts, in this order, from now on. The tables stay the caller's.
void use_stages(std::span<const StageTable> tables);

// A row may end the very call whose stage is running. Then 0 or that row's result is the answer, and nobody acts for
// the call any more; its record stays in its place until the outermost stage has returned.
Result run_stage(Call& call, CallStage stage, const StageArgument& argument = {});

}  // namespace zan
