// Whether the network that this host speaks from is there: a cable may be pulled out, or a radio fall silent.
#pragma once

#include <cstdint>
#include <functional>
#include <thread>

namespace zan {

// `ipv4` as in_addr holds it.
bool network_is_there(uint32_t ipv4);

// Calls `on_change`, on a thread of its own, whenever an interface or an address of this host has changed.
class InterfaceWatch {
public:
    explicit InterfaceWatch(std::function<void()> on_change);
    ~InterfaceWatch();
    InterfaceWatch(const InterfaceWatch&) = delete;
    InterfaceWatch& operator=(const InterfaceWatch&) = delete;

private:
    void run() const;

    const std::function<void()> on_change_;
    int changes_ = -1, end_ = -1;
    std::thread thread_;
};

}  // namespace zan
