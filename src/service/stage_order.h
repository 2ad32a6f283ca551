// Who acts when in the life of a call.
#pragma once

namespace zan {

void put_stages_in_order();

}  // namespace zan
