/*
 * Turns the admitted sources into a small program that the kernel runs on the packets of a socket.
 * Each source gets a part of its own, which accepts the packet or, at the first comparison that
 * fails, goes on to the next part. Behind the last part stands a refusal.
 */
#include "platform/media/rtp/packet_filter.h"

#include <linux/filter.h>

#include <vector>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {

using Program = std::vector<sock_filter>;

// A packet is read from its UDP head on; what stands before it is reached from SKF_NET_OFF.
constexpr uint32_t ip_head = static_cast<uint32_t>(SKF_NET_OFF);
constexpr uint32_t source_port = 0;

void compare(Program& program, uint16_t size, uint32_t at, uint32_t value) {
    program.push_back({static_cast<uint16_t>(BPF_LD | BPF_ABS | size), 0, 0, at});
    program.push_back({BPF_JMP | BPF_JEQ | BPF_K, 0, 0, value});
}

void accept_from(Program& program, const Endpoint& source) {
    const size_t start = program.size();
    const bool is_ipv4 = source.is_ipv4();
    program.push_back({BPF_LD | BPF_ABS | BPF_B, 0, 0, ip_head});
    program.push_back({BPF_ALU | BPF_RSH | BPF_K, 0, 0, 4});
    // A socket for both kinds sees packets with either head, so the version is checked before the
    // address is read at its place in that head.
    program.push_back({BPF_JMP | BPF_JEQ | BPF_K, 0, 0, is_ipv4 ? 4u : 6u});
    const uint8_t* address = source.address.s6_addr;
    if (is_ipv4)
        compare(program, BPF_W, ip_head + 12, read32(address + 12));
    else
        for (uint32_t i = 0; i < 16; i += 4) compare(program, BPF_W, ip_head + 8 + i, read32(address + i));
    if (source.port) compare(program, BPF_H, source_port, source.port);
    // The value is how many bytes to keep: all. A jump counts from the instruction behind it: an
    // IPv4 part with a port has 8, so the jump at 2 gets jf = 8 - 2 - 1 = 5 and lands on 8, where
    // the next part begins.
    program.push_back({BPF_RET | BPF_K, 0, 0, 0xffffffff});
    // What doesn't match goes on behind this part.
    for (size_t i = start; i < program.size(); ++i)
        if (BPF_CLASS(program[i].code) == BPF_JMP) program[i].jf = static_cast<uint8_t>(program.size() - i - 1);
}

}  // namespace

void admit(int socket, const Admission& admission) {
    const int nothing = 0;
    if (!admission.is_restricted) {
        setsockopt(socket, SOL_SOCKET, SO_DETACH_FILTER, &nothing, sizeof nothing);
        return;
    }
    Program program;
    for (const Endpoint& source : admission.sources)
        if (!(source == Endpoint{})) accept_from(program, source);
    // When both sources are empty this is the whole program, and nothing gets in.
    program.push_back({BPF_RET | BPF_K, 0, 0, 0});
    const sock_fprog filter{static_cast<unsigned short>(program.size()), program.data()};
    setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter);
}

}  // namespace zan::media
