// The stages of a call's life. Whoever takes part in them brings rows that say when, and what to do.
#pragma once

#include <span>

#include "calls/stage_arguments.h"
#include "common/result.h"

namespace zan {

struct Call;

enum class CallStage : uint32_t {
    created,
    start,
    started,
    connected,
    end,            // this side hangs up
    ended_by_peer,  // a result keeps the call
    ended,
    destroyed,
    before_incoming,
    incoming,
    alerting,
    accept,
    accepted,
    hold,
    hold_result,
    unhold,
    unhold_result,
    held_by_peer,
    retrieved_by_peer,
    video_result,  // of adding or removing pictures, whoever wanted that
    blind_transfer,
    attended_transfer,
    divert,
    dtmf,
    remote_info,
};
constexpr uint32_t stage_count = static_cast<uint32_t>(CallStage::remote_info) + 1;

enum class AfterRow : uint32_t {
    next = 0,           // whatever the result
    undo_on_error = 1,  // a failure undoes the stage and ends it
    stop = 2,           // its result is the stage's
};

struct StageRow {
    CallStage stage;
    bool (*concerns)(const Call& call);  // null: every call
    Result (*act)(Call& call, const StageArgument& argument);
    void (*undo)(Call& call);  // may be null
    AfterRow mode;
};

// From now on these rows act too, after those that are there already; before any call begins.
void join_stages(std::span<const StageRow> rows);
void lead_stages(std::span<const StageRow> rows);  // the same, but before all others

// A feature that is built into the service takes part from its start: it keeps one of these. Rows that must act in a
// certain order within a stage stand together.
struct TakesPart {
    TakesPart(std::initializer_list<StageRow> rows) { join_stages({rows.begin(), rows.size()}); }
};

// For a feature that does something in its own way: its rows come first, and may stop the others.
struct TakesOver {
    TakesOver(std::initializer_list<StageRow> rows) { lead_stages({rows.begin(), rows.size()}); }
};

// A row may end the very call whose stage is running. Then 0 or that row's result is the answer, and nobody acts for
// the call any more; its record stays in its place until the outermost stage has returned.
Result run_stage(Call& call, CallStage stage, const StageArgument& argument = {});

// Undoes what succeeded, each row once.
void undo_stage(Call& call, CallStage stage);
void undo_all_stages(Call& call);

}  // namespace zan
