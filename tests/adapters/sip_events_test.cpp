// Every event of the SIP stack reaches the one function that waits for it, with its arguments in their places.

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <vector>

#include "adapters/protocol/callback_table.h"
#include "adapters/protocol/protocol_adapter.h"
#include "adapters/protocol/sip_events.h"
#include "common/text.h"

namespace zan {
namespace {

// Fires the handlers of the SIP stack and compares what they pass on with what was sent. The
// callback table is filled with generated functions that record their slot and arguments in one
// shared list, and two .def lists drive the generation and the checks. The list and the registered
// table outlive a test, so each test registers its own table first, and those that read the list
// clear it before firing.
struct Heard {
    uint32_t slot;
    std::vector<uint64_t> arguments;
};
std::vector<Heard> heard;

template <typename Argument>
uint64_t word(Argument argument) {
    // Pointers and numbers become the same type, so that calls with any signature can be compared
    // as one list.
    if constexpr (std::is_pointer_v<Argument>)
        return reinterpret_cast<uintptr_t>(argument);
    else
        return argument;
}

template <uint32_t number, typename Function>
struct Ear;
// Takes the parameter types from the slot's function pointer. The number is a template argument
// because a plain function pointer has no room for data, so every slot gets a function of its own.
template <uint32_t number, typename... Arguments>
struct Ear<number, uint32_t (*)(Arguments...)> {
    static uint32_t hear(Arguments... arguments) {
        heard.push_back({number, {word(arguments)...}});
        // The result names the slot, so a test can tell whose answer was handed back: slot 60
        // gives 1060.
        return 1000 + number;
    }
};

PaCallbackTable all_ears() {
    PaCallbackTable table;
// decltype yields the exact pointer type of the slot, so the signatures do not have to be repeated
// here.
#define ZAN_SLOT(number, name, parameters, when_empty) table.name = Ear<number, decltype(table.name)>::hear;
#include "adapters/protocol/callback_slots.def"
#undef ZAN_SLOT
    return table;
}

// Real, zeroed memory for the pointer arguments, so that a handler that looks into its record
// reads valid bytes.
alignas(16) char some_record[65536];

// Another value for each place: 11, 22, 33 ... or an address.
template <typename Argument>
Argument argument_at(size_t place) {
    // Eight bytes apart, so each place has its own address: place 3 gets some_record + 24. Swapped
    // pointers are noticed just like swapped numbers.
    if constexpr (std::is_pointer_v<Argument>)
        return reinterpret_cast<Argument>(some_record + 8 * place);
    else
        return static_cast<Argument>(11 * (place + 1));
}

template <typename... Arguments>
std::vector<uint64_t> call(uint32_t (*handler)(Arguments...), uint32_t& result) {
    // Pairs each parameter type with its place. The values are made twice, once for the call and
    // once for the comparison, which works because they depend on type and place alone.
    return [&]<size_t... places>(std::index_sequence<places...>) {
        result = handler(argument_at<Arguments>(places)...);
        return std::vector<uint64_t>{word(argument_at<Arguments>(places))...};
    }
    (std::index_sequence_for<Arguments...>());
}

// The stack's numbers and the table's are different orders.
uint32_t slot_of(uint32_t sip_slot) {
    static const std::map<uint32_t, uint32_t> moved = {
        {99, 118},  {104, 105}, {106, 104}, {107, 106}, {108, 107}, {109, 108}, {110, 154}, {111, 135}, {113, 137},
        {114, 143}, {119, 183}, {120, 184}, {121, 109}, {122, 185}, {123, 111}, {124, 112}, {125, 113}, {126, 115},
        {127, 110}, {128, 116}, {129, 114}, {130, 117}, {131, 119}, {132, 120}, {133, 121}};
    // The list of exceptions goes first, then the shift by one. So 59 stays 59, 60 becomes 61, 98
    // becomes 99, and 99 becomes 118 through the list.
    if (const auto row = moved.find(sip_slot); row != moved.end()) return row->second;
    return sip_slot >= 60 && sip_slot <= 98 ? sip_slot + 1 : sip_slot;
}

// Told in another form than the stack's, or answered on the spot.
bool converted(uint32_t sip_slot) {
    // The comparisons one to one leave these slots out, since their arguments or results would not
    // match.
    static const std::vector<uint32_t> slots = {0,  1,  4,   7,   8,   9,   15,  27,  28, 29,
                                                30, 58, 103, 105, 112, 115, 116, 117, 118};
    return std::ranges::count(slots, sip_slot) != 0;
}

TEST(SipEvents, ReachTheirListenerWithAllArguments) {
    const PaCallbackTable table = all_ears();
    PaRegCallbacks(&table);
    int forwarded = 0;
    const auto check = [&](uint32_t number, const char* name, auto handler) {
        // Leaves only the lambda, so the remaining slots are still checked. It comes before the
        // question of conversion, so every slot must have a handler.
        ASSERT_TRUE(handler) << name;
        if (converted(number)) return;
        heard.clear();
        uint32_t result = 0;
        const auto sent = call(handler, result);
        ASSERT_EQ(heard.size(), 1u) << name;
        EXPECT_EQ(heard[0].slot, slot_of(number)) << name;
        EXPECT_EQ(heard[0].arguments, sent) << name;
        // The listener's answer must travel back too: slot 60 of the stack has to return 1061.
        EXPECT_EQ(result, 1000 + slot_of(number)) << name;
        ++forwarded;
    };
#define SIP_SLOT(number, name, empty_result, ...) check(number, #name, sip_events().name);
#include "platform/sip/sip_callbacks.def"
    // Guards against a loop that quietly checks less, for instance when a slot is added to the
    // converted ones.
    EXPECT_EQ(forwarded, 111);
}

TEST(SipEvents, AnswerWhatTheStackExpectsWhileNobodyListens) {
    // An empty table, so each handler must fall back on the empty_result from the list.
    const PaCallbackTable nobody;
    PaRegCallbacks(&nobody);
    const auto check = [&](const char* name, auto handler, uint32_t expected) {
        uint32_t result = 0;
        call(handler, result);
        EXPECT_EQ(result, expected) << name;
    };
#define SIP_SLOT(number, name, empty_result, ...) \
    if (!converted(number)) check(#name, sip_events().name, empty_result);
#include "platform/sip/sip_callbacks.def"
}

TEST(SipEvents, TellWhichProtocolAnAccountUses) {
    const PaCallbackTable table = all_ears();
    PaRegCallbacks(&table);
    heard.clear();
    uint32_t length = 0;
    uint8_t buffer[4];
    sip_events().paSipRegisterResultNotification(3, 403, "Forbidden");
    sip_events().paSipUnregisterResultNotification(4, 0);
    sip_events().paSipOnGetPasswordInfo(5, buffer, &length);
    ASSERT_EQ(heard.size(), 3u);
    // The protocol is put in behind the account. Only the first four arguments are compared here;
    // what follows them is left open.
    EXPECT_EQ(heard[0].slot, 0u);
    EXPECT_EQ(std::vector(heard[0].arguments.begin(), heard[0].arguments.begin() + 4),
              (std::vector<uint64_t>{3, protocol_sip, 403, 0}));
    EXPECT_EQ(heard[1].arguments, (std::vector<uint64_t>{4, protocol_sip, 0, 0}));
    EXPECT_EQ(heard[2].slot, 177u);
    EXPECT_EQ(heard[2].arguments, (std::vector<uint64_t>{5, protocol_sip, word(buffer), word(&length)}));
}

TEST(SipEvents, OpeningChannelsAlsoOpensThePresentation) {
    const PaCallbackTable table = all_ears();
    PaRegCallbacks(&table);
    heard.clear();
    // One request reaches two listeners, slot 58 and then 60, and the result is that of the
    // second.
    EXPECT_EQ(sip_events().paSipOpenChannelRequest(7), 1060u);
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[0].slot, 58u);
    EXPECT_EQ(heard[1].slot, 60u);
}

PA_S_CONNECTION_INFO last_call;

TEST(SipEvents, ACallTellsWhereItComesFrom) {
    PaCallbackTable table;
    // The table holds plain function pointers, so the lambda cannot capture anything and leaves a
    // copy of the record in a global.
    table.FnPaRemoteConnectionNotification = [](PA_S_CONNECTION_INFO* info) {
        last_call = *info;
        return uint32_t{0};
    };
    table.FnPaConnectionCompleteNotification = [](uint32_t, const PA_S_CONNECTION_INFO* info) {
        last_call = *info;
        return uint32_t{0};
    };
    PaRegCallbacks(&table);

    SIP_S_CONNECTION_INFO sip;
    sip.ulAccountID = 2;
    sip.ulConnectionId = 17;
    copy_text(sip.acNumber, "4711");
    copy_text(sip.acOtherAlertInfo, "chime");
    // With type 7 the text chime is passed on; with type 6 further down it arrives empty, although
    // the source still holds it.
    sip.enAlertType = 7;
    sip.stRemoteAddr = {0, {127, 0, 0, 9}};
    sip.bIsVideo = 1;
    sip.bImsConfJoin = 1;
    sip.enTransport = sip_tls;
    EXPECT_EQ(sip_events().paSipRemoteConnectionNotification(&sip), 0u);
    EXPECT_EQ(last_call.enProtocol, protocol_sip);
    EXPECT_EQ(last_call.ulAccountID, 2u);
    EXPECT_EQ(last_call.ulConnectionId, 17u);
    EXPECT_STREQ(last_call.acNumber, "4711");
    EXPECT_STREQ(last_call.acOtherAlertInfo, "chime");
    EXPECT_EQ(last_call.bIsVideoCall, 1u);
    EXPECT_EQ(last_call.bThroughServer, 1u);
    // The transport is translated, not copied: sip_tls arrives as 3, and the 2 set below as 4.
    EXPECT_EQ(last_call.enTransport, 3u);
    // Set to 1 in the source, yet an incoming call reports 0. Only the completed connection below
    // passes it on.
    EXPECT_EQ(last_call.bImsConfJoin, 0u);
    EXPECT_EQ(last_call.stRemoteAddr.aucAddr[3], 9);

    sip.bIsDirectIp = 1;
    sip.enAlertType = 6;
    sip.enTransport = 2;
    sip_events().paSipRemoteConnectionNotification(&sip);
    EXPECT_EQ(last_call.bThroughServer, 0u);
    EXPECT_STREQ(last_call.acOtherAlertInfo, "");
    EXPECT_EQ(last_call.enTransport, 4u);

    EXPECT_EQ(sip_events().paSipConnectionCompleteNotification(5, &sip), 0u);
    EXPECT_EQ(last_call.bImsConfJoin, 1u);
    EXPECT_EQ(last_call.stRemoteAddr.aucAddr[3], 0);

    EXPECT_EQ(sip_events().paSipRemoteConnectionNotification(nullptr), 1u);
}

}  // namespace
}  // namespace zan
