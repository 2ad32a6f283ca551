/*
 * Starts a program with its output going to a log file, watches that file for words, and ends the
 * program with the object. Waiting is done by polling in wait_for(), which also lets the test's
 * own work go on through while_waiting. process_ is positive only while there is a child to signal
 * or to collect. Folder supplies a temporary directory for files such as the log.
 */
#include "support/foreign_program.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "support/sip_peer.h"

namespace zan::test {

namespace {

// The condition is checked before the time, so it gets at least one chance even with zero seconds.
template <typename Condition>
bool wait_for(Condition condition, int seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        if (while_waiting) while_waiting();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return true;
}

}  // namespace

ForeignProgram::ForeignProgram(std::vector<std::string> command, std::string log) : log_(std::move(log)) {
    std::vector<char*> arguments;
    // The pointers lead into `command`, which lives until the program has been spawned.
    for (std::string& word : command) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, 0, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&actions, 1, log_.c_str(), O_CREAT | O_WRONLY | O_TRUNC, 0600);
    // Errors join the normal output, so says() finds them in the same log.
    posix_spawn_file_actions_adddup2(&actions, 1, 2);
    posix_spawnp(&process_, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
}

// Asks politely first and kills after 3 seconds. The last waitpid() collects the child, which
// would otherwise remain as a zombie.
ForeignProgram::~ForeignProgram() {
    if (process_ <= 0) return;
    kill(process_, SIGTERM);
    if (ends(3) == -1) {
        kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
    }
}

// Reads the whole log afresh each time, so a text that was written in pieces is found too. On
// failure the last 1000 characters are printed.
bool ForeignProgram::says(const std::string& text, int seconds) const {
    std::string said;
    const auto is_there = [&] {
        std::stringstream all;
        all << std::ifstream(log_).rdbuf();
        said = all.str();
        return said.find(text) != std::string::npos;
    };
    if (wait_for(is_there, seconds)) return true;
    std::fprintf(stderr, "%s\n", said.substr(said.size() - std::min<size_t>(said.size(), 1000)).c_str());
    return false;
}

void ForeignProgram::receives(int signal) const {
    if (process_ > 0) kill(process_, signal);
}

// Gives the exit code, or 128 when a signal ended the program. Once collected, the process id is
// forgotten, since the system may give it to another process; a second call therefore gives -1.
int ForeignProgram::ends(int seconds) {
    int status = 0;
    if (process_ <= 0 || !wait_for([&] { return waitpid(process_, &status, WNOHANG) == process_; }, seconds)) return -1;
    process_ = -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128;
}

bool ForeignProgram::is_installed(const std::string& name) {
    for (const char* folder : {"/usr/bin/", "/usr/sbin/"})
        if (access((folder + name).c_str(), X_OK) == 0) return true;
    return false;
}

Folder::Folder() {
    // mkdtemp() replaces the X's in place, so this has to be a writable array.
    char name[] = "/tmp/zan-test-XXXXXX";
    path_ = mkdtemp(name);
}

Folder::~Folder() { std::filesystem::remove_all(path_); }

std::string Folder::write(const std::string& name, const std::string& text) const {
    std::ofstream(path(name)) << text;
    return path(name);
}

}  // namespace zan::test
