/*
 * Replaces a file by filling a temporary one beside it and renaming that over the old name, so a
 * reader finds either the old text or the new. A second way only creates or empties a file. What
 * went wrong is read from errno.
 */
#include "common/private_file.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include <fcntl.h>
#include <unistd.h>

#include "common/log.h"

namespace zan {

static bool write_all(int file, std::string_view text) {
    while (!text.empty()) {
        const ssize_t written = write(file, text.data(), text.size());
        // write() may take less than it was given: if 4 of 10 bytes went, the next round offers
        // the other 6.
        if (written <= 0) return false;
        text.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

static bool write_aside_first(const std::string& path, std::string_view text) {
    std::string half_done = path + ".XXXXXX";
    const int file = mkostemp(half_done.data(), O_CLOEXEC);  // mode 0600
    if (file < 0) return false;
    const bool written = write_all(file, text);
    // close() stands first so that it also runs after a failed write.
    const bool complete = close(file) == 0 && written;
    if (complete && std::rename(half_done.c_str(), path.c_str()) == 0) return true;
    // unlink() may overwrite errno, which write_private_file() logs.
    const int why = errno;
    unlink(half_done.c_str());
    errno = why;
    return false;
}

bool write_private_file(const std::string& path, std::string_view text) {
    if (write_aside_first(path, text)) return true;
    LOG_ERROR("%s can't be written: %s", path.c_str(), strerrordesc_np(errno));
    return false;
}

bool begin_private_file(const std::string& path) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    return file >= 0 && close(file) == 0;
}

}  // namespace zan
