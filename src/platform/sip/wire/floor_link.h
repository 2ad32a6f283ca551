// The connection on which the two sides of a call pass the right to present. For the call thread.
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>

namespace zan::sip {

struct FloorFarEnd {
    std::string address;
    uint16_t port = 0;
    bool we_connect = false;  // a stream; else it comes to us
    std::string fingerprint;  // of its certificate: "SHA-256 12:3D:..."
    bool operator==(const FloorFarEnd&) const = default;
};

class FloorLink {
public:
    struct Listener {
        std::function<void()> open;  // also again, after it was broken
        std::function<void(const std::string& message)> message;
        std::function<void()> broken;
    };

    virtual ~FloorLink() = default;

    virtual uint16_t port() const = 0;  // where it listens
    // From now on it belongs to this far end, and hears nobody else.
    virtual void meet(const FloorFarEnd& far_end, Listener listener) = 0;
    virtual void send(const std::string& message) = 0;
};

struct PortRange {
    uint16_t first = 0, last = 0;  // 0: as far as it takes

    // Tries one after the other until `take` answers the port that it has got. 0: none is free.
    template <typename Take>
    uint16_t search(Take take) const {
        constexpr int tries = 200;
        const int end = last ? last : std::min(first + tries, 0xFFFF);
        for (int port = first; port <= end; ++port)
            if (const uint16_t taken = take(static_cast<uint16_t>(port))) return taken;
        return 0;
    }
};

// Null: no port is free.
std::unique_ptr<FloorLink> listen_for_datagrams(const std::string& address, PortRange ports, uint32_t dscp);
std::unique_ptr<FloorLink> listen_for_stream(const std::string& address, PortRange ports, bool encrypted);

// Of the certificate that this side shows on encrypted ones. Empty: there is none.
std::string floor_fingerprint();

}  // namespace zan::sip
