// Which event moves which service on, by whose call it is about.

#include <gtest/gtest.h>

#include "calls/hold/hold.h"
#include "calls/incoming/answer_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/tell_operations.h"
#include "calls/transfer/transfer.h"
#include "support/call_thread_pump.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

using namespace zan;
using namespace std::chrono_literals;

namespace {

// Operations are started in a given state, told of one event about one call, and then looked up
// again to see whether they ended, still wait for held calls or took no notice. Each call number
// here stands for one role towards an operation, and all differ, so a reaction shows which role
// was matched. Other tests cover how long a running operation is reported, how many can exist and
// how the list of call ids behaves. The fixture starts the operations before each of its tests and
// stops them afterwards.
constexpr uint32_t main_call = 0x101, second_call = 0x202, held = 0x303, also_held = 0x404, stranger = 0x505;

class Services : public testing::Test {
protected:
    Services() { EXPECT_EQ(start_operations(), 0u); }
    ~Services() override { stop_operations(); }

    // Only main_call is filled in. A test that needs a second call or calls being held adds them
    // to the returned operation itself.
    static Operation& start(const OperationKind& kind) {
        Operation* operation = nullptr;
        EXPECT_EQ(create_operation(kind, &operation), 0u);
        operation->main_call = main_call;
        return *operation;
    }
};

}  // namespace

TEST_F(Services, GoOnOnlyWithTheirOwnCalls) {
    // nothing leaves the operation as it was, waits_on strikes the named call off its holding
    // list, and ends makes it impossible to find by its id.
    enum Effect { nothing, waits_on, ends };
    struct {
        const OperationKind& kind;
        uint32_t event;
        uint32_t about;
        Effect effect;
    } const cases[] = {
        {calling, CALL_E_EVT_CALL_OUTGOING, main_call, ends},
        {calling, CALL_E_EVT_CALL_ENDED, main_call, ends},
        {calling, CALL_E_EVT_CALL_HOLD_SUCCESS, held, waits_on},
        {calling, CALL_E_EVT_CALL_ENDED, held, waits_on},
        {calling, CALL_E_EVT_CALL_HOLD_FAILED, held, ends},
        {calling, CALL_E_EVT_CALL_HOLD_SUCCESS, stranger, nothing},
        {answering, CALL_E_EVT_CALL_CONNECTED, main_call, ends},
        {answering, CALL_E_EVT_CALL_OUTGOING, main_call, nothing},
        {answering, CALL_E_EVT_CALL_HOLD_SUCCESS, main_call, nothing},
        {resuming, CALL_E_EVT_CALL_UNHOLD_SUCCESS, main_call, ends},
        {resuming, CALL_E_EVT_CALL_UNHOLD_SUCCESS, held, nothing},
        {blind_transferring, CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, main_call, ends},
        {attended_transferring, CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, second_call, nothing},
        {attended_transferring, CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, main_call, ends},
        {extending_to_mobile, CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, main_call, ends},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "type " << c.kind.number << ", event " << c.event << ", call " << c.about);
        Operation& operation = start(c.kind);
        operation.second_call = second_call;
        add_call(operation.holding, held);
        add_call(operation.holding, also_held);
        // The id is noted before the event, because whether the operation has ended is afterwards
        // judged by looking it up.
        const uint32_t id = operation.id;
        tell_operations(c.event, c.about);
        EXPECT_EQ(find_operation(id) == nullptr, c.effect == ends);
        // Two calls are on the list at first. HOLD_SUCCESS about 0x303 leaves a calling operation
        // one, 0x404; the same event about 0x505 leaves both; HOLD_FAILED about 0x303 ends it and
        // leaves none.
        const uint32_t still_waits_for = c.effect == ends ? 0 : c.effect == waits_on ? 1 : 2;
        EXPECT_EQ(operation.holding.size(), still_waits_for);
        // The cases share their call numbers, so nothing of one may still be running when the next
        // tells its event.
        destroy_all_operations();
        test::run_posted();
    }
}

TEST_F(Services, RefuseOthersForAMinuteAtMostAndTransfersNever) {
    start(answering);
    start(blind_transferring);
    // At 59 s the answering is still within its minute and is reported ahead of the calling that
    // starts now. Two seconds later it is 61 s old, and the calling, 2 s old, is reported instead.
    timers::advance(59s);
    start(calling);
    const Operation* answers = running_operation();
    ASSERT_TRUE(answers);
    EXPECT_EQ(answers->kind, &answering);

    timers::advance(2s);  // the forgotten ones don't hide the younger one
    Operation* calls = running_operation();
    ASSERT_TRUE(calls);
    EXPECT_EQ(calls->kind, &calling);
    destroy_operation(calls);

    // What remains is the answering past its minute, the old blind transfer and this brand-new
    // one. None is reported, so a transfer doesn't count even when it is fresh.
    start(attended_transferring);
    EXPECT_FALSE(running_operation());
}

TEST_F(Services, AreAtMost96) {
    Operation* operation = nullptr;
    // None is destroyed in between, so all 96 exist at once and the 97th is refused with an error
    // code.
    for (int i = 0; i < 96; ++i) ASSERT_EQ(create_operation(answering, &operation), 0u);
    EXPECT_EQ(create_operation(answering, &operation), uint32_t{CALL_E_ERR_ERROR});
}

TEST(CallIdList, KeepsEachCallOnceAndInOrder) {
    CallIdList list;
    // The second 8 changes nothing and the list is 7, 8, 9. Once 7 is gone, removing it again
    // returns false, and 8 and 9 keep their order.
    for (const uint32_t id : {7u, 8u, 9u, 8u}) add_call(list, id);
    EXPECT_TRUE(remove_call(list, 7));
    EXPECT_FALSE(remove_call(list, 7));
    EXPECT_EQ(list, (CallIdList{8, 9}));
}
