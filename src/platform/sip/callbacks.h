// The way up: events and questions go to whoever registered for them.
#pragma once

#include <cstddef>

#include "common/log.h"
#include "platform/sip/sip_api.h"

namespace zan::sip {

extern SipCallFnTable listeners_above;

// What a slot answers when nobody listens.
template <auto Slot>
constexpr uint32_t unheard = 1;

#define SIP_SLOT(number, name, empty_result, ...) \
    template <>                                   \
    inline constexpr uint32_t unheard<&SipCallFnTable::name> = empty_result;
#include "platform/sip/sip_callbacks.def"

template <auto Slot, typename... Arguments>
uint32_t raise(Arguments... arguments) {
    const auto listener = listeners_above.*Slot;
    return listener ? listener(arguments...) : unheard<Slot>;
}

}  // namespace zan::sip
