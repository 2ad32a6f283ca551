// Somebody calls, and the call has no record yet: whoever lets another telephone take it, or has awaited it, looks at
// it first.
#pragma once

#include <optional>
#include <span>

#include "common/result.h"

namespace zan {

struct ConnectionInfo;

// An answer: the call has been dealt with. None: the next one looks at it.
using OfferRow = std::optional<Result> (*)(ConnectionInfo& caller);

// Who looks, in this order, from now on. The rows stay the caller's.
void use_offer_rows(std::span<const OfferRow> rows);

}  // namespace zan
