/*
 * Forks a child that does what it is told over a pair of local sockets, one message for each
 * sentence and one for each answer. SOCK_SEQPACKET keeps the messages apart, so a single recv
 * takes a whole one.
 */
#include "support/told_process.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace zan::test {

namespace {

void does_what_is_said(int line, const ToldProcess::Life& life) {
    char sentence[200];
    for (;;) {
        pollfd question{line, POLLIN, 0};
        if (poll(&question, 1, 0) <= 0) {
            life("");
            continue;
        }
        const ssize_t length = recv(line, sentence, sizeof sentence, 0);
        if (length <= 0) return;
        // The full stop keeps an empty answer from being an empty message, which recv would report
        // like a closed line. "ok" travels as "ok.", and does() cuts the last character off.
        const std::string answer = life(std::string(sentence, static_cast<size_t>(length))) + '.';
        if (send(line, answer.data(), answer.size(), MSG_NOSIGNAL) < 0) return;
    }
}

}  // namespace

ToldProcess::ToldProcess(const std::function<Life()>& begin) {
    int ends[2];
    EXPECT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends), 0);
    process_ = fork();
    line_ = ends[0];
    if (process_ != 0) {
        close(ends[1]);
        return;
    }
    close(ends[0]);
    does_what_is_said(ends[1], begin());
    // Leaves without the exit handlers and static destructors that the child inherited from the
    // test program.
    _exit(0);
}

ToldProcess::~ToldProcess() {
    shutdown(line_, SHUT_RDWR);  // processes that began later have it, too
    close(line_);
    if (process_ > 0) waitpid(process_, nullptr, 0);
}

std::string ToldProcess::does(const std::string& sentence) {
    char answer[8000];
    pollfd line{line_, POLLIN, 0};
    if (send(line_, sentence.data(), sentence.size(), MSG_NOSIGNAL) < 0 || poll(&line, 1, 20000) != 1) return "silence";
    const ssize_t length = recv(line_, answer, sizeof answer, 0);
    return length <= 0 ? "silence" : std::string(answer, static_cast<size_t>(length) - 1);
}

void ToldProcess::freezes() { kill(process_, SIGSTOP); }

void ToldProcess::wakes() {
    if (process_ > 0) kill(process_, SIGCONT);
}

void ToldProcess::dies() {
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    // Keeps the destructor and wakes() from using a process number that may by now belong to
    // another.
    process_ = -1;
}

}  // namespace zan::test
