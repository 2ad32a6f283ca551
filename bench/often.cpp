// What users do again and again, hundreds of times in one run of the service: nothing may stay of it.
//   bench_often logins|calls|conferences|meetings|starts [times]
#include <malloc.h>

#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <thread>

#include "measuring.h"
#include "support/client.h"
#include "support/conference_server.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"

using namespace zan::test;
using namespace std::chrono_literals;

namespace {

// Repeats one kind of user action hundreds of times and prints memory, threads and descriptors on
// the way, so that anything left behind shows as rising rows. main() picks a workload by its name;
// the workload sets up the other side and hands often() a function that does one round. often()
// runs the rounds, prints through show() and looks once more after a quiet time. Except in
// starts(), a round waits for the event that closes what it began, so rounds don't overlap. must()
// ends the process at the first step that fails.
constexpr const char* number = "1001";

// Leaves with std::_Exit, so no destructor runs and no thread is waited for: after a failed step,
// an orderly end could hang.
void must(bool holds, const char* what) {
    if (holds) return;
    std::printf("FAILED: %s\n", what);
    std::_Exit(1);
}

void show(int times) {
    // uordblks counts the heap blocks in use and hblkhd the big blocks that malloc maps on their
    // own, so both are needed for the sum. Resident memory can stay high after a free, since the
    // allocator keeps pages; the first number tells better whether something is still held.
    std::printf("%5d times: %6zu kB in use, %6ld kB resident, %ld threads, %ld descriptors\n", times,
                (mallinfo2().uordblks + mallinfo2().hblkhd) / 1024, resident_kb(), entries("/proc/self/task"),
                entries("/proc/self/fd"));
}

void answer_all(SipPhone& server) {
    // Waits for nothing: it takes what has already come and ends when the queue is empty, so a
    // workload has to call it again and again while requests may still arrive.
    while (const auto request = server.next(0ms)) {
        // SIP has no answer to an answer, nor to an ACK.
        if (!request->is_request() || request->method() == "ACK") continue;
        SipText answer = server.answer_to(*request, 200);
        // A 200 to SUBSCRIBE has to say how long the subscription lasts; the server grants what
        // was asked for.
        if (request->method() == "SUBSCRIBE") answer.set("Expires", request->header("Expires"));
        // The INVITE is accepted, so its 200 carries the server's own description of the streams.
        if (request->method() == "INVITE") answer.with_body("application/sdp", server.description());
        server.send_back(*request, answer);
    }
}

template <typename Act>
void often(int times, Act act, SipPhone* server = nullptr) {
    for (int i = 0; i < times; ++i) {
        // Prints a row before each tenth of the run: with 500 times, before rounds 0, 50, 100 and
        // so on up to 450. The row for 500 follows after the loop.
        if (i % (times / 10) == 0) show(i);
        act(i);
    }
    show(times);
    // What has ended is kept for 32 s: another telephone that it rang at may still answer.
    for (int i = 0; i < 400; ++i) {
        // Requests that still come in during the quiet time get their answer here. Only logins()
        // passes a server; the other workloads leave theirs silent by then.
        if (server) answer_all(*server);
        std::this_thread::sleep_for(100ms);
    }
    std::puts("... and 40 s later");
    // Compare this row with the one before the pause: what was merely kept for late answers has
    // gone from it, and what remains is held for longer.
    show(times);
}

void logins(int times) {
    // Declared before the client, and so destroyed after it: the server is still there while the
    // client shuts down. The other workloads keep the same order.
    SipPhone server;
    Client alice;
    server.add_user(number, "secret");
    alice.set_up_account(0, number, "secret", server.host);
    often(
        times,
        [&](int) {
            must(zan_call_register_for_account(0) == 0 && alice.registers(), "a login");
            must(zan_call_deregister_for_account(0) == 0, "a logout");
            // Reads registration states until the account is logged out, passing over those on the
            // way, such as logging out. 99 is no state that ends the loop; if it comes back from
            // next_registration(), the run fails instead of waiting on.
            for (uint32_t state = 99; state != CALL_E_REG_STATE_UNREGISTER;) {
                state = alice.next_registration(0).state;
                must(state != 99, "the end of a logout");
            }
            // Whatever else the client has sent during the round is answered now, so that it
            // doesn't pile up for the next one.
            answer_all(server);
        },
        &server);
}

// Refused, busy, unanswered, cancelled, diverted: by either side.
void calls(int times) {
    SipPhone server;
    Client alice;
    must(alice.registers_at(server, number), "the login");
    const std::string alices = "sip:1001@" + alice.address + ":5060";
    // A CANCEL has to match its INVITE in address, Call-ID, Via and sequence number. So it is made
    // from a copy of the INVITE, with only the method changed in the first line and in CSeq, and
    // without the body. The 1 presumes that the INVITE had CSeq 1.
    const auto cancel = [](SipText invite) {
        invite.start.replace(0, 6, "CANCEL");
        return invite.set("CSeq", "1 CANCEL").with_body("", "");
    };
    // How a call of the client's ends without being answered: three refusals by the server, and
    // one where the client gives up.
    const std::function<void(uint32_t call, const SipLeg& leg)> outgoing[] = {
        [&](uint32_t, const SipLeg& leg) { server.reply(leg.last_invite, 486, "Busy Here"); },
        [&](uint32_t, const SipLeg& leg) { server.reply(leg.last_invite, 603, "Decline"); },
        [&](uint32_t, const SipLeg& leg) { server.reply(leg.last_invite, 408, "Request Timeout"); },
        [&](uint32_t call, const SipLeg& leg) {
            // The client has to hang up first, since that makes it send the CANCEL. The CANCEL
            // gets its own 200, and the INVITE is then closed with 487, as SIP asks for a
            // cancelled call.
            zan_call_end_call(call);
            server.reply(server.expect("CANCEL"), 200);
            server.reply(leg.last_invite, 487, "Request Terminated");
        },
    };
    // How a call to the client ends without being answered: the client refuses or diverts it, or
    // the caller cancels, before or after the client has reported that it rings.
    const std::function<void(uint32_t call, const SipLeg& leg)> incoming[] = {
        [&](uint32_t call, const SipLeg&) { zan_call_end_call(call); },
        [&](uint32_t call, const SipLeg&) { zan_call_divert_call(call, "3000"); },
        [&](uint32_t, const SipLeg& leg) { server.send(cancel(leg.last_invite), alice.address); },
        [&](uint32_t call, const SipLeg& leg) {
            zan_call_alerting_call(call);
            server.send(cancel(leg.last_invite), alice.address);
        },
    };
    often(times, [&](int i) {
        uint32_t call = 0;
        // Eight rounds make a full turn: rounds 0 to 3 call out and 4 to 7 come in, each with its
        // own ending by i % 4. Round 6, for example, is cancelled by the caller at once. 2000
        // rounds run each ending 250 times.
        if (i % 8 < 4) {
            must(zan_call_start_call(&call, i % 2, "2001") == 0, "a call");
            outgoing[i % 4](call, server.rings());
        } else {
            const SipLeg leg = server.begins_call(alices, alice.address);
            const auto event = alice.next(CALL_E_EVT_CALL_INCOMING);
            must(event.has_value(), "a call that comes in");
            incoming[i % 4](event->p1, leg);
            SipText end;
            // Waits for the final refusal of the INVITE. Requests, provisional answers below 300
            // and the 200 to a CANCEL, which belongs to another method, are passed over; the empty
            // first line lets the loop begin.
            while (end.start.empty() || end.is_request() || end.method() != "INVITE" || end.status() < 300) {
                const auto message = server.next(patience);
                must(message.has_value(), "the answer to a call");
                end = *message;
            }
            // The caller has to acknowledge a refusal, or the client would go on repeating it.
            // This ACK belongs to the INVITE's own transaction, so it is a copy of the INVITE,
            // with the To of the answer because that carries the client's tag.
            SipText ack = leg.last_invite;
            ack.start.replace(0, 6, "ACK");
            ack.set("To", end.header("To")).set("CSeq", "1 ACK");
            server.send(ack.with_body("", ""), alice.address);
        }
        // Both branches meet here: the next round starts only when the client has let go of this
        // call.
        must(alice.next(CALL_E_EVT_CALL_DESTROY).has_value(), "the end of a call");
    });
}

// Three talk; Alice mixes.
void conferences(int times) {
    SipPhone server;
    Client alice;
    must(alice.registers_at(server, number), "the login");
    alice.set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1u);
    often(times, [&](int) {
        uint32_t call[2];
        for (uint32_t& one : call) {
            must(zan_call_start_call(&one, 0, "2001") == 0, "a call");
            // the first one is held meanwhile
            for (SipText request; request.method() != "INVITE" || !value_in(request.header("To"), "tag").empty();) {
                request = server.expect("INVITE");
                must(!request.start.empty(), "an INVITE");
                SipText answer = server.answer_to(request, 200);
                server.send_back(request, answer.with_body("application/sdp", server.description()));
            }
            must(alice.next(CALL_E_EVT_CALL_CONNECTED).has_value(), "an answer");
        }
        must(zan_call_localconf_create(call[0]) == 0, "a conference");
        zan_call_localconf_join(call[1]);
        // For about 50 ms the server answers what the two calls send while they are joined, such
        // as new INVITEs that change their streams.
        for (int i = 0; i < 10; ++i) {
            answer_all(server);
            std::this_thread::sleep_for(5ms);
        }
        must(zan_call_localconf_end() == 0, "the end of a conference");
        zan_call_end_allcall();
        // Two calls, so two events to wait for. The short wait of 5 ms alternates with answering,
        // since the client's requests to end the calls need their 200 meanwhile.
        for (int ends = 0; ends < 2;) {
            if (alice.next(CALL_E_EVT_CALL_DESTROY, 5ms)) ++ends;
            answer_all(server);
        }
    });
}

