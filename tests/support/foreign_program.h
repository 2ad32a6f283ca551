// Somebody else's program, for the length of a test.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

#include "support/patience.h"

namespace zan::test {

class ForeignProgram {
public:
    ForeignProgram(std::vector<std::string> command, std::string log);
    ~ForeignProgram();
    ForeignProgram(const ForeignProgram&) = delete;

    bool says(const std::string& text, int seconds = patience.count()) const;  // in its log
    void receives(int signal) const;
    int ends(int seconds = patience.count());  // its result; -1 when it goes on

    static bool is_installed(const std::string& name);

private:
    pid_t process_ = -1;
    std::string log_;
};

// A directory of the test's own, gone afterwards.
class Folder {
public:
    Folder();
    ~Folder();
    std::string path(const std::string& name) const { return path_ + '/' + name; }
    std::string write(const std::string& name, const std::string& text) const;  // gives the path

private:
    std::string path_;
};

}  // namespace zan::test
