/*
 * Defines the two objects that the whole stack shares, each default-initialised.
 */
#include "platform/sip/wire/settings.h"

namespace zan::sip {

Settings settings;
Listening listening;

}  // namespace zan::sip
