#include "support/other_process.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

namespace zan::test {

OtherProcess::OtherProcess(const std::function<int()>& life) : process_(fork()) {
    if (process_ == 0) _exit(life());
}

OtherProcess::~OtherProcess() {
    if (process_ == -1) return;
    kill(process_, SIGKILL);
    ends();
}

int OtherProcess::ends() {
    int status = 0;
    waitpid(process_, &status, 0);
    process_ = -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace zan::test
