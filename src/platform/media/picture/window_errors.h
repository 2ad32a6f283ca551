// What the X library says of a window that is gone.
#pragma once

namespace zan::media {

// A client may destroy its window while a picture is drawn there. The X library would end the whole program for it.
void survive_vanished_windows();

}  // namespace zan::media