// On a server
void meetings(int times) {
    SipPhone bob;
    ConferenceServer server(bob.host);
    Client alice;
    must(alice.registers_at(server.sip, number), "the login");
    // The events are awaited in the order in which a conference lives: connected, ended, and at
    // last the end of the call that carried it.
    often(times, [&](int) {
        uint32_t conference = 0, call = 0;
        must(zan_call_serverconf_create(&conference, &call, "sip:team@company") == 0, "a conference");
        must(alice.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT).has_value(), "a connected conference");
        must(zan_call_serverconf_end(conference) == 0, "the end of a conference");
        must(alice.next(CALL_E_EVT_SERVERCONF_ENDED).has_value(), "the end of a conference, told");
        must(alice.next(CALL_E_EVT_CALL_DESTROY).has_value(), "the end of its call");
    });
}

// Here the client itself is built and destroyed in each round, while the server stays. No line
// hangs up, so the client is destroyed with a connected call.
void starts(int times) {
    SipPhone server;
    often(times, [&](int) {
        Client alice;
        must(alice.registers_at(server, number), "the login");
        uint32_t call = 0;
        must(zan_call_start_call(&call, 0, "2001") == 0, "a call");
        server.takes_call();
        must(alice.next(CALL_E_EVT_CALL_CONNECTED).has_value(), "an answer");
    });
}

}  // namespace

int main(int count, char** arguments) {
    // Writes out each line at once, even into a file or pipe. Otherwise the message of must()
    // could be lost, since std::_Exit needn't empty the buffers.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    // The number is the usual count of rounds, for when the command line gives none: "calls 400"
    // runs 400 rounds, "calls" alone 2000.
    const struct {
        std::string_view name;
        void (*act)(int times);
        int times;
    } all[] = {{"logins", logins, 500},
               {"calls", calls, 2000},
               {"conferences", conferences, 500},
               {"meetings", meetings, 500},
               {"starts", starts, 100}};
    for (const auto& [name, act, times] : all) {
        if (count < 2 || name != arguments[1]) continue;
        act(count > 2 ? std::atoi(arguments[2]) : times);
        return 0;
    }
    std::puts("bench_often logins|calls|conferences|meetings|starts [times]");
    return 1;
}
