// Cameras without hardware. Each sees one colour, by the name that videotestsrc has for it.
#pragma once

#include <string>
#include <vector>

namespace zan::media::simulated_cameras {

// Before the engine starts: it then finds these cameras as it finds others.
void plug_in(const std::vector<std::string>& colours);
void pull_out(const std::string& colour);
void plug_in_again(const std::string& colour);

}  // namespace zan::media::simulated_cameras
