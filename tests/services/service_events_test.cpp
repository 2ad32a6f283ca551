// Which event moves which service on, by whose call it is about.

#include <gtest/gtest.h>

#include "calls/steps/service_kinds.h"
#include "calls/steps/services.h"
#include "support/call_thread_pump.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

using namespace zan;
using namespace std::chrono_literals;

namespace {

constexpr uint32_t main_call = 0x101, second_call = 0x202, held = 0x303, also_held = 0x404, stranger = 0x505;

class Services : public testing::Test {
protected:
    Services() { EXPECT_EQ(CallServiceInit(), 0u); }
    ~Services() override { CallServiceDeinit(); }

    static CALL_S_CALL_SERVICE& start(CALL_E_SERVICE_TYPE type) {
        CALL_S_CALL_SERVICE* service = nullptr;
        EXPECT_EQ(CallServiceCreateService(type, &service), 0u);
        service->ulMainCallID = main_call;
        return *service;
    }
};

}  // namespace

TEST_F(Services, GoOnOnlyWithTheirOwnCalls) {
    enum Effect { nothing, waits_on, ends };
    struct {
        CALL_E_SERVICE_TYPE type;
        uint32_t event;
        uint32_t about;
        Effect effect;
    } const cases[] = {
        {CALL_E_SERVICE_NEW_CALL, CALL_E_EVT_CALL_OUTGOING, main_call, ends},
        {CALL_E_SERVICE_NEW_CALL, CALL_E_EVT_CALL_ENDED, main_call, ends},
        {CALL_E_SERVICE_NEW_CALL, CALL_E_EVT_CALL_HOLD_SUCCESS, held, waits_on},
        {CALL_E_SERVICE_NEW_CALL, CALL_E_EVT_CALL_ENDED, held, waits_on},
        {CALL_E_SERVICE_NEW_CALL, CALL_E_EVT_CALL_HOLD_FAILED, held, ends},
        {CALL_E_SERVICE_NEW_CALL, CALL_E_EVT_CALL_HOLD_SUCCESS, stranger, nothing},
        {CALL_E_SERVICE_ASW_CALL, CALL_E_EVT_CALL_CONNECTED, main_call, ends},
        {CALL_E_SERVICE_ASW_CALL, CALL_E_EVT_CALL_OUTGOING, main_call, nothing},
        {CALL_E_SERVICE_HOLD_CALL, CALL_E_EVT_CALL_HOLD_SUCCESS, main_call, nothing},
        {CALL_E_SERVICE_UNHOLD_CALL, CALL_E_EVT_CALL_UNHOLD_SUCCESS, main_call, ends},
        {CALL_E_SERVICE_UNHOLD_CALL, CALL_E_EVT_CALL_UNHOLD_SUCCESS, held, nothing},
        {CALL_E_SERVICE_BLD_TRANSFER, CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, main_call, ends},
        {CALL_E_SERVICE_ATD_TRANSFER, CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, second_call, nothing},
        {CALL_E_SERVICE_ATD_TRANSFER, CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, main_call, ends},
        {CALL_E_SERVICE_START_REPLACES_CALL, CALL_E_EVT_CALL_ENDED, main_call, nothing},
        {CALL_E_SERVICE_START_REPLACES_CALL, CALL_E_EVT_CALL_CONNECTED, second_call, ends},
        {CALL_E_SERVICE_ASW_REPLACES_CALL, CALL_E_EVT_CALL_ENDED, second_call, ends},
        {CALL_E_SERVICE_MOBILE_EXTEND, CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, main_call, ends},
        {CALL_E_SERVICE_NEW_SERVER_CONF, CALL_E_EVT_SERVERCONF_END_RESULT, main_call, ends},
        {CALL_E_SERVICE_NEW_SERVER_CONF, CALL_E_EVT_CALL_ENDED, main_call, nothing},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "type " << c.type << ", event " << c.event << ", call " << c.about);
        CALL_S_CALL_SERVICE& service = start(c.type);
        service.ulSecondCallID = second_call;
        CallIDListAdd(&service.stHoldingList, held);
        CallIDListAdd(&service.stHoldingList, also_held);
        const uint32_t id = service.ulServiceID;
        CallServiceDispatchCallEvt(c.event, c.about);
        EXPECT_EQ(find_service(id) == nullptr, c.effect == ends);
        const uint32_t still_waits_for = c.effect == ends ? 0 : c.effect == waits_on ? 1 : 2;
        EXPECT_EQ(service.stHoldingList.ulCnt, still_waits_for);
        CallServiceDestroyAllService();
        test::run_posted();
    }
}

TEST_F(Services, RefuseOthersForAMinuteAtMostAndTransfersNever) {
    start(CALL_E_SERVICE_HOLD_CALL);
    start(CALL_E_SERVICE_BLD_TRANSFER);
    CALL_S_CALL_SERVICE* running = nullptr;
    timers::advance(59s);
    start(CALL_E_SERVICE_NEW_CALL);
    ASSERT_EQ(CallServiceIsServiceRunning(&running), 1u);
    EXPECT_EQ(running->enServiceType, CALL_E_SERVICE_HOLD_CALL);

    timers::advance(2s);  // the forgotten ones don't hide the younger one
    ASSERT_EQ(CallServiceIsServiceRunning(&running), 1u);
    EXPECT_EQ(running->enServiceType, CALL_E_SERVICE_NEW_CALL);
    CallServiceDestroyService(running);

    start(CALL_E_SERVICE_ATD_TRANSFER);
    EXPECT_EQ(CallServiceIsServiceRunning(&running), 0u);
}

TEST_F(Services, AreAtMost96) {
    CALL_S_CALL_SERVICE* service = nullptr;
    for (int i = 0; i < 96; ++i) ASSERT_EQ(CallServiceCreateService(CALL_E_SERVICE_HOLD_CALL, &service), 0u);
    EXPECT_EQ(CallServiceCreateService(CALL_E_SERVICE_HOLD_CALL, &service), uint32_t{CALL_E_ERR_ERROR});
}

TEST(CallIdList, KeepsEachCallOnceAndInOrder) {
    CallIDList list;
    for (const uint32_t id : {7u, 8u, 9u, 8u}) EXPECT_EQ(CallIDListAdd(&list, id), 0u);
    EXPECT_EQ(CallIDListRemove(&list, 7), 0u);
    EXPECT_EQ(CallIDListRemove(&list, 7), uint32_t{CALL_E_ERR_ERROR});
    ASSERT_EQ(list.ulCnt, 2u);
    EXPECT_EQ(list.ids[0], 8u);
    EXPECT_EQ(list.ids[1], 9u);
    for (uint32_t id = 100; list.ulCnt < 24; ++id) ASSERT_EQ(CallIDListAdd(&list, id), 0u);
    EXPECT_EQ(CallIDListAdd(&list, 99), uint32_t{CALL_E_ERR_ERROR});
    EXPECT_EQ(CallIDListAdd(&list, 8), 0u);
}
