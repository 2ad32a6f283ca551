// Alice uses the service; Bob's telephone is also the exchange where she is registered.
#pragma once

#include <gtest/gtest.h>

#include "common/text.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/service_rights.h"

namespace zan::test {

using namespace std::chrono_literals;

// Base for tests with one client and one far end. The helpers return CALL_D_INVALID_ID or an empty
// message when something doesn't come, so a test has to check for that or fail later.
class Exchange : public testing::Test {
protected:
    // A fatal failure in SetUp keeps the test body from running.
    void SetUp() override { ASSERT_TRUE(alice.registers_at(bob, "1001")); }

    uint32_t alice_calls(const char* number = "2001", uint32_t type = CALL_E_CALL_TYPE_AUDIO) {
        uint32_t call = CALL_D_INVALID_ID;
        EXPECT_EQ(zan_call_start_call(&call, type, number), 0u);
        return call;
    }

    // Alice talks to Bob.
    uint32_t alice_reaches(SipLeg& leg) {
        const uint32_t call = alice_calls();
        // Bob has to take the call before CONNECTED can come; the leg is his side of it, for
        // requests within the call.
        leg = bob.takes_call();
        EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
        return call;
    }

    std::string alice_uri() const { return "sip:1001@" + alice.address + ":5060"; }
    uint32_t next_incoming_call() {
        const auto event = alice.next(CALL_E_EVT_CALL_INCOMING);
        return event ? event->p1 : CALL_D_INVALID_ID;
    }

    // Sets the right together with the codes that are dialled to switch the service on and off.
    void grant(uint32_t right, const char* on, const char* off = "") {
        call_s_service_info codes{1, 1, "", ""};
        copy_text(codes.activeaccesscode, on);
        copy_text(codes.deactiveaccesscode, off);
        alice.set(CALL_D_CFG_SERVRIGHT_TYPE(right), codes);
    }

    // The exchange is asked for these news, among others, and may send them from now on.
    SipText subscribed(const std::string& event) {
        // Answers each SUBSCRIBE with 200, also those for other news, granting the time asked for.
        // An empty start line means that nothing came, and ends the loop.
        for (;;) {
            const SipText request = bob.expect("SUBSCRIBE");
            SipText answer = bob.answer_to(request, 200);
            answer.set("Expires", request.header("Expires"));
            bob.send_back(request, answer);
            if (request.header("Event") == event || request.start.empty()) return request;
        }
    }

    SipText notice_for(const SipText& subscription) const {
        // The notice belongs to the dialog Alice began, so it keeps her Call-ID, and From and To
        // change places. Bob's tag is added because her request had none for him.
        SipText notice = bob.request("NOTIFY", uri_in(subscription.header("Contact")));
        notice.set("Call-ID", subscription.header("Call-ID"));
        notice.set("From", subscription.header("To") + ";tag=" + bob.tag);
        notice.set("To", subscription.header("From"));
        notice.set("Event", subscription.header("Event"));
        return notice.set("Subscription-State", "active;expires=300");
    }
    void notifies(SipText notice) {
        bob.send(notice, alice.address);
        // Waits for her answer, so the news has arrived when this returns.
        bob.expect("200");
    }
    void notifies(const SipText& subscription, const std::string& text, const std::string& type = "application/xml") {
        notifies(notice_for(subscription).with_body(type, text));
    }

    // What Alice is told of the call from now to its end, as a chain of events.
    std::vector<uint32_t> rest_of(uint32_t call) {
        std::vector<uint32_t> story;
        for (const Event& event : alice.all_until(CALL_E_EVT_CALL_DESTROY)) {
            if (!tells_life(event, call)) continue;
            if (event.id == CALL_E_EVT_CALL_ENDED) end = event.as<CALL_S_CALL_INFO>().stCallStateInfo;
            story.push_back(event.id);
        }
        for (const Event& event : alice.all_until(CALL_E_EVT_CALL_DESTROY, 100ms))
            if (tells_life(event, call)) story.push_back(event.id);
        return story;
    }
    CALL_S_CALL_STATE_INFO end{};  // as told with the last end
    static bool tells_life(const Event& event, uint32_t call) {
        // Leaves out other calls and events whose ids lie outside INCOMING to DESTROY.
        return event.p1 == call && event.id >= CALL_E_EVT_CALL_INCOMING && event.id <= CALL_E_EVT_CALL_DESTROY;
    }

    // Made before alice and destroyed after her, so that she has an exchange as long as she lives.
    SipPhone bob{own_address(2)};
    Client alice;
};

}  // namespace zan::test
