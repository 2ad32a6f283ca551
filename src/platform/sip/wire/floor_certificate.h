// The certificate that this side shows where the right to present is passed over TLS: the one that is set, or one that
// is made for the purpose. The session descriptions vouch for it.
#pragma once

#include <string>

struct tls;

namespace zan::sip {

::tls* floor_certificate();  // made once for all calls; null: the one that is set can't be used

}  // namespace zan::sip
