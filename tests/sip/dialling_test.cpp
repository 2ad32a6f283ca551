// What users dial, and which way the call goes.
#include <gtest/gtest.h>

#include "calls/outgoing/call_setup.h"
#include "platform/sip/calls/destination.h"
#include "support/sip_phone.h"
#include "support/telephone.h"
#include "support/tls_door.h"

namespace zan::test {

using namespace std::chrono_literals;

// Follows dialled text on its way to a call: aim_of_text tells numbers from addresses,
// sip::destination_of makes a URI from the text, the aim and the account of the line, and real
// calls show by which transport that URI is reached. The first two tests are tables of text and
// expected result. The third sets up phones, certificates and a TLS door, and calls each secure
// address with and without that door.
TEST(Dialling, TakesWhatPeopleWrite) {
    Telephone phone;
    const SipAccount account = phone.account("1001", {"pbx.test"});
    // The line must have its account first, since destination_of takes pbx.test from there for
    // whatever is dialled without a host.
    sip::set_account(0, &account, false);
    // An empty called means that there must be no destination at all. The zero in "+49 (0)30" is
    // dropped behind the country code, while "(030)1234-5" keeps its own. What follows a question
    // mark is cut off, but parameters such as phone-context stay.
    const struct {
        std::string dialled, called;
        CallAim aim = CallAim::normal;
    } all[] = {
        {"1002", "sip:1002@pbx.test"},
        {"+49 30 1234", "sip:+49301234@pbx.test"},
        {"+49 (0)30.1234-5", "sip:+493012345@pbx.test", CallAim::uri},
        {"030 / 12 34", "sip:0301234@pbx.test"},
        {"(030)1234-5", "sip:03012345@pbx.test"},
        {"030\u00A012\u00A034", "sip:0301234@pbx.test"},
        {"\u202A1002\u202C", "sip:1002@pbx.test"},  // as Windows copies them
        {"030 \u2013 12\u201134", "sip:0301234@pbx.test"},
        {"01.23.45.67.89", "sip:0123456789@pbx.test"},
        {"tel:+49-30-1234", "sip:+49301234@pbx.test"},
        {"sip:1002", "sip:1002@pbx.test"},
        {"sips:1002", "sips:1002"},       // never in clear
        {"300-1", "sip:300-1@pbx.test"},  // a user's name
        {"SIP:1002@other.test", "sip:1002@other.test"},
        {"sip:1002@other.test?Reason=SIP%3Bcause%3D302", "sip:1002@other.test"},
        {"sip:1002;phone-context=pbx.test@other.test", "sip:1002;phone-context=pbx.test@other.test"},
        {"10.0.0.5:5070", "sip:10.0.0.5:5070", CallAim::ip_address},
        {"fd00::9", "sip:[fd00::9]", CallAim::ip_address},
        {"[fd00::9]:5070", "sip:[fd00::9]:5070", CallAim::ip_address},
        {"bob smith", ""},
    };
    for (const auto& [dialled, called, aim] : all) {
        const auto destination = sip::destination_of(sip::lines[0], dialled, aim);
        EXPECT_EQ(destination ? destination->uri : "", called) << dialled;
    }
}

TEST(Dialling, TellsNumbersFromAddresses) {
    const struct {
        const char* dialled;
        CallAim aim;
    } all[] = {{"01.23.45.67.89", CallAim::normal}, {"212.555.1234", CallAim::normal},
               {"02.123.45.67", CallAim::normal},   {"tel:+49-30-1234", CallAim::normal},
               {"sip:1002", CallAim::normal},       {"10.0.0.7", CallAim::ip_address},
               {"10.0.0.300", CallAim::uri},        {"pbx2.test", CallAim::uri}};
    for (const auto& [dialled, aim] : all) EXPECT_EQ(aim_of_text(dialled), aim) << dialled;
}

// Dialled, or sent there by somebody else.
TEST(Dialling, CallsSecureAddressesOnlyByTls) {
    Telephone alice;
    SipPhone bob, carol(own_address(4));
    const Certificates certificates(bob.host);
    // Alice must know the authority before the first call, or she couldn't check the certificate
    // that the door shows.
    ASSERT_EQ(sip::set_tls_root_certificate(certificates.authority.c_str()), 0u);
    alice.settle();
    // Without a door each of the four calls must fail with 503; with it the same four must
    // connect.
    for (const bool has_tls : {false, true}) {
        const auto door = has_tls ? std::make_unique<TlsDoor>(bob.host, certificates.server) : nullptr;
        for (const std::string& address : {"sips:bob@" + bob.host, "sip:bob@" + bob.host + ";transport=tls"})
            for (const bool is_redirected : {false, true}) {
                alice.call(is_redirected ? "sip:carol@" + carol.host : address, CallAim::uri);
                if (is_redirected) {
                    const SipText invite = carol.expect("INVITE");
                    // Carol is called in clear and sends alice on to the secure address, which
                    // must be held to the same rule as a dialled one.
                    carol.send_back(invite, carol.answer_to(invite, 302).set("Contact", '<' + address + '>'));
                }
                if (has_tls) bob.takes_call();
                EXPECT_TRUE(alice.hears((has_tls ? "connected " : "ended ") + std::to_string(alice.last_call) +
                                        (has_tls ? "" : " 503")));
            }
        // Falling back to a transport in clear would show up here as an INVITE at bob's. The round
        // with TLS is left out, because he does take calls there.
        EXPECT_TRUE(has_tls || bob.hears_nothing_of("INVITE", 50ms));
    }
}

}  // namespace zan::test
