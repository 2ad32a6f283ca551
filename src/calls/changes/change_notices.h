// The client hears that a running call has changed.
#pragma once

#include <cstdint>

namespace zan {

enum class CallChange : uint32_t;
struct Call;

void modify_or_tell(Call& call);  // that it can't be done
void tell_modified(Call& call, uint32_t result);
void on_session_modified(Call& call, uint32_t parameter);
void tell_changed_by_peer(Call& call, CallChange change);  // above all, whether it holds the call

}  // namespace zan
