// Somebody else's telephone: it takes and places calls, holds them, transfers and hangs up, and hears what is said.
//
//   SipPhone bob;
//   SipLeg call = bob.takes_call();      // ... while the service calls bob.address()
//   EXPECT_TRUE(bob.media.hears(10));
//   call.hangs_up();
#pragma once

#include "support/rtp_counter.h"
#include "support/sip_peer.h"

namespace zan::test {

class SipPhone;

// One call of the phone, from its side.
struct SipLeg {
    SipPhone* phone = nullptr;
    SipText last_invite;  // of the other side, when that was the last one to ask
    std::string call_id, local, remote, target;
    int sequence = 0;
    std::string host;  // where requests go
    uint16_t port = 5060;
    std::vector<std::string> route;

    SipText request(const std::string& method) const;
    void sends(SipText request);  // numbered
    SipText sends(const std::string& method, const std::string& type = "", const std::string& body = "");
    void confirms(const SipText& answer, const std::string& description = "");  // ACK

    // Changes the call; gives the answer that ended it.
    SipText asks_for(const std::string& description);
    SipText holds();
    SipText resumes();
    SipText sends_on_to(const std::string& uri);  // REFER; the progress has to be read by the test
    void hangs_up();
    // The other side asks for a change, or hangs up.
    SipText is_asked(const std::string& answer_direction = "sendrecv");
    void is_hung_up_on();
};

class SipPhone : public SipPeer {
public:
    explicit SipPhone(std::string host = own_address(3), uint16_t port = 5060) : SipPeer(std::move(host), port) {}

    std::string address() const { return "sip:bob@" + host; }
    std::string description(const std::string& direction = "sendrecv") const;
    std::string formats = "8 0 101";                           // payload types that it can do
    std::string codecs;                                        // more lines about them
    std::string picture;                                       // the lines of its second stream
    std::vector<std::pair<std::string, std::string>> headers;  // that its calls bring along
    RtpCounter media{host};

    SipLeg called_by(const SipText& invite);
    SipLeg rings();  // it has been called, and says that it rings
    void answers(SipLeg& leg);
    SipLeg takes_call();
    SipLeg calls(const std::string& uri, const std::string& to_host, uint16_t to_port = 5060);  // and is answered
    SipLeg begins_call(const std::string& uri, const std::string& to_host, uint16_t to_port = 5060,
                       const std::string& body = "offer", const std::string& replaces = "");
    void is_answered(SipLeg& leg);
};

}  // namespace zan::test
