// RTCP: what the two ends of a stream tell each other about it every few seconds, and what they ask for at once.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace zan::media {

struct ReportBlock {
    uint32_t ssrc = 0;          // whom it is about
    uint8_t fraction_lost = 0;  // of 256, since the report before
    int32_t lost = 0;
    uint32_t highest_sequence = 0;
    uint32_t jitter = 0;
    uint32_t last_report = 0;         // middle of the NTP time in the last sender report
    uint32_t delay_since_report = 0;  // 1/65536 s
};

struct SenderInfo {
    uint64_t ntp = 0;
    uint32_t timestamp = 0;
    uint32_t packets = 0;
    uint32_t bytes = 0;
};

// What the receiver of pictures asks their sender for.
struct Wishes {
    uint32_t ssrc = 0;                         // whose pictures
    bool picture_lost = false;                 // PLI: go on with a picture that stands alone
    std::optional<uint8_t> picture_request{};  // FIR: the same as an order; the number tells a new one from a copy
    std::vector<uint16_t> missing_packets{};   // NACK
    std::optional<uint32_t> most_kbits{};      // TMMBR: send no more than this, in kbit/s
    std::optional<uint32_t> granted_kbits{};   // TMMBN, from the sender: what it keeps to now
    std::optional<uint32_t> carried_kbits{};   // REMB: as much seems to get through
};

struct Report {
    uint32_t ssrc = 0;
    std::optional<SenderInfo> sender{};
    std::optional<ReportBlock> block{};
    Wishes wishes{};
    bool goodbye = false;
};

// Answers the length; the buffer holds at least 512 bytes. Of very many missing packets only the first are asked for.
size_t write_report(std::span<uint8_t> out, const Report& report, std::string_view name);

// What a packet says that concerns `ssrc`; nothing when it is no RTCP.
std::optional<Report> read_report(std::span<const uint8_t> bytes, uint32_t ssrc);

uint64_t ntp_time(int64_t unix_nanoseconds);
inline uint32_t middle_of(uint64_t ntp) { return static_cast<uint32_t>(ntp >> 16); }

}  // namespace zan::media
