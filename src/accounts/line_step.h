// What a line tells its server next: it follows from what its client wants and from what the server has been told, and
// from nothing else. Whatever changes one of them asks anew.
#pragma once

#include "common/protocol.h"

namespace zan {

using enum RegistrationState;

struct LineWish {
    bool logged_in = false;     // the user wants to be reached here, and there is somebody to be reached
    bool asked = false;         // for a registration, since the latest one began
    bool stays_online = false;  // his settings change without a logout
};

// How the line's settings differ from those that the server knows it by. `way`: it is the same user, at the same
// server.
enum class LineChange { none, password, way, user };

struct LineTold {
    RegistrationState state = unregistered;
    bool is_leaving = false;     // a logout has begun
    bool may_be_called = false;  // a server that doesn't answer may still have the line
    LineChange change = LineChange::none;
};

enum class LineStep { wait, log_in, log_out };

LineStep next_step(const LineWish& wish, const LineTold& told);

}  // namespace zan
