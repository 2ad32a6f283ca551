// Which servers are believed over https, and what protects the way to them.
#pragma once

#include <curl/curl.h>

namespace zan::http {

// False: the connection can't be made safe, so it isn't made.
bool trust(CURL* easy);

}  // namespace zan::http
