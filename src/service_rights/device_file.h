// The settings file of a desk phone has a place for what all accounts share, and one for each account. Where the file
// itself asks for it, the shared servers, rights and access codes are copied to every account.
#pragma once

#include <string>

namespace zan {

// `whole_services`: copies them also where the file doesn't ask for it. False: the file stays as it was.
bool share_settings_in(const std::string& path, bool whole_services);

}  // namespace zan
