#include "platform/media/picture/line_correction.h"

#include <algorithm>
#include <cmath>

namespace zan::media {

namespace {

constexpr double whole = 255;

// Of a few packets and their correction one may get lost: groups are so small that it is rarely more.
double amount_for(double loss) {
    constexpr double loss_that_needs_all_twice = 20;
    return std::min(loss / loss_that_needs_all_twice, 1.0) * whole;
}

}  // namespace

void LineCorrection::hear(double loss, double round_trip) {
    // A good moment doesn't make a good line.
    constexpr double memory = 0.8;
    loss_ = std::max(loss, loss_ * memory);
    delay_ = round_trip;
}

CorrectionRules::Amounts LineCorrection::amounts(const CorrectionRules& rules) const {
    constexpr double little = 0.5, soon = 50, late = 150;
    double amount = amount_for(rules.expected_loss);
    if (rules.follows_loss) {
        const double need = delay_ > 0 ? std::clamp((delay_ - soon) / (late - soon), 0.0, 1.0) : 1;
        amount = loss_ < little ? 0 : std::min<double>(amount_for(loss_) * need, rules.most);
    } else if (rules.fixed) {
        return *rules.fixed;
    }
    const auto rounded = static_cast<uint8_t>(std::lround(amount));
    return {rounded, rounded};
}

uint32_t left_for_pictures(uint32_t kbits, CorrectionRules::Amounts corrections) {
    return static_cast<uint32_t>(std::lround(kbits * whole / (whole + corrections.others)));
}

}  // namespace zan::media
