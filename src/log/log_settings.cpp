/*
 * Keeps the one set of settings, made on first use.
 */
#include "log/log_settings.h"

namespace zan::log {

Settings& settings() {
    static Settings settings;
    return settings;
}

}  // namespace zan::log
