/*
 * Judges by the feature alone, whatever the call's state; a feature that isn't listed here counts
 * as no conversation.
 */
#include "calls/call_record.h"

namespace zan {

bool Call::is_conversation() const {
    switch (feature) {
        case Feature::none:
        case Feature::unpark:
        case Feature::group_pickup:
        case Feature::directed_pickup:
            return true;
        default:
            return false;
    }
}

}  // namespace zan
