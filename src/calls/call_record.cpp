#include "calls/call_record.h"

namespace zan {

bool Call::is_conversation() const {
    switch (service_type) {
        case 0:
        case 13:
        case 37:
        case 38:
        case 39:
        case 47:
            return true;
        default:
            return false;
    }
}

}  // namespace zan
