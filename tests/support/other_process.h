// The service runs once in a process: a second telephone, or a server, has a process of its own.
#pragma once

#include <functional>

#include <sys/types.h>

namespace zan::test {

class OtherProcess {
public:
    // Lives in the new process; what it answers is the result of that.
    explicit OtherProcess(const std::function<int()>& life);
    ~OtherProcess();
    OtherProcess(const OtherProcess&) = delete;

    int ends();  // waits for its result; -1 when it died

private:
    pid_t process_;
};

}  // namespace zan::test
