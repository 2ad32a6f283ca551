/*
 * Runs small made-up stage tables through run_stage and checks which rows acted, in which order,
 * and what result the stage hands back. Each of the act rows adds its letter to one shared string,
 * which SetUp empties before it opens a new call, so the string reads as the trace of a single
 * test. The call is kept by id and looked up again, because some rows destroy it while the stage
 * still runs.
 */
#include <string>
#include <vector>

#include "calls/call_record_test.h"
#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/stages.h"

namespace zan::test {
namespace {

constexpr CallStage stage = CallStage::remote_info;

std::string seen;

template <char name, uint32_t result = 0>
Result act(Call&, const StageArgument&) {
    seen += name;
    return result;
}

bool never(const Call&) { return false; }

Result destroy_own_call(Call& call, const StageArgument&) {
    seen += 'x';
    destroy_call(call);
    return 0;
}

uint32_t next_call;
Result replace_own_call(Call& call, const StageArgument&) {
    destroy_call(call);
    next_call = open_call(0)->id;
    return 0;
}

class StageChain : public CallRecords {
protected:
    void SetUp() override {
        CallRecords::SetUp();
        seen.clear();
        call = new_call();
    }

    uint32_t run(const std::vector<StageRow>& rows) {
        const StageTable tables[] = {rows};
        use_stages(tables);
        const uint32_t result = run_stage(*find_call(call), stage);
        // The tables refer to locals of this function, so they are taken out of use before it
        // returns.
        use_stages({});
        return result;
    }

    uint32_t call = no_id;
};

TEST_F(StageChain, AFailureThatMattersIsItsResult) {
    // The 9 of b is dropped, as its row says next; c is passed over by its condition; the 7 of e
    // ends the chain and becomes the result, so f has no turn.
    EXPECT_EQ(run({{stage, nullptr, act<'a'>, AfterRow::next},
                   {stage, nullptr, act<'b', 9>, AfterRow::next},
                   {stage, never, act<'c'>, AfterRow::stop_on_error},
                   {stage, nullptr, act<'d'>, AfterRow::stop_on_error},
                   {stage, nullptr, act<'e', 7>, AfterRow::stop_on_error},
                   {stage, nullptr, act<'f'>, AfterRow::next}}),
              7u);
    EXPECT_EQ(seen, "abde");
}

TEST_F(StageChain, ARowMaySpeakForTheWholeStage) {
    EXPECT_EQ(run({{stage, never, act<'a', 5>, AfterRow::stop},
                   {stage, nullptr, act<'b', 3>, AfterRow::stop},
                   {stage, nullptr, act<'c'>, AfterRow::next}}),
              3u);
    EXPECT_EQ(seen, "b");
}

TEST_F(StageChain, NobodyActsForACallThatARowHasDestroyed) {
    run({{stage, nullptr, act<'a'>, AfterRow::next},
         {stage, nullptr, destroy_own_call, AfterRow::next},
         {stage, nullptr, act<'b'>, AfterRow::stop_on_error}});
    EXPECT_EQ(seen, "ax");
    EXPECT_FALSE(find_call(call));
    EXPECT_TRUE(all_calls_free());
}

TEST_F(StageChain, ACallBornWhileAnotherDiesGetsAPlaceOfItsOwn) {
    run({{stage, nullptr, replace_own_call, AfterRow::next}, {stage, nullptr, act<'b'>, AfterRow::next}});
    // The low byte of an id is its place. The dying call still holds its place while the chain
    // runs, so the new one needs another; afterwards the place is free, and the next call gets it.
    EXPECT_NE(next_call & 0xFF, call & 0xFF);
    EXPECT_TRUE(find_call(next_call));
    EXPECT_EQ(seen, "");
    EXPECT_EQ(new_call() & 0xFF, call & 0xFF);
}

}  // namespace
}  // namespace zan::test
