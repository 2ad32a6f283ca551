// The server takes a phone and its PC apart. It plays both of the others here.
#include <gtest/gtest.h>

#include "support/client.h"
#include "support/sip_peer.h"

namespace zan::test {
namespace {

// All messages come from the same test server, so it is the From header that must decide whether
// the phone obeys.
TEST(PairedPhone, IsAloneWhenItsServerSaysSo) {
    SipPeer server;
    Client phone;
    // 0 makes it a desk phone, as in Kind.
    phone.set(CALL_D_CFG_ENV_PRODUCT_TYPE, 0U);
    ASSERT_TRUE(phone.registers_at(server, "1001"));
    const auto is_told = [&](const std::string& from, const std::string& lines) {
        SipText info = server.request("INFO", server.binding("1001").contact);
        info.set("From", "<sip:" + from + ">;tag=" + random_text());
        server.send(info.with_body("application/paired-telephone", lines), phone.address);
    };
    is_told("1001@" + server.host, "message=pair\r\nown-number=1001pc\r\nfrom=pc\r\n");
    ASSERT_TRUE(phone.next(CALL_E_EVT_TO_UI_JOINT_START));

    // Another user at the same host is refused, and so is another host.
    for (const std::string& stranger : {"1009@" + server.host, std::string("elsewhere.example")}) {
        is_told(stranger, "message=end-pairing\r\nfrom=pc\r\n");
        server.expect("403");
    }
    // Has to be asked before the server's own message goes out, as that one does close the
    // pairing.
    EXPECT_TRUE(phone.hears_nothing_of(CALL_E_EVT_TO_UI_JOINT_CLOSE, std::chrono::milliseconds(50)));
    is_told(server.host, "message=end-pairing\r\n");
    EXPECT_TRUE(phone.next(CALL_E_EVT_TO_UI_JOINT_CLOSE));
}

}  // namespace
}  // namespace zan::test
