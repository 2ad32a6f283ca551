/*
 * Turns a given name into an absolute path, makes its directory, and settles on a spare file if
 * that fails.
 */
#include "log/log_path.h"

#include "common/answer_soon.h"

namespace zan::log {

namespace fs = std::filesystem;

static bool made(const fs::path& directory) {
    std::error_code error;
    fs::create_directories(directory, error);
    // create_directories() also returns false for a directory that is already there, so its result
    // says nothing here.
    return fs::is_directory(directory, error);
}

static fs::path program_directory() {
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).parent_path();
}

fs::path log_path(std::string_view path) {
    std::error_code error;
    fs::path file(path);
    if (!file.has_parent_path()) file = program_directory() / file;
    file = fs::absolute(file, error).lexically_normal();
    // A network drive that doesn't answer yet will: lines wait for it.
    const auto make = [directory = file.parent_path()] { return made(directory); };
    // A path such as "logs/" has no file name and goes to the spare file.
    if (file.has_filename() && answer_soon(make).value_or(true)) return file;

    const fs::path spare = fs::current_path(error) / "Log";
    made(spare);
    return spare / spare_name;
}

}  // namespace zan::log
