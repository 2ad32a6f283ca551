// The certificate that this side shows where the right to present is passed over TLS: the one that is set, or one that
// is made for the purpose. The session descriptions vouch for it.
#pragma once

#include <memory>

struct tls;

namespace zan::sip {

// Made once for all calls; null: the one that is set can't be used.
std::shared_ptr<::tls> floor_certificate();

}  // namespace zan::sip
