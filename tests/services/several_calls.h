// People with two calls at a time: the telephone at the other end sees what happens, the client is told.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"

namespace zan::test {

using namespace std::chrono_literals;

class SeveralCalls : public testing::Test {
protected:
    SeveralCalls() {
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        alice_.emplace();
        EXPECT_TRUE(alice_->registers_at(others_, "1000"));
    }

    struct Talk {
        uint32_t call = 0;
        SipLeg leg;
    };

    Talk talk_to(const char* number) {
        Talk talk;
        EXPECT_EQ(zan_call_start_call(&talk.call, 0, number), 0U);
        talk.leg = others_.takes_call();
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, talk.call));
        return talk;
    }

    // The second one is live, the first one held.
    std::pair<Talk, Talk> two_talks() {
        Talk first = talk_to("2000"), second;
        EXPECT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
        first.leg.is_asked("recvonly");
        second.leg = others_.takes_call();
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
        return {first, second};
    }

    bool hears(uint32_t event, uint32_t call) {
        const auto heard = alice_->next(event);
        return heard && heard->p1 == call;
    }

    static uint32_t state_of(uint32_t call) {
        CALL_S_CALL_INFO info{};
        return zan_call_get_call_info(call, 0, &info) == 0 ? info.stCallStateInfo.enCallState : 99;
    }

    // Its far end, or somebody to whom that one has told of the call, calls anew.
    SipLeg takes_place_of(const SipLeg& leg) { return takes_place_of(leg, others_); }
    SipLeg takes_place_of(const SipLeg& leg, SipPhone& newcomer) {
        return newcomer.begins_call(
            "sip:1000@" + alice_->address, alice_->address, 5060, newcomer.description(),
            leg.call_id + ";to-tag=" + value_in(leg.remote, "tag") + ";from-tag=" + value_in(leg.local, "tag"));
    }
    static void confirms(SipLeg leg, const SipText& answer) {
        leg.remote = answer.header("To");
        leg.target = uri_in(answer.header("Contact"));
        leg.confirms(answer);
    }

    void refuse(const SipText& invite, int status) {
        others_.reply(invite, status, "Refused");
        others_.expect("ACK");
    }

    void agree(const SipText& invite) {
        others_.send_back(invite, others_.answer_to(invite, 200).with_body("application/sdp", others_.description()));
        others_.expect("ACK");
    }

    // He takes his time to answer it.
    SipText thinks_about_a_change() {
        const SipText invite = others_.expect("INVITE");
        others_.reply(invite, 100, "Trying");
        return invite;
    }
    // With an unanswered hold; then others can be steered.
    static void patience_ends() {
        timers::advance(3s);
        on_call_thread([] {});
    }

    SipPhone others_;
    std::optional<Client> alice_;
};

}  // namespace zan::test
