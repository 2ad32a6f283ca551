#include <string>
#include <vector>

#include "calls/call_record_test.h"
#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/stages.h"

namespace zan::test {
namespace {

constexpr CallStage stage = CallStage::alerting;

std::string seen;

template <char name, uint32_t result = 0>
Result act(Call&, const StageArgument&) {
    seen += name;
    return result;
}

template <char name>
void undo(Call&) {
    seen += name;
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
        join_stages(rows);
        return run_stage(*find_call(call), stage);
    }

    uint32_t call = no_id;
};

TEST_F(StageChain, AFailureUndoesWhatSucceededAndOnlyOnce) {
    EXPECT_EQ(run({{stage, nullptr, act<'a'>, undo<'A'>, AfterRow::next},
                   {stage, nullptr, act<'b', 9>, undo<'B'>, AfterRow::next},
                   {stage, never, act<'c'>, undo<'C'>, AfterRow::undo_on_error},
                   {stage, nullptr, act<'d'>, undo<'D'>, AfterRow::undo_on_error},
                   {stage, nullptr, act<'e', 7>, undo<'E'>, AfterRow::undo_on_error},
                   {stage, nullptr, act<'f'>, undo<'F'>, AfterRow::next}}),
              7u);
    EXPECT_EQ(seen, "abdeAD");
    undo_stage(*find_call(call), stage);
    EXPECT_EQ(seen, "abdeAD");
}

TEST_F(StageChain, ARowMaySpeakForTheWholeStage) {
    EXPECT_EQ(run({{stage, never, act<'a', 5>, nullptr, AfterRow::stop},
                   {stage, nullptr, act<'b', 3>, nullptr, AfterRow::stop},
                   {stage, nullptr, act<'c'>, nullptr, AfterRow::next}}),
              3u);
    EXPECT_EQ(seen, "b");
}

TEST_F(StageChain, NobodyActsForACallThatARowHasDestroyed) {
    run({{stage, nullptr, act<'a'>, undo<'A'>, AfterRow::next},
         {stage, nullptr, destroy_own_call, nullptr, AfterRow::next},
         {stage, nullptr, act<'b'>, undo<'B'>, AfterRow::undo_on_error}});
    EXPECT_EQ(seen, "axA");
    EXPECT_FALSE(find_call(call));
    EXPECT_TRUE(all_calls_free());
}

TEST_F(StageChain, ACallBornWhileAnotherDiesGetsAPlaceOfItsOwn) {
    run({{stage, nullptr, replace_own_call, nullptr, AfterRow::next},
         {stage, nullptr, act<'b'>, nullptr, AfterRow::next}});
    EXPECT_NE(next_call & 0xFF, call & 0xFF);
    EXPECT_TRUE(find_call(next_call));
    EXPECT_EQ(seen, "");
    EXPECT_EQ(new_call() & 0xFF, call & 0xFF);
}

}  // namespace
}  // namespace zan::test
