// The stack of H.323 is somebody else's library: SIP works as ever, whatever is found under its name.

#include <gtest/gtest.h>

#include "h323/h323_client.h"
#include "support/sip_phone.h"

namespace zan::test {
namespace {

// Runs one scenario against three states of the library: none installed, one without its last
// function, and one whose start fails. In each, starting H.323 and registering over it must be
// refused, and the same client must then register and make a connected call over SIP.
enum class Found { nothing, less_than_needed, what_does_not_start };

class H323Library : public testing::TestWithParam<Found> {
protected:
    // Runs before the test body creates its client, so the library is in place by then.
    // Found::nothing matches neither condition and installs nothing.
    void SetUp() override {
        if (GetParam() == Found::less_than_needed) install_h323_stack(StackLibrary::without_its_last_function);
        if (GetParam() == Found::what_does_not_start) install_h323_stack().fails_to_start = true;
    }
};

TEST_P(H323Library, LeavesSipAlone) {
    H323Client alice;
    EXPECT_NE(alice.starts_stack(own_address(9)), 0u);
    EXPECT_NE(alice.asks_to_register("1001", "secret"), 0u);

    SipPhone bob(own_address(2));
    ASSERT_TRUE(alice.registers_at(bob, "1001"));
    uint32_t call = 0;
    EXPECT_EQ(zan_call_start_call(&call, CALL_E_CALL_TYPE_AUDIO, "2001"), 0u);
    SipLeg leg = bob.takes_call();
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
}

INSTANTIATE_TEST_SUITE_P(Installed, H323Library,
                         testing::Values(Found::nothing, Found::less_than_needed, Found::what_does_not_start));

}  // namespace
}  // namespace zan::test
