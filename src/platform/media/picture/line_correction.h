// How much a line needs of packets from which lost ones are made again: nothing where nothing gets lost, or where what
// got lost comes again in time. Amounts are those of CorrectionWriter.
#pragma once

#include <cstdint>
#include <optional>

namespace zan::media {

// As CALL_S_CFG_ARS and CALL_S_CFG_FEC_RATE say it.
struct CorrectionRules {
    bool follows_loss = true;
    uint8_t most = 255;
    // Else it is always the same:
    struct Amounts {
        uint8_t key_frames = 0, others = 0;
        bool operator==(const Amounts&) const = default;
    };
    std::optional<Amounts> fixed{};  // none: as much as this loss needs
    double expected_loss = 20;       // percent
};

class LineCorrection {
public:
    // `loss`: since the last time, in percent. `round_trip`: ms that a lost packet needs to come again, 0: it doesn't.
    void hear(double loss, double round_trip);

    CorrectionRules::Amounts amounts(const CorrectionRules& rules) const;

private:
    double loss_ = 0, delay_ = 0;
};

// Corrections are a part of the rate that was agreed on: as much is left for pictures.
uint32_t left_for_pictures(uint32_t kbits, CorrectionRules::Amounts corrections);

}  // namespace zan::media
