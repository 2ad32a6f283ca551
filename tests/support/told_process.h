// Somebody in another process who does what a test says, in words.
#pragma once

#include <functional>
#include <string>

#include <sys/types.h>

namespace zan::test {

class ToldProcess {
public:
    // What he answers to a sentence. While nobody speaks to him he does "" again and again.
    using Life = std::function<std::string(const std::string& sentence)>;

    // His life begins in the new process, and ends when this object does.
    explicit ToldProcess(const std::function<Life()>& begin);
    ~ToldProcess();
    ToldProcess(const ToldProcess&) = delete;

    std::string does(const std::string& sentence);
    void freezes();  // he hears, and doesn't answer
    void wakes();    // ... until now
    void dies();     // ... or is gone, without a word

private:
    int line_ = -1;
    pid_t process_ = -1;
};

}  // namespace zan::test
