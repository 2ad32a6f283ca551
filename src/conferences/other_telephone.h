// What the user's other telephone has to do with his conferences. Without one nothing happens.
#pragma once

#include <cstdint>

namespace zan {

struct Call;

namespace conferences {

class ControlLines;
struct Conference;

struct OtherTelephone {
    void (*hears_of)(Conference& conference) = [](Conference&) {};
    void (*hears_of_move)(const Call& call, uint32_t failure) = [](const Call&, uint32_t) {};
    // True: that is its business, and it has been asked.
    bool (*moves_call_in)(const Call& call) = [](const Call&) { return false; };
    bool (*adds_data)(const Conference& conference) = [](const Conference&) { return false; };
    bool (*takes_notice)(const ControlLines& notice) = [](const ControlLines&) { return false; };
};
inline constinit OtherTelephone other_telephone;  // filled where the parts are put together

}  // namespace conferences

}  // namespace zan
