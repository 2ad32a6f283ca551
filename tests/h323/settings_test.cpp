// What a client sets reaches the H.323 stack, in the words that it knows.

#include <gtest/gtest.h>

#include "h323/h323_client.h"
#include "platform/h323/stack.h"

namespace zan::h323 {
namespace {

// Puts listeners in place of the stack's functions, changes a client's settings and compares what
// arrives. Each listener writes its arguments into this one string, every value followed by a
// space, so number, order and values of the arguments are checked together. The string has to be
// cleared before each comparison.
std::string heard;

void note(uint32_t value) { heard += std::to_string(value) + ' '; }
void note(const char* text) { heard += std::string(text) + ' '; }

template <auto function>
struct Ear;
// Takes the parameter list out of the type of the Stack member, so that hear has the signature
// under which the stack's function is called. A function can be listened to only if note takes
// each of its parameters.
template <typename... Parameters, StackFunction<uint32_t(Parameters...)> Stack::* function>
struct Ear<function> {
    static uint32_t hear(Parameters... values) {
        (note(values), ...);
        return 0;
    }
    static void listen() { (stack.*function).bind(reinterpret_cast<void*>(hear)); }
};
// Gives the address of listen without calling it; the table stores these and the loop calls them.
template <auto function>
constexpr auto to = Ear<function>::listen;

TEST(H323Settings, ReachTheStack) {
    test::install_h323_stack();
    test::H323Client client;
    // The order of the rows counts, because the client keeps its settings between them. The second
    // row sets only the interval to 20, yet the stack hears 90 again from the first. In the same
    // way fast start, tunneling and video fast start lead through 0, 1 and 2, and switching fast
    // start off then gives 3.
    for (const auto& [listen, id, value, expected] :
         std::initializer_list<std::tuple<void (*)(), uint32_t, uint32_t, const char*>>{
             {to<&Stack::H323C_SetRasParam>, CALL_D_CFG_H323_GK_TTL, 90, "90 60 "},
             {to<&Stack::H323C_SetRasParam>, CALL_D_CFG_H323_RAS_RRQ_INTERVAL, 20, "90 20 "},
             {to<&Stack::H323C_SetSubCfgParam>, CALL_D_CFG_H323_FAST_START_ENABLE, 1, "11 0 "},
             {to<&Stack::H323C_SetSubCfgParam>, CALL_D_CFG_H323_TUNNELING_ENABLE, 1, "11 1 "},
             {to<&Stack::H323C_SetSubCfgParam>, CALL_D_CFG_H323_VIDEO_FAST_START, 1, "11 2 "},
             {to<&Stack::H323C_SetSubCfgParam>, CALL_D_CFG_H323_FAST_START_ENABLE, 0, "11 3 "},
             {to<&Stack::H323C_SetSubCfgParam>, CALL_D_CFG_H323_TERMINAL_TYPE, 70, "13 70 "},
             {to<&Stack::H323C_SetMediaLoopParam>, CALL_D_CFG_H323_MEDIA_LOOP_AUTORSP, 1, "1 1 "},
             {to<&Stack::H323C_SetH235Policy>, CALL_D_CFG_H323_H235_POLICY, 1, "1 "},
             {to<&Stack::H323C_SetH460Param>, CALL_D_CFG_H323_H460_ENABLE, 0, "0 "},
             {to<&Stack::H323C_SetStackVersion>, CALL_D_CFG_H323_STACK_VER, 1, "1 "},
             {to<&Stack::H323C_SetQ931Keepalive>, CALL_D_CFG_H323_Q931_KEEP_ALIVE_SEND_ENABLE, 0, "0 "},
             {to<&Stack::H323C_SetSNP>, CALL_D_CFG_H323_SNP_ENABLE, 1, "1 "},
             {to<&Stack::H323C_SetH323StackLogEnable>, CALL_D_CFG_H323_STACK_LOG_ENABLE, 1, "1 "},
             {to<&Stack::H323C_SetKedaSwtich>, CALL_D_CFG_H323_KEDA_SWITCH, 1, "1 "},
             {to<&Stack::H323C_SetPolycomAuxMode>, CALL_D_CFG_H323_POLYCOM_AUX_MODE, 1, "1 "},
             {to<&Stack::H323C_SetQosParam>, CALL_D_CFG_H323_DSCP, 46, "46 "},
             {to<&Stack::H323C_UseRemoteBandWidth>, CALL_D_CFG_H323_USE_REMOTE_Q931_BAND_WIDTH, 1, "1 "},
             {to<&Stack::H323C_SetDomainCall>, CALL_D_CFG_H323_DOMAIN_CALL, 1, "1 "},
         }) {
        heard.clear();
        // The listener is bound before the setting is made, since the setting itself causes the
        // call to the stack.
        listen();
        client.set(id, value);
        EXPECT_EQ(heard, expected) << std::hex << id;
    }

    // The string is cleared only once for the three settings that follow, so it must show them
    // all, in order.
    heard.clear();
    to<&Stack::H323C_SetSiteName>();
    client.set(CALL_D_CFG_H323_SITE_NAME, "Reception");
    to<&Stack::H323C_SetH323SignalPort>();
    // The record lists the ports as H.245, RAS, Q.931, but the stack takes Q.931 first: 1730,
    // 1320, 1729.
    client.set(CALL_D_CFG_H323_PORT, CALL_S_CFG_H323_PORT{.h245_port = 1320, .ras_port = 1729, .q931_port = 1730});
    to<&Stack::H323C_SetProductInfo>();
    client.set(CALL_D_CFG_H323_PRODUCT_INFO, CALL_S_CFG_H323_PRODUCT_INFO{"phone", "2.1", "room 5"});
    EXPECT_EQ(heard, "Reception 1730 1320 1729 phone 2.1 room 5 ");
}

}  // namespace
}  // namespace zan::h323
