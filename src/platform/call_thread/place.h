// A client's text is taken apart on a thread of its own. What that thread asks for is done where the text came: before
// anything that the client has asked for since.
#pragma once

#include <memory>

namespace zan::call_thread {

struct Place;
// Forgets itself when the queue is cleared.
using PlacePointer = std::weak_ptr<Place>;

// For whoever takes the text.
PlacePointer keep_place();

// From now on this thread's requests stand there. Those that stood at its last place are complete.
void take_place(PlacePointer place);

}  // namespace zan::call_thread
